/*
 * Turns a coalition's effects into rows for an info window. The level and the war state have to be
 * set before FillInfoBarDataList, which reads both to pick the effects and their amounts.
 */
#include "progression/collections/CoalitionHelper.h"

#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "social/war/WorldWarMgr.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

void CoalitionHelper::SetWWDotData(bool parliament, bool isEnemy) {
    hasParliament = parliament;
    isWWEnemy = isEnemy;
}

InfoBarData CoalitionHelper::MakeEffectRow(const BoostEffectConfig& effect, int amount) {
    // The sign follows the effect and not the amount: 15 with isUiNegative set is shown as -15.
    return {.title = (effect.isUiNegative ? "-" : "+") + std::to_string(amount) +
                     (effect.isPercent ? NumericFormatter::PercentSign() : ""),
            .subtitle = MiscMessageMgr::GetWithLoc(effect.effectTitle),
            .max = 1,
            .spriteId = effect.effectSpriteID};
}

void CoalitionHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const CoalitionHelperConfig* coalition = CoalitionHelperConfig::Get(ec.entityId);
    // Without a config or a player the list stays as it was.
    if (!coalition || !ec.pm) return;
    // The enemy's amounts are used only while there is an opposing alliance; otherwise they come
    // from the entity's own player.
    const bool isEnemy = isWWEnemy && WorldWarMgr::GetBadAlliance();
    for (const BoostEffectConfig& effect : coalition->GetEffects(level))
        if (effect.shouldShow)
            list.push_back(MakeEffectRow(effect, isEnemy ? effect.GetCoalitionBoostedAmountForBadGuys(hasParliament)
                                                         : effect.GetCoalitionBoostedAmount(*ec.pm)));
}

REGISTER_HELPER(CoalitionHelper);

}  // namespace game
