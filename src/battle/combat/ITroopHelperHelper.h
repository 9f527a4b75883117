#pragma once

#include <functional>

#include "engine/Math.h"

namespace game {

// What a unit does with its time. It has one behaviour for the city and one for battles; one of them is current.
class ITroopHelperHelper {
  public:
    virtual ~ITroopHelperHelper() = default;

    virtual void SimTick() = 0;
    virtual void PathTo(engine::Vector3 location, const std::function<void()>& onComplete) = 0;
};

}  // namespace game
