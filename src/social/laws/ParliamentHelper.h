#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

class ParliamentHelperConfig {};  // a marker

// The building in which the alliance's laws are researched. Its level decides what contributions are worth.
class ParliamentHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;
    void OnLevelUp(bool instantUpgrade) override;
};

}  // namespace game
