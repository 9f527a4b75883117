#pragma once

#include <cstdint>

#include "ui/manager/WindowController.h"
#include "world/items/Consumable.h"
#include "world/items/ConsumableInventoryConfig.h"

namespace game {

class EntityController;

// One consumable of the archive's window: how many the player has, and whether the archive allows it yet.
class ConsumableSlotController : public engine::Controller {
  public:
    using Text = engine::Bound<engine::Label>;

    Text nameLabel{this, "nameLabel"}, amountLabel{this, "amountLabel"}, requiresLabel{this, "requiresLabel"};
    engine::Bound<engine::Image> iconSprite{this, "iconSprite"}, backingSprite{this, "backingSprite"};
    engine::Bound<engine::SceneObject> infoButton{this, "infoButton"};

    void Setup(const Consumable& item, int32_t count, const EntityController& archive);
    void SetupForVideoRewards(const Consumable& item);

  private:
    void Show(const Consumable& item, const std::string& imageId, int32_t count, bool isLive);
};

// The player's speed-ups and manuals, a tab for each.
class ArchiveInventoryWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    Part speedUpTab{this, "speedUpTab"}, speedUpTabActive{this, "speedUpTabActive"};
    Part manualsTab{this, "manualsTab"}, manualsTabActive{this, "manualsTabActive"};
    Part speedUpButton{this, "speedUpButton"}, helperTextLabel{this, "helperTextLabel"}, grid{this, "grid"};
    engine::Bound<engine::ScrollView> speedUpWin{this, "speedUpWin"};
    engine::Bound<ConsumableSlotController> slot{this, "consumableSlot"};

    void Init() override;
    void Show(TagEnum category);
    void Refresh();  // the list stays where the player has scrolled to

  private:
    void SetupTab(const ConsumableInventoryConfig::TabConfig& tab, const EntityController& archive);
    void SetupGroup(const ConsumableInventoryConfig::GroupConfig& group, TagEnum category,
                    const EntityController& archive);

    TagEnum m_category{};
};

}  // namespace game
