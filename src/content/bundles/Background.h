#pragma once

#include <chrono>
#include <functional>
#include <future>
#include <stop_token>
#include <utility>

#include "engine/Clock.h"

namespace game {

// Runs work on a thread of its own. A task can wait for it with co_await engine::Until. The destructor asks the work to
// stop, and waits for it.
template <class Result>
class Background {
  public:
    explicit Background(std::function<Result(std::stop_token)> work)
        : m_result(std::async(std::launch::async, std::move(work), m_stop.get_token())) {}
    ~Background() { m_stop.request_stop(); }

    bool IsDone() const {
        // Driven time stands still meanwhile, so that a run doesn't depend on how busy the machine is.
        const std::chrono::seconds wait(engine::Clock::IsManual() ? 20 : 0);
        return m_result.wait_for(wait) == std::future_status::ready;
    }
    Result Take() { return m_result.get(); }

  private:
    std::stop_source m_stop;
    std::future<Result> m_result;
};

}  // namespace game
