#pragma once

#include <cstdint>
#include <vector>

#include "config/bxml/LocID.h"
#include "liveops/events/buildings/GiftPick.h"
#include "world/buildings/AgeTable.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// What a harvest brings, by the player's age or by the building's level.
struct EventHarvestBonus {
    static EventHarvestBonus GetByXml(const BXmlNode& node);
    int32_t GetAmount(const EntityController& building) const;
    int32_t GetAmountByLevel(int32_t level) const;

    TagEnum Key{};  // a resource, COLLECTIBLE or COALITION
    LocID DescriptionID{};
    bool UseLevel = false;
    AgeTable<int32_t> AmountsByAge;
    std::vector<int32_t> AmountsByLevel;
};

class EventHarvestHelperConfig {
  public:
    explicit EventHarvestHelperConfig(const BXmlNode& node);

    std::vector<EventHarvestBonus> HarvestBonuses;
    float RefreshTime;  // seconds
    LocID DescriptionID;
    TagEnum BonusType;
};

// An event building that brings resources or trade goods once in each period. What finds no room in the storages stays
// for the next collection, and only an empty building begins a new period.
class EventHarvestHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    TagEnum GetBonusType() const;               // COLLECTIBLE in place of COALITION while there is no active embassy
    const EventHarvestBonus* GetBonus() const;  // null, if the configuration lacks it

    void Reset() override;
    void OnRemovedFromSimulation() override { m_pick.Forget(); }
    void SimTick() override;
    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;
    void Select() override;
    void Unselect() override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return IsReady(); }
    void DoHarvest(HarvestOptions options) override;
    TagEnum GetHarvestResourceType() const override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

  private:
    const EventHarvestHelperConfig& Config() const;
    double GetElapsed() const;
    bool IsReady() const;
    GuitarPick::Icon GetIcon() const;
    bool CollectResource(TagEnum resource, int32_t amount);  // false: not all of it found room

    double mStartTime = 0;  // seconds of game time; 0: the first harvest waits already
    int32_t mRemainingResourceAmount = 0;
    GiftPick m_pick{ec};
};

}  // namespace game
