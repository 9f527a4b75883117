#pragma once

#include <string>
#include <vector>

#include "liveops/events/buildings/PresentWorkshop.h"
#include "liveops/inbox/MysteryBox.h"

namespace game {

struct BXmlNode;

// One present of such a workshop: its price, and the server's loot table that it opens.
struct Present {
    std::pair<TagEnum, int32_t> cost;
    std::string reward;
};

class EventPresentWorkshopV2HelperConfig {
  public:
    explicit EventPresentWorkshopV2HelperConfig(const BXmlNode& node);
    const Present* GetPresent(int32_t level) const;  // null: none for that level

    double respawnTimeSeconds;
    std::string boxTitleId;
    GuitarPick::Icon guitarPickId;
    MysteryBox::Art box;
    std::vector<Present> presents;  // of the levels from 1 on
};

// A workshop whose presents are boxes. The server keeps the wait and the bought presents, rolls and pays.
class EventPresentWorkshopV2Helper final : public PresentWorkshop {
  public:
    using PresentWorkshop::PresentWorkshop;

    void CollectPresent() override;
    const Present* GetCurrentPresent() const;
    bool HasBoughtPresent() const override { return m_buyThrough; }

    void Reset() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;

  private:
    const EventPresentWorkshopV2HelperConfig& Config() const;

    double GetWait() const override { return Config().respawnTimeSeconds; }
    bool HasPresent() const override { return GetCurrentPresent(); }
    const Price* GetPrice() const override;
    GuitarPick::Icon GetIcon() const override { return Config().guitarPickId; }
    Words GetWords() const override;
    void BuyPresent() override;
    void TakeBackPurchase();
    void FinishClaim();

    bool m_buyThrough = false;  // a bought present waits
};

}  // namespace game
