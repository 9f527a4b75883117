/*
 * Runs coroutines as tasks that belong to components. Tasks::Start wraps a coroutine in a TaskRun
 * and runs its first stretch at once; each co_await of a WaitFor then files the run in the list or
 * queue for its kind of wait. The frame loop's calls take out what is due, sort it by start order
 * and resume it. A TaskRun is freed when its coroutine ends or it is stopped, and the lists skip
 * references that have become empty.
 */
#include "engine/Task.h"

#include <algorithm>
#include <memory>
#include <queue>
#include <string>
#include <vector>

#include "engine/Clock.h"
#include "engine/Component.h"
#include "engine/Report.h"
#include "engine/SceneState.h"

namespace engine {

// One started task with everything that it awaits. Freed only while it isn't running.
class TaskRun : public Referable {
  public:
    TaskRun(Component* owner, uint64_t order, Task task) : owner(owner), order(order), m_task(std::move(task)) {
        // The promise has to know its run, since a wait finds the run through it. Awaited tasks
        // get the same pointer passed on.
        m_task.m_handle.promise().run = this;
        next = m_task.m_handle;
    }
    void Resume() {
        running = true;
        // The handle is taken out before resuming, because the next wait writes a new one while
        // resume is still on its way.
        std::exchange(next, {}).resume();
        running = false;
    }
    // Asks the outermost coroutine; an awaited one that ends only hands control back to the one
    // that awaits it.
    bool IsDone() const { return m_task.m_handle.done(); }
    std::exception_ptr Error() const { return m_task.m_handle.promise().error; }

    Component* owner;
    const uint64_t order;
    // Kept equal to the position in the owner's list, so Detach needs no search.
    size_t indexInOwner = 0;
    std::coroutine_handle<> next;  // what to resume: the innermost waiting task
    std::function<bool()> condition;
    bool running = false;
    bool stopped = false;
    std::string place;  // for messages, when the owner ended while the task ran

  private:
    Task m_task;
};

namespace {

struct Sleeper {
    double due;
    uint64_t order;
    Ref<TaskRun> run;
    // The earliest due time comes out on top with std::greater; equal times go by start order.
    bool operator>(const Sleeper& other) const { return due != other.due ? due > other.due : order > other.order; }
};
using SleeperQueue = std::priority_queue<Sleeper, std::vector<Sleeper>, std::greater<>>;

using TaskList = std::vector<Ref<TaskRun>>;

struct TaskSchedule {
    uint64_t started = 0;
    // Runs that haven't been freed yet.
    size_t count = 0;
    TaskList frame, fixedStep, endOfFrame;
    TaskList spare;  // keeps its memory for the next list that runs
    SleeperQueue game, real;
};

TaskSchedule& Schedule() {
    static auto* schedule = new TaskSchedule;  // components that end at exit still stop their tasks
    return *schedule;
}

void Detach(TaskRun* run) {
    if (!run->owner) return;
    auto& tasks = ComponentAccess::TasksOf(*run->owner);
    // The last task fills the place and learns its new index: removing a from a, b, c leaves c, b.
    tasks[run->indexInOwner] = tasks.back();
    tasks[run->indexInOwner]->indexInOwner = run->indexInOwner;
    tasks.pop_back();
    run->owner = nullptr;
}

// Doesn't search the waiting lists: they hold references, and ResumeAll passes over the empty
// ones.
void Free(TaskRun* run) {
    Detach(run);
    --Schedule().count;
    delete run;
}

void ReportTaskError(const std::exception_ptr& error, const std::string& place) {
    try {
        // Throwing it again is the way to get at the message of a stored exception.
        std::rethrow_exception(error);
    } catch (const std::exception& e) {
        ReportException("a task of " + place, e.what());
    } catch (...) {
        ReportException("a task of " + place, "unknown error");
    }
}

void ResumeRun(TaskRun* run) {
    run->Resume();
    if (!run->IsDone() && !run->stopped) return;
    // A task stopped from inside has lost its owner by now, so the message uses the place noted by
    // Stop.
    if (run->IsDone() && run->Error()) ReportTaskError(run->Error(), run->owner ? run->owner->Place() : run->place);
    Free(run);
}

// In the order in which the tasks were started, whatever they waited for.
void ResumeAll(TaskList& due) {
    std::sort(due.begin(), due.end(), [](const auto& a, const auto& b) {
        const TaskRun *x = a.Get(), *y = b.Get();
        // Empty references go to the end and count as equal among themselves, which keeps the
        // order valid for std::sort.
        return x && y ? x->order < y->order : x && !y;
    });
    for (const auto& task : due) {
        TaskRun* run = task.Get();
        // Looked up anew for each entry, since a task resumed earlier in this loop may have
        // stopped this one.
        if (!run || run->stopped) continue;
        if (run->condition) {
            bool holds = true;
            try {
                holds = run->condition();
            } catch (...) {
                ReportTaskError(std::current_exception(), run->owner ? run->owner->Place() : "");
                // An error in the condition ends the task; it isn't thrown into the coroutine.
                if (task) TaskHandle(run).Stop();
                continue;
            }
            if (!task) continue;  // the condition ended its own task
            if (!holds) {
                // The frame list was swapped out before this pass, so the condition is asked again
                // in the next frame and not in this loop.
                Schedule().frame.push_back(task);
                continue;
            }
            // Left in place, it would be asked again after a later wait of another kind.
            run->condition = nullptr;
        }
        ResumeRun(run);
    }
}

void TakeDue(SleeperQueue& sleepers, double now, TaskList& due) {
    while (!sleepers.empty() && sleepers.top().due <= now) {
        due.push_back(sleepers.top().run);
        sleepers.pop();
    }
}

// Tasks that start waiting during this pass are resumed in the next one.
TaskList TakeWaiting(TaskList& waiting) {
    // Leaves spare empty, and the waiting list gets that emptied memory by the swap. Thus two
    // buffers take turns instead of being allocated each frame.
    TaskList due = std::exchange(Schedule().spare, {});
    due.swap(waiting);
    return due;
}

void ResumeWaiting(TaskList due) {
    ResumeAll(due);
    due.clear();
    Schedule().spare = std::move(due);
}

}  // namespace

void WaitFor::await_suspend(Task::Handle handle) {
    TaskRun* run = handle.promise().run;
    // The handle may belong to an awaited task deep inside; resuming must go on there and not in
    // the outermost one.
    run->next = handle;
    TaskSchedule& schedule = Schedule();
    switch (kind) {
        case Wait::Frame:
            schedule.frame.push_back(run);
            break;
        case Wait::FixedStep:
            schedule.fixedStep.push_back(run);
            break;
        case Wait::EndOfFrame:
            schedule.endOfFrame.push_back(run);
            break;
        case Wait::GameSeconds:
            // The time counts from this moment, not from when the wait was built.
            schedule.game.push({Clock::Time() + seconds, run->order, run});
            break;
        case Wait::RealSeconds:
            schedule.real.push({Clock::RealTime() + seconds, run->order, run});
            break;
        case Wait::Condition:
            run->condition = std::move(condition);
            // Conditions share the frame list; ResumeAll tells them apart by the condition that is
            // set.
            schedule.frame.push_back(run);
            break;
    }
}

TaskHandle::TaskHandle(TaskRun* run) : m_run(run) {}

void TaskHandle::Stop() {
    TaskRun* run = m_run.Get();
    if (!run || run->stopped) return;
    // A coroutine can't be destroyed while it executes, so here it is only marked, and ResumeRun
    // frees it once control comes back.
    if (run->running) {
        run->stopped = true;  // freed as soon as it waits
        // Handles show the task as ended from now on, though its stretch still runs to the next
        // wait.
        run->InvalidateRefs();
        // Has to come before Detach, which clears the owner.
        if (run->owner) run->place = run->owner->Place();
        Detach(run);
    } else {
        Free(run);
    }
}

bool TaskHandle::IsRunning() const {
    return static_cast<bool>(m_run);
}

TaskHandle Tasks::Start(Component* owner, Task task) {
    TaskSchedule& schedule = Schedule();
    auto* run = new TaskRun(owner, ++schedule.started, std::move(task));
    auto& tasks = ComponentAccess::TasksOf(*owner);
    run->indexInOwner = tasks.size();
    tasks.push_back(run);
    ++schedule.count;
    // Made before the first stretch runs, as that may already end and free the run; the handle is
    // then returned empty.
    const TaskHandle handle(run);
    ResumeRun(run);
    return handle;
}

void Tasks::StopAll(Component* owner) {
    // Stop takes the task out of this list in either case, so the loop comes to an end.
    auto& tasks = ComponentAccess::TasksOf(*owner);
    while (!tasks.empty()) TaskHandle(tasks.back()).Stop();
}

void Tasks::RunFrame() {
    TaskSchedule& schedule = Schedule();
    // Sleepers that are due join the frame's list, so that one sort puts them all in start order.
    TaskList due = TakeWaiting(schedule.frame);
    TakeDue(schedule.game, Clock::Time(), due);
    TakeDue(schedule.real, Clock::RealTime(), due);
    ResumeWaiting(std::move(due));
}

void Tasks::RunFixedStep() {
    ResumeWaiting(TakeWaiting(Schedule().fixedStep));
}

void Tasks::RunEndOfFrame() {
    ResumeWaiting(TakeWaiting(Schedule().endOfFrame));
}

size_t Tasks::Count() {
    return Schedule().count;
}

}  // namespace engine
