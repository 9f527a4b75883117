#pragma once

#include "engine/Math.h"

// When the player's touches were really made. Several may arrive within one long frame and are then reported in later
// ones, so the frames' times can't tell how fast the player moved. The window's events have only an order: those of one
// frame are taken to be spread evenly over it.
namespace engine::Input {

// Seconds since the touch began, moved or ended, as this frame shows it.
double TouchAge(int touchId);

// Seconds that the touch movement reported in this frame took: the longest of all touches, 0 if none moved.
float SecondsOfMovement();

// Whether events wait for the next frame.
bool IsWaiting();

// Whether a touch that began now would be the second tap of a double tap, or a later one.
bool WouldFollowTap(Vector2 position);

}  // namespace engine::Input
