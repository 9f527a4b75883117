/*
 * Applies the alliance part of sync replies to the player and reports a change of alliance with a
 * popup. One reader loads the alliance data, the other compares the reply's alliance id with the
 * one the player model holds. Both act on the alliance only at the peaceful home, and the change
 * is also skipped until the player is logged in.
 */
#include <string>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "engine/ui/Markup.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/SyncReaders.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/war/WorldWarMgr.h"
#include "ui/popups/WinMgrPopups.h"

namespace game {
namespace {

// Tells the player of an alliance that they have joined or lost since the last reply.
void ApplyAllianceChange(PlayerModel& pm, int32_t allianceId) {
    if (!Main::IsAtPeacefulHome() || !Main::IsLoggedIn() || allianceId == pm.GetClanId2()) return;
    if (allianceId == -1) {
        Util::GenericPopup(MiscMessageMgr::GetWithLoc("alliance_kicked_title"),
                           MiscMessageMgr::GetWithLoc("alliance_kicked"));
        pm.OnAllianceLeft();
        return;
    }
    const Clan2* alliance = pm.Alliance();
    // The name and crest come from the loaded record; without one they are an empty text and 0.
    const std::string name = alliance ? alliance->clanName : std::string();
    // Storing the id makes the comparison at the top succeed for the next reply, so the same
    // alliance isn't announced twice.
    pm.SetClanId2(allianceId);
    pm.SetAllianceNameAndCrest(name, alliance ? alliance->crest : 0);
    // The flag picks between the texts for founding and joining, and is cleared below so that a
    // later join isn't announced as a founding. The name is typed by players, so it is escaped
    // before it goes into marked-up text.
    Util::GenericPopup(MiscMessageMgr::GetWithLoc("alliance_kicked_title"),
                       MiscMessageMgr::GetWithLoc(GlobalVars::createdAlliance ? "alliance_created" : "alliance_joined",
                                                  engine::EscapeMarkup(name)));
    QuestMgr::AddLifetimeStat(TagEnum::alliances_joined, 1);
    WinMgr::RefreshAllianceWin(allianceId);
    GlobalVars::createdAlliance = 0;
    if (!WorldWarMgr::IsDebugMode()) WorldWarMgr::ServerLoadData();
}

void ApplyAlliance(PlayerModel& pm, const JsonValue& data, bool isFirstSync) {
    // A reply without an alliance id leaves the alliance untouched; an id of -1 goes on to
    // LoadAlliance like any other.
    if (!Main::IsAtPeacefulHome() || !data.Has("allianceId")) return;
    pm.LoadAlliance(data, data["allianceId"].ToInt(-1), isFirstSync);
    if (const Clan2* alliance = pm.Alliance(); alliance && Main::IsLoggedIn())
        pm.SetAllianceNameAndCrest(alliance->clanName, alliance->crest);
}

SYNC_READER(ALLIANCE, [](const SyncReply& reply) {
    // The daily models are loaded before and apart from ApplyAlliance, so its early returns don't
    // hold them back.
    reply.player.DailyAllianceModel().Load(reply.data, reply.isFirst);
    reply.player.AllianceDailyReportModel().Load(reply.data, reply.isFirst);
    ApplyAlliance(reply.pm, reply.data, reply.isFirst);
});
SYNC_READER(ALLIANCE_CHANGE,
            [](const SyncReply& reply) { ApplyAllianceChange(reply.pm, reply.data["allianceId"].ToInt(-1)); });

}  // namespace
}  // namespace game
