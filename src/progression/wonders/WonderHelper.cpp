/*
 * Drives a wonder through its states, reacts when it enters, leaves or moves in the world, and
 * writes and reads its record. Handlers are registered once with the state machine, which SimTick
 * advances only at the peaceful home; elsewhere a tick does nothing but the healing pulse. Jobs
 * for a stage and for a replacement share one tick handler, which ends them when their time is up.
 * Loading restores the fields first and the state last, because entering a state shows bars and
 * picks that depend on them.
 */
#include "progression/wonders/WonderHelper.h"

#include <algorithm>
#include <iterator>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "config/settings/CitySettings.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "core/text/Decimals.h"
#include "core/text/TextNumbers.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "progression/wonders/PowerCooldown.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/buildings/TownHallHelper.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilGrid.h"
#include "world/upgrades/AllianceHelp.h"

// A wonder's life: its states, its place in the world, and its record.
namespace game {
namespace {

// The position of each name must equal its STATE_ number, from idle at 0 to replacing at 5: saving
// uses the number as an index, and loading turns the position back into the number.
constexpr const char* WONDER_STATES[] = {WonderHelper::STATE_IDLE,          WonderHelper::STATE_CONSTRUCTION,
                                         WonderHelper::STATE_WORKING,       WonderHelper::STATE_FINISHED,
                                         WonderHelper::STATE_TAP_TO_FINISH, WonderHelper::STATE_REPLACING};
constexpr int32_t MILLISECONDS_PER_STEP = 130;

}  // namespace

WonderHelper::WonderHelper(EntityController& entity) : EntityHelper(entity) {}

const WonderHelperConfig& WonderHelper::Config() const {
    // The pointer isn't checked, so an entity with this helper must have a wonderHelperConfig.
    return *ec.c->wonderHelperConfig;
}

bool WonderHelper::Has(TagEnum power) const {
    return Config().HasWonderBonus(power);
}

void WonderHelper::On(int32_t state, StateMachine2::StateAction action, void (WonderHelper::*handler)()) {
    m_stateMachine.Register(state, action, [this, handler] { (this->*handler)(); });
}

void WonderHelper::InitOnceOnCreateNew() {
    // Idle and finished need no more than a redraw. Reset leaves these registrations alone, so
    // they hold for the whole life of the helper.
    for (const int32_t state : {STATE_IDLE2, STATE_FINISHED2})
        m_stateMachine.Register(state, StateMachine2::ON_ENTER, [this] { ec.UpdateDisplay(); });
    On(STATE_CONSTRUCTION2, StateMachine2::ON_ENTER, &WonderHelper::EnterConstruction);
    On(STATE_WORKING2, StateMachine2::ON_ENTER, &WonderHelper::EnterWorking);
    On(STATE_WORKING2, StateMachine2::ON_TICK, &WonderHelper::TickJob);
    On(STATE_REPLACING2, StateMachine2::ON_ENTER, &WonderHelper::EnterReplacing);
    On(STATE_REPLACING2, StateMachine2::ON_TICK, &WonderHelper::TickJob);
    On(STATE_TAP_TO_FINISH2, StateMachine2::ON_ENTER, &WonderHelper::EnterTapToFinish);
    On(STATE_TAP_TO_FINISH2, StateMachine2::ON_EXIT, &WonderHelper::ExitTapToFinish);
}

void WonderHelper::SetState(int32_t state) {
    m_stateMachine.currentState = m_stateMachine.nextState = state;
}

// The player's bonuses aren't taken back here: the world is rebuilt, and the player's stats with it.
void WonderHelper::Reset() {
    // Counted up and not set to 0, so that a reply to a request from before the reset doesn't
    // match the new number.
    ++m_job;
    m_given.clear();
    m_givenByRoad.clear();
    m_buffedTargets.clear();
    m_finishPick = m_guitarPick = nullptr;
    m_resourcesContributed = m_paidForStage = m_citizenUsed = m_xpGiven = m_rewardAmount = 0;
    m_lastBattleTick = m_battleTimer = 0;
    m_startTime = m_tempBonusEndTime = 0;
    m_timeScale = 1;
    m_bonusStartTime = 0;
    m_WonderHeal = 0;
    m_noxp = m_isChanged = m_hideDisabledPick = m_isShowingWonderBoost = false;
    m_connectedToRoad = false;
    SetState(STATE_IDLE2);
    m_stateMachine.ReenterCurrentState();
}

// --- states

void WonderHelper::EnterConstruction() {
    ec.UpdateDisplay();
    // The flag is used up only when the bar is shown. Away from the peaceful home it stays set for
    // the next time this state is entered.
    if (Main::IsAtPeacefulHome()) ShowStageBar(std::exchange(m_isChanged, false) ? "wonderswap" : "upgrade");
}

void WonderHelper::EnterWorking() {
    ec.UpdateDisplay();
    if (Main::IsAtPeacefulHome()) ShowJobBar("upgrade");
}

void WonderHelper::EnterReplacing() {
    ec.UpdateDisplay();
    ShowJobBar("wonderswap");
}

void WonderHelper::EnterTapToFinish() {
    ec.UpdateDisplay();
    HideJobBars();
    // A pick that now belongs to another entity is let go without being disabled, as that would
    // hide it there. Attaching a new one may give none, hence the second check below.
    if (m_finishPick && !m_finishPick->IsOf(ec)) m_finishPick = nullptr;
    if (!m_finishPick) m_finishPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Treasure);
    if (m_finishPick) Util::EnableGameObject(&m_finishPick->Object());
}

void WonderHelper::ExitTapToFinish() {
    if (m_finishPick) Util::DisableGameObject(&m_finishPick->Object());
    m_finishPick = nullptr;
}

// Waits for the server's answer to a speed-up, which may change the end time.
void WonderHelper::TickJob() {
    // A job that is due during a speed-up stays due, so a later tick ends it.
    if (GetJobTimeLeft() <= 0 && !IsSpeedUpInFlight()) FinishJob();
}

void WonderHelper::SimTick() {
    // The state machine stands still here, so no job ends during a battle.
    if (!Main::IsAtPeacefulHome()) return TickHealPulse();
    m_stateMachine.Tick();
    if (m_guitarPick && IsConstructed() && IsReady()) {
        ProcessWonderPower(TagEnum::wonder_resource_generation);
        // The order is a priority: the question is asked again before each power, so once a pick
        // is shown the rest are skipped. Resource generation above is processed even if a pick is
        // shown already.
        for (const TagEnum power :
             {TagEnum::wonder_spell, TagEnum::wonder_hire_troop, TagEnum::wonder_temp_bonus, TagEnum::wonder_chest})
            if (!IsPickShown()) ProcessWonderPower(power);
    }
    // Outside the condition above, so it also runs while the power is cooling down.
    ToggleWonderBoost();
}

// In a battle some wonders heal the defenders around them.
void WonderHelper::TickHealPulse() {
    if (!IsConstructed() || ec.IsDead()) return;
    const int32_t pulse = GetBattlePulse();
    // Time moves in whole steps, so a pulse is rounded up to them: one of 1000 ms comes after 8
    // steps, at 1040, and the next at 2080. A pulse of 0 means no healing.
    if (pulse > 0 && m_battleTimer - m_lastBattleTick >= pulse) {
        if (m_WonderHeal > 0) {
            const auto defenders =
                Util::GetEntitiesInIsoAreaOfType(ec.isobody->position(), GetRange(), TagEnum::defender);
            for (const auto& defender : defenders->List) {
                // Defenders at full health are left out, so they show no healing animation either.
                if (!defender || defender->IsDead() || defender->GetHealth() >= defender->GetMaxHealth()) continue;
                defender->UpdateHealth(m_WonderHeal);
                Util::ShowHealAnimation(*defender);
            }
        }
        m_lastBattleTick = m_battleTimer;
    }
    m_battleTimer += MILLISECONDS_PER_STEP;
}

void WonderHelper::RenderTick() {
    // The job's bar is drawn whether or not the wonder is selected, the cooldown's only while it
    // is.
    const int32_t state = m_stateMachine.currentState;
    if (state == STATE_CONSTRUCTION2 || state == STATE_WORKING2 || state == STATE_REPLACING2)
        UpdateProgressBar();
    else if (ec.IsSelected() && IsConstructed() && CanBeHarvested() && OnCooldown())
        PowerCooldown::UpdateBar(ec, Main::getTime() - m_bonusStartTime, GetWonderBonusProcessTime());
}

// --- the world

void WonderHelper::OnAddedToSimulation() {
    if (IsConstructed()) {
        // Needed each time, because OnRemovedFromSimulation lets go of the pick.
        EnsureGuitarPick();
        TownHallHelper::CheckCurrentTownHall(true);
    }
    if (!Main::IsAtPeacefulHome()) {
        for (const auto& pick : {m_guitarPick, m_finishPick})
            if (pick) Util::DisableGameObject(&pick->Object());
        // Read once on entry; the pulses of the battle use this stored value.
        m_WonderHeal = static_cast<float>(GetWonderHeal());
    }
    // Adds only missing experience, as a wonder may be removed from the world and added again.
    const int32_t finished = NumStagesComplete() - (m_stateMachine.nextState == STATE_WORKING2 ? 1 : 0);
    // The stage still being worked on is left out. With 3 stages counted, the third in work, and
    // 50 experience per stage, this is 100; if 50 were given before, 50 are added now, and nothing
    // when the wonder is added again.
    const int32_t xp = GetStageXp() * finished;
    if (m_noxp)
        Main::SavePlayerModel();
    else
        ProcessXP(xp - m_xpGiven, false);
    // Set also when no experience was given, so that the stages up to here count as settled.
    m_xpGiven = xp;
    AllianceHelp::Listen(ec, AllianceSpeedupType::BUILDING, [this] { CheckAllianceSpeedUpGuitarPick(); });
}

void WonderHelper::OnRemovedFromSimulation() {
    TownHallHelper::CheckCurrentTownHall(false);
    // The callback holds this helper, so listening must end when the wonder leaves the world.
    AllianceHelp::StopListening(ec);
    m_guitarPick = nullptr;
}

void WonderHelper::OnNewWorldWakeup() {
    if (Main::IsAtPeacefulHome() && !IsJobComplete()) CitizenManager::ContinueCitizenJob(ec);
}

void WonderHelper::OnMoveComplete(const MoveEnd& end) {
    TownHallHelper::CheckCurrentTownHall(end.showMessages);
    if (end.saveEntity) SaveWonder();
}

// --- its record

void WonderHelper::SaveWonder() const {
    Main::UpdateEntity(ec);
}

JsonValue WonderHelper::GetSaveObject() {
    // The next state is saved and not the current one, so that a change already asked for but not
    // yet carried out isn't lost.
    JsonValue save = JsonValue::MakeMap({{"m_resourcesContributed", std::to_string(m_resourcesContributed)},
                                         {"m_startTime", std::to_string(m_startTime)},
                                         {"m_bonusStartTime", NumberToText(m_bonusStartTime)},
                                         {"m_tempBonusEndTime", std::to_string(m_tempBonusEndTime)},
                                         {"nextState", WONDER_STATES[m_stateMachine.nextState]},
                                         {"m_rewardAmount", m_rewardAmount}});
    if (GlobalVars::TimeCitizenConfigEnabled) {
        save.Set("m_timeScale", NumberToText(m_timeScale));
        save.Set("m_citizenUsed", std::to_string(m_citizenUsed));
    }
    // Written only while a stage is in work. Otherwise the key is absent, and LoadObject reads
    // that as 0, the value for an unknown price.
    if (m_stateMachine.nextState == STATE_WORKING2) save.Set("paid", m_paidForStage);
    return save;
}

void WonderHelper::LoadObject(const JsonValue& save) {
    m_resourcesContributed = save["m_resourcesContributed"].ToInt(0);
    m_paidForStage = std::max(0, save["paid"].ToInt());
    // Without a saved start the job counts from now; a default of 0 would make it long overdue.
    m_startTime = save["m_startTime"].ToLong(static_cast<int64_t>(Main::getTime()));
    m_bonusStartTime = save["m_bonusStartTime"].ToDouble(0);
    m_tempBonusEndTime = save["m_tempBonusEndTime"].ToLong(0);
    if (GlobalVars::TimeCitizenConfigEnabled) {
        const double scale = save["m_timeScale"].ToDouble(1);
        // Zero, negative and NaN scales all fail the comparison and become 1, which means no
        // scaling.
        m_timeScale = scale > 0 ? CutToThousandths(scale) : 1;
        m_citizenUsed = save["m_citizenUsed"].ToInt(0);
    }
    const std::string name = save["nextState"].ToText();
    // Compares the text, not the pointers. "state_working" is found at position 2, which is
    // STATE_WORKING2; an unknown or missing name falls back to construction, where the wonder
    // waits for a stage.
    const auto* const state = std::find(std::begin(WONDER_STATES), std::end(WONDER_STATES), name);
    const bool isKnown = state != std::end(WONDER_STATES);
    if (!isKnown) DBG::Log("A wonder was saved in the unknown state {0}", DBG::WARN, DBG::World, name);
    m_stateMachine.NextState(isKnown ? static_cast<int32_t>(state - WONDER_STATES) : STATE_CONSTRUCTION2);
    m_stateMachine.ReenterCurrentState();
}

REGISTER_HELPER(WonderHelper);

}  // namespace game
