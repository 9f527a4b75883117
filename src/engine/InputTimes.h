#pragma once

// When the player's touches were made. Several may arrive within one long frame and are then shown in later ones, so
// that the times of the frames say little about the hand. The window tells only the order of its events: those of a
// frame are taken to be spread evenly over it.
namespace engine::Input {

// Seconds since the touch began, moved or ended, as this frame shows it.
double TouchAge(int touchId);

// Seconds that the touches took for the way that this frame shows; the longest of them, 0 if none moved.
float SecondsOfMovement();

// Whether events wait for the next frame.
bool IsWaiting();

}  // namespace engine::Input
