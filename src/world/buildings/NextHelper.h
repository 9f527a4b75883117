#pragma once

#include "config/tags/TagEnum.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class NextHelperConfig {
  public:
    explicit NextHelperConfig(const BXmlNode& node);

    TagEnum tagOverride{};  // selects the next entity with this tag instead of the next one of the same kind
    int minLevel = 0;
};

// Leads the selection from one entity to the next of its sort.
class NextHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;

  private:
    EntityController* FindNext() const;  // null when there is no other
};

}  // namespace game
