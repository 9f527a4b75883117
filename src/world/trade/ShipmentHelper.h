#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <utility>
#include <vector>

#include "config/bxml/LocID.h"
#include "core/text/InternedText.h"
#include "world/entity/EntityHelper.h"
#include "world/rules/Reminder.h"
#include "world/trade/RewardPlacement.h"

namespace game {

struct BXmlNode;

// One offer of a storage building: the player pays one price and places an entity that brings the contents.
struct Shipment {
    using Amount = std::pair<TagEnum, int32_t>;

    std::string name;
    InternedText iconId;
    LocID displayNameID{};
    int32_t minLevel = 0, maxLevel = 0;  // of the player's best building of that kind
    Amount cost, reward, contents;

    static Shipment GetByXml(const BXmlNode& node);

    // The least and the most that it brings, as texts.
    std::pair<std::string, std::string> GetEstimate() const;
};

class ShipmentHelperConfig {
  public:
    explicit ShipmentHelperConfig(const BXmlNode& node);

    std::vector<Shipment> shipments;
};

// Sells shipments, each by an icon of the action bar. It saves nothing. An unknown name does nothing.
class ShipmentHelper final : public EntityHelper {
  public:
    using Amounts = std::vector<std::pair<TagEnum, int>>;
    using EntityHelper::EntityHelper;

    void InitOnceOnCreateNew() override { m_reminder.Restart(); }
    void SimTick() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

    const Shipment* GetShipment(std::string_view name) const;
    std::vector<std::string> GetCurrentRecipes() const;
    std::string GetRecipeDisplayName(std::string_view name) const;
    bool RecipeComponentCheck(std::string_view name) const;
    bool AllRecipeComponentCheck() const;  // the player can pay for one of the current offers
    bool CanAffordAnyRecipe() const;       // for any, current or not
    Amounts GetMissingComponents(std::string_view name) const;

    void StartRecipeDelivery(std::string_view name, bool isEventReward = false, bool isTempleBattlePrep = false);
    void StartRecipeDeliveryThroughGoods(std::string_view name);  // buys the missing goods with crowns first
    void CancelShipment() { m_placement.Cancel(); }

  private:
    const std::vector<Shipment>& Shipments() const;
    bool IsCurrent(const Shipment& shipment) const;
    bool CanAfford(const Shipment& shipment) const;
    InternedText GetIcon(const Shipment& shipment) const;
    void OnOfferClicked(const Shipment& shipment);
    void OfferMissingGoods(const Shipment& shipment);
    bool Pay(const Shipment& shipment);

    Reminder m_reminder;
    RewardPlacement m_placement;
};

}  // namespace game
