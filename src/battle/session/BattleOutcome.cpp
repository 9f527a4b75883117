#include <algorithm>

#include "app/Main.h"
#include "battle/session/BattleState.h"
#include "config/tags/Tag.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "world/buildings/Age.h"

// What a battle's outcome adds to the player's statistics, and the goods that it wins. This is booked with the other
// results, not at home: many players leave the game at the result window.
namespace game {
namespace {

void CountMultiplayerVictory(PlayerModel& home, int32_t stars) {
    if (BattleMgr::IsWorldWar()) home.UpdateEventProgress(TagEnum::event_star_count_world_war, stars);
    QuestMgr::AddLifetimeStat(TagEnum::multiplayer_victory, 1);
    home.UpdateEventProgress(TagEnum::event_multiplayer_victory, 1);
    QuestMgr::AddLifetimeStat(TagEnum::mp_star_count, stars);
    home.UpdateEventProgress(TagEnum::event_star_count, stars);
    const TagEnum starsOfAge = Tag::FindByParts(
        {"event_star_count_", Age::GetTagComponentAgeName(BattleMgr::GetDefenderModel()->GetAge()).value_or("")});
    if (starsOfAge != TagEnum::NULL_TAG) home.UpdateEventProgress(starsOfAge, stars);
    if (BattleMgr::DidTownHallGetDestroyed()) QuestMgr::AddLifetimeStat(TagEnum::destroy_townhall, 1);
    QuestMgr::AddLifetimeStat(TagEnum::current_mp_win_streak, 1);
}

void CountCampaignVictory(PlayerModel& home) {
    const TagEnum stat = BattleMgr::GetBattleLifetimeStat();
    const bool isPlain = stat == TagEnum::NULL_TAG || stat == TagEnum::none;
    if (isPlain) home.SimAdd(TagEnum::CAMPAIGN_VICTORIES, 1);
    QuestMgr::AddLifetimeStat(isPlain ? TagEnum::campaign_victory : stat, 1);
}

}  // namespace

void BattleSession::CountOutcome() {
    if (Main::InCombatTest() || !BattleMgr::DidPlayerStartAttack()) return;
    PlayerModel& home = *Main::pm();
    const bool isMultiplayer = BattleMgr::GetBattleState() == GamePlayState::Attack_Multi_Player;
    const int32_t stars = BattleMgr::GetVictoryCount();
    if (stars < 1) {
        if (isMultiplayer) QuestMgr::SetLifetimeStat(TagEnum::current_mp_win_streak, 0);
        return QuestMgr::AddLifetimeStat(TagEnum::current_loss_streak, 1);
    }
    isMultiplayer ? CountMultiplayerVictory(home, stars) : CountCampaignVictory(home);
    GiveBonusCollectible();
    QuestMgr::SetLifetimeStat(TagEnum::current_loss_streak, 0);
}

void BattleSession::GiveBonusCollectible() {
    const auto [good, count] = BattleMgr::GetBonusCollectible();
    if (good == TagEnum::NULL_TAG) return;
    const PlayerModel& home = *Main::pm();
    const int32_t room = home.GetTotalMaxStat(TagEnum::COLLECTIBLES) - home.GetTotalStat(good);
    for (int32_t given = 0; given < std::min(count, room); ++given)
        Collectible::GiveCollectible(good, {.showMessage = false});
}

}  // namespace game
