/*
 * Reads the voyages from XML, finds them by id, and works out what one means for a given player:
 * its time and crew after bonuses, and the loot table for the player's age.
 */
#include "liveops/expeditions/ExpeditionConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "player/PlayerModel.h"

namespace game {

std::vector<ExpeditionConfig> ExpeditionConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    std::vector<ExpeditionConfig> missions;
    for (const BXmlNode& node : nodes)
        missions.push_back({.id = Util::BXmlInt(node, "id", 0),
                            .time = Util::BXmlInt(node, "time", 0),
                            .citizens = Util::BXmlInt(node, "citizens", 0),
                            .image = Util::BXmlString(node, "image", ""),
                            .lootTable = Util::BXmlString(node, "lootTable", ""),
                            .displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true)});
    return missions;
}

const ExpeditionConfig* ExpeditionConfig::Get(int32_t id) {
    for (const auto& mission : Main::gameConfig().expeditions)
        if (mission->id == id) return mission.get();
    return nullptr;
}

std::string ExpeditionConfig::GetDisplayName() const {
    return LocMgr::Get(displayNameID);
}

// A table "sea" at age 4 becomes "sea_4".
std::string ExpeditionConfig::GetLootTable(const PlayerModel& player) const {
    return lootTable + '_' + std::to_string(player.GetAge());
}

// The lower bound keeps a negative stat from making voyages longer.
int32_t ExpeditionConfig::GetTimeBonus(const PlayerModel& player) {
    constexpr int32_t MOST = 50;  // that the server allows
    return std::clamp(player.GetTotalStat(Tag::GetTagFromString("EXPEDITION_TIME_BONUS")), 0, MOST);
}

// Multiplying before dividing loses less to rounding: 3601 seconds with 15 percent give 306085 /
// 100 = 3060.
int32_t ExpeditionConfig::GetTimeWithBonus(const PlayerModel& player) const {
    return time * (100 - GetTimeBonus(player)) / 100;
}

// The bonus can't take the last citizen: 5 with a bonus of 7 give max(1, -2) = 1. A voyage that
// needs none stays at 0, as its lower bound is min(0, 1) = 0.
int32_t ExpeditionConfig::GetCitizensWithBonus(const PlayerModel& player) const {
    return std::max(std::min(citizens, 1),
                    citizens - player.GetTotalStat(Tag::GetTagFromString("EXPEDITION_CITIZEN_BONUS")));
}

}  // namespace game
