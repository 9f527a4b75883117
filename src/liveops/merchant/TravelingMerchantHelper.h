#pragma once

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;
class GuitarPickController;

class TravelingMerchantHelperConfig {
  public:
    explicit TravelingMerchantHelperConfig(const BXmlNode&) {}
};

// The merchant who stands in the city during a visit: announces it, reminds of the trades, and opens their window.
class TravelingMerchantHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void Reset() override;
    void OnAddedToSimulation() override;
    void SimTick() override;
    void UpdateDisplay(bool forceSimulation) override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override { ShowWindow(); }
    bool CanHarvest() const override { return IsGuitarPickEnabled(); }
    bool ShouldHarvestOnTap() const override { return IsGuitarPickEnabled(); }
    void DoHarvest(HarvestOptions options) override;

    void UpdateOffScreenNotifications();  // its mark shows until the player has looked at the trades
    double GetDuration() const;           // seconds left of the visit; -1 without one
    bool IsGuitarPickEnabled() const;
    void ShowWindow();

  private:
    void Greet();
    void RemindOfTrades();

    engine::Ref<GuitarPickController> m_guitarPick;
    double m_reminderStartTime = 0, m_reminderInterval = 0;  // seconds
    bool m_force = false;                                    // the last reminder was skipped, so the next one is shown
};

class TravelingMerchantDebrisHelperConfig {
  public:
    explicit TravelingMerchantDebrisHelperConfig(const BXmlNode&) {}
};

// His empty place between two visits.
class TravelingMerchantDebrisHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void SimTick() override;
    void Select() override { ShowDebrisPopup(); }
    void DoDoubleTapAction() override { ShowDebrisPopup(); }

  private:
    void ShowDebrisPopup() const;
};

}  // namespace game
