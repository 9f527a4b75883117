/*
 * Declares the functions for the mastery window: one takes a building and a close callback, while
 * the read-only one takes a level, a skill map and a player name instead.
 */
#pragma once

#include <functional>
#include <string>

#include "core/collections/SmallerDictionary.h"

namespace game {

struct MasterySkillInfo;
class EntityController;

namespace WinMgr {

using Action = std::function<void()>;
using MasterySkills = SmallerDictionary<int, MasterySkillInfo>;

void ShowMasteryWin(EntityController& university, const Action& onClose);
void ShowMasteryWinReadOnly(int universityLevel, const MasterySkills& skills, const std::string& playerName);
void SetMasteryWinUniversity(EntityController& university);  // doesn't open it

}  // namespace WinMgr
}  // namespace game
