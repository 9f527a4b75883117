#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/loading/WinMgrLoading.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/flow/UtilWaits.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerMatchmaking.h"
#include "server/requests/ServerWar.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgrState.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/manager/WinMgrHiding.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Leaving home to attack or to scout, and what the player's own attack changes until the next load.
namespace game {
namespace {

// The record that the server has confirmed, as only that one names the replay.
std::shared_ptr<AttackHistoryData> RecordOfLastBattle() {
    const std::shared_ptr<AttackHistoryData>& confirmed = BattleMgr::Replay_Attack_History_Data();
    return confirmed ? confirmed : BattleMgr::GetAttackHistoryData();
}

bool IsBetterThanBest(const AttackHistoryData& attack, const WorldWarDotData& base) {
    if (base.bestAttackPlayer.id < 0 || !base.bestAttackHistory) return true;
    return std::pair(attack.starsWon, attack.damage) >
           std::pair(base.bestAttackHistory->starsWon, base.bestAttackDamage);
}

}  // namespace

bool WorldWarMgr::CanAttack() {
    return GetAttacksLeft() > 0 && !InGracePeriod();
}

int32_t WorldWarMgr::GetAttacksOfEach() {
    return std::min(GetConfig().PlayerAttackCount, GetBadNodeCount());
}

int32_t WorldWarMgr::GetAttacksLeft() {
    return std::max(GetAttacksOfEach() - GetAttackCount(), 0);
}

void WorldWarMgr::RequestAttack(const WorldWarDotData& target) {
    constexpr float SECONDS_OF_TRAVEL = 2;
    if (std::exchange(State().m_requestingAttackLock, true)) return;
    ServerHVMREST::WorldWarRequestAttackLock(GetWarID(), target.Player(), [target = target.Player()](bool isGranted) {
        State().m_requestingAttackLock = false;
        if (!isGranted) return;
        // While the server was silent the player may have begun something else, which a battle would end.
        if (!Main::IsAtPeacefulHome() || GlobalVars::inMapEditorMode || !WinMgr::IsActive(WindowId::battlePrep))
            return ServerHVMREST::UnlockPeopleForAttack({target.id});
        WinMgr::SetLoadingWinActive(true);
        Util::WaitSeconds(SECONDS_OF_TRAVEL, [target] {
            WinMgr::HideWorldWar();
            WinMgr::HideChatWin();
            WinMgr::HideBattlePrepWin();
            StartAttack(target);
        });
    });
}

// The attack counts until the war is loaded again. By then the server knows whether its battle has begun.
void WorldWarMgr::StartAttack(const PlayerID& target) {
    State().m_awayAtWar = true;
    State().lockedBase = target.id;
    ++State().myAttackCount;
    ++State().good.attackCount;
    RemoveAttackBlessings();
    Main::StartWorldWarPlayerAttack(target, nullptr);
}

// Attack blessings don't apply in wars.
void WorldWarMgr::RemoveAttackBlessings() {
    for (const auto& blessing : TagQuery::AllAlive(TagEnum::attack_blessing)) blessing->RemovePlayerBoost();
}

void WorldWarMgr::RestoreAttackBlessings() {
    for (const auto& blessing : TagQuery::AllAlive(TagEnum::attack_blessing)) blessing->ApplyPlayerBoost();
}

void WorldWarMgr::ScoutPlayer(const PlayerID& target) {
    State().m_awayAtWar = true;
    Main::StartPlayerVisit(target, true);
}

// From here on the battle's end opens the base. Without a connection the server learns of its start only after the
// player has gone home: the lock has to last until then, or the battle wouldn't count.
void WorldWarMgr::OnBattleStart() {
    State().lockedBase = -1;
}

bool WorldWarMgr::IsAwayAtWar() {
    return State().m_awayAtWar;
}
// Loads the war anew, as the player's loot is known to the server only. If the battle hasn't begun, allies can attack
// that base at once.
void WorldWarMgr::GoHomeFromWar() {
    if (!std::exchange(State().m_awayAtWar, false)) return;
    if (const int32_t base = std::exchange(State().lockedBase, -1); base != -1)
        ServerHVMREST::UnlockPeopleForAttack({base});
    ServerLoadData();
}

void WorldWarMgr::ReportAttack(int32_t victoryStars, const PlayerModel& defender) {
    const std::shared_ptr<AttackHistoryData> attack = RecordOfLastBattle();
    WorldWarDotData* base = GetBadGuyDot(defender.id());
    if (!base || !attack) return;
    if (IsBetterThanBest(*attack, *base)) {
        base->bestAttackPlayer = Main::pm()->GetPlayerID();
        base->bestAttackDamage = attack->damage;
        base->stars = victoryStars;
        base->bestAttackHistory = attack;
        State().good.bestAttacks.push_back(attack);
    }
    ++base->totalDefenses;
    if (victoryStars < 1) ++base->successfulDefenses;
    State().warHistory.push_back(attack);
    std::ranges::stable_sort(State().warHistory, {}, &AttackHistoryData::attackTime);
    if (WorldWarDotData* own = GetMyDotData()) own->attacksDone.push_back(attack);
    WinMgr::RefreshWorldWarReport();
}

void WorldWarMgr::Conquer(int32_t playerId) {
    for (const WorldWarDot& dot : GetPlayers())
        if (dot->Player().id == playerId) dot->stars = GlobalVars::MAX_VICTORY_STARS;
    WinMgr::RefreshWorldWarMap();
}

void WorldWarMgr::WorldWarRemoveCoalition(TagEnum coalition) {
    const WorldWarDotData* own = GetMyDotData();
    if (GetState() != WorldWarState::PLANNING_DAY || !own) return;
    ServerHVMREST::WorldWarRemoveCoalition(GetWarID(), GetTerritoryID(own->position), own->clanMember.allianceId,
                                           coalition);
}

void WorldWarMgr::AddWarHistory(const std::shared_ptr<AttackHistoryData>& attack) {
    Attacks& history = State().warHistory;
    const auto place =
        std::ranges::find_if(history, [&attack](const auto& older) { return older->attackTime < attack->attackTime; });
    history.insert(place, attack);
}

}  // namespace game
