/*
 * Compares a deal's conditions with the home player's stats, age and city, and with the calendar.
 * CanStart is the full test for a new offer, and CanGoOn the looser one for a current deal; both
 * end in MeetsNeeds, which checks troop space, buildings, techs, storage and the package's stats.
 * Main::pm() is used unchecked, so a player must be loaded before either is called.
 */
#include "liveops/offers/SpecialDealRules.h"

#include <algorithm>
#include <string_view>

#include "app/Main.h"
#include "battle/army/TroopMgr.h"
#include "config/tags/Tag.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"

namespace game {
namespace {

// A stat of a package is a unit's level, or unlocks a unit. The player must be exactly one step below the target and
// not be researching that step.
bool IsNextStep(TagEnum stat, int32_t target, bool isRunning) {
    const PlayerModel& player = *Main::pm();
    // With a stat of 4 only a target of 5 passes: 4 is already reached, and 6 would skip a step.
    if (target != player.GetTotalStat(stat) + 1) return false;
    constexpr std::string_view LEVEL = "_level", UNLOCKED = "_unlocked";
    std::string name = ToText(stat);
    const bool isLevel = name.ends_with(LEVEL);
    // Cuts the name down to the unit's own tag, so that "archer_level" and "archer_unlocked" would
    // both give "archer". A name with neither part is looked up whole.
    if (const size_t at = name.find(isLevel ? LEVEL : UNLOCKED); at != std::string::npos) name.resize(at);
    const TagEnum item = Tag::GetTagFromString(name, true);
    // A level is of no use for a unit that is still locked, so such a deal doesn't start. A
    // current deal isn't ended for this reason.
    if (isLevel && !isRunning && !player.IsTroopUnlocked(item)) return false;
    const auto armory = TagQuery::First(TagEnum::armory);
    // Without an armory nothing can be in research there, so the step counts as free.
    return !armory || !armory->IsItemBeingResearched(item);
}

// The whole amount must fit: with a maximum of 1000 and 800 in stock, a need of 200 passes and 201
// fails. The sum is made in 64 bits, as two large 32-bit amounts could overflow. An empty list
// passes.
bool HasRoomFor(const std::vector<std::pair<TagEnum, int32_t>>& needs) {
    const PlayerModel& player = *Main::pm();
    return std::ranges::all_of(needs, [&](const auto& need) {
        return player.GetMaxResourceQuantity(need.first) >= int64_t{player.GetTotalStat(need.first)} + need.second;
    });
}

// A requirement that is left at 0 or NULL_TAG is skipped. A deal without a package fails, and one
// with several stats needs only one of them to be the player's next step.
bool MeetsNeeds(const SpecialDealConfig& deal, bool isRunning) {
    using Rules = SpecialDealRules;
    if (deal.troopCapReq > 0 && !Rules::HasRequiredCap(deal.troopCapReq)) return false;
    if (deal.entityKeyReq != TagEnum::NULL_TAG &&
        !Rules::LessThanReqEntities(deal.entityKeyReq, deal.entityLessThanReq))
        return false;
    if (deal.hasEntityReq != TagEnum::NULL_TAG && !Rules::HasEntity(deal.hasEntityReq)) return false;
    if (Rules::HasResearchedAnyOfTechs(deal.notHasTech) || !HasRoomFor(deal.resourceCapReq)) return false;
    const SpecialDealHelperConfig* package = deal.Package();
    return package && (package->stats.empty() || std::ranges::any_of(package->stats, [isRunning](const auto& stat) {
                           return IsNextStep(stat.first, stat.second, isRunning);
                       }));
}

}  // namespace

DateTime SpecialDealRules::Now() {
    // The clock counts seconds; the part below a millisecond is dropped, so 12.3456 becomes 12345.
    return FromEpochMilliseconds(static_cast<int64_t>(Main::getTime() * 1000));
}

// A deal without a killStat never starts, since nothing could mark it as used up. Both ages are
// inclusive, while the start and end dates themselves are excluded.
bool SpecialDealRules::CanStart(const SpecialDealConfig& deal) {
    const PlayerModel& player = *Main::pm();
    const DateTime now = Now();
    return deal.killStat != TagEnum::NULL_TAG && player.GetTotalStat(deal.killStat) < 1 &&
           player.GetAge() >= deal.ageReq && player.GetAge() <= deal.endAge && deal.startDate < now &&
           now < deal.endDate && player.GetSpecialDealCooldownTime(deal.id) < Main::getTime() &&
           (deal.purchasedStatReq == TagEnum::NULL_TAG || player.GetTotalStat(deal.purchasedStatReq) > 0) &&
           deal.GetStoreId() != -1 && MeetsNeeds(deal, false);
}

// Minimum age, start date, cooldown, earlier purchase and store id were settled by CanStart and
// aren't asked again. What can end the deal is its killStat, the end date, the maximum age, its
// own expiry or a need that is no longer met.
bool SpecialDealRules::CanGoOn(const SpecialDealConfig& deal) {
    const PlayerModel& player = *Main::pm();
    return player.GetTotalStat(deal.killStat) < 1 && Now() <= deal.endDate && player.GetAge() <= deal.endAge &&
           Main::getUnwarpedTime() <= player.GetSpecialDealExpireTime() && MeetsNeeds(deal, true);
}

// Troops in the factories' queues take up space as well: a capacity of 100 with 70 troops and 20
// queued leaves 10.
bool SpecialDealRules::HasRequiredCap(int32_t housing) {
    int32_t free = TroopMgr::GetTroopCapacity(TagEnum::TROOPS) - TroopMgr::GetTotalTroopPopulation(TagEnum::TROOPS);
    for (const auto& factory : TagQuery::All(TagEnum::ground_factory))
        if (factory) free -= factory->GetEnqueuedTroopPopulation();
    return free >= housing;
}

// The limit is exclusive: with a count of 2, one building passes and two fail. Stored buildings
// count, so putting one away doesn't bring the deal back.
bool SpecialDealRules::LessThanReqEntities(TagEnum kind, int32_t count) {
    return static_cast<int32_t>(TagQuery::AllAlive(kind).size()) + Util::NumBuildingInInventory(kind) < count;
}

bool SpecialDealRules::HasEntity(TagEnum kind) {
    const auto all = TagQuery::AllAlive(kind);
    // A building that is still under construction doesn't fulfil the requirement.
    return std::ranges::any_of(all, [](const auto& entity) { return entity->IsConstructed(); });
}

bool SpecialDealRules::HasResearchedAnyOfTechs(const std::vector<std::string>& techs) {
    // Without a library the answer is false, so the deal isn't held back. Both research slots are
    // compared, as a tech may be in progress in either.
    const auto library = TagQuery::First(TagEnum::library);
    const auto* helper = library ? library->Get<LibraryHelper>() : nullptr;
    return helper && std::ranges::any_of(techs, [helper](const std::string& tech) {
               return helper->HasResearchedTech(tech) || helper->GetSlot(true).id == tech ||
                      helper->GetSlot(false).id == tech;
           });
}

}  // namespace game
