#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class AllianceGateHelperConfig {
  public:
    explicit AllianceGateHelperConfig(const BXmlNode&) {}
};

// The building that opens the alliance's window and asks for troops. Its level decides how many troops allies can give.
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
