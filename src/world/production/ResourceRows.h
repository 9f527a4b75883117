#pragma once

#include <string>

#include "config/tags/TagEnum.h"
#include "ui/info/InfoBarData.h"

// The rows that windows show of what buildings make and store.
namespace game::ResourceRows {

// "120 / 500", yellow when there is no more room.
InfoBarData Capacity(const char* subtitle, int content, int capacity);
InfoBarData Bonus(const char* subtitle, int percent);
// With what the next level adds, if anything.
InfoBarData NextLevel(const char* subtitle, int current, int most, int increase, const std::string& unit = {});
std::string SpriteOf(TagEnum resource);

}  // namespace game::ResourceRows
