#pragma once

#include <functional>
#include <memory>

namespace merivo {

namespace runs {
/// Calls run in reverse order when the engine ends.
void AtEnd(std::function<void()> forget);
void End();
}

/// The state of a class of static functions. It is made on first use and gone with the engine, so that a test which
/// starts another engine finds everything as a new process would.
template <class T>
class PerRun {
public:
    T* operator->() { return &**this; }
    T& operator*() {
        if (!state) {
            state = std::make_unique<T>();
            runs::AtEnd([this] { state.reset(); });
        }
        return *state;
    }
    /// For those who only tidy up and need not make it for that.
    bool Exists() const { return static_cast<bool>(state); }

private:
    std::unique_ptr<T> state;
};

}
