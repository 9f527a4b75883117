#pragma once

#include <cstdint>
#include <vector>

namespace game {

struct BXmlNode;

// The groups of the deploy tray, in their default order.
enum class ETroopTrayGroup : uint8_t {
    None,
    Rally,
    BigRedButton,
    WonderTactics,
    Planes,
    WarTactics,
    MainLineGroundTroops,
    EventGroundTroops,
    CastleGenerals,
    MercFlags,
    AllianceFlags,
    CoalitionFlags,
};

struct TroopTrayConfig {
    std::vector<ETroopTrayGroup> groupOrderXML;  // empty: the default order applies

    static TroopTrayConfig GetByXml(const BXmlNode& node);
    const std::vector<ETroopTrayGroup>& GetOrder() const;
};

}  // namespace game
