#pragma once

#include <cstdint>
#include <string>
#include <vector>

namespace pugi {
class xml_node;
}

// The numbers that game and server share: the server takes them from the game's own global settings,
// data/config/globalVars.xml. A name that is missing there is an error, as it would count as 0.
namespace gameserver::GlobalSettings {

pugi::xml_node Find(const std::string& name);
int64_t Number(const std::string& name);
double Decimal(const std::string& name);
std::string Text(const std::string& name);
std::vector<double> Table(const std::string& name);  // the values of its entries

}  // namespace gameserver::GlobalSettings
