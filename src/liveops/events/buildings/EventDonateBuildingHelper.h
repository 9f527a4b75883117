#pragma once

#include <cstdint>

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class EventDonateBuildingHelperConfig {
  public:
    explicit EventDonateBuildingHelperConfig(const BXmlNode& node);
    int32_t amount;
};

// While such a building stands, allies can donate more troops.
class EventDonateBuildingHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    int32_t GetAmount() const;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
};

}  // namespace game
