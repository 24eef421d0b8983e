/*
 * Turns a stored exception into text by throwing it again and catching it by type, since an
 * `exception_ptr` doesn't show what it holds.
 */
#include "engine/core/Exceptions.h"

#include <cxxabi.h>

#include <cstdlib>
#include <typeinfo>

#include "engine/core/NamedException.h"
#include "engine/core/Ref.h"
#include "engine/types/Names.h"

namespace merivo {

void ThrowNullReference(const char* wanted) {
    std::string_view name = wanted;
    // `Ref` passes its `__PRETTY_FUNCTION__`, where the name of the class follows "T = ".
    name = names::Cut(name, "T = ");
    throw NullReferenceException("A reference to a " + std::string(names::LastPart(name)) + " is empty.");
}

std::string MessageOf(const std::exception_ptr& exception) {
    if (!exception) return {};
    try {
        std::rethrow_exception(exception);
    } catch (const Exception& known) {
        // A message "A" with the cause "B" gives "A ---> B", and so on down the chain.
        return known.Inner() ? known.Message() + " ---> " + MessageOf(known.Inner()) : known.Message();
    } catch (const std::exception& other) {
        return other.what();
    } catch (...) {
        return "An unknown exception.";
    }
}

std::string TypeNameOf(const std::exception_ptr& exception) {
    if (!exception) return {};
    try {
        std::rethrow_exception(exception);
    } catch (const std::exception& known) {
        auto* named = dynamic_cast<const NamedException*>(&known);
        if (named && !named->TypeName().empty()) return named->TypeName();
        // The demangled text comes from `malloc` and is null on failure. `name` gets its own copy
        // before the text is freed.
        char* text = abi::__cxa_demangle(typeid(known).name(), nullptr, nullptr, nullptr);
        std::string name(names::LastPart(text ? text : typeid(known).name()));
        std::free(text);
        return name;
    } catch (...) {
        return "Exception";
    }
}

}
