#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class TollHelperConfig {};  // a marker

// Gives a road the action and the info rows of the whole network's toll.
class TollHelper : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void SetCreationTime();  // the first purchase of a road starts the toll
    bool CanHarvest() const override;
    void DoHarvest(HarvestOptions options) override;
    void OnStartUpgrade() override;  // collects first: nothing accrues during the upgrade

    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

  private:
    static constexpr double HARVEST_DELAY = 3;  // seconds

    void CollectByIcon();
    void FillBonusRows(std::vector<InfoBarData>& list) const;
    static int GetAllMaxLevelAmount(TagEnum key);
    int GetAllNextLevelAmount(TagEnum key) const;

    inline static double m_harvestTime = 0;  // through any road
};

}  // namespace game
