#pragma once

#include <cstdint>

#include "engine/Math.h"
#include "world/entity/EntityHelper.h"

namespace game {

class ExpeditionBoatHelperConfig {};  // a marker

// The ship at the dock. It sails out when the last expedition at home leaves, and a new one comes in when one is back.
// The port makes it, and it isn't saved.
class ExpeditionBoatHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Arrive();     // from the sea
    void PutAtDock();  // at once
    void Depart();     // to the edge of the map, where it goes
    bool IsAtDock() const { return m_course == Course::Docked; }
    bool IsLeaving() const { return m_course == Course::Out; }

    int GetLevel() const override { return m_level; }
    void SetLevel(int level) override { m_level = level; }
    void Reset() override;
    void SimTick() override;

  private:
    enum class Course : uint8_t { Docked, In, Out };
    void SetSail(Course course, engine::Vector3 destination);

    Course m_course = Course::Docked;
    engine::Vector3 m_place, m_destination;
    int m_level = 1;
    bool m_isFading = false;
};

}  // namespace game
