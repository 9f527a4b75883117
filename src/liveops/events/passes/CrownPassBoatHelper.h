#pragma once

#include <cstdint>
#include <optional>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"
#include "world/visitors/ShipVoyage.h"

namespace game {

class CrownPassBoatHelperConfig {};           // a marker
class CrownPassBoatContainerHelperConfig {};  // likewise

// The royal ship, as it is seen. It sails to the dock, waits there, and leaves when its cargo was claimed. What moves
// on the map is its container; this is a part of that, and ticks with it.
class CrownPassBoatHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Embark(EntityController& container);  // from where that is now
    void Depart();
    bool IsAtDock() const { return m_course == Course::Docked; }
    bool IsLeaving() const { return m_course == Course::Out; }

    int GetLevel() const override { return m_level; }
    void SetLevel(int level) override { m_level = level; }
    void Reset() override;
    void SimTick() override;

  private:
    enum class Course : uint8_t { In, Docked, Out };

    void ShowSailing(bool isSailing);
    void Land();

    engine::Ref<EntityController> m_boatContainer;
    std::optional<ShipVoyage> m_voyage;
    Course m_course = Course::In;
    int m_level = 1;
    bool m_isFading = false;
};

class CrownPassBoatContainerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    EntityController* GetBoat() const;  // null before its group "boat" shows

    void OnAddedToSimulation() override;
    void SimTick() override;
};

}  // namespace game
