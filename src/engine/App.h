#pragma once

#include <cstdint>
#include <string>

#include "engine/graphics/Renderer.h"

namespace engine {

struct AppOptions {
    RendererOptions renderer;
    // Time passes by `frameSeconds` a frame, as fast as the processor allows, instead of by the machine's clock.
    bool manualTime = false;
    double frameSeconds = 1.0 / 30;
    bool drawsOnRequest = false;  // only frames whose picture is saved are drawn
    bool hasPictures = true;      // without any, the program starts faster, and plays the same
    int64_t utcMilliseconds = 0;  // where manual time begins; 0: now
    int framesPerSecond = 60;     // at most, with the machine's clock
};

// The program around the scene: starts the engine layer's services and runs frames.
namespace App {

void Start(const AppOptions& options);
void RunFrame();
int Run();  // frames until someone quits; gives the exit code
void WaitForNextFrame();
void Stop();

void Quit(int exitCode = 0);  // after this frame; components hear of it first
bool IsQuitting();
void SetFramesPerSecond(int most);
int FramesPerSecond();
void SetFrameSeconds(double seconds);  // of manual time
double FrameSeconds();
// Whether pictures may come less often while the player only watches and little moves. False until it is set.
void LetPicturesRest(bool may);

// Saves what the next frame shows.
void SaveNextPicture(std::string path);

}  // namespace App
}  // namespace engine
