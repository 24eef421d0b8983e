#pragma once

#include <atomic>

namespace merivo {

/// A function of a library that comes with its first call.
template <class>
class LateFunction;

/// Throws when the machine doesn't have it.
void* LoadFunction(const char* library, const char* name);

template <class Result, class... Args>
class LateFunction<Result(Args...)> {
public:
    constexpr LateFunction(const char* library, const char* name) : library(library), name(name) {}
    Result operator()(Args... args) const {
        std::atomic_ref shared(function); // several threads may be the first
        auto known = shared.load(std::memory_order_relaxed);
        if (!known) shared = known = reinterpret_cast<Result (*)(Args...)>(LoadFunction(library, name));
        return known(args...);
    }

private:
    const char *library, *name;
    mutable Result (*function)(Args...) = nullptr;
};

}
