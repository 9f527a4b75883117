#pragma once

#include <cstdint>
#include <map>

#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

class GuitarPickController;

class PortHelperConfig {};  // a marker

// The dock from which expeditions leave. It keeps their crews busy for as long as the server's record says so, and
// shows an icon when a ship is back.
class PortHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    static void UpdateCrewsAtHome();
    bool IsOnExpedition() const { return !m_crews.empty(); }
    int GetShortestExpeditionIdx() const;  // -1: no ship is away
    void ApplyLibraryDependentStats() {}   // bonuses are read when a ship leaves

    void Reset() override;
    void SimTick() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override;
    bool CanHarvest() const override;
    bool ShouldHarvestOnTap() const override { return CanHarvest(); }
    void DoHarvest(bool, bool) override { DoDoubleTapAction(); }
    std::optional<double> GetQueueTimeLeft() const override;
    bool CanBuyThrough() const override;
    void DoJobBuyThrough() override;

  private:
    bool IsOpen() const;
    void UpdateCrews();

    std::map<int32_t, int32_t> m_crews;  // citizens by the expedition's id
    engine::Ref<GuitarPickController> m_guitarPick;
};

}  // namespace game
