#pragma once

#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class ResourceContainerHelperConfig {
  public:
    explicit ResourceContainerHelperConfig(const BXmlNode& node);
    std::vector<TagEnum> resources;  // in the order of their rows
};

// A storage. It holds part of what the player has, as stats of the entity, and shows how full it is.
class ResourceContainerHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override { m_lootable = m_initialLootable = {}; }
    const std::vector<TagEnum>& GetResourceTypes() const;
    bool HasResourceType(TagEnum type) const override;
    void UpdateSecondaryDisplay() override;
    std::string GetFillState() const;  // the secondary display state: "level_3_half"; empty for hardly anything
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

    // --- its effect on what it helps
    void Select() override;
    void Unselect() override;

    // --- battles
    void InitLootableFood(int amount) { InitLootable(TagEnum::FOOD, amount); }
    void InitLootableGold(int amount) { InitLootable(TagEnum::GOLD, amount); }
    void InitLootableOil(int amount) { InitLootable(TagEnum::OIL, amount); }
    int GetInitialBattleResourcesAvailable(TagEnum resource) const override { return m_initialLootable.Of(resource); }
    int GetAvailableBattleResources(TagEnum resource) const override { return m_lootable.Of(resource); }
    void StealResource(TagEnum resource, int amount) override;

  private:
    struct Loot {
        int gold = 0, food = 0, oil = 0;
        int* Find(TagEnum resource);
        int Of(TagEnum resource) const;
    };

    bool IsHidden(TagEnum resource) const;
    const char* CapacityText() const;
    void ShowBuffOn(TagEnum tag);
    void InitLootable(TagEnum resource, int amount);

    Loot m_lootable, m_initialLootable;
    std::vector<engine::Ref<EntityController>> m_buffedTargets;
};

}  // namespace game
