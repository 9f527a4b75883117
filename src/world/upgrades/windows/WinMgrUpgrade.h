#pragma once

#include <functional>
#include <string>
#include <utility>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"

namespace game {

struct MasterySkillConfig;
struct MasterySkillInfo;
class EntityController;
enum class TagEnum : uint16_t;

// The window of the next level, and what comes after it.
namespace WinMgr {

using Action = std::function<void()>;
using Entities = std::vector<engine::Ref<EntityController>>;
using MasterySkills = SmallerDictionary<int, MasterySkillInfo>;

void ShowUpgradeWin(EntityController& entity, bool useAlternateResource);
// For several walls or roads at once; the window shows the selected one.
void ShowUpgradeWin(const Entities& entities, EntityController& selected, bool useAlternateResource);
void ShowWorkWin(EntityController& ec);
void ShowWonderReplaceUpgradeWin(EntityController& ec, TagEnum type);
void ShowClearExpansionWin(EntityController& ec);
void ShowTroopUpgradeWin(TagEnum type, EntityController& armory, bool displayOnly);
void ShowSpellUpgradeWin(TagEnum spellType, EntityController& temple, bool displayOnly);
void ShowCoalitionUpgradeWin(TagEnum type, EntityController& building, bool displayOnly);
void ShowMasteryNodeUpgradeWin(const MasterySkillConfig& config, EntityController& university);
void ShowReadOnlyMasteryNodeUpgradeWin(const MasterySkillConfig& config, const MasterySkills& masterySkills);
void RefreshUpgradeUI();  // what it shows has changed

// Warns that the purchase is part of the age-up offer, and that buying it anyway ends the offer.
struct AgeUpDealWarning {
    std::string displayName;
    const char* buyLabel;  // of the button that buys it all the same
    Action buy;
    Action afterDealOpened{};  // by the other button
    bool asksStore = true;     // that button is dead while nothing can be bought in the store
};
void ShowAgeUpDealWarning(AgeUpDealWarning warning);
void EndAgeUpDeal();

// The town hall is ready for the next age: the player agrees.
void ShowResearchCompleteAge(EntityController& townHall);

// What the player can have more of with a building's level, without what has no picture or is there already.
std::vector<std::pair<TagEnum, int>> GetShownQuantityIncreases(const EntityController& building, int level);

void ShowLevelUpWin(const std::string& message, const std::string& rewardMessage);
void ShowComingSoonAgeWin(int age);

void ShowVaultWin(EntityController& ec);

}  // namespace WinMgr
}  // namespace game
