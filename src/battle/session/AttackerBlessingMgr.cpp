/*
 * Heals the attacking units in pulses, driven by the battle timer. Init picks the blessing and its
 * strength; after that, a step sets the flag, applies the healing and then records the time, in
 * this order. The flag holds the decision for the whole step, so several groups of units can be
 * healed by the same pulse.
 */
#include "battle/session/AttackerBlessingMgr.h"

#include <algorithm>

#include "battle/tactics/UtilAreaEffects.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "player/PlayerModel.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

namespace game {

void AttackerBlessingMgr::Init(const PlayerModel& pm) {
    // Set even if no blessing is found. The bonus then stays 0 and the pulse never fires.
    m_initalized = true;
    for (const TagEnum kind : GlobalVars::blessings) {
        const EntityConfig* definition = EntityConfig::Get(kind);
        const BoostHelperConfig* boost = definition ? definition->boostHelperConfig.Get() : nullptr;
        if (!boost ||
            !std::ranges::count(boost->GetEffects(1), TagEnum::boost_attack_healing, &BoostEffectConfig::type))
            continue;
        // The last start is 0, so with a rate of 10 seconds the first pulse comes at 10, not at
        // the start.
        m_medicBlessingPulse = Pulse(static_cast<float>(boost->rateInSecs));
        m_medicBlessingBonus = pm.GetTotalStat(TagEnum::boost_attack_healing);
        return;
    }
}

void AttackerBlessingMgr::UpdatePulsesFlags(float battleTimer) {
    m_medicBlessingFlag = m_medicBlessingBonus >= 1 && m_medicBlessingPulse.CanTrigger(battleTimer);
}

void AttackerBlessingMgr::ApplyBlessing(std::span<const engine::Ref<EntityController>> units) const {
    if (!m_medicBlessingFlag) return;
    for (const auto& unit : units)
        if (unit) Util::DoHeal(*unit, static_cast<float>(m_medicBlessingBonus), true);
}

void AttackerBlessingMgr::UpdatePulsesTimes(float battleTimer) {
    // The next delay counts from the step that fired: a 10-second pulse that fires at 10.3 is next
    // due at 20.3.
    if (m_medicBlessingFlag) m_medicBlessingPulse.SetTimeOfLastStart(battleTimer);
}

}  // namespace game
