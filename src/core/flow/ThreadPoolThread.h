#pragma once

#include <functional>
#include <memory>

namespace game {

// One worker thread that runs callbacks one at a time, in the order in which they were queued. It starts with the
// first.
class ThreadPoolThread {
  public:
    ThreadPoolThread();
    ThreadPoolThread(const ThreadPoolThread&) = delete;
    ThreadPoolThread& operator=(const ThreadPoolThread&) = delete;
    virtual ~ThreadPoolThread();  // waits for the callback that is running

    void Enqueue(std::function<void()> callback);
    bool Available() const;  // nothing runs and nothing waits
    bool Alive() const;

    // The callback that is running finishes, those that wait are dropped. What is queued later starts the worker anew.
    void Terminate();
    virtual void Dispose() { Terminate(); }

  private:
    struct Shared;
    std::shared_ptr<Shared> m_shared;  // shared with the running thread
};

}  // namespace game
