#pragma once

#include <cstdint>
#include <functional>

namespace game {

struct TechConfig;
class EntityController;
enum class TagEnum : uint16_t;

namespace WinMgr {

using Action = std::function<void()>;

void ShowResearchTroopsWin(EntityController& armory);

// --- finished research; the action runs once the player has taken it
void ShowResearchClaimTroop(TagEnum troop, int level, const Action& onComplete);
void ShowResearchClaimSpell(TagEnum spell, int level, const Action& onComplete);
void ShowResearchClaimCoalition(TagEnum coalition, int level, const Action& onComplete);
void ShowResearchClaimLibraryTech(const TechConfig& tech, const Action& onComplete);

}  // namespace WinMgr
}  // namespace game
