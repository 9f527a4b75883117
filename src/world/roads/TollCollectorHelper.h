#pragma once

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class GuitarPickController;
class TollCollectorHelperConfig {};  // a marker

// The toll collector, who stands on a road while there is a good amount to collect. TollMgr places it; it is never
// saved.
class TollCollectorHelper : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    static void Dismiss(EntityController& collector);

    void Reset() override { m_hideGuitarPick = m_hideDisabledPick = false; }
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override;
    void SimTick() override;

    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return true; }
    void DoHarvest(HarvestOptions options) override;
    TagEnum GetHarvestResourceType() const override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void SetHideGuitarPick(bool hide) override { m_hideGuitarPick = hide; }
    void SetHideDisabledPick(bool hide) override { m_hideDisabledPick = hide; }

  private:
    engine::Ref<GuitarPickController> m_guitarPick;
    bool m_hideGuitarPick = false, m_hideDisabledPick = false;
};

}  // namespace game
