#pragma once

#include "engine/types/TypeBuilder.h"

namespace merivo {

struct EnumExtensions {
    /// Whether the value has all bits of a flag, which is one of its enumeration. Flags in a single byte aren't known.
    template <class E>
    static bool HasFlag(std::optional<E> value, E flag) {
        if (!value) return false;
        const Type& type = TypeOf<E>();
        const auto bits = static_cast<int64_t>(flag);
        if (std::ranges::find(type.Members(), bits, &EnumMember::value) == type.Members().end())
            throw ArgumentException("Enumeration type mismatch.  The flag is of type '" + type.Name() +
                                    "', was expecting '" + type.Name() + "'.");
        if (sizeof(E) == 1) throw ArgumentOutOfRangeException("value", "Type " + type.Name() + " is not supported.");
        const bool isAll = static_cast<std::make_signed_t<std::underlying_type_t<E>>>(flag) == -1;
        return isAll || (bits != 0 && (static_cast<int64_t>(*value) & bits) == bits);
    }
};

}
