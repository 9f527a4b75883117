/*
 * Turns the main camera's picture and its dampening off and on, plays a few particle effects, and
 * holds small helpers for the keyboard, downloaded texts and the second video ads rails. The
 * camera functions keep their state in MainContext, so that a repeated call can tell what has
 * already been done. The effect functions only pick a tag and hand it to ParticleEffectsMgr.
 */
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainLoops.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/TagEnum.h"
#include "core/UtilPlatform.h"
#include "core/io/IOUtil.h"
#include "core/io/UtilFiles.h"
#include "engine/Camera.h"
#include "engine/Task.h"
#include "liveops/quests/windows/AchieveGoalsWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/input/GameInputArbitrator.h"

// Small services for what is seen: the main camera and common effects.
namespace game {
namespace {

// One pause runs at a time, and a later request neither extends nor restarts it: while a pause of
// 2 seconds runs, a request for 5 ends at once, and dampening returns when the first 2 are over.
engine::Task PauseDampening(float seconds) {
    MainContext& main = Main::Context();
    if (!Main::IsSimulationRunning() || main.isCameraPaused) co_return;
    main.isCameraPaused = true;
    GameInputArbitrator::DisableCameraDampening();
    co_await engine::Seconds(seconds);
    GameInputArbitrator::EnableCameraDampening();
    main.isCameraPaused = false;
}

}  // namespace

// Closing a window turns the main camera on again, but it stays off while the war's map covers the city.
void Main::SetMainCameraRender(bool enable) {
    enable = enable && !GlobalVars::worldWarMode;
    MainContext& main = Context();
    engine::Camera* camera = engine::Camera::Main();
    // Goes on only if the state really changes. A second call to turn the camera off would
    // otherwise store 0 as the previous mask, and turning it on again would show nothing.
    if (!camera || enable != main.disabledCullingMask) return;
    if (!enable) main.previousCullingMask = camera->CullingMask();
    camera->SetCullingMask(enable ? main.previousCullingMask : 0);
    main.disabledCullingMask = !enable;
}

void Main::ShowMainCameraRender() {
    SetMainCameraRender(true);
}

void Main::PauseCameraDampening(float seconds) {
    if (GetInstance()) GetInstance()->StartTask(PauseDampening(seconds));
}

void Main::ParticleAttackTap(engine::Vector3 place, int32_t size) {
    ParticleEffectsMgr::Play(TagEnum::attackTap, place, size);
}

void Main::ParticleGroundExplosion(engine::Vector3 place, int32_t size) {
    ParticleEffectsMgr::Play(TagEnum::groundExplosion, place, size);
}

void Main::ParticleAirTrapExplosion(engine::Vector3 place, int32_t size, int32_t level) {
    // Levels other than 2 and 3 fall back to the first effect.
    const TagEnum effect = level == 2   ? TagEnum::Trap_Air_2_FX
                           : level == 3 ? TagEnum::Trap_Air_3_FX
                                        : TagEnum::Trap_Air_1_FX;
    ParticleEffectsMgr::Play(effect, place, size);
}

void Main::ShowTerminal() {
    if (Util::IsReallyMobileDevice()) GameInputArbitrator::ShowKeyboard();
}

std::string Main::GetDownloadedTextContents(std::string_view asset, std::string_view subFolder) {
    // Both must stay inside the data folder.
    const std::string folder = Util::EnsureSubdirFormat(subFolder);
    // A refused name, a failed read and an empty file all give an empty text, so callers cannot
    // tell them apart.
    if (!IOUtil::IsPlainFileName(asset) || folder.find("..") != folder.npos) return {};
    return IOUtil::ReadTextFile(IOUtil::PersistentDataPath() + folder + std::string(asset)).value_or("");
}

void Main::TrySecondVideoAdsFTUE() {
    PlayerModel* model = pm();
    if (RailsMgr::IsEnabled() || !model || model->GetTotalStat(TagEnum::STAT_FTUE_VIDEOS2) >= 1 ||
        !QuestWinController::VideosEnabled())
        return;
    RailsMgr::Go("video_ads_stage2");
    // Counted when the rails start, not when they end, so they are not started a second time.
    model->SimAdd(TagEnum::STAT_FTUE_VIDEOS2, 1);
    SavePlayerModel();
}

void Main::QavixUpdate() {}

}  // namespace game
