#include "app/Main.h"

#include <thread>

#include "app/MainContext.h"
#include "core/ApplicationHooks.h"
#include "engine/SceneObject.h"

namespace game {
namespace {

engine::Ref<Main> m_instance;
std::thread::id MainThread;

MainContext& MainContextStorage() {
    static auto* context = new MainContext;  // never destroyed: others may still ask while the process ends
    return *context;
}

}  // namespace

const char* ToText(GamePlayState state) {
    static constexpr const char* NAMES[] = {
        "Home",   "Attack_Multi_Player",   "Attack_Single_Player", "Home_Defense", "Visit",
        "Replay", "Attack_Friendly_Battle"};
    const auto index = static_cast<size_t>(state);
    return index < std::size(NAMES) ? NAMES[index] : "";
}

Main::Main() = default;
Main::~Main() = default;

Main* Main::Create() {
    return engine::SceneObject::Create("Main")->AddComponent<Main>();
}

Main* Main::GetInstance() {
    return m_instance.Get();
}

MainContext& Main::Context() {
    return MainContextStorage();
}

void Main::ResetContext() {
    MainContextStorage() = MainContext{};
}

bool Main::IsMainThread() {
    return MainThread == std::thread::id{} || MainThread == std::this_thread::get_id();
}

}  // namespace game
