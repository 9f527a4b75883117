#pragma once

#include "engine/Math.h"

namespace game {

// Walks a straight line in equal steps. The first point is the start; the last one lies at least a step before the end.
class LineHelper {
  public:
    LineHelper(engine::Vector3 start, engine::Vector3 end, float segmentWidth)
        : m_nextPoint(start),
          m_direction((end - start).Normalized() * segmentWidth),
          m_numSegments(engine::RoundTowardZero((end - start).Length() / segmentWidth)) {}

    bool Done() const { return m_segmentCount > 0 && m_segmentCount >= m_numSegments; }
    engine::Vector3 Next() {
        const engine::Vector3 point = m_nextPoint;
        if (++m_segmentCount < m_numSegments) m_nextPoint += m_direction;
        return point;
    }

  private:
    engine::Vector3 m_nextPoint, m_direction;
    int32_t m_numSegments, m_segmentCount = 0;
};

}  // namespace game
