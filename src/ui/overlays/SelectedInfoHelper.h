#pragma once

#include <string>
#include <vector>

#include "world/entity/EntityHelper.h"

namespace game {

// Every entity has it: whether it is selected. While it is, its panel shows.
class SelectedInfoHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    static std::string GetName(const EntityController& entity);  // as its panel and the action bar say it
    void Select() override;
    void Unselect() override;
    bool IsSelected() const override { return m_selected; }
    void Reset() override;
    std::vector<InfoBarData> GetInfoBarDataList(bool includeBonuses, bool simple) const;
    std::vector<InfoBarData> GetNextLevelDataList() const;

  private:
    bool m_selected = false;
};

}  // namespace game
