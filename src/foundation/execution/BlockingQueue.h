#pragma once

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace merivo {

/// Brings things from other threads to the one that takes them out. When it is full, those who add wait for room.
template <class T>
class BlockingQueue {
public:
    explicit BlockingQueue(size_t maxSize) : maxSize(maxSize) {}

    size_t Count() const {
        std::lock_guard guard(lock);
        return queue.size();
    }
    /// Drops the item when the queue is closed.
    void Enqueue(T item) {
        std::unique_lock guard(lock);
        // Whoever takes things out would wait for itself.
        changed.wait(guard, [&] { return isClosed || queue.size() < maxSize || taker == std::this_thread::get_id(); });
        if (isClosed) return;
        queue.push_back(std::move(item));
        changed.notify_all();
    }
    /// Waits until there is one.
    T Dequeue() {
        std::unique_lock guard(lock);
        changed.wait(guard, [&] { return !queue.empty(); });
        T item = std::move(queue.front());
        queue.pop_front();
        changed.notify_all();
        return item;
    }

    /// This thread takes out from now on.
    void Open() {
        std::lock_guard guard(lock);
        taker = std::this_thread::get_id();
        isClosed = false;
    }
    /// Nobody takes out any more: whoever waits goes on, and what is there is dropped.
    void Close() {
        std::deque<T> dropped;
        std::lock_guard guard(lock);
        isClosed = true;
        dropped.swap(queue);
        changed.notify_all();
    }

private:
    mutable std::mutex lock;
    std::condition_variable changed;
    std::deque<T> queue;
    const size_t maxSize;
    std::thread::id taker;
    bool isClosed = false;
};

}
