/*
 * Leads play back from a battle to the home, clears the state of the battle, answers questions
 * about the replay and sets the campaign for an age. The state of play and the replay are held in
 * MainContext, while BattleMgr and SpellMgr hold what CleanupFromBattle resets.
 */
#include "battle/session/MainBattle.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/replay/Replay.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellMgr.h"
#include "engine/Pending.h"
#include "ui/overlays/BubbleText.h"

// Ways into battles and back.
namespace game {

PENDING("battles: entering them, deploying, tactics, the way back with its rebuilt home, replays and their results");

void Main::GoHomeFromBattle(Action OnComplete) {
    GoBackHome(std::move(OnComplete));
}

void Main::GoBackHome(Action OnComplete) {
    // The state changes before the callback runs, so the callback already sees the home state and
    // can use what depends on it.
    SetCurrentPlayState(GamePlayState::Home);
    if (OnComplete) OnComplete();
}

void Main::SaveReplayAndAttackResult(std::function<void(std::shared_ptr<AttackHistoryData>)> OnComplete) {
    OnComplete(nullptr);  // no attack, no result
}

bool Main::IsInFriendlyChallengeReplay() {
    // Outside a replay the answer is false even if a replay object exists.
    return IsInReplay() && Context().m_replay && Context().m_replay->IsFriendlyChallenge();
}

// During a replay the stored start time counts, not the present. Otherwise the replay object
// supplies it, and without one the current time is returned.
double Main::GetOriginalBattleStartTime() {
    const MainContext& main = Context();
    if (IsInReplay()) return main.m_originalBattleStartTime;
    return main.m_replay ? main.m_replay->data.GetOriginalBattleStartTime() : getTime();
}

void Main::CleanupFromBattle() {
    BattleMgr::Reset();
    BattleMgr::ResetBattleConfig();
    SpellMgr::Reset();
}

void Main::DestroyBubbleTexts() {
    BubbleText::DestroyAll();
}

EntityController* Main::GetExtraMapDataController() {
    return nullptr;
}

void Main::InitExtraMapDataController() {}

void Main::StartOffensiveMissileScan() {}

void Main::InternalCastQueuedSpellNow(const SpellCastConfig&) {}

void Main::QueueTroopRequest(TroopRequest request) {
    Context().m_troopRequests.push_back(std::move(request));
}

EntityController* Main::DeployTroopByModel(const TroopRequest&, PlayerModel*) {
    return nullptr;
}

// The two earliest ages have no campaign and reset it. "iron" selects 3, and every age from
// "classical" on selects 4. An unknown name changes nothing.
void Main::SetCampaign(std::string_view campaign) {
    static constexpr std::pair<std::string_view, int> CAMPAIGNS[] = {
        {"bronze", 2},    {"iron", 3},          {"classical", 4},  {"medieval", 4},
        {"gunpowder", 4}, {"enlightenment", 4}, {"industrial", 4}, {"global", 4}};
    if (campaign == "stone" || campaign == "dawn") return CampaignMgr::ResetCampaigns();
    for (const auto& [name, index] : CAMPAIGNS)
        if (name == campaign) return CampaignMgr::SetCampaign(index);
}

}  // namespace game
