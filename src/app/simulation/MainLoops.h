/*
 * Declares the functions in Main that the loops call, and those through which other code asks the
 * loops for work, so that a caller needn't touch the shared context.
 */
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "app/Main.h"
#include "engine/Math.h"

namespace game::Main {

// The loops and what they serve (MainLoops.cpp, MainIdle.cpp, MainEffects.cpp).
void SchedulePlayerLevelUpRewards();
// Takes effect in a later fixed step, not at once.
void RefreshNationSpecificDisplays();
void CheckForIdle();
void CheckForAFK();
void TrySecondVideoAdsFTUE();
void SetMainCameraRender(bool enable);
void ShowMainCameraRender();
void PauseCameraDampening(float seconds);
void ParticleAttackTap(engine::Vector3 place, int32_t size);
void ParticleGroundExplosion(engine::Vector3 place, int32_t size);
void ParticleAirTrapExplosion(engine::Vector3 place, int32_t size, int32_t level);
void ShowTerminal();
std::string GetDownloadedTextContents(std::string_view asset, std::string_view subFolder);
void QavixUpdate();

}  // namespace game::Main
