#pragma once

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// A wonder that may take the place of another one: its look, its powers, and what the exchange costs.
class WonderReplaceSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> titleLabel{this, "nameLabel"}, costLabel{this, "costLabel"};
    engine::Bound<engine::Label> citizenLabel{this, "citizenLabel"}, timeLabel{this, "timeLabel"};
    engine::Bound<engine::Image> iconSprite{this, "iconSprite"};
    engine::Bound<engine::SceneObject> infoButton{this, "infoButton"}, descriptionSprite{this, "descriptionSprite"};
    engine::Bound<engine::Label> descriptionLabel{this, "descriptionLabel"};

    void Init(EntityController& wonder, TagEnum type);

  private:
    void OnTap() const;

    engine::Ref<EntityController> ec;  // the wonder that goes
    TagEnum m_type{};
};

// Lets the player choose another wonder of the same age.
class WonderReplaceWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> wonderSlotContainer{this, "wonderSlotContainer"};
    engine::Bound<WonderReplaceSlotController> wonderSlot{this, "wonderSlot"};
    engine::Bound<engine::Label> desc{this, "desc"}, selectLabel{this, "selectLabel"};

    void Init() override;
    void OnShow(EntityController& wonder);
};

}  // namespace game
