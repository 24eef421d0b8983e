#include "engine/time/AsyncOperation.h"

#include "engine/core/PerRun.h"
#include "engine/log/Console.h"

namespace merivo {

static PerRun<std::vector<Ref<AsyncOperation>>> running;

void AsyncOperation::Describe(TypeBuilder<AsyncOperation>& type) { type.Refers(&AsyncOperation::completed); }

void AsyncOperation::Start() { running->push_back(this); }

void AsyncOperation::Complete() {
    isDone = true;
    try {
        completed.Invoke(this);
    } catch (...) {
        Console::Exception(std::current_exception(), this);
    }
    completed.Clear();
}

void AsyncOperations::Step() {
    // What begins meanwhile has its first turn in the next frame.
    auto current = *running;
    for (auto& operation : current) {
        bool isOver = true;
        try {
            isOver = operation->Work();
        } catch (...) {
            Console::Exception(std::current_exception(), operation);
        }
        if (!isOver) continue;
        std::erase(*running, operation);
        operation->Complete();
    }
}

}
