/*
 * Looks a function up in a shared library at run time; the library stays open, so that the pointer
 * remains valid.
 */
#include "engine/core/LateFunction.h"

#include <dlfcn.h>

#include "engine/core/Exceptions.h"

namespace merivo {

void* LoadFunction(const char* library, const char* name) {
    void* loaded = dlopen(library, RTLD_LAZY | RTLD_LOCAL);
    void* function = loaded ? dlsym(loaded, name) : nullptr;
    if (!function) throw NotSupportedException(std::string("A library can't be used here: ") + dlerror());
    return function;
}

}
