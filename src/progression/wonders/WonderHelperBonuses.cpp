/*
 * Applies a finished wonder's lasting bonuses to the stats of the player and the wonder, and
 * answers what those bonuses and its boosts amount to. Two lists, m_given and m_givenByRoad,
 * record what was added. An update first takes a list back in full and then gives anew, so running
 * it twice does not add twice. The rest works on demand: sums of bonuses, the share of a harvest,
 * stats for battles, and the effect on buildings within range.
 */
#include <algorithm>
#include <numeric>
#include <utility>

#include "app/Main.h"
#include "battle/combat/UtilTargets.h"
#include "config/tags/Tag.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/display/Display.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "progression/wonders/WonderHelper.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "services/analytics/Analytics.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilResourceMessages.h"

// What a finished wonder gives without a tap. Amounts depend on the age and on technologies, so the wonder remembers
// what it has given, and takes back exactly that.
namespace game {

// Adds to one of three stores, the player, the wonder's stats or its maximum stats, and records
// the same triple for TakeBack. A null tag or a zero amount leaves no record, so nothing is later
// subtracted for it.
void WonderHelper::Give(GivenAmounts& given, GivenTo owner, TagEnum stat, int32_t amount) const {
    if (stat == TagEnum::NULL_TAG || amount == 0) return;
    if (owner == GivenTo::Player)
        ec.pm->AddNonPersistent(stat, amount);
    else
        (owner == GivenTo::Wonder ? ec.GetStats() : ec.GetMaxStats()).AddNonPersistent(stat, amount);
    given.push_back({owner, stat, amount});
}

// Undoes the recorded amounts, not freshly computed ones: if 10 was given and a technology has
// since raised the bonus to 12, subtracting 12 would leave the stat 2 too low. The exchange
// empties the list before the loop runs, so a second call takes nothing.
void WonderHelper::TakeBack(GivenAmounts& given) const {
    for (const auto& [owner, stat, amount] : std::exchange(given, {}))
        if (owner == GivenTo::Player)
            ec.pm->SubtractNonPersistent(stat, amount);
        else
            (owner == GivenTo::Wonder ? ec.GetStats() : ec.GetMaxStats()).RemoveNonPersistent(stat, amount);
}

// Also brings what it gives up to date. The player's stat "active_…" tells other rules that the wonder stands.
void WonderHelper::GiveStandingBonuses() {
    if (!ec.pm) return;
    // This must come before the check below: a wonder that no longer counts as constructed still
    // has to lose what it gave.
    TakeBack(m_given);
    if (!IsConstructed()) return;
    Give(m_given, GivenTo::Player, Tag::FindByParts({"active_", ToText(ec.entityId)}), 1);
    const auto give = [this](TagEnum power, const auto& ownerOf) {
        for (const WonderBonus& bonus : Config().GetWonderBonus(power))
            Give(m_given, ownerOf(bonus), bonus.key, bonus.GetAmountWithTechModifier(*ec.pm));
    };
    give(TagEnum::wonder_storage, [](const WonderBonus&) { return GivenTo::WonderMax; });
    give(TagEnum::wonder_stat,
         [](const WonderBonus& bonus) { return bonus.isMax ? GivenTo::WonderMax : GivenTo::Wonder; });
    give(TagEnum::wonder_player_stat, [](const WonderBonus&) { return GivenTo::Player; });
    ec.pm->eventMgr.Dispatch(PlayerModel::EVENT_DIRTY);
}

void WonderHelper::ApplyLibraryDependentStats() {
    GiveStandingBonuses();
    GiveRoadBonus();
    ec.UpdateDisplay();
}

// --- the road to the town hall

void WonderHelper::GiveRoadBonus() {
    if (!ec.pm) return;
    // The road has a list of its own, so joining or cutting the road leaves the standing bonuses
    // alone. With the flag off, this step is the whole removal.
    TakeBack(m_givenByRoad);
    if (!m_connectedToRoad || !IsConstructed()) return;
    for (const WonderBonus& bonus : Config().GetWonderBonus(TagEnum::wonder_road_bonus))
        Give(m_givenByRoad, GivenTo::Player, bonus.key, bonus.GetAmountWithTechModifier(*ec.pm));
}

void WonderHelper::AddWonderRoadBonus() {
    m_connectedToRoad = true;
    GiveRoadBonus();
}

void WonderHelper::RemoveWonderRoadBonus() {
    m_connectedToRoad = false;
    GiveRoadBonus();
}

// Adds up amountOf over the bonuses of one kind; a wonder without that power sums to 0. The check
// of ec.pm also protects the callers' lambdas, which dereference it.
template <class Amount>
int32_t WonderHelper::SumOf(TagEnum power, const Amount& amountOf) const {
    if (!IsConstructed() || !ec.pm) return 0;
    const auto& bonuses = Config().GetWonderBonus(power);
    return std::accumulate(bonuses.begin(), bonuses.end(), 0,
                           [&](int32_t sum, const WonderBonus& bonus) { return sum + amountOf(bonus); });
}

int32_t WonderHelper::GetWonderRoadBonus(bool withTechModifier) const {
    return SumOf(TagEnum::wonder_road_bonus, [&](const WonderBonus& bonus) {
        return withTechModifier ? bonus.GetAmountWithTechModifier(*ec.pm) : bonus.GetAmount();
    });
}

int32_t WonderHelper::GetWonderRoadTechBonus() const {
    return SumOf(TagEnum::wonder_road_bonus,
                 [this](const WonderBonus& bonus) { return bonus.GetAmountOfModifier(*ec.pm); });
}

// --- a share of every harvest

void WonderHelper::AddHarvestBonus(TagEnum resource, int32_t harvested) {
    if (!ec.pm) return;
    for (const WonderBonus& bonus : Config().GetWonderBonus(TagEnum::wonder_harvest)) {
        if (bonus.key != resource) continue;
        // The bonus is a percentage and fractions are dropped: 250 harvested at 5 gives 1250 / 100
        // = 12, while 15 at 5 gives 0 and is skipped. The product is taken in 64 bits because a
        // large harvest times the percentage could overflow 32 bits before the division.
        const auto amount = static_cast<int32_t>(int64_t{harvested} * bonus.GetAmountWithTechModifier(*ec.pm) / 100);
        if (amount < 1) continue;
        Analytics::EarnEvent(Analytics::EarnOf(ec, {.action = "bonus",
                                                    .category = "wonder",
                                                    .currency = resource,
                                                    .free_amount = amount,
                                                    .base_amount = amount}));
        // SimAdd's result is the part left over: with 12 to add and 5 returned, 7 were stored. The
        // bubble and the event progress count those 7, and if nothing was stored both are skipped.
        const int32_t stored = amount - ec.pm->SimAdd(resource, amount);
        if (stored < 1) continue;
        ec.AddBubbleText(NumericFormatter::ToDelimitedString(stored) + UIMarkup::GetResourceTextIcon(resource));
        Util::UpdateResourceEventProgress(resource, stored);
    }
}

int32_t WonderHelper::GetWonderHarvestBonus() const {
    return SumOf(TagEnum::wonder_harvest,
                 [this](const WonderBonus& bonus) { return bonus.GetAmountWithTechModifier(*ec.pm); });
}

// --- its stats, as battles and boosts ask for them

float WonderHelper::GetRange() const {
    return static_cast<float>(ec.GetStats().Get(TagEnum::RANGE));
}

int32_t WonderHelper::GetBoostAmount(TagEnum stat) const {
    return ec.GetStats().Get(stat);
}

int32_t WonderHelper::GetBattlePulse() const {
    return ec.GetStats().Get(TagEnum::wonder_battle_pulse) * 1000;
}

// Takes the amount from the configuration with technologies applied, not from the stats, and stops
// at the first wonder_heal entry. Without such an entry or without a player it is 0.
int32_t WonderHelper::GetWonderHeal() const {
    for (const WonderBonus& bonus : Config().GetWonderBonus(TagEnum::wonder_stat))
        if (bonus.key == TagEnum::wonder_heal && ec.pm) return bonus.GetAmountWithTechModifier(*ec.pm);
    return 0;
}

bool WonderHelper::ShouldSlow() const {
    return IsConstructed() && !ec.IsDead();
}

int WonderHelper::GetSlow() const {
    return ec.GetStats().Get(TagEnum::SLOW);
}

int32_t WonderHelper::GetTroopCapacity() const {
    return ec.GetMaxStats().Get(TagEnum::CONTAINED_TROOPS);
}

// --- the temple's boost: its temporary boost multiplies it, and peace adds to it

int32_t WonderHelper::GetLotusTempleBoostAmount(TagEnum resource) const {
    const TagEnum stat = resource == TagEnum::TOLL_GOLD ? TagEnum::boost_toll_bonus
                         : resource == TagEnum::GOLD    ? TagEnum::boost_harvest_gold
                         : resource == TagEnum::FOOD    ? TagEnum::boost_harvest_food
                         : resource == TagEnum::OIL     ? TagEnum::boost_oil_harvest_time
                                                        : TagEnum::NULL_TAG;
    if (stat == TagEnum::NULL_TAG || !IsConstructed()) return 0;
    auto amount = static_cast<float>(GetBoostAmount(stat));
    const auto& boosts = Config().GetWonderBonus(TagEnum::wonder_temp_bonus);
    // The order matters: a base of 25 with a multiplier of 1.5 becomes 37.5, a treaty worth 10
    // makes it 47.5, and the result is 47. Adding the treaty first would give 52. Of either kind,
    // the first entry counts.
    if (IsWonderBonusActive() && !boosts.empty()) amount *= boosts.front().bonusMultiplier;
    const auto& treaties = Config().GetWonderBonus(TagEnum::wonder_treaty_bonus);
    if (const PlayerStatusModel* status = Main::psm(); status && status->HasActivePeaceTreaty() && !treaties.empty())
        amount += static_cast<float>(treaties.front().GetAmount());
    return engine::RoundTowardZero(amount);
}

// --- the buildings that a boost reaches light up while the wonder is selected

void WonderHelper::ShowBuffEffect() {
    // Clears the earlier targets first, so selecting again does not pile up old entries or leave
    // an effect running that HideBuffEffect can no longer find.
    HideBuffEffect();
    for (const TagEnum tag : Config().boostTags)
        for (const auto& building : TagQuery::All(tag))
            if (building->display && !building->display->IsHidden() &&
                Util::AttackerRangeCheck(*building, ec, GetRange()))
                m_buffedTargets.push_back(building);
    for (const auto& building : m_buffedTargets) ParticleEffectsMgr::PlayBuffParticle(TagEnum::wonderBuff, *building);
}

void WonderHelper::HideBuffEffect() {
    for (const auto& building : std::exchange(m_buffedTargets, {}))
        if (building) ParticleEffectsMgr::StopLoopedParticle(TagEnum::wonderBuff, *building);
}

// --- houses near one wonder make upgrades shorter

int32_t WonderHelper::GetBurjAlArabHouseBonus() {
    const auto tower = TagQuery::FirstOfKind(TagEnum::wonder_burj_al_arab);
    const auto* wonder = tower ? tower->Get<WonderHelper>() : nullptr;
    if (!wonder) return 0;
    int32_t houses = 0;
    // A house within range adds one. With 3 houses in range and a stat of 2 the result is 6.
    for (const auto& house : TagQuery::All(TagEnum::burj_boostable))
        houses += Util::AttackerRangeCheck(*house, *tower, wonder->GetRange());
    return wonder->GetBoostAmount(TagEnum::upgrade_time_per_house_bonus) * houses;
}

}  // namespace game
