/*
 * Lists the reminder categories of the game configuration, one slot for each, and lets the player
 * switch them. Two things decide a tick: the player's own setting, read from the player model, and
 * the device's permission for notifications. Show reads both when a slot is filled. Toggle changes
 * the setting alone, through ReminderSettings, and without the permission it offers a help page
 * instead.
 */
#include "services/settings/windows/NotificationSettingsWinController.h"

#include "app/Main.h"
#include "config/settings/PlatformSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "services/platform/NativeServices.h"
#include "services/platform/UtilWebPages.h"
#include "services/settings/NotificationConfig.h"
#include "services/settings/ReminderSettings.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

namespace {

const engine::TemplateComponent<NotificationSettingsSlotController> s_notificationSlot(
    "NotificationSettingsSlotController");

// The device holds all reminders back: a page tells how to change that.
void OfferNotificationHelp() {
    const std::string& page = GlobalVars::HelpShift_Notification_Help_ANDROID;
    // Without a configured page there is nothing to offer, and the tap has no effect.
    if (page.empty()) return;
    const auto text = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
    // The player answers after this function has returned, so the action carries its own copy of
    // the page's address.
    WinMgr::ShowGenericPopup(
        text("notif_helpshift_title"), text("notif_helpshift_body"),
        [page] {
            WinMgr::HideSettingsWin();
            Util::ShowWebPage(page);
        },
        text("notif_helpshift_ok"), {}, text("notif_helpshift_cancel"));
}

}  // namespace

void NotificationSettingsSlotController::Show(const NotificationCategoryConfig& category) {
    m_category = category;
    const std::string name = ToText(category.id);
    Object().SetName(name);
    categoryTitle->SetText(MiscMessageMgr::GetWithLoc(name));
    std::string kinds;
    // The line break goes before each kind but the first, so the text neither starts nor ends with
    // an empty line.
    for (const TagEnum kind : category.notifications)
        kinds += (kinds.empty() ? "" : "\n") + MiscMessageMgr::GetWithLoc(ToText(kind));
    kindsLabel->SetText(kinds);
    // A category that the player has on shows no tick while the device blocks reminders, yet its
    // setting is kept.
    checkMark->SetActive(Main::pm()->HasNotificationSetting(category.id) &&
                         NativeServices::AllowedLocalNotifications());
    Util::OnTap(notifButton, "notification_setting_" + name, [this] { Toggle(); });
    Object().SetActive(true);
}

void NotificationSettingsSlotController::Toggle() {
    if (!NativeServices::AllowedLocalNotifications()) return OfferNotificationHelp();
    const bool isOn = !Main::pm()->HasNotificationSetting(m_category.id);
    ReminderSettings::SwitchCategory(m_category, isOn);
    checkMark->SetActive(isOn);
}

void NotificationSettingsWinController::Init() {
    WindowController::Init();
    const auto& config = Main::gameConfig().notifConfig;
    // No configuration leaves the table empty.
    if (!config) return;
    for (const NotificationCategoryConfig& category : config->categories)
        Util::AddCopy(*notifSlot, *notifTable).Show(category);
}

REGISTER_WINDOW(NotificationSettingsWinController);

}  // namespace game
