/*
 * Gives engine::Stopwatch a name in namespace game, adding no members.
 */
#pragma once

#include "engine/Stopwatch.h"

namespace game {

class KRBStopWatch : public engine::Stopwatch {};

}  // namespace game
