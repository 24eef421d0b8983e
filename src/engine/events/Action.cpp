#include "engine/events/Action.h"

#include <cstring>

namespace merivo::actions {

const void* CodeOf(const void* object, const void* method) {
    // Pointers to methods as every compiler here lays them out: the code, or for virtual ones its place in the object's
    // table, and how far the part of the object lies that the class is.
    struct {
        uintptr_t code;
        intptr_t shift;
    } pointer;
    std::memcpy(&pointer, method, sizeof pointer);
#ifdef __aarch64__
    const bool isVirtual = pointer.shift & 1;
    const intptr_t shift = pointer.shift >> 1;
    const uintptr_t place = pointer.code;
#else
    const bool isVirtual = pointer.code & 1;
    const intptr_t shift = pointer.shift;
    const uintptr_t place = pointer.code - 1;
#endif
    if (!isVirtual || !object) return reinterpret_cast<const void*>(pointer.code);
    const char* table;
    std::memcpy(&table, static_cast<const char*>(object) + shift, sizeof table);
    const void* code;
    std::memcpy(&code, table + place, sizeof code);
    return code;
}

bool Base::operator==(const Base& other) const {
    if (owner != other.owner || static_cast<bool>(*this) != static_cast<bool>(other)) return false;
    if (closure.Get() || other.closure.Get())
        return closure.Get() && other.closure.Get() && closure->Identity() == other.closure->Identity();
    if (operation == other.operation) return true;
    // Functions with equal code can share it; the name tells them apart.
    return operation && other.operation && operation->name == other.operation->name &&
           operation->codeIn(*owner) == other.operation->codeIn(*owner);
}

}
