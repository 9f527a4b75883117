#pragma once

#include <set>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "ui/manager/WinMgr.h"

// Operations shared by the city's windows. Opening them is in the headers of their features, hiding in WinMgrHiding.h,
// and whether they are open in WinMgrQueries.h.
namespace game {

class EntityController;
enum class TagEnum : uint16_t;
struct TechConfig;

namespace WinMgr {

bool IsNationSelectActive();
void SetNationSelectActive(bool active);  // by its window

void UpdateInventoryWin();    // the HUD's
void RefreshSelectedLabel();  // the selected entity's panel tells its level anew
void ForceWinUIUpdate();      // an event's building has gone, and its boosts with it

// The library takes a while to build: onComplete runs once it shows, a few steps later the first time.
void ShowLibraryWin(Action onComplete);
void ShowLibraryWin(EntityController& library, const TechConfig* forceTech);  // with a technology: at its tree
// Shows another player's library over the open windows.
void ShowLibraryWinReadOnly(int level, std::set<std::string> libraryTechs, std::string playerName);

int GetAllianceLawLevel(int lawId, bool isUserAlliance);  // -1: another alliance's, or nothing was contributed yet

// --- lists of boosts
// Closes the list and shows the "university" or the "library", and closes the other one.
void LeaveBuffsWin(std::string_view destination);
// Fills a table with an icon for each boost. A boost without a level counts as level 1. An empty table is hidden.
void ShowBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters,
               const SmallerDictionary<TagEnum, int>& boosterLevels, bool hasParliament, bool isWWEnemy);
void ShowBuffs(engine::SceneObject& table, engine::SceneObject& slot, const std::vector<TagEnum>& boosters,
               const SmallerDictionary<TagEnum, int>& boosterLevels, const std::string& icon, bool destroyChildren);

}  // namespace WinMgr
}  // namespace game
