/*
 * Adds up and sorts the amounts that the configured levels give, without changing the entity. The
 * totals run over a range of levels, while the lists describe a single level and are empty if it
 * has no config. The lists tell their entries apart by words in the tag names, so renaming a tag
 * can move it from one list to another.
 */
#include <algorithm>
#include <string_view>

#include "config/tags/Tag.h"
#include "core/text/TextLetters.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilUnlocks.h"
#include "world/upgrades/DeltaConfig.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"

// The amounts that the levels add, for windows that compare them.
namespace game {

namespace {

// One attribute may stand in several of the four lists: 5 in one and 10 in another give 15.
int SumOfLevel(const UpgradeConfig& level, TagEnum attribName) {
    int sum = 0;
    for (const auto* deltas : {&level.nonPersistentItemDeltas, &level.nonPersistentMaxtItemDeltas,
                               &level.nonPersistentPlayerDeltas, &level.nonPersistentMaxPlayerDeltas})
        for (const DeltaConfig& delta : *deltas)
            if (delta.tag == attribName) sum += delta.GetAmount();
    return sum;
}

bool NameContains(TagEnum tag, std::string_view word) {
    return Tag::GetStringFromTag(tag).find(word) != std::string::npos;
}

// LEVEL_BARRACKS is about barracks.
TagEnum KindOfKey(TagEnum key, std::string_view prefix) {
    // The tag is found by name: the prefix is cut off and the rest put into lower case, so the
    // result depends on a tag with exactly that spelling.
    return Tag::GetTagFromString(ToLowerLetters(WithoutPart(Tag::GetStringFromTag(key), prefix)));
}

}  // namespace

int UpgradeHelper::GetLevelAmount(int level, TagEnum attribName) const {
    int sum = 0;
    // Level 0 counts too. The upper bound keeps the config pointer valid, as it is used unchecked;
    // without any config the highest level is -1, the loop doesn't run and the sum is 0.
    for (int i = 0; i <= std::min(level, GetMaxLevel()); ++i) sum += SumOfLevel(*LevelConfig(i), attribName);
    return sum;
}

int UpgradeHelper::GetCurrentLevelAmount(TagEnum attribName) const {
    return GetLevelAmount(ec.GetLevel(), attribName);
}

// Only what the next step adds, not the total after it; 0 if there is no further level.
int UpgradeHelper::GetNextLevelAmount(TagEnum attribName) const {
    const UpgradeConfig* next = LevelConfig(ec.GetLevel() + 1);
    return next ? SumOfLevel(*next, attribName) : 0;
}

UpgradeHelper::Amounts UpgradeHelper::GetQuantityIncreases(int level) const {
    Amounts increases;
    // Caps on levels share this list with caps on quantities. They are left out here and picked up
    // by GetLevelCapIncreases.
    if (const UpgradeConfig* config = LevelConfig(level))
        for (const DeltaConfig& delta : config->nonPersistentMaxPlayerDeltas)
            if (!NameContains(delta.tag, "LEVEL")) increases.emplace_back(delta.tag, delta.GetAmount());
    return increases;
}

UpgradeHelper::Amounts UpgradeHelper::GetLevelCapIncreases(int level) const {
    Amounts increases;
    if (const UpgradeConfig* config = LevelConfig(level))
        for (const DeltaConfig& delta : config->nonPersistentMaxPlayerDeltas)
            if (NameContains(delta.tag, "LEVEL"))
                increases.emplace_back(KindOfKey(delta.tag, "LEVEL_"), delta.GetAmount());
    return increases;
}

UpgradeHelper::Amounts UpgradeHelper::GetNewTroops(int level) const {
    Amounts troops = GetLevelCapIncreases(level);
    // Only the tags of the level caps are kept; each amount is overwritten with the troop's own
    // level.
    for (auto& [troop, troopLevel] : troops) troopLevel = Util::GetBlacksmithTroopLevel(troop, level);
    return troops;
}

std::vector<TagEnum> UpgradeHelper::GetUnlocks(int level) const {
    std::vector<TagEnum> unlocks;
    if (const UpgradeConfig* config = LevelConfig(level))
        for (const DeltaConfig& delta : config->nonPersistentItemDeltas)
            if (NameContains(delta.tag, "UNLOCK")) unlocks.push_back(KindOfKey(delta.tag, "UNLOCK_"));
    return unlocks;
}

}  // namespace game
