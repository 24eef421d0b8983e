#pragma once

#include <array>
#include <cstdint>
#include <string_view>

namespace merivo {

struct EnumMember {
    std::string_view name;
    int64_t value;
};

}

namespace merivo::names {

// The compiler writes template arguments into the name of a function; that is where names come from, so that nobody
// writes them a second time.

template <class T>
constexpr std::string_view OfFunctionWithType() {
    return __PRETTY_FUNCTION__;
}
template <auto value>
constexpr std::string_view OfFunctionWithValue() {
    return __PRETTY_FUNCTION__;
}

constexpr std::string_view Cut(std::string_view function, std::string_view marker) {
    size_t start = function.find(marker) + marker.size();
    size_t end = function.size() - 1;
    // GCC adds what std::string_view stands for, behind a semicolon.
    int depth = 0;
    for (size_t i = start; i < end; i++) {
        char c = function[i];
        if (c == '<' || c == '(' || c == '{') depth++;
        if (c == '>' || c == ')' || c == '}') depth--;
        if (c == ';' && depth == 0) return function.substr(start, i - start);
    }
    return function.substr(start, end - start);
}

/// "merivo::minigames::RankingPanel"
template <class T>
constexpr std::string_view Qualified() {
    return Cut(OfFunctionWithType<T>(), "T = ");
}

constexpr std::string_view LastPart(std::string_view name) {
    int depth = 0;
    size_t start = 0;
    for (size_t i = 0; i < name.size(); i++) {
        if (name[i] == '<' || name[i] == '(' || name[i] == '{') depth++;
        if (name[i] == '>' || name[i] == ')' || name[i] == '}') depth--;
        if (depth == 0 && name[i] == ':') start = i + 1;
    }
    return name.substr(start);
}

/// "RankingPanel", without namespace and template arguments.
template <class T>
constexpr std::string_view Simple() {
    std::string_view name = LastPart(Qualified<T>());
    return name.substr(0, name.find('<'));
}

/// The name of a method or an enumerator; empty for a number that no enumerator has.
template <auto value>
constexpr std::string_view OfValue() {
    std::string_view name = Cut(OfFunctionWithValue<value>(), "value = ");
    if (size_t end = name.rfind(')') + 1; name.starts_with('(') && end < name.size()) {
        if ((name[end] >= '0' && name[end] <= '9') || name[end] == '-') return {};
    }
    while (name.ends_with(')')) name.remove_suffix(1);
    return LastPart(name);
}

constexpr int64_t Candidate(int i) { return i < 128 ? i - 2 : int64_t{1} << (i - 128 + 7); }

/// Enumerators from -2 to 125, and single flags above that.
template <class E>
constexpr auto Enumerators() {
    constexpr int count = sizeof(E) == 1 ? 128 : 128 + 24;
    return []<int... i>(std::integer_sequence<int, i...>) {
        return std::array<EnumMember, count>{EnumMember{OfValue<static_cast<E>(Candidate(i))>(), Candidate(i)}...};
    }(std::make_integer_sequence<int, count>());
}

}
