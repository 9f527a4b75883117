#pragma once

#include <string>

#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityHelper.h"

namespace game {

class GuitarPickController;

class MuseumHelperConfig {};  // a marker

// The museum's building. Its window shows the artifacts; here are its icon, its introductions, and what its levels
// open. The fragments that it gathers belong to its ServerHarvestHelper.
class MuseumHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    // An introduction that the player hasn't had yet: it goes before everything else that a tap would do.
    bool MeetsUpgradeFtueRequirements() const { return !FindDueRail().empty(); }
    void ReadyMuseumFTUE();
    void ShowUpgrades();  // artifacts that have a new quality

    void Reset() override;
    void OnAddedToSimulation() override;
    void OnRemovedFromSimulation() override { m_guitarPick = nullptr; }
    void OnLevelUp(bool instantUpgrade) override;
    void SimTick() override;
    bool ShouldHarvestOnTap() const override { return CanHarvest(); }
    bool CanHarvest() const override;
    void SetHideGuitarPick(bool hide) override { m_hideGuitarPick = hide; }
    void SetHideDisabledPick(bool hide) override { m_hideDisabledPick = hide; }
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;
    void UpdateDisplay(bool forceSimulation) override;

  private:
    std::string_view FindDueRail() const;
    void GiveFirstMaterials() const;
    void UpdateIcon();
    void UpdateOffScreenNotification();  // an arrow leads to a museum that has something for the player
    void ShowIcon(GuitarPick::Icon icon);
    void AddExhibitRow(std::vector<InfoBarData>& list, bool withNextLevel) const;

    engine::Ref<GuitarPickController> m_guitarPick;
    bool m_hideGuitarPick = false, m_hideDisabledPick = false;
};

}  // namespace game
