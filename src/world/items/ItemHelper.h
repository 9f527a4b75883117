#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

// An item as an entity, which exists only so that the info window can list its effects.
class ItemHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    int level = 0;  // that of the item, which its user sets

    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
};

}  // namespace game
