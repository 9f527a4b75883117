#include "engine/App.h"

#include <algorithm>
#include <chrono>

#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/Device.h"
#include "engine/InputState.h"
#include "engine/InputTimes.h"
#include "engine/LocalNotifications.h"
#include "engine/NativeAlert.h"
#include "engine/Preferences.h"
#include "engine/Report.h"
#include "engine/Scene.h"
#include "engine/audio/Audio.h"
#include "engine/graphics/GlDevice.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/TextureLoading.h"
#include "engine/net/Http.h"
#include "engine/net/WebSocket.h"

namespace engine {

bool IsWindowHidden();         // WindowEvents.cpp
float ChangedShareOfScreen();  // Renderer.cpp

namespace {

struct AppState {
    AppOptions options;
    bool quitting = false;
    int exitCode = 0;
    std::string picture;
    double pictureTime = 0;  // when the last one was drawn
    std::chrono::steady_clock::time_point nextFrame;
    double nextMemoryCheck = 0;
    bool isDrawnByProcessor = false, mayRest = false;
    double inputTime = 0;  // when the player last did something
    Vector2 pointer;
    bool isServerSilent = false;  // the last frame waited for an answer and got none
};
AppState s_app;

// With manual time, each frame first waits for the answers to all requests, so that a run can be repeated exactly on a
// busy machine. Once a server has failed to answer, frames wait only for their own length until it answers again,
// because the game's timeouts have to run.
void WaitForAnswers() {
    constexpr double PATIENCE = 20;
    if (Http::Running() == 0) return;
    s_app.isServerSilent = !Http::WaitForAll(s_app.isServerSilent ? s_app.options.frameSeconds : PATIENCE);
}

void UpdateServices() {
    if (s_app.options.manualTime) WaitForAnswers();
    Http::Update();
    Texture::FinishLoading(s_app.options.manualTime);
    NativeAlert::Update();
    LocalNotifications::Update();
    constexpr double MEMORY_CHECK_SECONDS = 5;
    if (Clock::RealTime() < s_app.nextMemoryCheck) return;
    s_app.nextMemoryCheck = Clock::RealTime() + MEMORY_CHECK_SECONDS;
    if (Device::IsMemoryLow()) Input::InjectLowMemory();
}

void NoteInput(const InputState& input) {
    const bool hasMoved = std::exchange(s_app.pointer, input.pointer) != input.pointer;
    if (hasMoved || !input.touches.empty() || !input.keys.empty() || input.wheel != 0 || input.resized)
        s_app.inputTime = Clock::RealTime();
}

void ReadEvents() {
    Input::Update(Clock::RealTime());
    const InputState& input = Input::Current();
    NoteInput(input);
    if (input.focusLost) Scene::NotifyFocus(false);
    if (input.focusGained) Scene::NotifyFocus(true);
    if (input.lowMemory) Scene::NotifyLowMemory();
    if (input.quit) App::Quit();
    if (input.focusLost) Preferences::Save();
    UpdateServices();
}

}  // namespace

void App::Start(const AppOptions& options) {
    s_app = {};
    s_app.options = options;
    s_app.nextFrame = std::chrono::steady_clock::now();
    WithholdGlDevice(!options.hasPictures);
    Renderer::Start(options.renderer);
    s_app.isDrawnByProcessor = Renderer::DeviceName().find("pipe") != std::string::npos;  // llvmpipe, softpipe
    if (Renderer::Mode() == RenderMode::Window) Audio::Start();
    if (options.manualTime) {
        using namespace std::chrono;
        const auto now = duration_cast<milliseconds>(system_clock::now().time_since_epoch()).count();
        Clock::UseManualTime(options.utcMilliseconds ? options.utcMilliseconds : now);
    } else {
        Clock::UseMachineTime();
    }
    Scene::AddHook(Stage::Events, "application", ReadEvents);
    Scene::AddHook(Stage::Late, "textures", HandOverTextures);
}

void App::RunFrame() {
    if (s_app.options.manualTime) Clock::Advance(s_app.options.frameSeconds);
    Scene::RunFrame();
}

void App::WaitForNextFrame() {
    const auto length = std::chrono::nanoseconds(1'000'000'000 / std::max(1, s_app.options.framesPerSecond));
    const auto now = std::chrono::steady_clock::now();
    s_app.nextFrame = std::max(s_app.nextFrame + length, now);
    Http::MoveFor(std::chrono::duration<double>(s_app.nextFrame - now).count());
}

int App::Run() {
    while (!s_app.quitting) {
        RunFrame();
        if (!s_app.options.manualTime) WaitForNextFrame();
    }
    return s_app.exitCode;
}

void App::Stop() {
    Scene::RemoveHook("application");
    Scene::RemoveHook("textures");
    Scene::Clear();
    WebSocket::Stop();
    Http::Stop();
    Texture::StopLoading();
    Audio::Stop();
    Preferences::Save();
    Renderer::Stop();
}

void App::Quit(int exitCode) {
    if (s_app.quitting) return;
    s_app.quitting = true;
    s_app.exitCode = exitCode;
    Scene::NotifyQuit();
}

bool App::IsQuitting() {
    return s_app.quitting;
}
void App::SetFramesPerSecond(int most) {
    s_app.options.framesPerSecond = most;
}
int App::FramesPerSecond() {
    return s_app.options.framesPerSecond;
}
void App::SetFrameSeconds(double seconds) {
    s_app.options.frameSeconds = seconds;
}
double App::FrameSeconds() {
    return s_app.options.frameSeconds;
}
void App::LetPicturesRest(bool may) {
    s_app.mayRest = may;
}
void App::SaveNextPicture(std::string path) {
    s_app.picture = std::move(path);
}

// Called by the frame's draw stage, before anything is drawn.
bool IsPictureWanted() {
    return !s_app.picture.empty() || (!s_app.options.drawsOnRequest && !IsWindowHidden());
}

bool IsPictureSaved() {
    return !s_app.picture.empty();
}

// A quick click is spread over two frames. While more input waits for later frames, not every frame is drawn: without a
// graphics card drawing takes most of a frame, and the game would lag behind the player.
bool IsCatchingUp() {
    constexpr double LONGEST_PAUSE = 0.1;
    return Input::IsWaiting() && !Clock::IsManual() && !IsPictureSaved() &&
           Clock::RealTime() - s_app.pictureTime < LONGEST_PAUSE;
}

// Without a graphics card, drawing is nearly all that a city costs. While the player only watches and little more than
// people and smoke moves, a lower frame rate isn't noticeable.
bool IsPictureResting() {
    constexpr double PAUSE = 1.0 / 16, SECONDS_AFTER_INPUT = 1;
    constexpr float MOST_CHANGED = 0.35f;
    const double now = Clock::RealTime();
    return s_app.mayRest && s_app.isDrawnByProcessor && !Clock::IsManual() && !IsPictureSaved() &&
           now - s_app.inputTime > SECONDS_AFTER_INPUT && ChangedShareOfScreen() < MOST_CHANGED &&
           now - s_app.pictureTime < PAUSE;
}

// Called by the frame's draw stage once everything is drawn.
void PresentPicture() {
    const std::string path = std::exchange(s_app.picture, {});
    if (!path.empty() && !Renderer::SaveScreenshot(path))
        Report(Severity::Error, "The picture could not be saved: " + path);
    Renderer::Present();
    s_app.pictureTime = Clock::RealTime();
}

}  // namespace engine
