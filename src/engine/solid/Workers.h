#pragma once

#include <atomic>
#include <functional>
#include <thread>
#include <vector>

namespace merivo {

/// Threads that share a list of jobs with the caller, who waits for its end. They work on plain numbers only: objects
/// of the app belong to the main thread.
class Workers {
public:
    /// As many as the machine has processors, this thread included.
    static Workers& Get();

    template <class Job>
    void Run(size_t count, const Job& job) {
        Share(count, [](const void* job, size_t index) { (*static_cast<const Job*>(job))(index); }, &job);
    }

private:
    using Call = void (*)(const void* job, size_t index);
    explicit Workers(unsigned count);
    void Share(size_t count, Call newCall, const void* newJob);
    void Wait();
    void Work();

    std::vector<std::thread> threads;
    Call call = nullptr;
    const void* job = nullptr;
    size_t jobs = 0;
    std::atomic<size_t> next = 0;
    std::atomic<unsigned> round = 0;
    std::atomic<int> busy = 0;
};

}
