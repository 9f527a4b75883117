/*
 * Keeps a running record of an attack in the attacker's model and turns it into statistics and
 * rewards once. BattleOutcome::Note overwrites the record as the battle goes on, partly in
 * battleConsumptionHistory and partly in a JSON attribute. BattleOutcome::Count reads both, marks
 * the outcome as settled and only then credits streaks, events and goods. CountRaid handles
 * attacks on players, and CountResult handles victory and defeat for raids and campaign alike. The
 * BattleSession functions at the end correct loot that was lost and hand out the bonus
 * collectible.
 */
#include "battle/session/BattleOutcome.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/rules/UtilLootBonuses.h"
#include "battle/session/BattleState.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilJson.h"
#include "core/text/NumericFormatter.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "progression/collections/Collectible.h"
#include "social/leagues/LeagueConfig.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/Age.h"
#include "world/grid/UtilWorldQueries.h"

// What a battle's outcome adds to the player's statistics, and the goods that it wins. It is noted in the player's
// record as the battle goes on, and counted from there: when the fighting ends, or at the next start after a crash.
namespace game {
namespace {

using History = BattleConsumptionHistory;

// Saved records are found under these names, so renaming one would leave existing records unread.
constexpr const char *OUTCOME_ATTRIBUTE = "battleOutcome", *LOST_LOOT_ATTRIBUTE = "lostLoot";
// Read and Write both walk this table, so a flag that is added here is saved and loaded without
// further code. The text is the key in the save and must stay the same.
constexpr std::pair<const char*, bool BattleOutcome::*> OUTCOME_FLAGS[] = {
    {"isRaid", &BattleOutcome::isRaid},         {"isWorldWar", &BattleOutcome::isWorldWar},
    {"isUnderdog", &BattleOutcome::isUnderdog}, {"isTownHallDestroyed", &BattleOutcome::isTownHallDestroyed},
    {"isSettled", &BattleOutcome::isSettled},   {"isResultSeen", &BattleOutcome::isResultSeen},
};
constexpr std::pair<const char*, BattleOutcome::Counts BattleOutcome::*> OUTCOME_COUNTS[] = {
    {"goods", &BattleOutcome::goods}, {"unitsUsed", &BattleOutcome::unitsUsed}};

void NoteLeagueRewards(const PlayerModel& attacker, History& history) {
    const LeagueConfig* league = LeagueConfig::Get(attacker.GetLeague().id);
    const LeagueDivisionConfig* division = league ? league->GetDivision(attacker.GetLeague().division) : nullptr;
    // Cleared before the test, so an attacker without a division keeps no rewards from an earlier
    // note.
    history.leagueBattleRewards.Clear();
    if (!division) return;
    // Oil is left out where the player isn't shown any yet.
    for (const auto& [resource, amount] : division->battleRewards)
        if (resource != TagEnum::OIL || Util::ShouldShowOil(true))
            history.UpdateLeagueBattleRewards(resource, Util::GetLeagueBattleRewardWithBonus(resource, amount));
}

void NoteUnitsUsed(const BattleState& battle, BattleOutcome& outcome) {
    // Note runs many times in a battle, so the counts are built anew each time instead of growing
    // with each note.
    outcome.unitsUsed.Clear();
    const auto note = [&](TagEnum kind, int32_t count) {
        outcome.unitsUsed.GetOrAdd(Tag::GetStringFromTag(kind)) += count;
    };
    // Each deployment counts as one unit. Air units are skipped here and counted below from those
    // in use and those lost: two in use and one dead make three.
    for (const BattleState::Deployment& troop : battle.m_deployedTroops)
        if (!troop.isAir) note(troop.kind, 1);
    for (const auto& [kind, count] : BattleSession::CountAirUnitsInUse()) note(kind, count);
    for (const auto& [kind, count] : battle.m_deadAirUnits) note(kind, count);
}

void NoteGoods(const BattleState& battle, BattleOutcome& outcome) {
    outcome.goods.Clear();
    const auto [good, count] = BattleMgr::GetNationCollectibles();
    if (count < 1 || good == TagEnum::NULL_TAG) return;
    // The extra good is set first and the nation's goods are added to it. If both are the same
    // good and the nation gives 2, the result is 3. Without goods from the nation the extra one
    // isn't noted either.
    if (const TagEnum extra = battle.m_bonusCoalitionCollectible.first; extra != TagEnum::NULL_TAG)
        outcome.goods.Set(Tag::GetStringFromTag(extra), 1);
    outcome.goods.GetOrAdd(Tag::GetStringFromTag(good)) += count;
}

// Counts the part of the loot that came from stealing bonuses other than the nation's own.
void CreditStealingBonus(const PlayerModel& home, const History& history) {
    int32_t bonus = home.GetTotalStat(TagEnum::STEALING_BONUS);
    // England's own power is part of the total stat, so it is taken off before the rest is
    // credited.
    if (home.GetNation() == TagEnum::ENGLAND)
        bonus -= NationConfig::GetNationPowerBonusAmount(TagEnum::ENGLAND, TagEnum::STEALING_BONUS);
    if (bonus <= 0) return;
    // The share of the loot that would have come without the bonus. A bonus of 25 makes it 0.8, so
    // 200 of 1,000 looted are credited to the bonus.
    const float plainShare = 100 / static_cast<float>(bonus + 100);
    int32_t owed = 0;
    for (const int32_t looted : {history.foodLooted, history.goldLooted, history.oilLooted})
        owed += looted - engine::RoundTowardZero(std::ceil(plainShare * static_cast<float>(looted)));
    QuestMgr::AddLifetimeStat(TagEnum::raiding_resources_boost_collected, owed);
}

void CreditStolenResources(PlayerModel& home, const History& history) {
    QuestMgr::AddLifetimeStat(TagEnum::food_stolen, history.foodLooted);
    QuestMgr::AddLifetimeStat(TagEnum::gold_stolen, history.goldLooted);
    QuestMgr::AddLifetimeStat(TagEnum::oil_stolen, history.oilLooted);
    home.UpdateEventProgress(TagEnum::event_foodGold_stolen, history.foodLooted + history.goldLooted);
    home.UpdateEventProgress(TagEnum::event_oil_stolen, history.oilLooted);
}

void CreditWinningUnits(PlayerModel& home, const BattleOutcome& outcome) {
    // The event's name is put together from the kind of unit. Kinds without such an event are
    // passed over.
    for (const auto& [kind, count] : outcome.unitsUsed)
        if (const TagEnum stat = Tag::FindByParts({"event_win_battle_", kind}); stat != TagEnum::NULL_TAG)
            home.UpdateEventProgress(stat, count);
}

void SettleNationAndTreatyBonuses(PlayerModel& home, bool isVictory) {
    if (home.GetNation() == TagEnum::GERMANY) {
        // The victory bonus doesn't pile up: a victory grants it only if it is absent, and a
        // defeat takes it away.
        const bool hasBonus = home.GetTotalStat(TagEnum::STAT_GERMAN_VICTORY_BONUS_EARNED) > 0;
        if (isVictory && !hasBonus) home.SimAdd(TagEnum::STAT_GERMAN_VICTORY_BONUS_EARNED, 1);
        if (!isVictory && hasBonus) home.SimSubtract(TagEnum::STAT_GERMAN_VICTORY_BONUS_EARNED, 1);
    }
    // The whole bonus for a cancelled treaty is used up by this one raid, whether it was won or
    // lost.
    if (const int32_t bonus = home.GetTotalStat(TagEnum::PEACE_TREATY_CANCEL_ATTACK_BONUS); bonus > 0)
        home.SimSubtract(TagEnum::PEACE_TREATY_CANCEL_ATTACK_BONUS, bonus);
}

void CountRaidVictory(PlayerModel& home, const BattleOutcome& outcome, int32_t defenderAge, int32_t stars) {
    if (outcome.isWorldWar) home.UpdateEventProgress(TagEnum::event_star_count_world_war, stars);
    QuestMgr::AddLifetimeStat(TagEnum::multiplayer_victory, 1);
    home.UpdateEventProgress(TagEnum::event_multiplayer_victory, 1);
    QuestMgr::AddLifetimeStat(TagEnum::mp_star_count, stars);
    home.UpdateEventProgress(TagEnum::event_star_count, stars);
    // Not every age has an event of its own, so a name that matches no tag is simply not counted.
    const TagEnum starsOfAge =
        Tag::FindByParts({"event_star_count_", Age::GetTagComponentAgeName(defenderAge).value_or("")});
    if (starsOfAge != TagEnum::NULL_TAG) home.UpdateEventProgress(starsOfAge, stars);
    if (outcome.isTownHallDestroyed) QuestMgr::AddLifetimeStat(TagEnum::destroy_townhall, 1);
    QuestMgr::AddLifetimeStat(TagEnum::current_mp_win_streak, 1);
}

void CountCampaignVictory(PlayerModel& home, const BattleOutcome& outcome) {
    // After an interruption the tutorial's only battle is fought again.
    if (home.IsInFTUE() && home.GetTotalStat(TagEnum::CAMPAIGN_VICTORIES) > 0) return;
    // A battle with a victory stat of its own counts for that stat alone. Only a plain one raises
    // CAMPAIGN_VICTORIES, which the tutorial test above relies on.
    const bool isPlain = outcome.victoryStat.empty();
    if (isPlain) home.SimAdd(TagEnum::CAMPAIGN_VICTORIES, 1);
    QuestMgr::AddLifetimeStat(isPlain ? TagEnum::campaign_victory : Tag::GetTagFromString(outcome.victoryStat), 1);
}

void CountResult(PlayerModel& home, const BattleOutcome& outcome, int32_t defenderAge, int32_t stars) {
    // A battle without a star is a defeat. It ends the winning streak only if it was a raid, so a
    // lost campaign battle leaves that streak alone, but both lengthen the losing streak.
    if (stars < 1) {
        if (outcome.isRaid) QuestMgr::SetLifetimeStat(TagEnum::current_mp_win_streak, 0);
        return QuestMgr::AddLifetimeStat(TagEnum::current_loss_streak, 1);
    }
    outcome.isRaid ? CountRaidVictory(home, outcome, defenderAge, stars) : CountCampaignVictory(home, outcome);
    QuestMgr::SetLifetimeStat(TagEnum::current_loss_streak, 0);
}

// An attack in a war begins with the look at the city.
bool HasFought(const History& history, const BattleOutcome& outcome) {
    return history.troopsConsumed.Count() > 0 || history.spellsConsumed.Count() > 0 || history.mercsConsumed ||
           history.donatedTroopsConsumed || outcome.unitsUsed.Count() > 0;
}

// Returns the bonus for three stars and more, which comes on top of the goods that were noted.
BattleMgr::TagAmount CountRaid(PlayerModel& home, const History& history, const BattleOutcome& outcome) {
    const int32_t stars = history.starRating;
    if (outcome.isUnderdog && stars > 0) QuestMgr::AddLifetimeStat(TagEnum::underdog_victory, 1);
    // A raid in a war counts its stars for the war, and any other raid adds to the attack
    // histories that the player hasn't seen.
    if (outcome.isWorldWar)
        QuestMgr::AddLifetimeStat(TagEnum::world_war_stars_earned, stars);
    else
        home.IncrementUnseenAttackHistories();
    SettleNationAndTreatyBonuses(home, stars > 0);
    if (stars > 0) CreditWinningUnits(home, outcome);
    CreditStolenResources(home, history);
    if (stars <= 1) home.UpdateConditional(outcome.isWorldWar ? ConditionalID::BadBattleWar : ConditionalID::BadBattle);
    // These are a reward. The defender loses nothing, so the server isn't told of a theft.
    for (const auto& [good, count] : outcome.goods)
        home.battleConsumptionHistory.UpdateTradeGoodsLooted(Tag::GetTagFromString(good), count);
    // With fewer than three stars the result is empty, and GiveBonusCollectible does nothing with
    // it.
    return stars >= 3 ? Collectible::CombatRoll(stars, true) : BattleMgr::TagAmount();
}

}  // namespace

// Earlier versions saved no outcome. They wrote the defender's age when they had counted it.
std::optional<BattleOutcome> BattleOutcome::Read(const PlayerModel& player) {
    const std::string text(player.attribs.Get(OUTCOME_ATTRIBUTE));
    const JsonValue saved = text.empty() ? JsonValue() : Util::JsonDeserialize(text);
    BattleOutcome outcome;
    if (!saved.IsMap()) {
        // Such a record was counted before, so both Count and Note leave it alone. A new battle
        // must therefore begin with a defenderAge of zero in the history, or nothing would be
        // noted for it. Zero here means that there is no outcome at all.
        outcome.isSettled = outcome.isResultSeen = true;
        return player.battleConsumptionHistory.defenderAge > 0 ? std::optional(outcome) : std::nullopt;
    }
    for (const auto& [key, flag] : OUTCOME_FLAGS) outcome.*flag = saved[key].ToBool();
    for (const auto& [key, counts] : OUTCOME_COUNTS)
        for (const auto& [name, count] : saved[key].Entries()) (outcome.*counts).Set(name, count.ToInt());
    outcome.victoryStat = saved["victoryStat"].ToText();
    return outcome;
}

void BattleOutcome::Write(PlayerModel& player) const {
    JsonValue save = JsonValue::MakeMap({{"victoryStat", victoryStat}});
    for (const auto& [key, flag] : OUTCOME_FLAGS) save.Set(key, this->*flag);
    for (const auto& [key, counts] : OUTCOME_COUNTS) {
        // An empty map is written even if there are no counts, and the reference then fills it in
        // place inside the save.
        JsonValue& saved = save.Entry(key) = JsonValue::MakeMap();
        for (const auto& [name, count] : this->*counts) saved.Set(name, count);
    }
    player.attribs.Set(OUTCOME_ATTRIBUTE, Util::JsonSerialize(save));
}

void BattleOutcome::Forget(PlayerModel& player) {
    player.attribs.Remove(OUTCOME_ATTRIBUTE);
}

// Can be called at any point of the attack, as it replaces the noted values instead of adding to
// them. It does nothing in battles that aren't saved, or before the player has started the attack.
void BattleOutcome::Note() {
    PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (!attacker || !Main::IsInAttackState() || !Main::ShouldSaveInBattle() || !BattleMgr::DidPlayerStartAttack())
        return;
    BattleOutcome outcome = Read(*attacker).value_or(BattleOutcome());
    // A settled outcome is closed. Writing it again would change figures that have been counted
    // already.
    if (outcome.isSettled) return;
    const BattleState& battle = BattleMgr::State();
    History& history = attacker->battleConsumptionHistory;
    history.foodLooted = attacker->GetFoodLooted();
    history.goldLooted = attacker->GetGoldLooted();
    history.oilLooted = attacker->GetOilLooted();
    history.defensiveBonus = battle.m_defensiveBonus;
    history.foodBonus = battle.m_foodBonus;
    history.goldBonus = battle.m_goldBonus;
    history.oilBonus = battle.m_oilBonus;
    history.defenderAge = BattleMgr::GetDefenderModel()->GetAge();
    // Set before the tests for stars below, which read it from the history.
    history.starRating = battle.m_victoryCount;

    outcome.isRaid = Main::IsInMultiplayerPlayerAttack();
    outcome.isWorldWar = BattleMgr::IsWorldWar();
    outcome.isUnderdog = battle.m_isUnderdog;
    outcome.isTownHallDestroyed = battle.m_isTownHallDestroyed;
    const TagEnum victoryStat = BattleMgr::GetBattleLifetimeStat();
    outcome.victoryStat = victoryStat == TagEnum::NULL_TAG || victoryStat == TagEnum::none ? "" : ToText(victoryStat);
    // Units and goods are only noted for raids. League rewards also need a star, and a war gives
    // none.
    if (outcome.isRaid) NoteUnitsUsed(battle, outcome);
    if (outcome.isRaid) NoteGoods(battle, outcome);
    if (outcome.isRaid && !outcome.isWorldWar && history.starRating > 0) NoteLeagueRewards(*attacker, history);
    // Written before the attacker is saved, so that the save holds the history and the outcome of
    // the same moment.
    outcome.Write(*attacker);
    BattleSession::SaveAttacker();
    if (Main::IsInSinglePlayerAttack() && history.starRating > 0) BattleMgr::SaveCampaignData();
}

BattleMgr::TagAmount BattleOutcome::Count(PlayerModel& home) {
    std::optional<BattleOutcome> outcome = Read(home);
    // Reads and sets the flag in one go, so a second call returns an empty bonus. This lets the
    // end of the battle and the next start both call it without counting twice.
    if (!outcome || std::exchange(outcome->isSettled, true)) return {};
    // The mark is stored before anything is credited, and also for a battle in which nobody
    // fought.
    outcome->Write(home);
    const History& history = home.battleConsumptionHistory;
    if (!HasFought(history, *outcome)) return {};
    const BattleMgr::TagAmount bonus = outcome->isRaid ? CountRaid(home, history, *outcome) : BattleMgr::TagAmount();
    CreditStealingBonus(home, history);
    // A combat test gets the bonus back to look at, but no streaks or victories are counted and no
    // collectible is given.
    if (Main::InCombatTest()) return bonus;
    CountResult(home, *outcome, history.defenderAge, history.starRating);
    BattleSession::GiveBonusCollectible(bonus);
    return bonus;
}

void BattleSession::NoteLostLoot(PlayerModel& home, const TagCounts& lost) {
    // Starts from an empty map, so a new note replaces the one before it. Resources without a loss
    // are left out.
    JsonValue save = JsonValue::MakeMap();
    for (const auto& [resource, amount] : lost)
        if (amount > 0) save.Set(ToText(resource), amount);
    home.attribs.Set(LOST_LOOT_ATTRIBUTE, Util::JsonSerialize(save));
}

void BattleSession::TakeBackLoot(TagEnum resource, int32_t amount) {
    PlayerModel& home = *Main::pm();
    const std::string text(home.attribs.Get(LOST_LOOT_ATTRIBUTE));
    const JsonValue lost = text.empty() ? JsonValue() : Util::JsonDeserialize(text);
    // What was already noted as lost isn't taken again, and no more is taken than the player
    // holds. Of 500 with 200 lost, 300 remain to be taken, but only 250 if the stock is 250. The
    // stock must not be negative, because std::clamp needs its bounds in order.
    const int32_t taken = std::clamp(amount - lost[ToText(resource)].ToInt(), 0, home.GetTotalStat(resource));
    if (taken < 1) return;
    home.SimSubtract(resource, taken);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("battle_loot_left", NumericFormatter::ToDelimitedString(taken),
                                                  UIMarkup::GetResourceTextIcon(resource)));
}

void BattleSession::GiveBonusCollectible(BattleMgr::TagAmount bonus) {
    const auto [good, count] = bonus;
    if (good == TagEnum::NULL_TAG) return;
    const PlayerModel& home = *Main::pm();
    // The room is worked out once, before anything is given. With a maximum of 10 and 8 in stock,
    // a bonus of 3 gives 2 and the rest is dropped. With no room left the loop doesn't run.
    const int32_t room = home.GetTotalMaxStat(TagEnum::COLLECTIBLES) - home.GetTotalStat(good);
    for (int32_t given = 0; given < std::min(count, room); ++given)
        Collectible::GiveCollectible(good, {.showMessage = false});
}

}  // namespace game
