/*
 * Finds the building level that opens or raises something by walking a building's upgrade levels
 * in list order and adding up what they grant. GrantSearch does the walk for sums and FindUnlock
 * for plain unlocks; the public functions choose the building, the list and the key, and the level
 * or count to be exceeded. Keys are made from names with a LEVEL_ or UNLOCK_ prefix. When no level
 * qualifies, the town hall queries answer -1 and the other building queries 0, so callers must
 * test for the right one.
 */
#include "world/UtilUnlocks.h"

#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "config/Tag.h"
#include "config/TagQuery.h"
#include "core/DBG.h"
#include "core/TextNumbers.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "world/EntityController.h"
#include "world/UpgradeConfig.h"

namespace game::Util {

namespace {

using DeltaList = UpgradeConfig::Deltas UpgradeConfig::*;

// Changes ASCII letters only, so the keys don't depend on the locale.
std::string UpperName(std::string_view name) {
    std::string upper(name);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z') c = static_cast<char>(c - ('a' - 'A'));
    return upper;
}

// Adds up, level by level, what a building grants, until `isEnough` of the sum. The building's level, or `notFound`.
struct GrantSearch {
    TagEnum building;
    DeltaList list;
    TagEnum key;
    // When set, only deltas marked isMax count towards the sum.
    bool onlyMax = true;
    int notFound = 0;

    template <class IsEnough>
    int Find(const IsEnough& isEnough) const {
        // The sum carries over from level to level and is tested after each one. With grants of 2,
        // 0 and 1 and a current value of 2, the totals are 2, 2 and 3, so FindAbove answers with
        // the third entry's level.
        int total = 0;
        for (const UpgradeConfig& level : UpgradeConfigsOf(building)) {
            for (const DeltaConfig& delta : level.*list)
                if (delta.tag == key && (delta.isMax || !onlyMax)) total += delta.GetAmount();
            if (isEnough(total)) return level.level;
        }
        return notFound;
    }
    int FindAbove(int current) const {
        return Find([current](int total) { return total > current; });
    }
};

// The last level that grants the key at all.
int FindUnlock(TagEnum building, TagEnum key) {
    int result = 0;
    // There is no early exit: a later level with the key replaces an earlier one, and 0 remains if
    // none has it.
    for (const UpgradeConfig& level : UpgradeConfigsOf(building))
        if (std::ranges::count(level.nonPersistentItemDeltas, key, &DeltaConfig::tag) > 0) result = level.level;
    return result;
}

// Without a simulation nothing counts as standing.
int CountStanding(TagEnum tag) {
    return TagQuery::simulation ? TagQuery::simulation->Get(tag).Count() : 0;
}

std::vector<std::string_view> SplitTechID(std::string_view id) {
    std::vector<std::string_view> parts;
    // The `<=` gives one more, empty part after a trailing underscore and for an empty id, so the
    // result has at least one part and parts[0] is valid. "a_b_" splits into "a", "b" and "". The
    // parts are views into the id and must not outlive its text.
    for (size_t from = 0; from <= id.size();) {
        const size_t end = std::min(id.find('_', from), id.size());
        parts.push_back(id.substr(from, end - from));
        from = end + 1;
    }
    return parts;
}

// A player's level of a troop, a tactic or a coalition.
int LevelOfPlayer(const PlayerModel& pm, TagEnum kind) {
    PENDING("the levels of a player's troops, tactics and coalitions");
    (void)pm, (void)kind;
    return 1;
}

TagEnum ResearchBuildingOf(TagEnum) {
    PENDING("generals, factory units and aircraft are researched in buildings of their own");
    return TagEnum::armory;
}

}  // namespace

TagEnum GetLevelKey(TagEnum kind) {
    return Tag::GetTagFromString("LEVEL_" + UpperName(Tag::GetStringFromTag(kind)));
}

TagEnum GetUnlockKey(std::string_view troopName) {
    return Tag::GetTagFromString("UNLOCK_" + UpperName(troopName));
}

int GetAgeRequirement(TagEnum techName, int modifier, bool unique) {
    int count = CountStanding(techName) + modifier;
    // These are walls too, but don't count against what walls are allowed.
    if (techName == TagEnum::wall) count -= CountStanding(TagEnum::gate_base) + CountStanding(TagEnum::bastion);
    // Here deltas without isMax count too. With 4 standing, no modifier and grants of 2, 2 and 1,
    // the totals 2, 4 and 5 lead to the third entry.
    const GrantSearch search{TagEnum::town_hall, &UpgradeConfig::nonPersistentMaxPlayerDeltas, techName, false, -1};
    if (!unique) return search.FindAbove(count);
    // For a unique thing the number standing doesn't matter; the first level that mentions it is
    // the answer.
    for (const UpgradeConfig& level : UpgradeConfigsOf(TagEnum::town_hall))
        if (std::ranges::count(level.nonPersistentMaxPlayerDeltas, techName, &DeltaConfig::tag) > 0) return level.level;
    return -1;
}

int GetAgeRequirementForNextLevel(const EntityController& entity) {
    return GrantSearch{TagEnum::town_hall, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(entity.entityId),
                       true, -1}
        .FindAbove(entity.GetLevel());
}

int GetAgeRequirementOffensiveMissile() {
    const int needed = GetLevelRequirementOffensiveMissile();
    // Tests for equality, not for "at least": a total that jumps past the needed level doesn't
    // match, and the answer is then -1.
    return GrantSearch{TagEnum::town_hall, &UpgradeConfig::nonPersistentMaxPlayerDeltas, TagEnum::LEVEL_TOWER_SILO,
                       true, -1}
        .Find([needed](int total) { return total == needed; });
}

int GetLevelRequirementOffensiveMissile() {
    PENDING("the level from which the missile silo can be activated");
    return 1;
}

int GetBlacksmithRequirement(TagEnum troopType) {
    const PlayerModel* pm = Main::pm();
    if (!pm) return 0;
    const TagEnum building = ResearchBuildingOf(troopType);
    // A locked troop asks for the level that unlocks it, an unlocked one for the level that allows
    // more than its present level.
    if (!pm->IsTroopUnlocked(troopType)) return FindUnlock(building, GetUnlockKey(Tag::GetStringFromTag(troopType)));
    return GrantSearch{building, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(troopType)}.FindAbove(
        LevelOfPlayer(*pm, troopType));
}

int GetBlacksmithTroopLevel(TagEnum troopType, int blacksmithLevel) {
    const TagEnum key = GetLevelKey(troopType);
    int levels = 0;
    for (const UpgradeConfig& level : UpgradeConfigsOf(ResearchBuildingOf(troopType))) {
        // Counts matching entries, not their amounts. The break comes after the count, so the
        // level equal to blacksmithLevel is still included.
        levels += static_cast<int>(std::ranges::count_if(
            level.nonPersistentMaxPlayerDeltas, [key](const DeltaConfig& d) { return d.isMax && d.tag == key; }));
        if (level.level >= blacksmithLevel) break;
    }
    return levels;
}

int GetTroopFactoryRequirement(std::string_view troopName, const EntityController& factory) {
    return FindUnlock(factory.entityId, GetUnlockKey(troopName));
}

int GetTempleRequirement(TagEnum spellType) {
    const PlayerModel* pm = Main::pm();
    // One is subtracted because FindAbove looks for a strictly greater sum: for a tactic at level
    // 3 it finds where the total first exceeds 2, which is the level that allows the present one.
    // Without a player, level 1 is assumed.
    return GrantSearch{TagEnum::spell_factory, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(spellType)}
        .FindAbove((pm ? LevelOfPlayer(*pm, spellType) : 1) - 1);
}

int GetEmbassyRequirement(TagEnum coalition) {
    const PlayerModel* pm = Main::pm();
    return pm ? GetEmbassyRequirement(coalition, *pm, false) : 0;
}

int GetEmbassyRequirement(TagEnum coalition, const PlayerModel& pm, bool gettingHighestLevelDefensiveCoalition) {
    const int current = LevelOfPlayer(pm, coalition);
    // With the flag set, the search finds the embassy level that allows the present coalition
    // level; otherwise the one that allows the next.
    return GrantSearch{TagEnum::embassy, &UpgradeConfig::nonPersistentMaxPlayerDeltas, GetLevelKey(coalition)}
        .FindAbove(gettingHighestLevelDefensiveCoalition ? current - 1 : current);
}

// The MISSIONS total must exceed the slot, so slot 0 needs a total of 1.
int GetPortRequirement(int slot) {
    return GrantSearch{TagEnum::leagueDock, &UpgradeConfig::nonPersistentMaxtItemDeltas, TagEnum::MISSIONS}.FindAbove(
        slot);
}

std::string GetTechRequirement(TagEnum, int) {
    PENDING("technologies: the one that allows one more building, and what those that are researched add");
    return {};
}

int GetAdditionalTechAmount(TagEnum) {
    return 0;
}

std::string GetCoalitionRecipeName(TagEnum) {
    PENDING("the recipes of the embassy");
    return {};
}

std::string GetLibraryTechWithoutLevel(std::string_view techWithLevel) {
    const std::vector<std::string_view> parts = SplitTechID(techWithLevel);
    std::string id(parts[0]);
    // Keeps at most three parts: "a_b_c_4" becomes "a_b_c", while "a_b" stays whole.
    for (size_t i = 1; i < std::min<size_t>(parts.size(), 3); ++i) id.append("_").append(parts[i]);
    return id;
}

int GetLevelFromTechID(std::string_view techID) {
    const std::vector<std::string_view> parts = SplitTechID(techID);
    // Only an id of exactly four parts carries a level. Others count as level 1, and so does a
    // fourth part that isn't a number, which is also logged.
    if (parts.size() != 4) return 1;
    const auto level = ParseNumber<int32_t>(parts[3]);
    if (!level) DBG::Log("[Failed to parse level from tech ID] - {0}", DBG::ERROR, DBG::World, techID);
    return level.value_or(1);
}

}  // namespace game::Util
