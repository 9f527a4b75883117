#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "battle/training/windows/RepeatingButton.h"
#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

class DisplayTroopsWinController;

// One thing that the player owns: a troop kind, a tactic, all mercenaries or all donated troops.
struct OwnedArmyItem {
    TagEnum kind{};  // of the troop or the tactic, or mercenary_army, or donated_troops
    int32_t count = 0;
    std::string picture;
    bool canRemove = true, showsCount = true;
};

// A slot of the owned army. A tap opens a bubble with a button to explain it and one to remove it.
class DisplayTroopsSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    engine::Bound<engine::Image> frontSprite{this, "frontSprite"};
    engine::Bound<engine::Label> countLabel{this, "countLabel"};
    Part infoRemoveBubble{this, "infoRemoveBubble"}, infoButton{this, "infoButton"};
    engine::Bound<RepeatingButton> removeButton{this, "removeButton"};

    void Set(const OwnedArmyItem& item, DisplayTroopsWinController& list);

  private:
    void OnTap();
    void TryRemove();

    OwnedArmyItem m_item;
    engine::Ref<DisplayTroopsWinController> m_list;
};

// The strip with the owned army that each training window has.
class DisplayTroopsWinController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> grid{this, "grid"}, slot{this, "slot"}, noArmyLabel{this, "noArmyLabel"};

    static std::vector<OwnedArmyItem> GetOwnedArmy();

    void UpdateUI();
    void OnDisable() override { troopToRemove = TagEnum::NULL_TAG; }

    TagEnum troopToRemove{};  // whose bubble is open
};

}  // namespace game
