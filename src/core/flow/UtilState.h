#pragma once

#include <cstdint>

#include "core/collections/SmallerDictionary.h"

// Counters and flags of Util that live as long as the process.
namespace game::Util {

inline SmallerDictionary<int32_t, int32_t> m_numHealParticles;  // heal animations that run, by id
inline int32_t m_numActiveHealParticles = 0;
inline bool m_fixingRoadLevels = false;

inline SmallerDictionary<int32_t, int32_t> randomCounter;  // draws of a frame
inline int32_t randomCounterTargetFrame = -1;              // the frame whose draws are logged

}  // namespace game::Util
