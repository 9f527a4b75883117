#include "liveops/events/windows/WinMgrEvents.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/windows/EventWinController.h"
#include "player/PlayerModel.h"
#include "services/platform/DeepLinkHandler.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"

namespace game {
namespace {

// The results show the player's places, which others may have changed since the last look.
void AskForRanks() {
    EventData* data = Main::pm()->sm.GetEventData();
    if (!data || EventConfig::HasStartedInCountdown()) return;
    const auto refresh = [] {
        if (auto* window = WinMgr::eventWin(Load::Never)) window->OnRanksReceived();
    };
    data->ForgetRanks();
    data->GetGlobalRank(refresh);
    data->GetGroupRank(refresh);
}

void OpenEventByLink(const DeepLinkParameters&) {
    if (!EventConfig::DoesValidEventExist())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("notification_event_ended_deep_link"));
    WinMgr::CloseUIs();
    WinMgr::ShowEventWin();
}

const DeepLinkActions EVENT_LINK = {{"event", OpenEventByLink}};

}  // namespace

void WinMgr::ShowEventWin() {
    if (!EventConfig::DoesValidEventExist() || !Main::pm()) return;
    if (!IsActive(WindowId::eventWin)) {
        CloseUIs();
        AskForRanks();
        if (!Show(WindowId::eventWin)) return;
    }
    eventWin()->OpenBestPage();
}

// At login this is the last window before the daily alliance window, which follows it.
void WinMgr::HideEventWin() {
    if (!IsActive(WindowId::eventWin)) return;
    Hide(WindowId::eventWin);
    CloseEventPassInfoWin();
    ShowDailyAllianceWin();
}

}  // namespace game
