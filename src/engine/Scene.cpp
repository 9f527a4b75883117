/*
 * Drives a frame through its stages in order, running the hooks and the scene's own work for each.
 * Components get their callbacks through lists in the shared SceneState; new ones are started from
 * the starting list first, since the walks skip what hasn't started. Callbacks may create and
 * destroy objects, so the loops go by index, empty a list before working through it, or hold
 * references that can turn out empty. Destroyed objects are buried first and freed afterwards, in
 * the Destroy stage or in Clear().
 */
#include "engine/Scene.h"

#include <algorithm>
#include <array>
#include <chrono>

#include "engine/Animation.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "engine/SceneState.h"
#include "engine/Tween.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SpriteAnimMgr.h"
#include "engine/graphics/Texture.h"

namespace engine {

bool IsPictureWanted();  // App.cpp
bool IsPictureSaved();
bool IsCatchingUp();
bool IsPictureResting();
void PresentPicture();

namespace {

struct StageHook {
    std::string name;
    std::function<void()> run;
};

struct FrameState {
    std::array<std::vector<StageHook>, static_cast<size_t>(Stage::Count)> hooks;
    std::chrono::steady_clock::time_point start;
};
FrameState& TheFrame() {
    static auto* frame = new FrameState;
    return *frame;
}

void RunHooks(Stage stage) {
    const auto& hooks = TheFrame().hooks[static_cast<size_t>(stage)];
    for (size_t i = 0; i < hooks.size(); ++i) {
        const std::function<void()> run = hooks[i].run;  // it may remove itself
        try {
            run();
        } catch (const std::exception& error) {
            ReportException("a frame hook", error.what());
        }
    }
}

void StartNewComponents() {
    auto& starting = TheScene().starting;
    // Goes by index and reads the size anew, as a Start() may make the list grow. MarkStarted()
    // comes before the call, so a Start() that throws isn't tried again and a second entry is
    // skipped.
    for (size_t i = 0; i < starting.size(); ++i) {
        Component* component = starting[i].Get();
        if (!component || !component->IsActiveAndEnabled() || ComponentAccess::HasStarted(*component)) continue;
        ComponentAccess::MarkStarted(*component);
        Guarded(*component, "Start", [component] { component->Start(); });
    }
    starting.clear();
}

void RunFixedSteps() {
    // New components are started before the walk of every step, so what one step creates can have
    // its first FixedUpdate in the next step of the same frame.
    while (Clock::TakeFixedStep()) {
        RunHooks(Stage::FixedSteps);
        StartNewComponents();
        TheScene().fixed.Walk([](Component& c) { Guarded(c, "FixedUpdate", [&c] { c.FixedUpdate(); }); });
        Tasks::RunFixedStep();
    }
    Clock::EndFixedSteps();
}

void DestroyDying() {
    auto& scene = TheScene();
    while (!scene.dying.empty()) {
        // An OnDestroy may mark further objects. They go into the emptied list and are handled in
        // the next round, still in this frame.
        const auto dying = std::exchange(scene.dying, {});
        for (const auto& object : dying) {
            if (object) object->DestroyNow();
        }
    }
}

void RunStage(Stage stage) {
    SceneState& scene = TheScene();
    const float seconds = Clock::DeltaTime();
    if (stage == Stage::Draw) {
        if (!IsPictureWanted() || IsCatchingUp() || IsPictureResting()) return;
        if (IsPictureSaved()) {
            // Drawing starts the loading of textures that are seen for the first time. So draw once, wait for them, and
            // draw again: the saved picture must have them all.
            Camera::RenderAll();
            RunHooks(stage);
            Renderer::Present();
            Texture::FinishLoading(true);
        }
        Camera::RenderAll();  // the world first, what hooks draw lies on top
    }
    // Hooks of the fixed steps run inside RunFixedSteps(), once per step: three times when three
    // steps are due, not at all when none is.
    if (stage != Stage::FixedSteps) RunHooks(stage);
    switch (stage) {
        case Stage::FixedSteps:
            RunFixedSteps();
            break;
        case Stage::Update:
            StartNewComponents();
            scene.update.Walk([seconds](Component& c) { Guarded(c, "Update", [&] { c.Update(seconds); }); });
            break;
        case Stage::Tasks:
            Tasks::RunFrame();
            break;
        case Stage::Animate:
            Tween::Update(seconds, Clock::UnscaledDeltaTime());
            Animation::AdvanceAll(seconds);
            break;
        case Stage::Late:
            scene.late.Walk([seconds](Component& c) { Guarded(c, "LateUpdate", [&] { c.LateUpdate(seconds); }); });
            SpriteAnimMgr::Advance(seconds);
            break;
        case Stage::Draw:
            PresentPicture();
            break;
        case Stage::EndOfFrame:
            Tasks::RunEndOfFrame();
            break;
        // Events, Input, Layout and Destroy have nothing here beyond their hooks. RunFrame() does
        // the destroying after this returns.
        default:
            break;
    }
}

template <class Call>
void Notify(const char* name, Call call) {
    // Collected first and then held as references, because a callback may destroy or switch off
    // components that come later. That is also why the state is tested again right before each
    // call.
    std::vector<Component*> found;
    for (const SceneObject* root : TheScene().roots) root->GetComponentsInChildren(found);
    const std::vector<Ref<Component>> components(found.begin(), found.end());
    for (const auto& reference : components) {
        Component* component = reference.Get();
        if (component && component->IsActiveAndEnabled()) Guarded(*component, name, [&] { call(*component); });
    }
}

}  // namespace

SceneState& TheScene() {
    static auto* scene = new SceneState;
    return *scene;
}

void Scene::FreeBuried() {
    auto& scene = TheScene();
    while (!scene.graveyard.empty()) {
        const auto buried = std::exchange(scene.graveyard, {});
        for (SceneObject* object : buried) FreeTree(object);
    }
}

void Scene::FreeTree(SceneObject* object) {
    // Children are plain pointers that the destructor doesn't follow. One that had its own
    // DestroyNow() was unlinked there and has its own graveyard entry, so it isn't freed twice.
    for (SceneObject* child : object->m_children) FreeTree(child);
    delete object;
}

void Scene::RunFrame() {
    TheFrame().start = std::chrono::steady_clock::now();
    Clock::BeginFrame();
    for (size_t i = 0; i < static_cast<size_t>(Stage::Count); ++i) {
        RunStage(static_cast<Stage>(i));
        if (static_cast<Stage>(i) != Stage::Destroy) continue;
        DestroyDying();
        FreeBuried();
    }
}

void Scene::AddHook(Stage stage, std::string name, std::function<void()> hook) {
    TheFrame().hooks[static_cast<size_t>(stage)].push_back({std::move(name), std::move(hook)});
}

bool Scene::RemoveHook(const std::string& name) {
    size_t removed = 0;
    for (auto& hooks : TheFrame().hooks) {
        removed += std::erase_if(hooks, [&name](const StageHook& hook) { return hook.name == name; });
    }
    return removed > 0;
}

bool Scene::HasTimeLeft() {
    constexpr std::chrono::milliseconds SHARE_OF_FRAME{12};
    // With 5 ms gone since RunFrame() began there is time left; at exactly 12 ms there is none.
    return !Clock::IsManual() && std::chrono::steady_clock::now() - TheFrame().start < SHARE_OF_FRAME;
}

void Scene::NotifyPause(bool paused) {
    Notify("OnApplicationPause", [paused](Component& c) { c.OnApplicationPause(paused); });
}
void Scene::NotifyFocus(bool focused) {
    Notify("OnApplicationFocus", [focused](Component& c) { c.OnApplicationFocus(focused); });
}
void Scene::NotifyQuit() {
    Notify("OnApplicationQuit", [](Component& c) { c.OnApplicationQuit(); });
}
void Scene::NotifyLowMemory() {
    Notify("OnLowMemory", [](Component& c) { c.OnLowMemory(); });
}

void Scene::Clear() {
    // DestroyNow() takes an object out of the roots, which ends the loop; roots created by an
    // OnDestroy are taken too. The other lists are emptied afterwards, as callbacks may have added
    // to them.
    auto& scene = TheScene();
    while (!scene.roots.empty()) scene.roots.back()->DestroyNow();
    scene.dying.clear();
    scene.starting.clear();
    FreeBuried();
}

}  // namespace engine
