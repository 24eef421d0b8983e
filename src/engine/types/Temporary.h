/*
 * Allocates memory by a type's size and alignment, constructs a value there and destroys it on
 * leaving scope, all through that type's `ValueOperations`.
 */
#pragma once

#include <new>

#include "engine/types/Value.h"

namespace merivo {

/// A value of a type that is known only at run time.
class Temporary {
public:
    explicit Temporary(const Type& type) : type(type), memory(::operator new(type.Size(), Alignment())) {
        type.Values().construct(memory);
    }
    ~Temporary() {
        type.Values().destroy(memory);
        ::operator delete(memory, Alignment());
    }
    Temporary(const Temporary&) = delete;

    void* Get() const { return memory; }
    Value Boxed() const { return type.Values().box(memory); }
    static bool Supports(const Type& type) { return type.Values().construct && type.Values().box; }

private:
    std::align_val_t Alignment() const { return std::align_val_t(type.Alignment()); }
    // Must stay declared before `memory`, whose initializer calls `Alignment()` and so reads this
    // member.
    const Type& type;
    void* memory;
};

}
