#pragma once

#include <string>

#include "ui/WinMgr.h"

// The window that explains things.
namespace game {

class EntityController;
enum class TagEnum : uint16_t;

namespace WinMgr {

void ShowInfoWin(EntityController& go);
void ShowInfoWinSimple(EntityController& go);
// A kind that doesn't stand in the city. With secondsLeft, 0 or more, it stays for a while only.
void ShowInfoWinSimple(TagEnum tag, int level, double secondsLeft = -1);
std::string GetMoreInfoKey();  // what its details panel explains; empty when there is no more to say

}  // namespace WinMgr
}  // namespace game
