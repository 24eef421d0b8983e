#pragma once

#include <cstddef>
#include <cstdint>
#include <typeinfo>

namespace merivo {

/// `dynamic_cast` for the main thread, where thousands of objects are asked: all of one class have their bases at the
/// same place, so each class is searched once.
template <class T, class From>
T* QuickCast(From* object) {
    struct Answer {
        const std::type_info* type;
        ptrdiff_t place;
    };
    constexpr size_t count = 128;
    constexpr ptrdiff_t none = PTRDIFF_MIN;
    static Answer answers[count];
    if (!object) return nullptr;
    const std::type_info& type = typeid(*object);
    const auto address = reinterpret_cast<uintptr_t>(&type);
    Answer& answer = answers[(address >> 3 ^ address >> 10) % count];
    if (answer.type != &type) {
        T* found = dynamic_cast<T*>(object);
        answer = {&type, found ? reinterpret_cast<char*>(found) - reinterpret_cast<char*>(object) : none};
    }
    return answer.place == none ? nullptr : reinterpret_cast<T*>(reinterpret_cast<char*>(object) + answer.place);
}

}
