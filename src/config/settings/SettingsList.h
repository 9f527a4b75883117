#pragma once

#include <string>
#include <string_view>
#include <vector>

namespace game {

// One setting as an entry of the configuration's "globalVars" node.
struct SettingEntry {
    std::string_view topic;
    std::string_view attribute;  // "attrib" or "tag": what names the setting
    std::string_view key;
    std::string value;  // built-in; empty for a setting with entries of its own
};

// Every setting that the configuration can hold, in the order in which it should hold them.
std::vector<SettingEntry> ListSettings();

}  // namespace game
