#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class ArmoryHelperConfig;
class EntityController;

// One of the armory's six lists: its tab, and the building whose level says how far its units can be researched.
struct ResearchCategory {
    std::vector<TagEnum> ArmoryHelperConfig::*kinds;
    TagEnum building;
    const char* buildingName;  // id of the building's name, if it isn't the one of `building`; else null
    const char *tab, *prompt;  // texts
    bool isTroop;
    const char* clickName;  // in the history of what the player did

    static std::span<const ResearchCategory> All();   // in the order of their tabs
    static const ResearchCategory* Of(TagEnum unit);  // null: the armory doesn't research it
    static const ResearchCategory& At(int32_t index);

    const std::vector<TagEnum>& KindsOf(const ArmoryHelperConfig& armory) const { return armory.*kinds; }
    EntityController* FindBuilding() const;  // the best one that isn't an event's; null without any
    int32_t GetBuildingLevel() const;        // 0 without one
    std::string GetBuildingName() const;
};

// The next level of something that the armory researches.
struct ResearchOffer {
    int32_t level = 0;  // that it leads to; of a troop that is still locked, the first
    TagEnum resource{};
    int32_t amount = 0, originalAmount = 0, percentDiscount = 0;
    double time = 0, timeScale = 1;  // seconds
    int32_t xp = 0;
    int32_t requiredLevel = 0;  // of the category's building
    bool isUnlocked = true, isAtMaximum = false;

    static ResearchOffer For(TagEnum unit);  // of the home player; an empty one for what isn't researched
};

// What a unit is called at a level, and its picture there; for a tactic and a coalition all levels are alike.
std::string GetResearchedName(TagEnum unit, int32_t level);
std::string GetResearchedPicture(TagEnum unit, int32_t level);
std::string GetResearchedDescription(TagEnum unit, int32_t level);
int32_t GetResearchedLevel(TagEnum unit);  // that the home player has

}  // namespace game
