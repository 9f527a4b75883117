#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct Consumable;
class GuitarPickController;

class ArchiveHelperConfig {};

// The archive decides which consumables the player may use: its stat of a consumable's type is the highest usable
// level. An icon over it offers the lesson about manuals, or else a video.
class ArchiveHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    bool CanUseConsumable(TagEnum type, int32_t level) const;
    static int32_t GetLevelRequiredForConsumable(TagEnum type, int32_t level);  // the largest int if no level does
    std::vector<std::pair<TagEnum, int>> GetNewConsumables() const;             // types and levels of the next level

    bool MeetsUpgradeFtueRequirements() const;
    bool MeetsVideoAdsRequirements() const;

    void SimTick() override;
    void OnRemovedFromSimulation() override { m_guitarPick = nullptr; }
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override;
    bool CanHarvest() const override { return MeetsUpgradeFtueRequirements() || MeetsVideoAdsRequirements(); }
    bool ShouldHarvestOnTap() const override { return CanHarvest(); }
    void DoHarvest(HarvestOptions options) override;

  private:
    bool IsOpen() const;
    void ShowPick(GuitarPick::Icon icon);

    engine::Ref<GuitarPickController> m_guitarPick;
    bool hasSeenVideoPick = false;  // never reset, so that the offer doesn't come back after each battle
};

namespace Util {

// Whether `amount` more of a held item would exceed the archive's limit. An archive without the stat has no limit.
bool ArchiveOverCapacityCheck(const Consumable& item, int32_t amount);

}  // namespace Util
}  // namespace game
