#pragma once

#include <coroutine>
#include <exception>
#include <functional>
#include <utility>

#include "engine/Ref.h"

namespace engine {

class Component;
class TaskRun;

// The return type of a cooperative task: a coroutine that runs only once a component starts it or another task awaits
// it.
//
//     Task Shop::Blink() {
//         co_await Seconds(0.5f);
//         ...
//     }
//     StartTask(Blink());          // the first stretch runs inside this call
//
// Parameters are kept by the task, so take them by value; references must outlive it.
class [[nodiscard]] Task {
  public:
    struct promise_type;
    using Handle = std::coroutine_handle<promise_type>;

    Task(Task&& other) noexcept : m_handle(std::exchange(other.m_handle, {})) {}
    Task& operator=(Task&& other) noexcept {
        std::swap(m_handle, other.m_handle);
        return *this;
    }
    ~Task() {
        if (m_handle) m_handle.destroy();
    }

    // Awaiting a task runs it as a part of the task that awaits it; its error goes on to there.
    auto operator co_await() && noexcept;

  private:
    friend class TaskRun;
    explicit Task(Handle handle) : m_handle(handle) {}
    Handle m_handle;
};

// A task that was started. Harmless to keep and to stop after it has ended.
class TaskHandle {
  public:
    TaskHandle() = default;
    explicit TaskHandle(TaskRun* run);
    void Stop();  // also from inside the task itself: it then ends at its next wait
    bool IsRunning() const;

  private:
    Ref<TaskRun> m_run;
};

enum class Wait : uint8_t { Frame, FixedStep, EndOfFrame, GameSeconds, RealSeconds, Condition };

struct WaitFor {
    Wait kind = Wait::Frame;
    double seconds = 0;
    std::function<bool()> condition;

    bool await_ready() const noexcept { return false; }
    void await_suspend(Task::Handle handle);
    void await_resume() const noexcept {}
};

inline WaitFor NextFrame() {
    return {};
}
inline WaitFor NextFixedStep() {
    return {Wait::FixedStep, 0, nullptr};
}  // after the step's callbacks
inline WaitFor EndOfFrame() {
    return {Wait::EndOfFrame, 0, nullptr};
}
inline WaitFor Seconds(double seconds) {
    return {Wait::GameSeconds, seconds, nullptr};
}
inline WaitFor RealSeconds(double seconds) {
    return {Wait::RealSeconds, seconds, nullptr};
}
// Asked once a frame, the first time in the next frame.
inline WaitFor Until(std::function<bool()> condition) {
    return {Wait::Condition, 0, std::move(condition)};
}
inline WaitFor Until(TaskHandle task) {
    return Until([task] { return !task.IsRunning(); });
}

struct Task::promise_type {
    TaskRun* run = nullptr;
    std::coroutine_handle<> awaiting;  // the task that waits for this one, if any
    std::exception_ptr error;

    Task get_return_object() { return Task(Handle::from_promise(*this)); }
    std::suspend_always initial_suspend() noexcept { return {}; }
    auto final_suspend() noexcept {
        struct Resume {
            bool await_ready() noexcept { return false; }
            std::coroutine_handle<> await_suspend(Handle handle) noexcept {
                const auto awaiting = handle.promise().awaiting;
                return awaiting ? awaiting : std::noop_coroutine();
            }
            void await_resume() noexcept {}
        };
        return Resume{};
    }
    void return_void() {}
    void unhandled_exception() { error = std::current_exception(); }
};

inline auto Task::operator co_await() && noexcept {
    struct Awaiter {
        Handle child;
        bool await_ready() noexcept { return !child; }
        Handle await_suspend(Handle parent) noexcept {
            child.promise().run = parent.promise().run;
            child.promise().awaiting = parent;
            return child;
        }
        void await_resume() {
            if (child && child.promise().error) std::rethrow_exception(child.promise().error);
        }
    };
    return Awaiter{m_handle};
}

// Resumes what is due. Called by the frame loop.
namespace Tasks {
TaskHandle Start(Component* owner, Task task);
void StopAll(Component* owner);
void RunFrame();
void RunFixedStep();
void RunEndOfFrame();
size_t Count();
}  // namespace Tasks

}  // namespace engine
