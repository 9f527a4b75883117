/*
 * Declares a helper that tells how many percent less damage its entity takes from a given kind of
 * attacker, together with the configuration it reads.
 */
#pragma once

#include <string>
#include <vector>

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class TroopDamageReductionConfig {
  public:
    explicit TroopDamageReductionConfig(const BXmlNode& node);

    // One percentage, shared by all the kinds in troops.
    float percentReduction = 0;
    std::vector<TagEnum> troops;
};

// An entity that takes less damage from some kinds of unit.
class TroopDamageReductionHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;

    // Gives 0 for a kind that isn't listed.
    float GetPercentReduction(TagEnum attackerKind) const;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    std::string GetTroopListForInfoWin() const;

  private:
    const TroopDamageReductionConfig& Config() const;
};

}  // namespace game
