/*
 * Keeps the model, the server, chat, war and the windows in step as the player joins, creates or
 * leaves an alliance. Membership lives in two places, the clan id with its name and crest in the
 * client's part and SharedData in am, and the two must change together. LeaveAlliance clears both
 * before it asks the server, and OnAllianceLeft finishes the work once the server agrees.
 * OnAllianceCreated builds on OnAllianceJoined, and both raise the event that the home player's
 * law handlers listen to.
 */
#include "app/Main.h"
#include "app/lifecycle/MainStart.h"
#include "app/saving/MainSaving.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/AdjustHandler.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/AllianceEvents.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/chat/ChatMgr.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"

// Joining and leaving alliances.
namespace game {

// Clears only the client's side. Callers must reset am.SharedData themselves, or Alliance() goes
// on returning the old one.
void PlayerModel::ForgetAlliance() {
    SetClanId2(-1);
    SetAllianceNameAndCrest({}, 0);
    ClearAlliancePerks();
}

JsonValue PlayerModel::GetLawData() const {
    return am.GetLawDataForReplay();
}

const Clan2* PlayerModel::Alliance() const {
    // Null without an alliance. The pointer leads into SharedData, so it must not be kept across a
    // reset or a load.
    return am.SharedData ? &*am.SharedData : nullptr;
}

AllianceRank PlayerModel::GetAllianceRank() const {
    return am.PlayerData.Rank();
}

void PlayerModel::SetAllianceRank(AllianceRank rank) {
    am.PlayerData.SetRank(rank);
}

bool PlayerModel::GetWorldWarPreference() const {
    return am.PlayerData.WarPreference;
}

void PlayerModel::SetWorldWarPreference(bool takesPart) {
    am.PlayerData.WarPreference = takesPart;
}

void PlayerModel::LoadAlliance(const JsonValue& data, int32_t allianceId, bool isFirstSync) {
    // Read before LoadData, which may replace it. Going from 7 to 9 raises the event, while
    // loading 7 again does not. Without an alliance the value is -1, so the first one loaded
    // counts as new.
    const int32_t before = am.SharedData ? am.SharedData->clanId : -1;
    am.LoadData(data, allianceId, isFirstSync);
    if (allianceId >= 0 && allianceId != before) NewlyJoinedAllianceLoaded();
    if (am.SharedData) OnAllianceLoaded(*am.SharedData);
}

// The membership goes at once. When the server declines, the next sync brings it back.
void PlayerModel::LeaveAlliance(std::function<void()> OnComplete) {
    // Taken before ForgetAlliance sets it to -1, because the request below still needs it.
    const int32_t allianceId = GetClanId2();
    // Must come before SharedData is reset, since the id is taken from there when it can be.
    Analytics::GetEvent<AllianceUserEvent>().Leave(am.SharedData ? am.SharedData->clanId : allianceId);
    ForgetAlliance();
    SetAllianceDisplayLevel(0);
    GlobalVars::createdAlliance = 0;
    am.SharedData.reset();
    SetAllianceRank(AllianceRank::ALLY);
    Main::SavePlayerModel();
    AllianceLeft();
    ServerHVMREST::LeaveAlliance(allianceId, id(), [OnComplete = std::move(OnComplete)](bool success) {
        PlayerModel* home = Main::pm();  // the request can outlive a model
        if (success && home) {
            home->OnAllianceLeft();
        } else if (!success) {
            GlobalMessage::Add(MiscMessageMgr::GetWithLoc("error_connection_body"));
            if (Main::player()) Main::player()->Sync(Main::player()->id(), false);
        }
        // Runs after success and failure alike, even if there is no home model any more.
        if (OnComplete) OnComplete();
    });
}

// Also called when a sync reply says that the player is out. LeaveAlliance has by then forgotten
// the alliance and raised AllianceLeft itself, so both are done here only while the model still
// counts as a member. The cleanup after that runs in either case.
void PlayerModel::OnAllianceLeft() {
    if (IsInAlliance()) {
        ForgetAlliance();
        AllianceLeft();
    }
    am.SharedData.reset();
    ChatMgr::EndChatUpdates();
    ChatMgr::HideUnseenNotification();
    Main::RestartChat();
    am.ResearchData.Clear();
    am.RequestData.Clear();
    if (Player* player = Main::player()) player->AllianceDailyReportModel().Entries.clear();
    WinMgr::RefreshAllianceWin(-1);
    WinMgr::Hide(WindowId::speedUpWin);
    WinMgr::Hide(WindowId::AllianceLevelUpWin);
    sm.RemoveAllWorldWarArtifactsFromActive();
    WorldWarMgr::LeaveAlliance();
}

void PlayerModel::OnAllianceJoined(const Clan2& alliance, bool sendAnalytics) {
    if (Player* player = Main::player()) {
        player->DailyAllianceModel().DisplayReceiveCrownMessage();
        player->DailyAllianceModel().SetHasJoinedAlliance(true);
    }
    // The shared data and the clan id are set before the event, so its handlers already find the
    // new alliance.
    am.SharedData = alliance;
    SetClanId2(alliance.clanId);
    NewlyJoinedAllianceLoaded();
    SetAllianceNameAndCrest(alliance.clanName, alliance.crest);
    QuestMgr::AddLifetimeStat(TagEnum::alliances_joined, 1);
    ServerHVMREST::FlushAllBatches();  // after a crash, a record without the alliance would announce it again
    if (Main::player()) Main::player()->Sync(id(), false);  // it brings the laws, and the first alliance's crowns
    if (!sendAnalytics) return;
    Analytics::GetEvent<AllianceUserEvent>().Join(alliance.clanId);
    AdjustHandler::TrackEvent(AdjustHandler::EventType::JoinGuild);
}

// Takes a copy, so the starting level can be filled in before the alliance is stored and reported.
void PlayerModel::OnAllianceCreated(Clan2 alliance) {
    alliance.level = 1;
    alliance.nextLevelPercent = 0;
    SetAllianceRank(AllianceRank::LEADER);
    // False leaves out the events for joining, as the creation is reported with its own events
    // below.
    OnAllianceJoined(alliance, false);
    // The class name is needed: without it this method would call itself.
    ClientModel::OnAllianceCreated(alliance);
    Main::SavePlayerModel();
    WorldWarMgr::CreateAlliance();
    Analytics::AllianceEvent(alliance);
    Analytics::SpendEvent({.action = "create",
                           .category = "alliance",
                           .classification = std::to_string(alliance.clanId),
                           .currency = TagEnum::GOLD,
                           .cost = GlobalVars::CreateAllianceCost,
                           .wallet_size = GetTotalStat(TagEnum::GOLD),
                           .cap = GetTotalMaxStat(TagEnum::GOLD)});
}

void PlayerModel::LoadDefenderAlliance(bool isWorldWar) {
    const auto* enemy = isWorldWar ? WorldWarMgr::GetBadAlliance() : nullptr;
    // Only the level is filled in, for the perks synced next; the rest of the shared data keeps
    // its defaults. In a world war it is the opposing alliance's level, otherwise, or when there
    // is none, the level stored with this player.
    am.SharedData.emplace().level = enemy ? enemy->info.level : GetAllianceLevel();
    SyncAlliancePerks();
}

}  // namespace game
