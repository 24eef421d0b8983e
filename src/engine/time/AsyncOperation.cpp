#include "engine/time/AsyncOperation.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

static PerRun<std::vector<Ref<AsyncOperation>>> operations;

void AsyncOperation::Describe(TypeBuilder<AsyncOperation>& type) { type.Refers(&AsyncOperation::completed); }

void AsyncOperation::Start() { operations->push_back(this); }

void AsyncOperation::Complete() {
    isDone = true;
    Console::Guard(this, [&] { completed.Invoke(this); });
    completed.Clear();
}

void AsyncOperations::Step() {
    // What begins meanwhile has its first turn in the next frame.
    auto current = *operations;
    // Those that load something may take long, and share what a frame can spare; each frame has time for one of them.
    constexpr auto Spare = std::chrono::milliseconds(8);
    const auto start = std::chrono::steady_clock::now();
    bool hasLoaded = false;
    for (auto& operation : current) {
        const bool isCall = operation->GetType().IsA(TypeOf<LaterCall>());
        if (!isCall && std::exchange(hasLoaded, true) && std::chrono::steady_clock::now() - start > Spare) continue;
        bool isOver = true;
        Console::Guard(operation, [&] { isOver = operation->Work(); });
        if (!isOver) continue;
        std::erase(*operations, operation);
        operation->Complete();
    }
}

}
