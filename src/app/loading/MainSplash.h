/*
 * Declares the calls that raise the splash for a start or a reset and lift it again, and those
 * that change the ground's tileset.
 */
#pragma once

#include <string_view>

#include "app/Main.h"
#include "engine/Tween.h"

namespace game::Main {

// Splash, jingles, ground (MainSplash.cpp, MainGround.cpp).
void InitSplashSprite();
engine::Tween& splashTween();
void PlaySplashFromHard();
void PlaySplashFromSoft();
void HandleLoadingWinOnReset();
void DisableBlackout();
void DestroySplashSprite();
void PlayRavelinGamesJingle();
void PlayOstraviaJingle();
void ChangeTileset(std::string_view tileset);
void DestroyTilesets();

}  // namespace game::Main
