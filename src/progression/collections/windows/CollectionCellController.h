#pragma once

#include <cstdint>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"

// Small widgets of one trade good; data/ui/collections/tradeParts.ui has their templates. A tap explains the good.
namespace game {

// How many of a good the player holds.
class CollectionCellController : public engine::Controller {
  public:
    engine::Bound<engine::Image> iconSprite{this, "iconSprite"};
    engine::Bound<engine::Label> amountlabel{this, "amountlabel"};
    engine::Bound<engine::Label> nameLabel{this, "nameLabel", engine::Need::Optional};

    void Init(TagEnum type);
    void UpdateUI();

  private:
    TagEnum m_type{};
};

// How many of a good or a museum currency the player holds of those that a recipe needs.
class CollectionSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Image> iconSprite{this, "iconSprite"};
    engine::Bound<engine::Label> amountlabel{this, "amountlabel"}, nameLabel{this, "nameLabel"};

    void Init(TagEnum type, int32_t amountNeeded);
    void UpdateUI();
    void OnEnable() override { UpdateUI(); }

  private:
    TagEnum m_type{};
    int32_t m_amountNeeded = 0;
};

}  // namespace game
