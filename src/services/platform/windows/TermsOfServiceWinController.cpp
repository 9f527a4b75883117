/*
 * Holds back an action until the player accepts the terms. WinMgr::ShowTOSWin opens the window and
 * hands the action to Show, which keeps it. Accept, reached by the button or straight from Show
 * when areAccepted is set, hides the window and runs it. The two other buttons only open web
 * pages.
 */
#include "services/platform/windows/TermsOfServiceWinController.h"

#include <string>
#include <utility>

#include "content/texts/LocMgr.h"
#include "core/log/Errors.h"
#include "server/ServerHVMREST.h"
#include "services/platform/UtilWebPages.h"
#include "services/platform/windows/WinMgrPlatform.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

namespace {

// How the pages of a language end; English ones have no ending.
std::string_view PageEnding(std::string_view language) {
    constexpr std::pair<std::string_view, std::string_view> ENDINGS[] = {
        {"zh-cn", "-chinese"}, {"es-latm", "-spanish"}, {"fr-fr", "-french"},  {"pt-br", "-portuguese"},
        {"tr-tr", "-turkish"}, {"ja-jp", "-japanese"},  {"it-it", "-italian"}, {"de-de", "-german"},
        {"ko-kr", "-korean"},  {"ru-ru", "-russian"},
    };
    // The code must match exactly; a language that isn't listed gets the English page.
    for (const auto& [code, ending] : ENDINGS)
        if (code == language) return ending;
    return {};
}

void OpenLegalPage(const char* page) {
    // The language is read at each tap. With "de-de", the page "terms-of-use" becomes
    // "terms-of-use-german/" behind the base URL.
    Util::ShowWebPage(ServerHVMREST::GetBaseURL() + page + std::string(PageEnding(LocMgr::GetCurrentLanguage())) + "/");
}

}  // namespace

void TermsOfServiceWinController::Init() {
    WindowController::Init();
    if (closeButton) closeButton->SetActive(false);
    Util::OnTap(termsButton, "tos_terms", [] { OpenLegalPage("terms-of-use"); });
    Util::OnTap(privacyButton, "tos_privacy", [] { OpenLegalPage("privacy-policy"); });
    Util::OnTap(acceptButton, "tos_accept", [this] { Accept(); });
}

void TermsOfServiceWinController::Show(std::function<void()> onAccept) {
    // Accept passes over an empty action in silence, and the login would then never go on, so it
    // is refused here.
    if (!onAccept) throw ArgumentError("the terms of service need somebody who waits for them");
    m_onAcceptCallback = std::move(onAccept);
    if (areAccepted) Accept();
}

void TermsOfServiceWinController::Accept() {
    // A second tap must not go on with the login again.
    const auto onAccept = std::exchange(m_onAcceptCallback, {});
    // Hidden through WinMgr, as Close does nothing in this class.
    WinMgr::SetActiveAnimated(&Object(), false);
    if (onAccept) onAccept();
}

void WinMgr::ShowTOSWin(const Action& onAccept) {
    // Without the window the action is called directly, past the check in Show, so it must not be
    // empty here either.
    Show(WindowId::tosWin) ? tosWin()->Show(onAccept) : onAccept();
}

REGISTER_WINDOW(TermsOfServiceWinController);

}  // namespace game
