#include "liveops/events/EventSync.h"

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventData.h"
#include "liveops/events/windows/EventWinController.h"
#include "player/PlayerModel.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/manager/WinMgr.h"

namespace game {
namespace {

void ShowNewEvent() {
    if (EventWinController* window = WinMgr::eventWin(Load::Never))
        window->ReInit();
    else if (LAYPWinController* panel = WinMgr::laypWin(Load::Never))
        panel->InitEventButton();
}

// Returns whether another event has taken the place of the one that was known.
bool TakeDefinition(const JsonValue& record) {
    const std::string *id = record["eventId"].AsText(), *hash = record["dataHash"].AsText();
    if (!id || !hash) return false;
    const bool isOther = !id->empty() && *id != GlobalVars::EventId;
    if (!isOther && (hash->empty() || *hash == GlobalVars::EventInfoHash)) return false;
    DBG::LogNonShipbuild("[EVENT] Received new/updated quest event from server");
    Main::gameConfig().eventConfig = EventConfig::GetByServer(record);
    GlobalVars::EventInfoHash = *hash;
    GlobalVars::EventId = *id;
    return isOther;
}

}  // namespace

void EventSync::Apply(PlayerModel& player, const JsonValue& reply) {
    EventConfig::HasLoaded = true;
    if (!GlobalVars::EventSystemEnabled || !isTakingPart) return;
    const auto before = Main::gameConfig().eventConfig;
    bool isOther = false;
    if (reply.Has("event")) {
        if (reply["event"].IsNull())
            EventConfig::TerminateEvent();
        else
            isOther = TakeDefinition(Util::JsonDeserialize(reply["event"].ToText()));
    }
    const auto& event = Main::gameConfig().eventConfig;
    if (!event) return;
    const JsonValue& record = reply["userQuestEventData"];
    if (!record.IsNull())
        player.sm.LoadEventData(Util::JsonDeserialize(record.ToText()));
    else if (isOther || !player.sm.GetEventData())
        player.sm.CreateEventData(event);
    if (event != before) ShowNewEvent();
}

}  // namespace game
