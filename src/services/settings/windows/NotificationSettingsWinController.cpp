#include "services/settings/windows/NotificationSettingsWinController.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/PlatformSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "services/platform/NativeServices.h"
#include "services/platform/UtilWebPages.h"
#include "services/settings/NotificationConfig.h"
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
    if (page.empty()) return;
    const auto text = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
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
    m_category = category.id;
    m_kinds = category.notifications;
    Object().SetName(ToText(m_category));
    categoryTitle->SetText(MiscMessageMgr::GetWithLoc(ToText(m_category)));
    std::string kinds;
    for (const TagEnum kind : m_kinds) kinds += (kinds.empty() ? "" : "\n") + MiscMessageMgr::GetWithLoc(ToText(kind));
    kindsLabel->SetText(kinds);
    checkMark->SetActive(Main::pm()->HasNotificationSetting(m_category) && NativeServices::AllowedLocalNotifications());
    Util::OnTap(notifButton, "notification_setting_" + ToText(m_category), [this] { Toggle(); });
    Object().SetActive(true);
}

void NotificationSettingsSlotController::Toggle() {
    if (!NativeServices::AllowedLocalNotifications()) return OfferNotificationHelp();
    PlayerModel& player = *Main::pm();
    const bool isOn = !player.HasNotificationSetting(m_category);
    std::vector<TagEnum> all = m_kinds;
    all.push_back(m_category);
    for (const TagEnum kind : all) isOn ? player.RemoveNotificationSetting(kind) : player.AddNotificationSetting(kind);
    checkMark->SetActive(isOn);
    Main::SavePlayerModel();
}

void NotificationSettingsWinController::Init() {
    WindowController::Init();
    const auto& config = Main::gameConfig().notifConfig;
    if (!config) return;
    for (const NotificationCategoryConfig& category : config->categories)
        Util::AddCopy(*notifSlot, *notifTable).Show(category);
}

REGISTER_WINDOW(NotificationSettingsWinController);

}  // namespace game
