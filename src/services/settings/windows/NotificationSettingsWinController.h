#pragma once

#include "services/settings/NotificationConfig.h"
#include "ui/manager/WindowController.h"

namespace game {

// One group of reminders, with its switch and what belongs to it.
class NotificationSettingsSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> categoryTitle{this, "categoryTitle"}, kindsLabel{this, "kindsLabel"};
    engine::Bound<engine::SceneObject> notifButton{this, "notifButton"}, checkMark{this, "checkMark"};

    void Show(const NotificationCategoryConfig& category);

  private:
    void Toggle();

    NotificationCategoryConfig m_category;
};

// Which reminders the player wants. The choice belongs to the player, whatever the device.
class NotificationSettingsWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> notifTable{this, "notifTable"};
    engine::Bound<NotificationSettingsSlotController> notifSlot{this, "notifSlot"};

    void Init() override;
};

}  // namespace game
