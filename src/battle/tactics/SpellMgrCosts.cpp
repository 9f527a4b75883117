/*
 * Looks up the config entry for a tactic's level and applies the player's bonuses to its prices
 * and times. Production reads the entry of the current level, research the one above it, and both
 * prices pass through TacticPrice. The level comes from GetPlayerModel, while the discounts are
 * those of Main::pm(). Results are computed on every call, so a changed bonus shows at once. A
 * tactic without a definition gives defaults instead of failing.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/ArmySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "liveops/store/VipBonusConfig.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The costs of making a tactic and of researching its next level.
namespace game {

namespace {

const SpellConfig* FindTactic(TagEnum name) {
    if (name == TagEnum::NULL_TAG) {
        DBG::Log("NULL spell found in spell inventory", DBG::SEVERE);
        return nullptr;
    }
    const SpellConfig* spell = SpellConfig::Get(name);
    if (!spell) DBG::Log("The tactic {0} has no definition", DBG::SEVERE, DBG::Main, name);
    return spell;
}

// Null if the tactic or its current level isn't defined; the callers each have a fallback for
// that.
const SpellLevelConfig* PlayersTacticLevel(TagEnum name) {
    const SpellConfig* spell = FindTactic(name);
    return spell ? spell->GetSpellLevel(SpellMgr::GetSpellLevel(name, true)) : nullptr;
}

// Returns a reference so that callers can read its fields without a null check. When there is no
// next level they get the shared, default-constructed entry.
const SpellLevelConfig& NextTacticLevel(TagEnum name) {
    static const SpellLevelConfig NONE;
    if (SpellMgr::IsMaxLevel(name)) return NONE;
    // Get needs no check here: IsMaxLevel is also true for a tactic without a definition, so that
    // case has already returned. A player at level 3 gets the entry of level 4.
    const SpellLevelConfig* next = SpellConfig::Get(name)->GetSpellLevel(SpellMgr::GetSpellLevel(name, true) + 1);
    return next ? *next : NONE;
}

// Takes a percentage off and drops the fraction: 251 with a discount of 50 gives 125.5 and so 125.
// A discount above 100 makes it free, and a negative amount counts as 0, which
// GetUpgradeCostAmount relies on.
int32_t TacticPrice(int64_t amount, TagEnum discount) {
    const float share = std::max(100 - static_cast<float>(Main::pm()->GetTotalStat(discount)), 0.0f) / 100;
    return engine::RoundTowardZero(share * static_cast<float>(std::max<int64_t>(amount, 0)));
}

// The percentage by which boosts in the city shorten the production of tactics.
int32_t TacticBoostsInCity() {
    int32_t sum = 0;
    // A boost with a negative amount adds nothing instead of eating into the others.
    for (const EntityController::Ref& boost : TagQuery::All(TagEnum::boost))
        sum += std::max(0, boost->GetBoostAmount(TagEnum::event_boost_tactics));
    return sum;
}

}  // namespace

PlayerModel* SpellMgr::GetPlayerModel() {
    return Main::IsAtPeacefulHome() ? Main::pm() : BattleMgr::GetAttackerModel();
}

// With isAttacking true this is the player's own level at home, which is why the cost methods pass
// true. Without a model the level is 1.
int32_t SpellMgr::GetSpellLevel(TagEnum spellName, bool isAttacking) {
    const PlayerModel* player = isAttacking ? GetPlayerModel() : BattleMgr::GetDefenderModel();
    return player ? player->GetSpellLevel(spellName) : 1;
}

std::string SpellMgr::GetDisplayName(TagEnum name) {
    const SpellConfig* spell = FindTactic(name);
    return spell ? spell->GetDisplayName() : std::string();
}

std::string SpellMgr::GetDisplayLevel(TagEnum name) {
    return MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(GetSpellLevel(name, true));
}

TagEnum SpellMgr::GetBuildCostKey(TagEnum spellName) {
    const SpellLevelConfig* level = PlayersTacticLevel(spellName);
    return level ? level->buildCostKey : TagEnum::FOOD;
}

int32_t SpellMgr::GetBuildCostAmount(TagEnum spellName) {
    const SpellLevelConfig* level = PlayersTacticLevel(spellName);
    return level ? TacticPrice(level->buildCostAmount, TagEnum::TECH_TACTICS_TRAIN_COST) : 0;
}

double SpellMgr::GetBuildTime(TagEnum spellName) {
    const SpellLevelConfig* level = PlayersTacticLevel(spellName);
    if (!level) return 0;
    const int32_t reduction =
        engine::RoundTowardZero(VipBonusConfig::GetLevelBonus(TagEnum::TACTIC_TIME_REDUCTION)) + TacticBoostsInCity();
    if (reduction < 1) return level->buildTime;
    // The reductions are added, not multiplied, and the share that remains can't fall below the
    // configured minimum. A reduction of 30 turns 600 seconds into 420, if that minimum is 70 or
    // less.
    return level->buildTime * std::max(GlobalVars::MIN_TRAINING_TIME_BONUS_PERCENT, 100 - reduction) / 100;
}

// Counts event boosts only; the VIP reduction that GetBuildTime applies doesn't make this true.
bool SpellMgr::HasBuildTimeBoost() {
    return Main::pm()->GetTotalStat(TagEnum::event_boost_tactics) > 0 || TacticBoostsInCity() > 0;
}

bool SpellMgr::IsMaxLevel(TagEnum spellName) {
    const SpellConfig* spell = FindTactic(spellName);
    // An undefined tactic counts as fully researched, and NextTacticLevel depends on that.
    return !spell || GetSpellLevel(spellName, true) >= spell->GetMaxLevel();
}

TagEnum SpellMgr::GetUpgradeCostKey(TagEnum spellName) {
    return NextTacticLevel(spellName).upgradeCostKey;
}

int32_t SpellMgr::GetOriginalUpgradeCostAmount(TagEnum spellName) {
    return NextTacticLevel(spellName).originalUpgradeCostAmount;
}

int32_t SpellMgr::GetUpgradeCostAmount(TagEnum spellName) {
    const SpellLevelConfig& next = NextTacticLevel(spellName);
    // Funding is a flat amount that applies to food prices only and comes off before the
    // percentage: 1000 with funding of 200 and a discount of 50 costs 400. It may exceed the
    // price, as TacticPrice stops at 0.
    const int64_t funding =
        next.upgradeCostKey == TagEnum::FOOD ? Main::pm()->GetTotalStat(TagEnum::military_funding_tactics) : 0;
    return TacticPrice(next.upgradeCostAmount - funding, TagEnum::TECH_TACTICS_UPGRADE_COST);
}

int32_t SpellMgr::GetUpgradePercentDiscount(TagEnum spellName) {
    const int32_t price = GetUpgradeCostAmount(spellName), original = GetOriginalUpgradeCostAmount(spellName);
    // Also guards the division: the price is never negative, so past this line the original is
    // above 0.
    if (price >= original) return 0;
    // Rounding the price's share up rounds the discount down: 667 of 1000 is 66.7 percent, taken
    // as 67, and shows 33.
    return 100 - engine::RoundTowardZero(std::ceil(static_cast<float>(price) / static_cast<float>(original) * 100));
}

double SpellMgr::GetUpgradeTime(TagEnum spellName) {
    const PlayerModel& pm = *Main::pm();
    // Both bonuses are summed first: 10 and 15 leave 75 percent, so 1000 seconds become 750. A sum
    // above 100 gives no wait rather than a negative one.
    const double percent = 100.0 - pm.GetTotalStat(TagEnum::TECH_ARMORY_RESEARCH_TIME_BONUS) -
                           pm.GetTotalStat(TagEnum::TECH_TACTICS_UPGRADE_TIME);
    return NextTacticLevel(spellName).upgradeTime * std::max(percent, 0.0) / 100;
}

double SpellMgr::GetUpgradeTimeScale(TagEnum spellName) {
    return NextTacticLevel(spellName).upgradeTimeScale;
}

}  // namespace game
