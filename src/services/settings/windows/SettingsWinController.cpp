/*
 * Runs the settings panel and the functions that open the windows around it. ShowSettingsWin shows
 * the window and calls UpdateUI, which sets up the taps once, slides the panel in and brings each
 * row up to date. The flag panelShown, not the window's being active, tells whether the panel
 * counts as open: SlideOut clears it first and hides the window only when the slide has ended. The
 * account button is refreshed in FixedUpdate too, since logins and logouts end at their own time.
 */
#include "services/settings/windows/SettingsWinController.h"

#include <utility>

#include "app/Main.h"
#include "app/loading/MainContent.h"
#include "config/settings/CitySettings.h"
#include "config/settings/DeviceSettings.h"
#include "config/settings/PlatformSettings.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/UtilPlatform.h"
#include "core/log/DBG.h"
#include "engine/Tween.h"
#include "engine/ui/Widgets.h"
#include "player/session/Player.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/platform/CountryMgr.h"
#include "services/platform/Kite.h"
#include "services/platform/KiteHelper.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/settings/windows/WinMgrSettings.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {

namespace {

constexpr float AWAY = 620;  // where the panel can't be seen

std::string SettingsText(std::string_view id) {
    return MiscMessageMgr::GetWithLoc(id);
}

// Asian languages need their switch in GlobalVars; the 1337 one is never offered, whatever the
// switch says.
bool IsOfferedLanguage(const std::string& code) {
    if (LocMgr::IsAsianLanguage(code) && !GlobalVars::UnlockAsianLanguages) return false;
    return !LocMgr::Is1337(code);
}

}  // namespace

void SettingsWinController::Init() {
    Util::OnTap(closeButton, "settings_close", [this] { SlideOut(); });
    Util::OnTap(musicButton, "settings_music", [this] {
        Player& player = *Main::player();
        // The player's setting is changed first, and the music and the ticks then follow what it
        // reads back.
        player.SetMusicEnabled(!player.IsMusicEnabled());
        AudioMgr::ToggleMusic(player.IsMusicEnabled());
        SetAudioButtonState();
    });
    Util::OnTap(soundEffectsButton, "settings_sound", [this] {
        Player& player = *Main::player();
        player.SetSoundEnabled(!player.IsSoundEnabled());
        // Sounds already playing are cut off only when switching off; switching on just lets later
        // ones be heard.
        if (!player.IsSoundEnabled()) AudioMgr::StopSounds();
        SetAudioButtonState();
    });
    Util::OnTap(languageButton, "SettingWinController_languageButton_click", [this] { OnLanguage(); });
    Util::OnTap(languageCloseButton, "settings_language_close", [this] { scrollPanel->SetActive(false); });
    Util::OnTap(downloadButton, "settings_downloads", [this] { OnDownloads(); });
    Util::OnTap(notificationsButton, "settings_reminders", WinMgr::ShowNotificationsSettingsWin);
    Util::OnTap(kiteLogin, "settings_account", [this] { OnAccount(); });
    Util::OnTap(kiteLink, "settings_link", [] {
        // Asked again at the tap, because the login type may have changed since UpdateUI last
        // showed or hid this button.
        if (Kite::GetLoginType() == ZelLoginType::ZelLoginTypeGuest) WinMgr::ShowLinkDeviceWin();
    });
    Util::OnTap(linkDeviceButton, "settings_link_code", WinMgr::ShowLinkDeviceWin);
    Util::OnTap(kitePurchases, "settings_purchases", [] { WinMgr::Show(WindowId::purchaseInfoWin); });
    AddButton("settings_customer_service", OpenCustomerService);
    AddButton("settings_credits", [] {
        WinMgr::HideSettingsWin();
        WinMgr::ShowCreditsWin();
    });
}

// The text id serves three times: as the row's name, as the source of its label and as the name of
// its tap. It must therefore be unique among the rows.
void SettingsWinController::AddButton(const char* textId, std::function<void()> action) {
    engine::SceneObject& row = *button->Clone(buttonGrid.Get());
    row.SetName(textId);
    row.FindDescendant("label")->GetComponent<engine::Label>()->SetText(SettingsText(textId));
    Util::OnTap(&row, textId, std::move(action));
    row.SetActive(true);
}

void SettingsWinController::UpdateUI() {
    // Taps and added rows must be set up only once, or each refresh would add the customer service
    // and credits rows again.
    if (!std::exchange(m_isSetUp, true)) Init();
    // UpdateUI also refreshes a panel that is already open, which must not slide in a second time.
    if (!panelShown) SlideIn();
    scrollPanel->SetActive(false);
    locLabel->SetText(LocMgr::GetLanguageDisplayName(LocMgr::GetCurrentLanguage()));
    SetAudioButtonState();
    downloadButton->SetActive(GlobalVars::BundlePromptEventAos);
    // Before a player is loaded the tick is simply off.
    downloadCheckSprite->SetActive(Main::player() && Main::player()->IsEventLocBundlesGranted());
    notificationsButton->SetActive(GlobalVars::NotificationFilteringEnabled);
    kitePurchases->SetActive(CountryMgr::IsJapan() && GlobalVars::EnablePurchasedResourceDisplay);
    ShowAccountState();
    const bool isGuest = Kite::GetLoginType() == ZelLoginType::ZelLoginTypeGuest;
    // A guest gets the button to link, other players the one for a link code: just one of the two
    // is on.
    kiteLink->SetActive(isGuest);
    linkDeviceButton->SetActive(!isGuest);
    // An account or a code may bring another city. Which one to keep is asked at home, and until then neither is safe.
    for (const Part* row : {&accountRow, &deviceRow}) (*row)->SetActive(Main::IsAtPeacefulHome());
    playerId->SetText(SettingsText("settings_win_player_id") + Main::pid() + "     v" +
                      BuildVersion::DisplayVersionString());
}

// The panel comes from beyond the right edge.
engine::Tween SettingsWinController::Slide(float from, float to) {
    // The right anchor travels 620 units in a quarter of a second, from AWAY to 0 when coming in
    // and the other way when leaving.
    constexpr float SECONDS = 0.25f;
    return engine::Tween::Value<float>(this, "slide", from, to, SECONDS, [this](float offset) {
        auto* panel = slidePanel->GetComponent<engine::Widget>();
        engine::Anchors anchors = panel->GetAnchors();
        anchors.right.absolute = offset;
        panel->SetAnchors(anchors);
    });
}

void SettingsWinController::SlideIn() {
    panelShown = true;
    // The window manager keeps this action and may run it later, so it holds a checked reference
    // instead of the bare pointer.
    WinMgr::AddOpenedWindowWithAction(&Object(), [window = engine::Ref(this)] {
        if (window) window->SlideOut();
    });
    Slide(AWAY, 0).With(engine::Ease::QuadOut);
}

void SettingsWinController::SlideOut() {
    // Only the first call does anything: a second tap on the close button during the slide would
    // otherwise start it again.
    if (!std::exchange(panelShown, false)) return;
    WinMgr::RemoveOpenedWindow(&Object());
    // The window must stay active until the panel has left, or the slide would not be seen.
    Slide(0, AWAY).OnComplete(WinMgr::HideSettingsWin);
}

// The window can also be hidden at once, without SlideOut, as the credits button does. Clearing
// panelShown here lets the next UpdateUI slide the panel in again, and the windows opened from it
// go with it.
void SettingsWinController::OnDisable() {
    panelShown = false;
    WinMgr::RemoveOpenedWindow(&Object());
    WinMgr::HideNotificationsSettingsWin();
    WinMgr::Hide(WindowId::purchaseInfoWin);
}

void SettingsWinController::ShowLanguageLoadingWin(bool isLoading) {
    languageLoadingWin->SetActive(isLoading);
}

void SettingsWinController::SetAudioButtonState() {
    const Player* player = Main::player();
    musicCheck->SetActive(player && player->IsMusicEnabled());
    soundCheck->SetActive(player && player->IsSoundEnabled());
}

void SettingsWinController::HandleKiteButtonDisplay(ButtonState state) {
    auto* login = kiteLogin->GetComponent<engine::Button>();
    switch (state) {
        case ButtonState::ACTIVE:
            Util::GreenOutButton(login);
            return kiteLoginLabel->SetText(SettingsText("settings_login"));
        case ButtonState::DISCONNECT:
            Util::RedOutButton(login);
            return kiteLoginLabel->SetText(SettingsText("settings_logout"));
        case ButtonState::DEAD:
            Util::GrayOutButton(login);
            return kiteLoginLabel->SetText(SettingsText("settings_please_wait"));
    }
}

bool SettingsWinController::IsAccountBusy() const {
    // Busy from the tap on login until its answer, and also while Main has a logout with reboot
    // requested.
    return kiteInFlight || Main::RequestKiteLogoutAndReboot();
}

void SettingsWinController::ShowAccountState() {
    const bool isConnected = SocialNetworkMgr::IsConnectedTo(SocialNetwork::HVKITE);
    // Busy comes first: a player who is still connected while a logout is under way sees the grey
    // button, not the red one.
    HandleKiteButtonDisplay(IsAccountBusy() ? ButtonState::DEAD
                            : isConnected   ? ButtonState::DISCONNECT
                                            : ButtonState::ACTIVE);
}

void SettingsWinController::FixedUpdate() {
    if (panelShown) ShowAccountState();
}

void SettingsWinController::OnLanguage() {
    if (!GlobalVars::UnlockLanguages) return GlobalMessage::Add("Currently only English is supported");
    // A change of language is still loading, and a second one must not begin on top of it.
    if (languageLoadingWin->IsActiveSelf()) return;
    InitLanguageScrollEntries();
    for (int32_t i = 0; const std::string& code : LocMgr::Languages()) {
        // Languages that aren't offered have no row, so the search may find nothing; the counter
        // goes on regardless to stay in step with the names.
        const engine::SceneObject* row = scrollGrid->FindDescendant("language" + std::to_string(i++));
        auto* button = row ? row->GetComponent<engine::Button>() : nullptr;
        code == LocMgr::GetCurrentLanguage() ? Util::GreenOutButton(button) : Util::BlueOutButton(button);
    }
    scrollPanel->SetActive(true);
}

// A row is named by its language's place in the whole list.
void SettingsWinController::InitLanguageScrollEntries() {
    // The rows stay for the life of the window; only their colours are set again at each opening
    // of the list.
    if (std::exchange(m_hasLanguages, true)) return;
    for (int32_t i = 0; const std::string& code : LocMgr::Languages()) {
        // Counted before the check, so languages left out still take a number. If the third of
        // four isn't offered, the rows are language0, language1 and language3, and a tap on the
        // last passes 3 to ChangeLanguage, which expects the place in the whole list.
        const int32_t index = i++;
        if (!IsOfferedLanguage(code)) continue;
        engine::SceneObject& row = *languageEntryButton->Clone(scrollGrid.Get());
        const std::string name = LocMgr::GetLanguageDisplayName(code);
        row.SetName("language" + std::to_string(index));
        row.FindDescendant("label")->GetComponent<engine::Label>()->SetText(name);
        Util::OnTap(&row, "SettingsWinController_" + name + "_click", [this, index] {
            // Put up before the change begins. It stays until ShowLanguageLoadingWin(false), and
            // until then OnLanguage does not open the list.
            ShowLanguageLoadingWin(true);
            LocMgr::ChangeLanguage(index);
            scrollPanel->SetActive(false);
        });
        row.SetActive(true);
    }
}

void SettingsWinController::OnDownloads() {
    // The tick itself holds the current choice: the tap turns it over and passes the result to
    // Main's gate and, if one is loaded, to the player.
    const bool isAllowed = !downloadCheckSprite->IsActiveSelf();
    downloadCheckSprite->SetActive(isAllowed);
    Main::ChangePermission(DownloadGate::event_loc, isAllowed);
    if (Main::player()) Main::player()->SetEventLocBundlesPermission(isAllowed);
}

void SettingsWinController::OnAccount() {
    if (IsAccountBusy()) return;
    constexpr SocialNetwork PLATFORM = SocialNetwork::HVKITE;
    // When connected, the button means logout, and that happens only after the player has
    // confirmed it.
    if (SocialNetworkMgr::IsConnectedTo(PLATFORM))
        return WinMgr::ShowYesNoPopup(SettingsText("asia_settings_log_out_title"),
                                      SettingsText("asia_settings_log_out_body"),
                                      [] { SocialNetworkMgr::DisconnectFrom(PLATFORM); });
    // Set before the request, since its answer clears the flag and might come at once.
    kiteInFlight = true;
    HandleKiteButtonDisplay(ButtonState::DEAD);
    // The answer may come after the window is gone. A failure is still reported then, but the
    // window's own state is left alone.
    SocialNetworkMgr::ConnectTo(PLATFORM, [window = engine::Ref(this)](bool success, int32_t errorCode) {
        if (!success)
            DBG::Log(
                "Kite Error Response: Cancelled attempt to connect to HVKITE.  Cancel response can also occur if "
                "the user is already logged in, but the UI isn't reflecting that.");
        // A player who cancelled the login knows it, so that case is only logged.
        if (!success && errorCode != static_cast<int32_t>(ZelErrorCode::CODE_LOGIN_USER_CANCELED))
            GlobalMessage::Add(SettingsText("platform_login_failed"));
        if (!window) return;
        // Cleared before the refresh, or UpdateUI would still find the account busy and leave the
        // button grey.
        window->kiteInFlight = false;
        WinMgr::UpdateSettingsWin();  // the buttons beside it depend on the account, too
    });
}

void SettingsWinController::OpenCustomerService() {
    WinMgr::HideSettingsWin();
    Analytics::GetEvent<DialogEvent>().GlobalMessage("customer_service");
    // The server may take its time, and the player begin a battle meanwhile.
    KiteHelper::showBanner(KiteHelper::SUPPORT_BANNER_GROUP, [state = Main::State()] {
        // Support opens only if the game is still in the state in which it was asked for.
        if (Main::State() == state) WinMgr::ToggleCustomerSupport();
    });
}

REGISTER_WINDOW(SettingsWinController);

// --- opening and closing

void WinMgr::ShowSettingsWin() {
    GameInputArbitrator::OnOpenWindow();
    // While the panel slides out this is already false, so a new request shows the window again
    // and lets it slide back in.
    if (!IsSettingsWinActive()) {
        CloseUIs();
        // If the window couldn't be shown there may be no controller to update.
        if (!Show(WindowId::settingsWin)) return;
    }
    settingsWin()->UpdateUI();
}

bool WinMgr::IsSettingsWinActive() {
    return IsActive(WindowId::settingsWin) && settingsWin()->IsPanelShown();
}

void WinMgr::UpdateSettingsWin() {
    // A login may end after the panel was closed; without this check UpdateUI would slide it in
    // again unasked.
    if (IsSettingsWinActive()) settingsWin()->UpdateUI();
}

void WinMgr::ShowNotificationsSettingsWin() {
    // Other windows aren't closed here, so the list lies over the settings panel, and OnDisable
    // takes it away with the panel.
    GameInputArbitrator::OnOpenWindow();
    Show(WindowId::notificationSettingsWin);
}

void WinMgr::ShowCreditsWin() {
    CloseUIs();
    Show(WindowId::creditsWin);
}

void WinMgr::ToggleCustomerSupport() {
    // Both branches must have the same type, so the result of Show is dropped by the cast.
    IsActive(WindowId::customerSupportWin) ? Hide(WindowId::customerSupportWin)
                                           : static_cast<void>(Show(WindowId::customerSupportWin));
}

void WinMgr::ShowLinkDeviceWin() {
    Show(WindowId::linkDeviceWin);
}

}  // namespace game
