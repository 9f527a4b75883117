/*
 * Sends a subject and a body as mail to the player's alliance. Show empties the form and opens the
 * window; Send filters the texts, closes the window and hands them to the server together with the
 * crest. WinMgr::ShowAllianceMessageWin is the entry for other code.
 */
#include "social/alliance/windows/AllianceMessageWinController.h"

#include "app/Main.h"
#include "core/text/UtilTextFilters.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

void AllianceMessageWinController::Init() {
    WindowController::Init();
    Util::OnTap(sendButton, "alliance_message_send", [this] { Send(); });
}

void AllianceMessageWinController::Show() {
    // Each opening starts empty, so a draft does not outlive the window.
    subjectInput->SetValue({});
    bodyInput->SetValue({});
    Extensions::SetUISpriteNameUsingXmlId(crestSprite, Main::pm()->GetAllianceCrestSprite(), true);
    WinMgr::SetActiveAnimated(&Object(), true);
}

void AllianceMessageWinController::Send() {
    const std::string subject = Util::ProfanityFilter(subjectInput->Value(), false);
    const std::string body = Util::ProfanityFilter(bodyInput->Value(), false);
    // Tested before Close(), so the window and the typed body stay. The body itself may be empty.
    if (subject.empty()) return AllianceBanners::Say("alliance_message_empty_title_warning");
    Close();
    const PlayerModel& player = *Main::pm();
    ServerHVMREST::AllianceSendMail(player.GetClanId2(), subject, body, std::to_string(player.GetAllianceCrest()),
                                    [](bool success) {
                                        if (success) AllianceBanners::Say("alliance_message_sent");
                                    });
}

void WinMgr::ShowAllianceMessageWin() {
    if (AllianceMessageWinController* window = allianceMessageWin()) window->Show();
}

REGISTER_WINDOW(AllianceMessageWinController);

}  // namespace game
