#pragma once

#include "engine/Ref.h"
#include "engine/ui/Bound.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// A technology or a wonder is finished. The player's answer makes it take effect.
class EventCompleteWinController : public WindowController {
  public:
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel"}, okLabel{this, "okLabel"};
    engine::Bound<engine::SceneObject> okButton{this, "okButton"};
    engine::Bound<engine::SceneObject> techPanel{this, "techPanel"}, wonderPanel{this, "wonderPanel"};
    engine::Bound<engine::Image> expansionSprite{this, "expansionSprite"}, techSprite{this, "techSprite"};
    engine::Bound<engine::Image> bookSprite{this, "bookSprite"}, iconSprite{this, "iconSprite"};

    void Init() override;
    void SetWonder(EntityController& wonder);
    void SetTech(EntityController& library);  // of the research that ends first

  private:
    void ShowPanel(EntityController& entity, bool isTech);
    void OnOk();

    engine::Ref<EntityController> m_ec;
    bool m_isTech = false;
};

}  // namespace game
