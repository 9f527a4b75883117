#pragma once

#include <functional>
#include <string>
#include <vector>

#include "ui/info/InfoReturnTarget.h"

namespace game {

struct GlobalExpirationData;
struct MasterySkillConfig;
struct RecipeConfig;
struct TechConfig;
struct TroopConfig;
class EntityController;
enum class TagEnum : uint16_t;

namespace WinMgr {

using TagAction = std::function<void(TagEnum)>;

// --- the window that explains things
void ShowInfoWin(EntityController& go);
void ShowInfoWinSimple(EntityController& go);
void ShowInfoWinSimple(TagEnum tag, int level);
void ShowInfoWinSimple(TagEnum tag, int level, const GlobalExpirationData* expirationData, bool hasParliament,
                       bool isWWEnemy);
void ShowInfoWinInventory(TagEnum tag, int level);
void ShowInfoWinConsumable(TagEnum item, int level);
void ShowInfoWinAllianceLaw(int lawId, bool isUserAlliance);
void ShowTroopInfoWin(const TroopConfig& node, int levelOverride, TagEnum nationOverride, TagEnum troopTactic);
void ShowMercInfoWin(const TroopConfig& node, int troopAmount, int levelOverride, TagEnum nationOverride);
void ShowSpellInfoWin(TagEnum spell, int spellLevel);
void ShowArmyMarkerInfoWin(TagEnum markerType);
void ShowArmyMarkerDonateWin(TagEnum markerType, const std::vector<TagEnum>& allTactics, const TagAction& doDonate);
void ShowRecipeInfoWin(const RecipeConfig& recipe);
void ShowTechInfoWin(const TechConfig& tech);
void ShowCapstoneInfoWin(const TechConfig& tech, int capstoneState, bool infoOnly);
void ShowBlessingInfoWin(TagEnum blessing, int level, bool showBlessingBonus);
void ShowMasterySkillInfoWin(const MasterySkillConfig& config, EntityController& university);
void ShowInfoWinTradeItem(TagEnum collectibleName);
void UpdateWindowsAfterUpgradeStateChanged(TagEnum upgradedType);  // if it is open

// Sets the page to which closing returns. Call it right after opening a page from another one.
void SetInfoWinCloseOverride(InfoReturnTarget target);
std::string GetMoreInfoKey();  // what its details panel explains; empty when there is no more to say

// --- the encyclopedia; it opens only if there is something to read
void ShowEncyclopediaWin(int topic, const std::string& initialEntryId);
void HideEncyclopediaWin(int topic);  // if it shows that topic

void ShowBuffsWin();

}  // namespace WinMgr
}  // namespace game
