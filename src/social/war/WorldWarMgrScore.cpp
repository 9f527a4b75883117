/*
 * Answers what windows and battles ask about the loaded war, from the shared WorldWarMgrState. The
 * helpers at the top search, count and round over a list of participants or an amount, and the
 * public methods choose the side: true is the player's own. Stars and the best attack are kept on
 * the base that was attacked, so one side's stars are read from the other side's list. Loot and
 * rubies are scaled by the war's result. Lookups return null, -1 or an empty value when nothing
 * matches, and the caller has to check for it.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <numeric>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/WarSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Math.h"
#include "liveops/inbox/MysteryBox.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerItems.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/WorldWarMgrState.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// What windows and battles ask of a war.
namespace game {
namespace {

std::string TimeUntil(double time) {
    const double left = time - Main::getUnwarpedTime();
    return left < 0 ? MiscMessageMgr::GetWithLoc("settings_please_wait") : UIMarkup::GetTimeString(left);
}

int32_t IndexOf(const WorldWarMgr::Dots& guys, int32_t playerId) {
    const auto found = std::ranges::find_if(guys, [&](const WorldWarDot& dot) { return dot->Player().id == playerId; });
    return found == guys.end() ? -1 : static_cast<int32_t>(found - guys.begin());
}

WorldWarDotData* FindGuy(const WorldWarMgr::Dots& guys, int32_t playerId) {
    const int32_t index = IndexOf(guys, playerId);
    return index < 0 ? nullptr : guys[static_cast<size_t>(index)].get();
}

std::vector<ClanMember> MembersOfSide(const WorldWarMgr::Dots& guys) {
    std::vector<ClanMember> members;
    for (const WorldWarDot& dot : guys) members.push_back(dot->clanMember);
    return members;
}

// Wraps round at both ends. Among 5 participants, a step of -1 from index 0 gives (0 - 1 + 5) % 5
// = 4, and a step of 1 from index 4 gives 0. Adding count once is enough for steps of 1 and -1. An
// unknown player counts as index 0, and an empty list gives a default PlayerID.
PlayerID StepRound(const WorldWarMgr::Dots& guys, int32_t playerId, int32_t step) {
    if (guys.empty()) return {};
    const int32_t index = std::max(0, IndexOf(guys, playerId)), count = static_cast<int32_t>(guys.size());
    return guys[static_cast<size_t>((index + step + count) % count)]->Player();
}

// --- the score

int32_t StarsOn(const WorldWarMgr::Dots& bases) {
    return std::accumulate(bases.begin(), bases.end(), 0,
                           [](int32_t sum, const WorldWarDot& dot) { return sum + dot->stars; });
}

int32_t CountBasesWith(const WorldWarMgr::Dots& bases, int32_t stars) {
    return static_cast<int32_t>(
        std::ranges::count_if(bases, [stars](const WorldWarDot& dot) { return dot->stars == stars; }));
}

double SecondsOf(const WorldWarMgr::Attacks& attacks) {
    double seconds = 0;
    for (const auto& attack : attacks) seconds += attack->attackLength;
    return seconds;
}

// Whether the server sent this total with the war's results. Old wars lack them.
template <class T>
bool HasResultOf(T WorldWarSide::*total) {
    // Looks at both sides at once: with totals of 0 and 55, the 0 is a real result and not a
    // missing one.
    return WorldWarMgr::GetState() == WorldWarState::RESULTS &&
           std::max(WorldWarMgr::Side(true).*total, WorldWarMgr::Side(false).*total) > 0;
}

// Among the battles on these bases that the attacker won (isWon) or lost, returns the base with the largest gap between
// the levels.
const WorldWarDotData* FindMostRemarkable(const WorldWarMgr::Dots& bases, bool isWon) {
    const WorldWarDotData* best = nullptr;
    const auto gapOf = [isWon](const WorldWarDotData& base) {
        // How far the defender stood above the attacker. A level 20 who beats a level 26 has a gap
        // of 6; a level 30 who loses to a level 24 has -6, which the sign below turns into 6.
        const int32_t gap = base.bestAttackHistory->attackeeLevel - base.bestAttackHistory->attackerLevel;
        return isWon ? gap : -gap;
    };
    for (const WorldWarDot& base : bases) {
        if (!base->bestAttackHistory || base->bestAttackPlayer.id == -1) continue;
        if ((base->bestAttackHistory->starsWon > 0) != isWon) continue;
        // The first candidate has to exceed the configured threshold; after that a larger gap
        // wins, and damage decides between equal gaps. If no battle exceeds the threshold, the
        // result is null.
        const bool isBetter = best ? std::pair(gapOf(*base), base->bestAttackDamage) >
                                         std::pair(gapOf(*best), best->bestAttackHistory->damage)
                                   : gapOf(*base) > WorldWarMgr::GetConfig().bestBattleThreshold;
        if (isBetter) best = base.get();
    }
    return best;
}

// --- loot

int32_t ToHundreds(int64_t amount) {
    // The integer division drops the last two digits: 1299 becomes 1200. Amounts beyond int32_t
    // are capped instead of wrapping.
    return engine::SaturatingCast(static_cast<double>(amount / 100 * 100));
}

// Adding 50 before the cut makes it round to the nearest hundred: 1249 becomes 1299 and then 1200,
// 1250 becomes 1300.
int32_t RoundToHundreds(float amount) {
    return ToHundreds(engine::RoundTowardZero<int64_t>(amount + 50.0f));
}

struct ResultFactor {
    float loot;
    int32_t rubiesMultiplier, rubiesDivisor;

    int32_t OfRubies(int32_t amount) const {
        if (rubiesDivisor == 0) return 0;
        // Multiplies before dividing, in 64 bits: 5 * 3 / 2 is 7, while dividing first would give
        // 6.
        return engine::SaturatingCast(static_cast<double>(int64_t{amount} * rubiesMultiplier / rubiesDivisor));
    }
};

ResultFactor FactorOfResult() {
    // A walkover counts as a victory without asking whose side won. Whatever is neither tie nor
    // victory takes the factors of a defeat.
    const int32_t winner = WorldWarMgr::GetWinner();
    if (winner == WorldWarMgr::TIE)
        return {2.4f, GlobalVars::wwRewardTieFactorRubiesMultiplier, GlobalVars::wwRewardTieFactorRubiesDivisor};
    if (winner == WorldWarMgr::WALKOVER || WorldWarMgr::HasPlayersSideWon())
        return {6.0f, GlobalVars::wwRewardWinFactorRubiesMultiplier, GlobalVars::wwRewardWinFactorRubiesDivisor};
    return {1.8f, GlobalVars::wwRewardLossFactorRubiesMultiplier, GlobalVars::wwRewardLossFactorRubiesDivisor};
}

// The alliance's own laws raise what the war's goals are worth.
int32_t ExperienceOfLaws() {
    constexpr TagEnum GOALS[] = {TagEnum::ally_relations_attack_forty, TagEnum::ally_relations_attack_sixty,
                                 TagEnum::ally_relations_war_won};
    const auto& laws = WorldWarMgr::Side(true).laws;
    // Both steps can be empty: the side may have no laws yet, and this law may have no progress.
    // Either way the sum is 0.
    const auto& progress = laws ? (*laws)[static_cast<size_t>(AllianceLaw::AR_ALLY_RELATIONS)] : std::nullopt;
    if (!progress || progress->Progress <= 0) return 0;
    const AllianceLawConfig& law = AllianceLawDataConfig::Current().GetLawConfig(AllianceLaw::AR_ALLY_RELATIONS);
    const int32_t level = law.GetLevelBasedOnTotalPoints(progress->Progress);
    int32_t sum = 0;
    for (const BoostEffectConfig& effect : law.GetCumulativeLevelEffects(level))
        if (std::ranges::count(GOALS, effect.type) > 0) sum += effect.amount;
    return sum;
}

}  // namespace

// --- the war

WorldWarState WorldWarMgr::GetState() {
    return State().m_state;
}
int32_t WorldWarMgr::GetWarID() {
    return State().m_warID;
}
WorldWarMap WorldWarMgr::GetMap() {
    return State().m_map;
}
// 14 participants give TWENTY, 15 to 29 give FIFTY, and 30 or more give HUNDRED.
WorldWarMap WorldWarMgr::GetMap(int32_t participantCount) {
    return participantCount < 15   ? WorldWarMap::TWENTY
           : participantCount < 30 ? WorldWarMap::FIFTY
                                   : WorldWarMap::HUNDRED;
}
const WorldWarConfig& WorldWarMgr::GetConfig() {
    return WorldWarConfig::Current();
}
bool WorldWarMgr::InGracePeriod() {
    return State().m_inGracePeriod;
}
// True when the clock has passed the end of the current day but the server's next state hasn't
// been loaded yet. The exact moment of the end already counts.
bool WorldWarMgr::InTransition() {
    return (GetState() == WorldWarState::BATTLE_DAY && State().warEndTime <= Main::getUnwarpedTime()) ||
           (GetState() == WorldWarState::PLANNING_DAY && State().startTime <= Main::getUnwarpedTime());
}
// The result is the seconds left until the planning ends, not a point in time; it's negative
// afterwards.
double WorldWarMgr::GetPlanDayStartTime() {
    return State().startTime - Main::getUnwarpedTime();
}
bool WorldWarMgr::IsPlanDayOver() {
    return GetPlanDayStartTime() < 1;
}
bool WorldWarMgr::IsWarDayOver() {
    return State().warEndTime < Main::getUnwarpedTime();
}
std::string WorldWarMgr::GetPlanDayTimeRemainingText() {
    return TimeUntil(State().startTime);
}
std::string WorldWarMgr::GetWarDayTimeRemainingText() {
    return TimeUntil(State().warEndTime);
}

// --- the alliances

const Alliance* WorldWarMgr::GetGoodAlliance() {
    // The pointer leads into the shared state. It's null if no answer with the alliance has come
    // yet, and becomes invalid when the state drops the alliance.
    return Side(true).alliance ? &*Side(true).alliance : nullptr;
}
const Alliance* WorldWarMgr::GetBadAlliance() {
    return Side(false).alliance ? &*Side(false).alliance : nullptr;
}
int32_t WorldWarMgr::GetGoodNodeCount() {
    return static_cast<int32_t>(GetGoodGuys().size());
}
int32_t WorldWarMgr::GetBadNodeCount() {
    return static_cast<int32_t>(GetBadGuys().size());
}
const AllianceLawModels* WorldWarMgr::GetGoodLawData() {
    return Side(true).laws ? &*Side(true).laws : nullptr;
}
const AllianceLawModels* WorldWarMgr::GetBadLawData() {
    return Side(false).laws ? &*Side(false).laws : nullptr;
}

// Sums one effect over the enemy's laws. The index in the list is the number of the law, which
// picks its configuration; laws without progress or below level 1 add nothing.
int32_t WorldWarMgr::GetBadLawBonus(TagEnum effect) {
    const AllianceLawModels* laws = GetBadLawData();
    int32_t sum = 0;
    for (size_t i = 0; laws && i < laws->size(); ++i) {
        if (!(*laws)[i]) continue;
        const AllianceLawConfig& law = AllianceLawDataConfig::Current().GetLawConfig(static_cast<AllianceLaw>(i));
        const int32_t level = law.GetLevelBasedOnTotalPoints((*laws)[i]->Progress);
        if (level > 0) sum += law.GetCumulativeEffectAmountAtLevel(effect, level);
    }
    return sum;
}

// --- participants

const WorldWarMgr::Dots& WorldWarMgr::GetGoodGuys() {
    return Side(true).guys;
}
const WorldWarMgr::Dots& WorldWarMgr::GetBadGuys() {
    return Side(false).guys;
}
WorldWarMgr::Dots WorldWarMgr::GetPlayers() {
    // The list is a copy, but it shares the participants: Conquer changes the stars in the war
    // through it, while adding to it would change nothing there.
    Dots players = GetGoodGuys();
    players.insert(players.end(), GetBadGuys().begin(), GetBadGuys().end());
    return players;
}
std::vector<ClanMember> WorldWarMgr::GetGoodAllianceMembers() {
    return MembersOfSide(GetGoodGuys());
}
std::vector<ClanMember> WorldWarMgr::GetBadAllianceMembers() {
    return MembersOfSide(GetBadGuys());
}
WorldWarDotData* WorldWarMgr::GetGoodGuyDot(int32_t playerId) {
    return FindGuy(GetGoodGuys(), playerId);
}
WorldWarDotData* WorldWarMgr::GetBadGuyDot(int32_t playerId) {
    return FindGuy(GetBadGuys(), playerId);
}
WorldWarDotData* WorldWarMgr::GetDot(int32_t playerId) {
    WorldWarDotData* ally = GetGoodGuyDot(playerId);
    return ally ? ally : GetBadGuyDot(playerId);
}
WorldWarDotData* WorldWarMgr::GetDot(const std::string& territoryName) {
    for (const bool good : {true, false})
        for (const WorldWarDot& dot : GetGuys(good))
            if (dot->position == territoryName) return dot.get();
    return nullptr;
}
WorldWarDotData* WorldWarMgr::GetMyDotData() {
    return State().m_myDotData.get();
}
int32_t WorldWarMgr::GetIndexOfGoodAllianceMember(int32_t playerId) {
    return IndexOf(GetGoodGuys(), playerId);
}
int32_t WorldWarMgr::GetIndexOfBadAllianceMember(int32_t playerId) {
    return IndexOf(GetBadGuys(), playerId);
}
bool WorldWarMgr::IsGoodGuy(int32_t playerId) {
    return GetIndexOfGoodAllianceMember(playerId) >= 0;
}
bool WorldWarMgr::IsObserver() {
    return !Main::pm() || !IsGoodGuy(Main::pm()->id());
}
int32_t WorldWarMgr::GetRank(const WorldWarDotData& dot) {
    // Counts from 1, the list from 0. A participant who is missing from the list gets rank 0.
    return 1 + IndexOf(GetGuys(dot.IsGoodGuy()), dot.Player().id);
}
PlayerID WorldWarMgr::GetNextGoodMember(int32_t playerId) {
    return StepRound(GetGoodGuys(), playerId, 1);
}
PlayerID WorldWarMgr::GetNextBadMember(int32_t playerId) {
    return StepRound(GetBadGuys(), playerId, 1);
}
PlayerID WorldWarMgr::GetPreviousGoodMember(int32_t playerId) {
    return StepRound(GetGoodGuys(), playerId, -1);
}
PlayerID WorldWarMgr::GetPreviousBadMember(int32_t playerId) {
    return StepRound(GetBadGuys(), playerId, -1);
}
// A player of neither side is taken for one of the enemy's, and StepRound then starts at that
// list's first place.
PlayerID WorldWarMgr::GetNeighbouringMember(int32_t playerId, bool isForward) {
    return StepRound(GetGuys(IsGoodGuy(playerId)), playerId, isForward ? 1 : -1);
}
bool WorldWarMgr::DoesTargetMatchMyRank(const WorldWarDotData& target) {
    const int32_t rank = GetIndexOfBadAllianceMember(target.Player().id);
    // Without the check for rank >= 0, a target and a player who are both missing from their lists
    // would match, as -1 equals -1.
    return rank >= 0 && GetMyDotData() && rank == GetIndexOfGoodAllianceMember(GetMyDotData()->Player().id);
}
WorldWarDotData* WorldWarMgr::GetMySpyTarget() {
    const auto target =
        std::ranges::find_if(GetBadGuys(), [](const WorldWarDot& dot) { return DoesTargetMatchMyRank(*dot); });
    return target == GetBadGuys().end() ? nullptr : target->get();
}

// --- territories

std::string WorldWarMgr::GetTerritoryID(const std::string& territoryName) {
    // Splits a name into its digits and the rest. If North is at index 3 of continentMap, North12
    // becomes 3_12; a continent that isn't in the map becomes -1.
    std::string continent, number;
    for (const char character : territoryName) (character >= '0' && character <= '9' ? number : continent) += character;
    const auto& continents = GetConfig().continentMap;
    const auto found = std::ranges::find(continents, continent);
    return fmt::format("{}_{}", found == continents.end() ? -1 : found - continents.begin(), JsonValue(number).ToInt());
}

// The reverse of GetTerritoryID, with the number padded to two digits: with North at index 3, 3_7
// gives North07.
std::string WorldWarMgr::GetTerritory(const std::string& territoryId) {
    const size_t line = territoryId.find('_');
    if (line == std::string::npos) return {};
    const auto& continents = GetConfig().continentMap;
    // A missing or negative index turns into a huge unsigned number, so the one comparison below
    // rejects it together with those that are too large.
    const auto continent = static_cast<size_t>(JsonValue(territoryId.substr(0, line)).ToInt(-1));
    if (continent >= continents.size()) return {};
    return fmt::format("{}{:02}", continents[continent], JsonValue(territoryId.substr(line + 1)).ToInt());
}

// --- the score

int32_t WorldWarMgr::GetAttackCount() {
    return State().myAttackCount;
}
int32_t WorldWarMgr::GetAttacksUsed(bool good) {
    return Side(good).attackCount;
}
int32_t WorldWarMgr::GetTotalAttacks() {
    return GetGoodNodeCount() * GetAttacksOfEach();
}
int32_t WorldWarMgr::GetAttacksWon(bool good) {
    return Side(good).battlesWon;
}
int32_t WorldWarMgr::GetAttacksLost(bool good) {
    return GetAttacksUsed(good) - GetAttacksWon(good);
}
int32_t WorldWarMgr::GetAttacksRemaining(bool good) {
    return static_cast<int32_t>(GetGuys(good).size()) * GetAttacksOfEach() - GetAttacksUsed(good);
}
int32_t WorldWarMgr::GetGoodStars() {
    return StarsOn(GetBadGuys());
}
int32_t WorldWarMgr::GetBadStars() {
    return StarsOn(GetGoodGuys());
}
// Sums over the player's attacks, so two attacks on one base both count here, unlike in
// GetGoodStars, where a base counts its stars once. Negative stars count as 0.
int32_t WorldWarMgr::GetTotalStarsEarned() {
    int32_t stars = 0;
    if (const WorldWarDotData* own = GetMyDotData())
        for (const auto& attack : own->attacksDone) stars += std::max(0, attack->starsWon);
    return stars;
}
// Counts enemy bases by the stars they hold now, not single battles: a base that went from 1 to 3
// stars counts only for 3.
int32_t WorldWarMgr::GetGoodSideBattleResultCount(int32_t stars) {
    return CountBasesWith(GetBadGuys(), stars);
}
int32_t WorldWarMgr::GetBadSideBattleResultCount(int32_t stars) {
    return CountBasesWith(GetGoodGuys(), stars);
}
float WorldWarMgr::GetNewStarsPerAttack(bool good) {
    const int32_t attacks = GetAttacksUsed(good);
    return attacks == 0 ? 0 : static_cast<float>(good ? GetGoodStars() : GetBadStars()) / static_cast<float>(attacks);
}

float WorldWarMgr::GetAverageDestruction(bool good) {
    // The server's figure is preferred once the results are in. Before that it's the mean of the
    // best attacks only, not of all of them.
    if (HasResultOf(&WorldWarSide::averageDamage)) return Side(good).averageDamage;
    const Attacks& attacks = Side(good).bestAttacks;
    int32_t sum = 0;
    for (const auto& attack : attacks) sum += attack->damage;
    // An empty list has a sum of 0 and ends here, before its size could be the divisor.
    return sum < 1 ? 0 : static_cast<float>(sum) / static_cast<float>(attacks.size());
}

double WorldWarMgr::GetTotalAttackTime(bool good) {
    return HasResultOf(&WorldWarSide::totalAttackTime) ? Side(good).totalAttackTime : SecondsOf(Side(good).bestAttacks);
}

double WorldWarMgr::GetAverageAttackTime(bool good) {
    const Attacks& attacks = Side(good).bestAttacks;
    return attacks.empty() ? 0 : SecondsOf(attacks) / static_cast<double>(attacks.size());
}

const WorldWarMgr::Attacks& WorldWarMgr::GetWarHistory() {
    return State().warHistory;
}
const WorldWarMgr::Attacks& WorldWarMgr::GetBestGoodAttacks() {
    return Side(true).bestAttacks;
}
const WorldWarMgr::Attacks& WorldWarMgr::GetBestBadAttacks() {
    return Side(false).bestAttacks;
}

void WorldWarMgr::GetBestAttack(bool good, std::string& name, std::shared_ptr<AttackHistoryData>& record) {
    // A side's attacks are found on the other side's bases, and the name is the attacker's.
    const WorldWarDotData* base = FindMostRemarkable(GetGuys(!good), true);
    name = base ? base->bestAttackPlayer.name : std::string();
    record = base ? base->bestAttackHistory : nullptr;
}

void WorldWarMgr::GetBestDefense(bool good, std::string& name, std::shared_ptr<AttackHistoryData>& record) {
    // A defence is an attack that failed on the side's own bases, so the name is that of the
    // base's owner.
    const WorldWarDotData* base = FindMostRemarkable(GetGuys(good), false);
    name = base ? base->Player().name : std::string();
    record = base ? base->bestAttackHistory : nullptr;
}

// --- the result

int32_t WorldWarMgr::GetWinner() {
    return State().winner;
}
int32_t WorldWarMgr::GetGloryDeltaWin() {
    return State().gloryDeltaWin;
}
int32_t WorldWarMgr::GetGloryDeltaLose() {
    return State().gloryDeltaLose;
}
int32_t WorldWarMgr::GetGloryDeltaDraw() {
    return State().gloryDeltaDraw;
}
bool WorldWarMgr::IsLegacyGlory() {
    return State().isLegacyGlory;
}
int32_t WorldWarMgr::GetEarnedXP() {
    // The server can switch alliance experience off with axp_enabled; the stored value then stays
    // hidden.
    return GlobalVars::WorldWarAXPEnabled ? State().earnedXP : 0;
}
bool WorldWarMgr::HasFortyPercentXP() {
    return GlobalVars::WorldWarAXPEnabled && State().experience.hasFortyPercent;
}
bool WorldWarMgr::HasSixtyPercentXP() {
    return GlobalVars::WorldWarAXPEnabled && State().experience.hasSixtyPercent;
}
bool WorldWarMgr::IsBonusXPActive() {
    return State().bonusXPActive;
}

int32_t WorldWarMgr::GetTotalTerritoryEarnedXP() {
    int32_t sum = 0;
    for (const WorldWarDot& dot : GetGoodGuys()) sum += dot->allianceXPEarned;
    return sum;
}

int32_t WorldWarMgr::GetTotalTerritoryPossibleXP() {
    int32_t sum = 0;
    for (const WorldWarDot& dot : GetBadGuys()) sum += GlobalVars::GetAllianceXPWarBaseDefeated(dot->clanMember.age);
    return sum;
}

int32_t WorldWarMgr::GetTotalEarnedXP() {
    // Experience from bases is added even with WorldWarAXPEnabled off; the three bonuses need it
    // to be on.
    int32_t sum = GetTotalTerritoryEarnedXP();
    if (HasFortyPercentXP()) sum += GlobalVars::alliance_xp_war_40pct_stars_bonus;
    if (HasSixtyPercentXP()) sum += GlobalVars::alliance_xp_war_60pct_stars_bonus;
    const bool hasWon = GetState() == WorldWarState::RESULTS && GetWinner() == Main::pm()->GetClanId2();
    if (GlobalVars::WorldWarAXPEnabled && hasWon) sum += GlobalVars::alliance_xp_war_win_bonus;
    return sum;
}

int32_t WorldWarMgr::GetTotalPossibleXP() {
    // Assumes that all enemy bases fall and that both star goals and the war are won, whatever has
    // been reached so far.
    return GetTotalTerritoryPossibleXP() + GlobalVars::alliance_xp_war_40pct_stars_bonus +
           GlobalVars::alliance_xp_war_60pct_stars_bonus + GlobalVars::alliance_xp_war_win_bonus + ExperienceOfLaws();
}

// --- loot

const TagCounts& WorldWarMgr::GetLoot() {
    return State().myLoot;
}
int32_t WorldWarMgr::GetBonusPercentage(TagEnum resource) {
    const int32_t* percent = State().warLootBonusPercentage.Find(resource);
    return percent ? *percent : 0;
}

int32_t WorldWarMgr::GetFullWarLootValueNoTech(TagEnum, int32_t amount, float coefficient) {
    // The 6 matches the loot factor of a victory in FactorOfResult. An amount of 1010 with
    // coefficient 0.5 gives 3030, rounded to 3000.
    return RoundToHundreds(static_cast<float>(amount) * coefficient * 6.0f);
}

int32_t WorldWarMgr::GetFullWarLootValue(TagEnum resource, int32_t amount, float coefficient) {
    const int64_t base = GetFullWarLootValueNoTech(resource, amount, coefficient);
    // With a bonus of 15, a base of 3000 gives 115 * 3000 / 100 = 3450, and adding 50 before the
    // cut makes it 3500. base is 64 bits wide so that the product can't overflow.
    return ToHundreds((GetBonusPercentage(resource) + 100) * base / 100 + 50);
}

int32_t WorldWarMgr::GetRubiesFullWarLootValue(int32_t amount, int32_t multiplier, int32_t divisor, bool includeBonus) {
    if (divisor == 0) return 0;
    // Rubies aren't rounded to hundreds. An amount of 7 with 3 / 2 gives 10, and a bonus of 25
    // percent adds 2.5, cut to 2, so the result is 12. A negative bonus counts as 0.
    const int64_t value = int64_t{amount} * multiplier / divisor;
    const int32_t percent = includeBonus ? std::max(0, GetBonusPercentage(TagEnum::RUBIES)) : 0;
    const float bonus = static_cast<float>(percent) / 100 * static_cast<float>(value);
    return engine::SaturatingCast(static_cast<double>(value) + std::trunc(bonus));
}

bool WorldWarMgr::HasPlayersSideWon() {
    const WorldWarDotData* own = GetMyDotData();
    // For a participant the alliance in the war's data decides, which needn't be the one the
    // player is in now.
    return GetWinner() == (own ? own->clanMember.allianceId : Main::pm()->GetClanId2());
}

int32_t WorldWarMgr::GetResultWarLoot(int32_t amount) {
    return RoundToHundreds(FactorOfResult().loot * static_cast<float>(amount));
}
int32_t WorldWarMgr::GetResultWarLootRubies(int32_t amount) {
    return FactorOfResult().OfRubies(amount);
}

void WorldWarMgr::DescribeWarChest(const std::string& chest, std::function<void(const MysteryBox&)> OnComplete) {
    const std::string table = WorldWarChestLootConfig::Current().GetWarChestLootTable(chest, Main::pm()->GetAge());
    // OnComplete isn't called if there is no table for the chest or the box can't be read, so a
    // caller mustn't count on an answer.
    if (table.empty()) return;
    ServerHVMREST::GetWorldWarBoxes({table}, [table, OnComplete = std::move(OnComplete)](const JsonValue& boxes) {
        if (const auto box = MysteryBox::GetFromPayload(boxes[table].ToText())) OnComplete(*box);
    });
}

void WorldWarMgr::DistributeLoot() {
    const auto container = TagQuery::First(TagEnum::world_war_loot_container);
    if (!container) return;
    for (const auto& [resource, amount] : GetLoot())
        if (resource != TagEnum::RUBIES) container->AddLoot(resource, FactorOfResult().OfRubies(amount));
}

void WorldWarMgr::SetAttackCount(int32_t count) {
    // Replaces the count, including what StartAttack has added to it.
    State().myAttackCount = count;
}
void WorldWarMgr::SetLoot(TagEnum resource, int32_t amount) {
    State().myLoot.Set(resource, amount);
}
void WorldWarMgr::SetBonusPercentage(TagEnum resource, int32_t percent) {
    State().warLootBonusPercentage.Set(resource, percent);
}

}  // namespace game
