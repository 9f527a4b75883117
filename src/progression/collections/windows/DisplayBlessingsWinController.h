#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"

namespace game {

class EntityController;

// One blessing that is in force, with the time that it has left, or one coalition. A tap explains it. For a
// coalition, it first offers to disband it.
class DisplayBlessingsSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Image> m_frontSprite{this, "frontSprite"};
    engine::Bound<engine::Label> m_timerLabel{this, "blessingTimerLabel"};
    engine::Bound<engine::SceneObject> infoRemoveBubble{this, "infoRemoveBubble"};
    engine::Bound<engine::SceneObject> infoButton{this, "infoButton"}, removeButton{this, "removeButton"};

    void Init(EntityController& blessing);
    void FixedUpdate() override { UpdateCount(); }
    void HideInfoBubble() { infoRemoveBubble->SetActive(false); }

  private:
    void UpdateCount();
    void OnClick();
    void ShowInfo() const;
    void AskToRemoveCoalition() const;
    static void TryToRemoveCoalition(TagEnum coalition);

    engine::Ref<EntityController> m_ec;
    TagEnum m_coalition{};  // the kind, not the entity, as the embassy recreates its flags with each change
    int32_t m_count = -1;   // the seconds that are shown
};

// The panel of the collections window that lists what is in force.
class DisplayBlessingsWinController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> grid{this, "blessingGrid"}, noneLabel{this, "noneLabel"};
    engine::Bound<DisplayBlessingsSlotController> slot{this, "blessingSlot"};

    void UpdateUI(const EntityController& tradeBuilding, bool isTempleBattlePrep);

  private:
    void Add(EntityController& blessing);
    void Fill(const EntityController& tradeBuilding, bool isTempleBattlePrep);
};

}  // namespace game
