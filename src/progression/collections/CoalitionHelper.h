#pragma once

#include <vector>

#include "world/entity/EntityHelper.h"

namespace game {

class PlayerModel;
struct BoostEffectConfig;

// The flag of a coalition at an embassy, or the coalition that an info window explains.
class CoalitionHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    int GetLevel() const override { return level; }
    void SetLevel(int value) override { level = value; }
    void SetWWDotData(bool parliament, bool isEnemy);  // for the info window during a world war
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;

    static InfoBarData MakeEffectRow(const BoostEffectConfig& effect, int amount);

  private:
    int level = 0;
    bool hasParliament = false, isWWEnemy = false;
};

}  // namespace game
