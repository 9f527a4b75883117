/*
 * Sends the generals posted at a building against an approaching enemy. A state machine, ticked
 * from SimTick, waits for an enemy in range, then releases the generals with a delay before each,
 * then stays inactive until Reset. On entering the spawning state the defending list is copied
 * into a queue, from which the generals leave front first. A general who comes out fills a second
 * list with the retinue, which SimTick empties by one unit per tick. Subclasses supply the config
 * and the condition for defending, and can react to changes through OnGeneralsOrStateChanged.
 */
#include "battle/defences/GeneralDefence.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/ai/AoeManager.h"
#include "battle/army/TroopConfig.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/WarSettings.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilSpriteNames.h"

namespace game {

bool GeneralDefence::WarGeneralsDefend() {
    return GlobalVars::worldWarEnabled && !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar();
}

// The callbacks are registered once; Reset sets the states back but leaves these in place. Nothing
// registered for STATE_INACTIVE moves on to another state.
void GeneralDefence::InitOnceOnCreateNew() {
    using enum StateMachine2::StateAction;
    m_stateMachine.Register(STATE_SEARCH_FOR_ENEMY, ON_TICK, [this] { LookForEnemy(); });
    m_stateMachine.Register(STATE_SPAWN_DEFENDER, ON_ENTER, [this] { StartSpawning(); });
    m_stateMachine.Register(STATE_SPAWN_DEFENDER, ON_TICK, [this] { SpawnTick(); });
    m_stateMachine.Register(STATE_INACTIVE, ON_ENTER, [this] {
        Defence::ShowDefenderBar(ec, false);
        OnGeneralsOrStateChanged();
    });
}

// Writes both states directly instead of going through NextState. The lists of posted generals are
// emptied too, so postings have to be loaded or set after this call.
void GeneralDefence::Reset() {
    m_stateMachine.currentState = m_stateMachine.nextState = STATE_SEARCH_FOR_ENEMY;
    m_lockdown.Stop();
    m_hasPopulatedGenerals = false;
    m_defendersCreated = m_spawnCooldownTimeElapsed = 0;
    for (Generals* list : {&m_activeGeneral, &m_worldWarGenerals, &m_generalsToSpawn}) list->clear();
    m_defenders.clear();
    m_spawnedDefenders.clear();
    Defence::ShowDefenderBar(ec, false);
}

void GeneralDefence::OnAddedToSimulation() {
    Defence::Watch(ec, DefenceConfig().targetType, 0, GetRange());
    OnGeneralsOrStateChanged();
}

float GeneralDefence::GetRange() const {
    return static_cast<float>(Defence::RangeBeyondWalls(ec, DefenceConfig().aggroRange));
}

void GeneralDefence::SetLockdown(bool onOff, double duration) {
    onOff ? m_lockdown.Start(duration) : m_lockdown.Stop();
}

// --- who is posted

void GeneralDefence::SetActiveGeneral(TagEnum general) {
    // A duplicate would come out twice, since the list is copied as it stands into the spawn
    // queue.
    if (std::ranges::count(m_activeGeneral, general) > 0) {
        DBG::Log("Tried to activate {0} a second time!", DBG::ERROR, DBG::Main, general);
    } else {
        m_activeGeneral.push_back(general);
        Main::UpdateEntity(ec);
    }
    OnGeneralsOrStateChanged();
}

void GeneralDefence::DeactivateGeneral(TagEnum general) {
    std::erase(m_activeGeneral, general);
    OnGeneralsOrStateChanged();
}

void GeneralDefence::DeactivateGenerals() {
    m_activeGeneral.clear();
    OnGeneralsOrStateChanged();
}

void GeneralDefence::SetActiveWorldWarGeneral(TagEnum general) {
    m_worldWarGenerals.push_back(general);
    OnGeneralsOrStateChanged();
}

// The flag tells a queue that isn't filled yet from one that has run empty. Of three posted
// generals this returns 3 before the alarm, and 2 once the first has been sent.
int GeneralDefence::GetGeneralsInCastle() const {
    return m_hasPopulatedGenerals ? static_cast<int>(m_generalsToSpawn.size()) : DefenderWaveSize();
}

int GeneralDefence::GetDefenderLevel() const {
    return m_generalsToSpawn.empty() ? 0 : ec.pm->GetTroopLevel(m_generalsToSpawn.front());
}

void GeneralDefence::PopulateGenerals() {
    m_generalsToSpawn = GetDefendingGenerals();
    m_hasPopulatedGenerals = true;
}

// Fills the queue if no enemy has caused that yet, so a building destroyed before its first alarm
// still reports its generals. They stay in the queue.
std::vector<TroopModel> GeneralDefence::GetUnspawnedDefenders() {
    if (!m_hasPopulatedGenerals) PopulateGenerals();
    std::vector<TroopModel> waiting;
    for (TagEnum general : m_generalsToSpawn)
        waiting.emplace_back(general, ec.pm->GetTroopLevel(general), ec.GetNation(), 1);
    return waiting;
}

// --- in battle

void GeneralDefence::SimTick() {
    if (Main::IsAtPeacefulHome()) return TickAtHome();
    if (!DefendsNow() || GetDefendingGenerals().empty()) return;
    if (Defence::IsOutOfAction(ec)) m_stateMachine.NextState(STATE_INACTIVE);
    if (m_lockdown.IsRunning())
        m_lockdown.Step();
    else
        m_spawnCooldownTimeElapsed += Main::FIXED_UPDATE_TIME_MS;
    m_stateMachine.Tick();
    // Runs after the state machine and whatever its state: the first unit of a retinue comes in
    // the same tick as its general, and the rest can still follow once the state is inactive, as
    // long as the guards above let the tick through.
    CreateDefenders();
}

bool GeneralDefence::IsEnemy(const EntityController& unit) const {
    return &unit != &ec && !unit.HasTag(TagEnum::defender) && !Util::IsAirUnit(unit.entityId) && !unit.IsDead();
}

void GeneralDefence::LookForEnemy() {
    if (IsLockdown()) return;
    const auto isEnemy = [this](const engine::Ref<EntityController>& unit) { return unit && IsEnemy(*unit); };
    if (std::ranges::any_of(AoeManager::GetReceiversInRange(ec, true), isEnemy))
        m_stateMachine.NextState(STATE_SPAWN_DEFENDER);
}

void GeneralDefence::StartSpawning() {
    OnGeneralsOrStateChanged();
    PopulateGenerals();
    // The clock also runs during the search, so without this reset the first general could come
    // out with no delay.
    m_defendersCreated = m_spawnCooldownTimeElapsed = 0;
    Defence::ShowDefenderBar(ec, true);
}

bool GeneralDefence::CanCreateDefenders() const {
    return !IsLockdown() && m_defendersCreated < DefenderWaveSize();
}

void GeneralDefence::SpawnTick() {
    // Cut to whole milliseconds: an initialDelay of 2.5 gives 2500. At 2499 the bar still fills,
    // at 2500 a general may come out. If another one waits, the clock restarts and he needs 2500
    // more. After the last one it runs on, and once it is past 2500 the state goes inactive.
    const int delay = engine::RoundTowardZero(DefenceConfig().initialDelay * 1000);
    if (!m_generalsToSpawn.empty()) {
        if (m_spawnCooldownTimeElapsed < delay)
            Defence::FillDefenderBar(ec, Util::GetUnitSpriteName(m_generalsToSpawn.front(), GetDefenderLevel()),
                                     "isSpriteLarge", m_spawnCooldownTimeElapsed, delay);
        else if (CanCreateDefenders())
            SpawnDefender();
    }
    const bool areAllOut = m_generalsToSpawn.empty() || m_defendersCreated >= DefenderWaveSize();
    if (m_spawnCooldownTimeElapsed > delay && areAllOut) m_stateMachine.NextState(STATE_INACTIVE);
}

void GeneralDefence::SpawnDefender() {
    const TagEnum kind = m_generalsToSpawn.front();
    // If the unit can't be created, the general still counts as sent and leaves the queue, without
    // a retinue, so those behind him aren't held up.
    if (EntityController* general = Defence::CreateUnit(ec.pm, kind, GetDefenderLevel(), Defence::DrawPlaceOnRim(ec))) {
        general->SwitchToDefense();
        m_spawnedDefenders.emplace_back(general);
        Defence::SendIntoBattle(*general);
        PopulateDefenders(kind);
        BattleMgr::RecordGeneralDefenseActivation(*general);
    }
    ++m_defendersCreated;
    OnGeneralSent(kind);
    // GetDefenderLevel reads the front of the queue, so this has to come after the unit is
    // created.
    m_generalsToSpawn.erase(m_generalsToSpawn.begin());
    if (!m_generalsToSpawn.empty()) m_spawnCooldownTimeElapsed = 0;
}

void GeneralDefence::OnGeneralSent(TagEnum general) {
    ec.RemoveGarrisonedGeneral(general);
}

std::vector<TroopModel> GeneralDefence::GetRetinue(const EntityController& building, TagEnum general) {
    std::vector<TroopModel> retinue;
    if (building.OwnerTotal(TagEnum::TECH_GENERAL_DEFENDER_BONUS) < 1) return retinue;
    const bool isUpgraded = building.OwnerTotal(TagEnum::TECH_MACHINEGUN_RETINUE) >= 1;
    const TagEnum nation = building.GetNation();
    for (const GeneralDefenderData& entry :
         TroopConfig::GetGeneralDefenders(general, nation, building.pm->GetTroopLevel(general))) {
        if (isUpgraded && entry.upgradedType != TagEnum::NULL_TAG)
            retinue.emplace_back(entry.upgradedType, entry.upgradedLevel, nation, entry.upgradedAmount);
        else
            retinue.emplace_back(entry.type, entry.level, nation, entry.amount);
    }
    return retinue;
}

// Replaces what is left of the previous general's retinue. If a kind has several entries, all its units get the level
// of the last one.
void GeneralDefence::PopulateDefenders(TagEnum general) {
    m_defenders.clear();
    for (const TroopModel& entry : GetRetinue(ec, general)) {
        for (TroopModel& earlier : m_defenders)
            if (earlier.troopType == entry.troopType) earlier.level = entry.level;
        // One entry per unit lets CreateDefenders take one off each time. A negative count is
        // raised to 0, as the cast to size_t would make it huge. Two soldiers at level 3 followed
        // by one at level 5 end up as three soldiers at level 5.
        m_defenders.insert(m_defenders.end(), static_cast<size_t>(std::max(entry.numTroops, 0)), entry);
    }
}

void GeneralDefence::CreateDefenders() {
    if (m_defenders.empty()) return;
    // A reference into the list, valid until the erase below. The entry is dropped even if its
    // unit can't be created.
    const TroopModel& next = m_defenders.front();
    if (EntityController* troop = Defence::CreateUnit(ec.pm, next.troopType, next.level, Defence::DrawPlaceOnRim(ec)))
        Defence::SendIntoBattle(*troop);
    m_defenders.erase(m_defenders.begin());
}

void GeneralDefence::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    for (TagEnum general : m_activeGeneral)
        list.push_back(Defence::Row("action_sub_defender_type",
                                    TroopConfig::GetDisplayName(general, ec.GetNation(), ec.pm->GetTroopLevel(general)),
                                    "icon_action_defender_type"));
    if (const float delay = DefenceConfig().initialDelay; delay > 0 && !m_activeGeneral.empty())
        list.push_back(
            Defence::Row("action_sub_initial_delay", UIMarkup::GetTimeString(delay), "icon_action_initial_delay"));
}

}  // namespace game
