#pragma once

#include <atomic>
#include <exception>
#include <thread>
#include <vector>

namespace merivo {

/// Threads that share a list of jobs with the caller, who waits for its end. They work on plain numbers only: objects
/// of the app belong to the main thread.
class Workers {
public:
    /// As many as the machine has processors, this thread included.
    static Workers& Get();

    /// Fewer jobs than 65,536. When one fails, the others are done all the same, and the caller gets its exception. A
    /// job that shares work itself does that alone, and so does another thread that comes meanwhile.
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
    /// The round, how many jobs it has, and the next of them, in one number: who wakes up late takes none of another
    /// round, so nobody has to wait for all threads.
    std::atomic<uint64_t> state = 0;
    std::atomic<uint32_t> round = 0, done = 0;
    std::atomic<bool> isBusy = false, hasFailed = false;
    std::exception_ptr failure;
};

}
