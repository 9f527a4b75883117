/*
 * Works out which building level, or which technology, a player needs before a thing can be built,
 * upgraded or researched. The answers come from the upgrade configs: a tag key such as LEVEL_ or
 * UNLOCK_ plus a name is searched in the delta lists of the responsible building, either by adding
 * up amounts level by level or by looking for the level that lists the key. Current counts and
 * levels come from the simulation, the player model or an entity and are compared with those sums.
 * Nothing is cached here, so a result holds for the moment of the call. The sums rely on the
 * configs being listed in rising level order.
 */
#include "world/rules/UtilUnlocks.h"

#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopConfig.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "world/boosts/ActivationHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/TradeHelperConfig.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game::Util {

namespace {

using DeltaList = UpgradeConfig::Deltas UpgradeConfig::*;

// Adds up what a building's levels grant until isEnough(sum) is true. Returns that level, or `notFound`.
struct GrantSearch {
    TagEnum building;
    DeltaList list;
    TagEnum key;
    // When true, deltas that are not marked isMax are left out of the sum; building counts turn
    // this off so that both sorts add up.
    bool onlyMax = true;
    int notFound = 0;

    template <class IsEnough>
    int Find(const IsEnough& isEnough) const {
        // The total carries over from level to level. If three levels grant 1, 0 and 2 and the sum
        // has to exceed 1, the totals are 1, 1 and 3, so the third level is returned.
        int total = 0;
        for (const UpgradeConfig& level : UpgradeConfigsOf(building)) {
            // Skip ages that grant nothing at all.
            if (building == TagEnum::town_hall && (level.*list).empty()) continue;
            for (const DeltaConfig& delta : level.*list)
                if (delta.tag == key && (delta.isMax || !onlyMax)) total += delta.GetAmount();
            // The test also runs for levels that don't grant the key. A condition that already
            // holds for a total of 0 therefore returns the first level that isn't skipped.
            if (isEnough(total)) return level.level;
        }
        return notFound;
    }
    // The comparison is strict: with a current value of 2 it finds the first level where the total
    // reaches 3.
    int FindAbove(int current) const {
        return Find([current](int total) { return total > current; });
    }
};

// The last level that grants the key at all.
int FindUnlock(TagEnum building, TagEnum key) {
    // There is no early exit, so a key listed at levels 2 and 5 gives 5. A key that is listed
    // nowhere leaves 0.
    int result = 0;
    for (const UpgradeConfig& level : UpgradeConfigsOf(building))
        if (std::ranges::count(level.nonPersistentItemDeltas, key, &DeltaConfig::tag) > 0) result = level.level;
    return result;
}

// The parts are views into id, so the string behind it must outlive them.
std::vector<std::string_view> SplitTechID(std::string_view id) {
    std::vector<std::string_view> parts;
    // The <= lets an empty id or a trailing underscore yield one last empty part, so the result
    // has at least one element and callers may read parts[0]. After the last part, from becomes
    // size + 1 and ends the loop.
    for (size_t from = 0; from <= id.size();) {
        const size_t end = std::min(id.find('_', from), id.size());
        parts.push_back(id.substr(from, end - from));
        from = end + 1;
    }
    return parts;
}

bool HasGeneralsType(TagEnum troop) {
    return TroopConfig::GetType(troop) == TagEnum::general;
}

// The order decides for troops that fit more than one test: an air unit goes to the air barracks
// even if it is a factory unit too.
TagEnum ResearchBuildingOf(TagEnum troop) {
    if (TroopConfig::GetTroopCategory(troop) == TagEnum::type_air) return TagEnum::air_barracks;
    if (TroopConfig::IsFactoryUnit(troop)) return TagEnum::oil_barracks;
    return HasGeneralsType(troop) ? TagEnum::fort : TagEnum::armory;
}

}  // namespace

TagEnum GetLevelKey(TagEnum kind) {
    return Tag::GetTagFromString("LEVEL_" + ToUpperLetters(Tag::GetStringFromTag(kind)));
}

TagEnum GetUnlockKey(std::string_view troopName) {
    return Tag::GetTagFromString("UNLOCK_" + ToUpperLetters(troopName));
}

// The count includes what is queued. With 3 counted, a modifier of 0 and two ages that grant 2
// each, the totals are 2 and 4, so the second age is returned. If unique is set, the count plays
// no part and the first age that lists the thing wins.
int GetAgeRequirement(TagEnum techName, int modifier, bool unique) {
    int count = Main::GetNumInSimulationAndQueue(techName) + modifier;
    // These are walls too, but don't count against what walls are allowed.
    if (techName == TagEnum::wall)
        count -= TagQuery::All(TagEnum::gate_base).Count() + TagQuery::All(TagEnum::bastion).Count();
    const GrantSearch search{TagEnum::town_hall, &UpgradeConfig::nonPersistentMaxPlayerDeltas, techName, false, -1};
    if (!unique) return search.FindAbove(count);
    for (const UpgradeConfig& level : UpgradeConfigsOf(TagEnum::town_hall))
        if (std::ranges::count(level.nonPersistentMaxPlayerDeltas, techName, &DeltaConfig::tag) > 0) return level.level;
    return -1;
}

// The LEVEL_ maxima of the ages are added up, so an entity at level 4 needs the first age where
// they come to 5 or more.
int GetAgeRequirementForNextLevel(const EntityController& entity) {
    return GrantSearch{TagEnum::town_hall, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(entity.entityId),
                       true, -1}
        .FindAbove(entity.GetLevel());
}

int GetAgeRequirementOffensiveMissile() {
    const int needed = GetLevelRequirementOffensiveMissile();
    // This asks for an exact match, unlike the searches for a total above the current value: if
    // the silo needs level 3 and the totals run 1, 2, 3, the third of these ages is returned.
    return GrantSearch{TagEnum::town_hall, &UpgradeConfig::nonPersistentMaxPlayerDeltas, TagEnum::LEVEL_TOWER_SILO,
                       true, -1}
        .Find([needed](int total) { return total == needed; });
}

// Gives 0 if the silo or its activation settings aren't configured.
int GetLevelRequirementOffensiveMissile() {
    const EntityConfig* silo = EntityConfig::Get(TagEnum::tower_silo);
    const ActivationHelperConfig* activation = silo ? silo->activationHelperConfig.Get() : nullptr;
    return activation ? activation->minLevel : 0;
}

// Answers one of two questions: for a locked troop, which level unlocks it; otherwise, which level
// allows its next troop level. Generals skip the first question even while locked, as their fort
// is searched by level alone.
int GetBlacksmithRequirement(TagEnum troopType) {
    const PlayerModel* pm = Main::pm();
    if (!pm) return 0;
    const TagEnum building = ResearchBuildingOf(troopType);
    if (!pm->IsTroopUnlocked(troopType) && !HasGeneralsType(troopType))
        return FindUnlock(building, GetUnlockKey(Tag::GetStringFromTag(troopType)));
    return GrantSearch{building, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(troopType)}.FindAbove(
        pm->GetTroopLevel(troopType));
}

// Each matching delta counts as one troop level, whatever its amount. If levels 1 to 3 hold one,
// none and two of them, a blacksmith level of 2 gives 1 and a level of 3 gives 3.
int GetBlacksmithTroopLevel(TagEnum troopType, int blacksmithLevel) {
    const TagEnum key = GetLevelKey(troopType);
    int levels = 0;
    for (const UpgradeConfig& level : UpgradeConfigsOf(HasGeneralsType(troopType) ? TagEnum::fort : TagEnum::armory)) {
        levels += static_cast<int>(std::ranges::count_if(
            level.nonPersistentMaxPlayerDeltas, [key](const DeltaConfig& d) { return d.isMax && d.tag == key; }));
        // Leaving after the count, not before it, includes what the requested level itself grants.
        if (level.level >= blacksmithLevel) break;
    }
    return levels;
}

int GetTroopFactoryRequirement(std::string_view troopName, const EntityController& factory) {
    return FindUnlock(factory.entityId, GetUnlockKey(troopName));
}

int GetTempleRequirement(TagEnum spellType) {
    const PlayerModel* pm = Main::pm();
    // The subtraction makes this the requirement for the spell's present level, not for the next:
    // at spell level 3 the total has to exceed 2. Without a player model, level 1 is assumed.
    return GrantSearch{TagEnum::spell_factory, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(spellType)}
        .FindAbove((pm ? pm->GetSpellLevel(spellType) : 1) - 1);
}

int GetEmbassyRequirement(TagEnum coalition) {
    const PlayerModel* pm = Main::pm();
    return pm ? GetEmbassyRequirement(coalition, *pm, false) : 0;
}

// With current level 2, the flag decides between the embassy level that allows level 2 (true) and
// the one that allows level 3 (false).
int GetEmbassyRequirement(TagEnum coalition, const PlayerModel& pm, bool gettingHighestLevelDefensiveCoalition) {
    const int current = pm.GetCoalitionLevel(coalition);
    return GrantSearch{TagEnum::embassy, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(coalition)}
        .FindAbove(gettingHighestLevelDefensiveCoalition ? current - 1 : current);
}

// Slots count from 0 here: slot 2 needs the dock level at which the MISSIONS maxima reach 3.
int GetPortRequirement(int slot) {
    return GrantSearch{TagEnum::leagueDock, &UpgradeConfig::nonPersistentMaxtItemDeltas, TagEnum::MISSIONS}.FindAbove(
        slot);
}

std::string GetTechRequirement(TagEnum objectName, int modifier) {
    const int count = Main::GetNumInSimulationAndQueue(objectName) + modifier;
    const EntityController* townHall = TagQuery::First(TagEnum::town_hall).Get();
    const EntityController* library = TagQuery::First(TagEnum::library).Get();
    const auto* levels = townHall ? townHall->Get<UpgradeHelper>() : nullptr;
    // Starts from what is allowed already: the town hall's present amount plus that of the
    // researched technologies.
    int allowed = (levels ? levels->GetCurrentLevelAmount(objectName) : 0) + GetAdditionalTechAmount(objectName);
    for (const auto& [id, tech] : Main::gameConfig().techs) {
        // Researched technologies are part of the starting sum, and adding them again would count
        // them twice. If 4 things exist and 4 are allowed, an open technology that grants 1 more
        // lifts the sum to 5, and its name is returned. Candidates are taken in the order of the
        // config, not by how soon they can be researched.
        if ((library && library->HasResearchedTech(*tech)) || tech->nonPersistentDeltas.empty()) continue;
        allowed += tech->GetAmount(objectName);
        if (allowed > count) return tech->GetDisplayName();
    }
    return {};
}

int GetAdditionalTechAmount(TagEnum techKey) {
    const EntityController* library = TagQuery::First(TagEnum::library).Get();
    int amount = 0;
    if (!library) return amount;
    for (const auto& [id, tech] : Main::gameConfig().techs)
        if (library->HasResearchedTech(*tech)) amount += tech->GetAmount(techKey);
    return amount;
}

// Returns the internal name of the first embassy recipe that outputs the coalition, or an empty
// string without an embassy, trade settings or a match.
std::string GetCoalitionRecipeName(TagEnum coalition) {
    const EntityController* embassy = TagQuery::First(TagEnum::embassy).Get();
    const TradeHelperConfig* trade = embassy ? embassy->c->tradeHelperConfig.Get() : nullptr;
    if (!trade) return {};
    for (const RecipeConfig& recipe : trade->recipes)
        if (std::ranges::count(recipe.outputs, coalition, &DeltaConfig::tag) > 0) return recipe.name;
    return {};
}

std::string GetLibraryTechWithoutLevel(std::string_view techWithLevel) {
    const std::vector<std::string_view> parts = SplitTechID(techWithLevel);
    std::string id(parts[0]);
    // Keeps at most three parts: a_b_c_4 becomes a_b_c, while a_b stays as it is.
    for (size_t i = 1; i < std::min<size_t>(parts.size(), 3); ++i) id.append("_").append(parts[i]);
    return id;
}

int GetLevelFromTechID(std::string_view techID) {
    const std::vector<std::string_view> parts = SplitTechID(techID);
    // Only an ID of exactly four parts carries a level, so a_b_c_4 gives 4 and a_b_c gives 1.
    if (parts.size() != 4) return 1;
    const auto level = ParseNumber<int32_t>(parts[3]);
    if (!level) DBG::Log("[Failed to parse level from tech ID] - {0}", DBG::ERROR, DBG::World, techID);
    return level.value_or(1);
}

}  // namespace game::Util
