#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"

namespace game {

struct BXmlNodeIterator;
class PlayerModel;

// A voyage that the port offers.
struct ExpeditionConfig {
    int32_t id = 0;
    int32_t time = 0;  // seconds
    int32_t citizens = 0;
    std::string image, lootTable;
    LocID displayNameID{};

    static std::vector<ExpeditionConfig> GetManyByXml(const BXmlNodeIterator& nodes);
    static const ExpeditionConfig* Get(int32_t id);  // null for an unknown one

    std::string GetDisplayName() const;
    std::string GetLootTable(const PlayerModel& player) const;  // of the player's age
    static int32_t GetTimeBonus(const PlayerModel& player);     // percent
    int32_t GetTimeWithBonus(const PlayerModel& player) const;
    int32_t GetCitizensWithBonus(const PlayerModel& player) const;
};

}  // namespace game
