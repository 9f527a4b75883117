#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class EventFillableBuildingHelperConfig {};  // a marker

// The look of a workshop: full of presents, or empty until the next one is ready. It isn't saved; the workshop tells
// it.
class EventFillableBuildingHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void SetRegenerating();  // empty
    void FinishRegenerating();

    void Reset() override { m_isFull = true; }
    void UpdateDisplay(bool forceSimulation) override;

  private:
    bool m_isFull = true;
};

}  // namespace game
