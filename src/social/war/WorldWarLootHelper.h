#pragma once

#include <vector>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class GuitarPickController;

class WorldWarLootHelperConfig {};  // a marker

// The store into which a war's loot is paid, until the player collects it. What it holds are the entity's own amounts;
// rubies wait on the server.
class WorldWarLootHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { m_guitarPick = nullptr; }
    void SimTick() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    bool CanHarvest() const override;

    bool HasResources() const;
    bool HasRubies() const;
    bool CanHoldAll() const;  // the player has room for more of everything in it
    void AddLoot(TagEnum key, int amount);
    void CollectResources();

  private:
    GuitarPickController* EnsureGuitarPick();
    void ShowPick(bool isShown, bool isEnabled = true);
    void AskToCollect();
    void Collect(TagEnum resource);

    engine::Ref<GuitarPickController> m_guitarPick;
};

}  // namespace game
