/*
 * Keeps the tactics' shared battle state: the active tactic, when each cooldown began and how many
 * delayed effects are outstanding. The static methods all work on one SpellMgrState. Only the
 * start of a cooldown is stored; its length is worked out anew at each query, so a change in the
 * attacker's stats counts at once.
 */
#include "battle/tactics/SpellMgr.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "battle/session/BattleState.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgrState.h"
#include "player/PlayerModel.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game {

SpellMgrState& SpellMgrState::Get() {
    static SpellMgrState state;
    return state;
}

void SpellMgr::Init() {
    SpellMgrState::Get() = {};
}

// Unlike Init, this leaves the active tactic as it is.
void SpellMgr::Reset() {
    SpellMgrState::Get().m_cooldownTimers.Clear();
    SpellMgrState::Get().m_effectsAwaited = 0;
}

TagEnum SpellMgr::ActiveSpell() {
    return SpellMgrState::Get().m_activeSpell;
}

void SpellMgr::ActiveSpell(TagEnum spellName) {
    SpellMgrState::Get().m_activeSpell = spellName;
}

// Gives 0 for a tactic that has no start, the same as for one started at time 0. OnCooldown looks
// in the table itself to tell them apart.
float SpellMgr::GetCooldownStart(TagEnum spellName) {
    const float* start = SpellMgrState::Get().m_cooldownTimers.Find(spellName);
    return start ? *start : 0;
}

// Gives the full length of the pause, not what is left of it. Only perpetual_rally is shortened,
// first by percent and then by seconds: 60 with 25 percent and 5 seconds gives 45 and then 40.
float SpellMgr::HelpGetCooldownRemaining(TagEnum spellName) {
    const SpellConfig* spell = SpellConfig::Get(spellName);
    if (!spell) return 0;
    int percent = 0, seconds = 0;
    const PlayerModel* attacker = BattleMgr::GetAttackerModel();
    if (spellName == TagEnum::perpetual_rally && attacker) {
        percent = attacker->GetTotalStat(TagEnum::artifactMod_ReducedCooldown_Rally);
        if (BattleMgr::IsWorldWar()) percent += attacker->GetTotalStat(TagEnum::alliance_perk_war_rally_cooldown);
        seconds = attacker->GetTotalStat(TagEnum::TECH_RALLY_COOLDOWN);
    }
    const auto length =
        static_cast<float>(Util::ModifyByPercent(spell->cooldown, static_cast<float>(-percent)) - seconds);
    // Recorded battles keep the pauses with which they were fought.
    constexpr float SHORTEST_PAUSE = 6;
    return spellName == TagEnum::perpetual_rally && !Main::IsInReplay() ? std::max(length, SHORTEST_PAUSE) : length;
}

bool SpellMgr::OnCooldown(TagEnum spellName) {
    const float* start = SpellMgrState::Get().m_cooldownTimers.Find(spellName);
    return start && *start + HelpGetCooldownRemaining(spellName) > BattleMgr::GetBattleTimer();
}

// Turns negative once the pause is over: a start of 30 and a length of 40 leave 20 at time 50 and
// -10 at time 80. It does not check that a cooldown was started.
double SpellMgr::CooldownRemaining(TagEnum spellName) {
    return HelpGetCooldownRemaining(spellName) + GetCooldownStart(spellName) - BattleMgr::GetBattleTimer();
}

void SpellMgr::StartCooldown(TagEnum spellName) {
    SpellMgrState::Get().m_cooldownTimers.Set(spellName, BattleMgr::GetBattleTimer());
}

bool SpellMgr::AnyCooldownActive() {
    for (const auto& [spellName, start] : SpellMgrState::Get().m_cooldownTimers)
        if (OnCooldown(spellName)) return true;
    return false;
}

void SpellMgr::AwaitEffect(float seconds, std::function<void()> effect) {
    ++SpellMgrState::Get().m_effectsAwaited;
    BattleMgr::WaitSecondsDeterministic(seconds, [effect = std::move(effect)] {
        // Counted down before the effect runs, so the effect does not count itself as awaited, and
        // a further one that it schedules is counted afresh.
        --SpellMgrState::Get().m_effectsAwaited;
        effect();
    });
}

// A missile that is due leaves with the next step's inputs.
bool SpellMgr::IsAwaitingEffect() {
    return SpellMgrState::Get().m_effectsAwaited > 0 || !BattleMgr::State().missileLaunches.empty();
}

}  // namespace game
