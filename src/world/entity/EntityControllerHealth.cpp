/*
 * Handles an entity's health from damage through death to its recovery after a battle.
 * UpdateHealth passes a change on to the helpers and runs OnDeath if the entity is dead
 * afterwards; one that was dead before is left alone. RegenerateHealth either fills a building at
 * once or starts Regenerate, a task that raises its health frame by frame. The flag
 * m_buildingRegenerating keeps a second task from starting while the first one runs.
 */
#include <algorithm>
#include <cmath>
#include <exception>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "presentation/display/Display.h"
#include "world/buildings/BuildingHelper.h"
#include "world/entity/HelperCalls.h"

// Health, death and what a building regains after a battle.
namespace game {

float EntityController::GetHealth() const {
    return Ask(*this, HelperAnswers::HEALTH, &EntityHelper::GetHealth);
}

float EntityController::GetMaxHealth() const {
    return Ask(*this, HelperAnswers::HEALTH, &EntityHelper::GetMaxHealth);
}

int EntityController::GetUnboostedMaxHealth() const {
    const auto* building = Get<BuildingHelper>();
    return building ? building->GetUnboostedMaxHealth() : 0;
}

float EntityController::GetClampedHealth() const {
    // With a maximum of 100, a health of 120 gives 100 and one of -5 gives 0.
    return std::max(0.0f, std::min(GetHealth(), GetMaxHealth()));
}

bool EntityController::IsDamaged() const {
    // Both sides are rounded, so small remainders do not count as damage: 99.6 of 100 is whole,
    // 99.4 is damaged.
    return engine::RoundHalfEven(GetHealth()) < engine::RoundHalfEven(GetMaxHealth());
}

// Catches all errors, because battles call this all the time.
bool EntityController::IsDead() const {
    // An entity whose object is missing or inactive counts as dead without asking a helper.
    if (!HasObject() || !Object().IsActive()) return true;
    try {
        return Ask(*this, HelperAnswers::IS_DEAD, &EntityHelper::IsDead);
    } catch (const std::exception& error) {
        if (!m_errorSent) DBG::Log("Exception in EC.IsDead() found. e={0}", DBG::ERROR, DBG::Main, error.what());
        // Remembered per entity, so one that fails on each call writes a single line to the log.
        // It is treated as dead from the failing call on, as long as the error lasts.
        m_errorSent = true;
        return true;
    }
}

void EntityController::SetMaxHealth(int amount) {
    Tell(*this, HelperAnswers::SET_MAX_HEALTH, &EntityHelper::SetMaxHealth, amount);
}

void EntityController::UpdateHealth(float delta, bool fireEffects, bool) {
    if (IsDead()) return;
    Tell(*this, HelperAnswers::UPDATE_HEALTH, &EntityHelper::UpdateHealth, delta, fireEffects);
    // The entity was alive at the check above, so this death comes from the change just made, and
    // later hits do not run OnDeath again.
    if (IsDead()) OnDeath();
}

// The helpers are told in two rounds, because those in the first list must act before the display
// changes and the rest after it.
void EntityController::OnDeath() {
    StopParticle(TagEnum::NULL_TAG);
    Tell(*this, HelperAnswers::DEATH_BEFORE_DISPLAY, &EntityHelper::OnDeath);
    if (display) display->OnDeath();
    Tell(*this, HelperAnswers::DEATH, &EntityHelper::OnDeath);
}

void EntityController::OnWallDeath() {
    InSimulation = false;
    if (auto* building = Get<BuildingHelper>()) building->StopFire();
}

void EntityController::FillHealth() {
    if (auto* building = Get<BuildingHelper>()) building->FillHealth();
    // The bar gets a change of 0, since the health itself has been filled already.
    if (EntityHelper* bar = Find(HelperKind::HealthBarHelper)) bar->UpdateHealth(0, false);
}

void EntityController::RegenerateHealth() {
    const auto* building = Get<BuildingHelper>();
    if (!building || !(HasTag(TagEnum::attackable) || HasTag(TagEnum::wall) || HasTag(TagEnum::caravan))) return;
    // Away from a peaceful home, or on the way back from battle, there is no slow recovery: the
    // building is full at once, unless the player is visiting.
    if (!Main::IsAtPeacefulHome() || GlobalVars::returningFromBattle) {
        if (Main::IsVisiting()) return;  // a guest sees the damage
        FillHealth();
        m_tradeGoodThreshold = GetMaxHealth();
    } else if (!building->IsAtFullHealth() && !m_buildingRegenerating && IsActiveAndEnabled()) {
        StartTask(Regenerate());
    }
}

// Smoke first, then some 5 seconds from ruin to full health.
engine::Task EntityController::Regenerate() {
    // Used without a test, as RegenerateHealth starts this task only for an entity with a building
    // helper.
    auto* building = Get<BuildingHelper>();
    m_buildingRegenerating = true;
    if (building->GetHealth() <= 0) {
        if (entityId != TagEnum::caravan) ShowDisplayState(GetDestroyedState());
        building->PlayRegenerativeFire();
        // Set before the update below, so that the update no longer starts from a ruin at 0.
        building->SetHealth(1);
        building->UpdateHealth(1, false);
    }
    co_await engine::Seconds(1);
    building->StopRegenerativeFire();
    while (!building->IsAtFullHealth()) {
        // Adds a fifth of the maximum per second. With a maximum of 1000 and a frame of 0.02
        // seconds that is 4. With a maximum of 100 it would be 0.4, so the lower limit of 1
        // applies and small buildings finish sooner.
        building->UpdateHealth(std::max(1.0f, engine::Clock::DeltaTime() * building->GetMaxHealth() / 5), false);
        // The last step may overshoot, so the surplus is cut back to the maximum.
        if (building->GetHealth() > building->GetMaxHealth()) building->FillHealth();
        if (EntityHelper* bar = Find(HelperKind::HealthBarHelper)) bar->UpdateHealth(0, false);
        co_await engine::NextFrame();
    }
    m_buildingRegenerating = false;
    Main::UpdateEntity(*this);
    ShowDisplayState(IsUpgrading() ? "upgrade" : "built");
    UpdateDisplay(false);
}

}  // namespace game
