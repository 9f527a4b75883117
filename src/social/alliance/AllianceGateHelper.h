#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class AllianceGateHelperConfig {
  public:
    explicit AllianceGateHelperConfig(const BXmlNode&) {}
};

// The way to the alliance: its window, its troops, and how many of them the city can house.
class AllianceGateHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void UpdateDisplay(bool forceSimulation) override;
    void Select() override;
    void DoDoubleTapAction() override;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;
    bool CanDonate() const;
};

}  // namespace game
