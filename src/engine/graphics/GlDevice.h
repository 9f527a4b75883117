#pragma once

#include <string>

struct SDL_Window;

namespace engine {

struct RendererOptions;

// The window, if there is one, and the graphics context with its one shader. Only for the renderer's own source files
// and the start.
bool StartGlDevice(const RendererOptions& options);
void StopGlDevice();
// Makes the next start succeed without a device, for runs that need no pictures.
void WithholdGlDevice(bool isWithheld);
SDL_Window* GlWindow();
// Maps positions to the viewport: x and y times the first two, plus the last two.
void SetGlView(float scaleX, float scaleY, float offsetX, float offsetY);
std::string GlText(unsigned name);

}  // namespace engine
