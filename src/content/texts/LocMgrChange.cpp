/*
 * Takes the player from a choice in the settings to a reset of the game in the new language.
 * ChangeLanguage either shows a plain question at once or first asks the server for size and
 * version of the language file. That answer leads to the plain question if the device has this
 * version, else to one that names the size. Either consent ends in LoadNewLanguage, and the
 * loading window is hidden on refusal and failure too.
 */
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/MainContent.h"
#include "config/settings/DeviceSettings.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/PreConfigLocMgr.h"
#include "core/io/IOUtil.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerLogin.h"
#include "services/analytics/Analytics.h"
#include "services/settings/windows/SettingsWinController.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"

// The player chooses another language, which may have to be downloaded first.
namespace game {

void LocMgr::ChangeLanguage(int32_t languageId) {
    const std::string code = GetLanguageById(languageId);
    if (code == GetCurrentLanguage()) return ClearSettingsLoadingWin();
    // The server is asked only if the prompt is switched on, the language isn't English and
    // downloading hasn't been permitted yet.
    if (!GlobalVars::BundlePromptEventAos || code == "en-us" || Main::HasPermission(DownloadGate::event_loc)) {
        ClearSettingsLoadingWin();
        return ShowNonDownloadPrompt(languageId);
    }
    // The callbacks hold copies of index and code, because they may run after this method has
    // returned.
    ServerHVMREST::GetLocInfo(
        code, [=](int64_t size, int32_t version) { OnGetLocSizeSuccess(languageId, code, size, version); },
        &OnGetLocSizeFailure);
}

void LocMgr::ShowNonDownloadPrompt(int32_t languageId) {
    WinMgr::ShowOkCancelPopup(MiscMessageMgr::GetWithLoc("language_change_title"),
                              MiscMessageMgr::GetWithLoc("language_change_body"),
                              [languageId] { LoadNewLanguage(languageId); }, {});
}

void LocMgr::OnGetLocSizeSuccess(int32_t languageId, const std::string& code, int64_t size, int32_t version) {
    ClearSettingsLoadingWin();
    // Equal versions mean that there is nothing to download. Without a file the version here is 0.
    if (version == GetLocVersion(code)) return ShowNonDownloadPrompt(languageId);
    WinMgr::ShowOkCancelTogglePopup(
        MiscMessageMgr::GetWithLoc("additional_loc_download_title"),
        MiscMessageMgr::GetWithLoc("additional_loc_download_body", GetLanguageDisplayName(code),
                                   Main::GetMegabytesText(size)),
        MiscMessageMgr::GetWithLoc("additional_download_soft_check"), MiscMessageMgr::GetWithLoc("popup_yes"),
        MiscMessageMgr::GetWithLoc("popup_no"), false,
        [languageId](bool isChecked) { OnConfirmLocDownload(languageId, isChecked); }, &OnDenyLocDownload);
}

// The permission is given whether or not the box is checked; the box only goes to
// RememberEventPermission.
void LocMgr::OnConfirmLocDownload(int32_t languageId, bool isChecked) {
    Main::ChangePermission(DownloadGate::event_loc, true);
    Main::RememberEventPermission(isChecked);
    WinMgr::HideOkCancelTogglePopup();
    ClearSettingsLoadingWin();
    LoadNewLanguage(languageId);
}

// Leaves the permission for event_loc and the language as they are.
void LocMgr::OnDenyLocDownload(bool isChecked) {
    Main::RememberEventPermission(isChecked);
    WinMgr::HideOkCancelTogglePopup();
    ClearSettingsLoadingWin();
}

void LocMgr::OnGetLocSizeFailure() {
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("error_oos_title"));
    ClearSettingsLoadingWin();
}

void LocMgr::ClearSettingsLoadingWin() {
    // The player may have closed the window meanwhile, and opens it again.
    if (SettingsWinController* settings = WinMgr::settingsWin(Load::Never)) settings->ShowLanguageLoadingWin(false);
}

// The order matters: Load picks its file by the language that SetLanguage has set, and IsLoaded is
// false from ForgetTexts until Load is done. The reset comes last, when the new texts are in
// place.
void LocMgr::LoadNewLanguage(int32_t languageId) {
    const std::string code = GetLanguageById(languageId);
    IOUtil::WriteValueToLocalProfile("language", code);
    SetLanguage(code);
    ForgetTexts();
    PreConfigLocMgr::Load(code);
    Analytics::UserEvent("change_language");
    Load(BuildVersion::LocWithID);
    Main::SoftReset(true);
}

}  // namespace game
