/*
 * Chooses which AI drives a unit and swaps it while the battle runs. The choice comes from three
 * ordered tag tables, one each for attacking, defending and converted units, while an interceptor
 * is recognised by its entityId. Reset, SwitchToDefense and DoConvert lead to Replace, which
 * disarms the old AI and parks it until the next SimTick, since it may be the caller.
 */
#include "battle/ai/TroopHelper_AwayHelper.h"

#include "battle/ai/AirTroopAI.h"
#include "battle/ai/AirTroopDefenderAI.h"
#include "battle/ai/CommandoTroopAI.h"
#include "battle/ai/DefensiveHelicopterTroopAI.h"
#include "battle/ai/DefensiveSoldierTroopExtendedAI.h"
#include "battle/ai/HeliTroopAI.h"
#include "battle/ai/SoldierTroopExtendedAI.h"
#include "battle/ai/SupplyWagonTroopAI.h"
#include "battle/combat/TroopHelper.h"
#include "battle/paths/FloodSearchManager.h"
#include "config/tags/Tag.h"

namespace game {

namespace {

using MakeAI = std::unique_ptr<TroopAI> (*)(TroopHelper&, TroopAttackHelper&);

template <class Kind>
std::unique_ptr<TroopAI> NewAI(TroopHelper& troop, TroopAttackHelper& attackHelper) {
    return std::make_unique<Kind>(troop, attackHelper);
}

// The first rule whose tag the unit carries decides; the last one holds for all others.
struct AIRule {
    TagEnum tag;
    MakeAI make;
};

// Order matters, because the first match wins. A wagon with both uses_extended_supply_ai and
// supplywagon gets the extended AI, and a unit with both heli and air_unit gets HeliTroopAI; with
// the rows swapped, the more general tag would take them.
constexpr AIRule ATTACKER_RULES[] = {
    {TagEnum::uses_extended_soldier_ai, &NewAI<SoldierTroopExtendedAI>},
    {TagEnum::uses_extended_supply_ai, &NewAI<SupplyWagonTroopExtendedAI>},
    {TagEnum::supplywagon, &NewAI<SupplyWagonTroopAI>},
    {TagEnum::batteringram, &NewAI<SoldierTroopAI>},
    {TagEnum::heli, &NewAI<HeliTroopAI>},
    {TagEnum::air_unit, &NewAI<AirTroopAI>},
    {TagEnum::uses_commando_AI, &NewAI<CommandoTroopAI>},
    {TagEnum::NULL_TAG, &NewAI<SoldierTroopAI>},
};
constexpr AIRule DEFENDER_RULES[] = {
    {TagEnum::heli, &NewAI<DefensiveHelicopterTroopAI>},
    {TagEnum::uses_extended_soldier_ai, &NewAI<DefensiveSoldierTroopExtendedAI>},
    {TagEnum::NULL_TAG, &NewAI<DefensiveSoldierTroopAI>},
};
// There is no row for wagons or other aircraft: a converted unit whose only AI tag is supplywagon
// falls through to SoldierTroopAI.
constexpr AIRule CONVERT_RULES[] = {
    {TagEnum::heli, &NewAI<HeliTroopAI>},
    {TagEnum::uses_commando_AI, &NewAI<CommandoTroopAI>},
    {TagEnum::uses_extended_soldier_ai, &NewAI<SoldierTroopExtendedAI>},
    {TagEnum::NULL_TAG, &NewAI<SoldierTroopAI>},
};

// The last row is returned without testing its tag, so NULL_TAG is just a placeholder there. A
// table needs at least that one row, or size() - 1 would wrap around.
MakeAI ChooseAI(const EntityController& unit, std::span<const AIRule> rules) {
    for (const AIRule& rule : rules.first(rules.size() - 1))
        if (unit.HasTag(rule.tag)) return rule.make;
    return rules.back().make;
}

}  // namespace

TroopHelper_AwayHelper::TroopHelper_AwayHelper(TroopHelper& troop, TroopAttackHelper& attackHelper)
    : m_troop(troop), m_attackHelper(attackHelper), m_AI(std::make_unique<TroopAI>()) {}

TroopHelper_AwayHelper::~TroopHelper_AwayHelper() = default;

// A new AI for each life means that nothing from an earlier battle can change a later one.
void TroopHelper_AwayHelper::Reset() {
    EntityController& unit = m_troop.ec;
    const bool defends = unit.HasTag(TagEnum::defender);
    // In the same life and on the same side, the AI object stays and just drops its target and
    // orders. A missing m_life or a changed defender tag falls through to a new AI.
    if (m_life && defends == m_defends) return m_AI->Reset();
    // A new life can free the AIs left from the last one at once. After a mere change of side they
    // stay, because one of them may be running this very call.
    if (!m_life) m_replaced.clear();
    if (defends)
        InitDefensiveAI();
    else
        Replace(ChooseAI(unit, ATTACKER_RULES)(m_troop, m_attackHelper), false);
}

void TroopHelper_AwayHelper::InitDefensiveAI() {
    const bool isInterceptor = m_troop.ec.entityId == TagEnum::defender_interceptor;
    const MakeAI make = isInterceptor ? &NewAI<AirTroopDefenderAI> : ChooseAI(m_troop.ec, DEFENDER_RULES);
    Replace(make(m_troop, m_attackHelper), true);
}

void TroopHelper_AwayHelper::SwitchToDefense() {
    using enum TagEnum;
    // The tag component leaves the simulation with its old tags and enters it again with the new
    // ones, so no tag changes while it is listed. A unit that isn't in the simulation yet skips
    // both steps.
    Tag& tags = *m_troop.ec.GetTagComponent();
    const bool isListed = m_troop.ec.InSimulation;
    if (isListed) tags.OnRemovedFromSimulation();
    for (const TagEnum tag : {defender, attackable})
        if (!tags.HasTag(tag)) tags.AddTag(tag);
    // With player_troop it would count as an attacker too: towers would shoot at it, and attackers would spare it.
    for (const TagEnum tag : {player_troop, retarget_to_attacking_defender, can_charge, can_empower, rally_speed_high,
                              rally_speed_low, can_rally})
        if (tags.HasTag(tag)) tags.RemoveTag(tag);
    if (isListed) tags.OnAddedToSimulation();
    // This must come after the tag changes, because the defender table is matched against the
    // unit's current tags.
    InitDefensiveAI();
}

void TroopHelper_AwayHelper::DoConvert() {
    // An interceptor has no way to fight for the attacker: it just finishes its flight.
    if (m_troop.ec.entityId == TagEnum::defender_interceptor) return;
    // The unit is recorded as not defending, so if it still carries the defender tag, the next
    // Reset gives it a defensive AI.
    Replace(ChooseAI(m_troop.ec, CONVERT_RULES)(m_troop, m_attackHelper), false);
}

// The old AI is cut off first: its path requests are dropped and its references invalidated, so no
// late answer reaches it. It is then parked instead of destroyed, because one of its methods may
// be further up the call stack. m_life and m_defends are set for the next Reset to compare
// against.
void TroopHelper_AwayHelper::Replace(std::unique_ptr<TroopAI> ai, bool defends) {
    FloodSearchManager::ClearEntityRequests(m_troop.ec);
    m_AI->InvalidateRefs();  // its timers and completions no longer run
    m_replaced.push_back(std::exchange(m_AI, std::move(ai)));
    m_life = &m_troop.ec;
    m_defends = defends;
    m_AI->Reset();
}

void TroopHelper_AwayHelper::SimTick() {
    // Freeing comes before the tick: an AI that is replaced during the call below must live until
    // that call has returned.
    m_replaced.clear();
    m_AI->SimTick();
}

}  // namespace game
