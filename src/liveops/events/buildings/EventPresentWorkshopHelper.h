#pragma once

#include <string>
#include <vector>

#include "liveops/events/buildings/PresentWorkshop.h"
#include "world/trade/RewardPlacement.h"
#include "world/trade/ShipmentHelper.h"

namespace game {

class EventPresentWorkshopHelperConfig {
  public:
    explicit EventPresentWorkshopHelperConfig(const BXmlNode& node);

    std::vector<Shipment> shipments;  // each for some levels of the building
    bool isAirlift;                   // texts say "crate" in place of "present"
    bool isLoot;                      // icons show loot in place of a present
    bool spawnPresent;                // presents are placed in the city; else they are random rewards
};

// A workshop whose presents are given by the client, not by the server.
class EventPresentWorkshopHelper final : public PresentWorkshop {
  public:
    using PresentWorkshop::PresentWorkshop;

    void CollectPresent() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

  private:
    const EventPresentWorkshopHelperConfig& Config() const;
    const Shipment* GetShipment() const;  // null: none for the building's level

    double GetWait() const override;
    bool HasPresent() const override { return GetShipment(); }
    const Price* GetPrice() const override;
    GuitarPick::Icon GetIcon() const override;
    Words GetWords() const override;
    void BuyPresent() override;

    bool GiveMysteryReward(TagEnum shipmentKey);
    bool SpawnPresent(TagEnum kind);
    bool Pay(const Shipment& shipment);

    RewardPlacement m_placement;
};

}  // namespace game
