#include "app/Main.h"
#include "config/GlobalVars.h"
#include "content/MiscMessageMgr.h"
#include "player/Player.h"
#include "player/PlayerModel.h"
#include "progression/QuestMgr.h"
#include "server/ServerHVMREST.h"
#include "social/ChatMgr.h"
#include "social/WorldWarMgr.h"
#include "ui/GlobalMessage.h"

// Joining and leaving alliances.
namespace game {

void PlayerModel::ForgetAlliance() {
    SetClanId2(-1);
    SetAllianceNameAndCrest({}, 0);
    ClearAlliancePerks();
}

void PlayerModel::LoadAlliance(const JsonValue& data, int32_t allianceId, bool isFirstSync) {
    const int32_t before = am.SharedData ? am.SharedData->clanId : -1;
    am.LoadData(data, allianceId, isFirstSync);
    if (allianceId >= 0 && allianceId != before) NewlyJoinedAllianceLoaded();
    if (am.SharedData) OnAllianceLoaded(*am.SharedData);
}

// The membership goes at once. When the server declines, the next sync brings it back.
void PlayerModel::LeaveAlliance(std::function<void()> OnComplete) {
    const int32_t allianceId = GetClanId2();
    ForgetAlliance();
    SetAllianceDisplayLevel(0);
    GlobalVars::createdAlliance = 0;
    am.SharedData.reset();
    SetAllianceRank(AllianceRank::ALLY);
    ChatMgr::ChallengeMessageId.clear();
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
        if (OnComplete) OnComplete();
    });
}

void PlayerModel::OnAllianceLeft() {
    if (IsInAlliance()) {
        ForgetAlliance();
        AllianceLeft();
    }
    am.SharedData.reset();
    ChatMgr::HideUnseenNotification();
    PENDING("alliances: requests, windows and the artifacts of a world war");
    WorldWarMgr::LeaveAlliance();
}

void PlayerModel::OnAllianceJoined(const Clan2& alliance, bool) {
    am.SharedData = alliance;
    SetClanId2(alliance.clanId);
    NewlyJoinedAllianceLoaded();
    SetAllianceNameAndCrest(alliance.clanName, alliance.crest);
    QuestMgr::AddLifetimeStat(TagEnum::alliances_joined, 1);
    PENDING("analytics of alliances; the message about crowns of the daily invitation");
}

void PlayerModel::OnAllianceCreated(Clan2 alliance) {
    alliance.level = 1;
    alliance.nextLevelPercent = 0;
    SetAllianceRank(AllianceRank::LEADER);
    OnAllianceJoined(alliance, false);
    ClientModel::OnAllianceCreated(alliance);
    Main::SavePlayerModel();
    WorldWarMgr::CreateAlliance();
}

void PlayerModel::LoadDefenderAlliance(bool) {
    PENDING("alliances: in a world war, the level of the opposing alliance");
    am.SharedData.emplace().level = GetAllianceLevel();
    SyncAlliancePerks();
}

}  // namespace game
