/*
 * Raises a black cover and a splash picture over the game, fades the picture in and lifts both
 * once something else covers the screen. A hard start shows the loading windows right away, while
 * a soft reset sets coversSoftReset and leaves them to DisableBlackout after the fade. The objects
 * and the tween are shared through the context, and InitSplashSprite creates whichever object is
 * missing. DisableBlackout works in steps, so it has to be called repeatedly until the cover is
 * gone.
 */
#include "app/loading/MainSplash.h"
#include "app/Main.h"
#include "app/MainContext.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/loading/SplashScreenController.h"
#include "app/loading/WinMgrLoading.h"
#include "config/settings/GlobalVars.h"
#include "core/io/IOUtil.h"
#include "core/io/UtilAssets.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "engine/audio/Audio.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widget.h"

// The picture over everything while the game starts or restarts, and its sounds.
namespace game {
namespace {

constexpr float SPLASH_SECONDS = 0.35f;

// Each has a source of its own: the studio's may still sound when the game's begins.
void PlayJingle(engine::AudioSource& source, const std::string& name) {
    // Without a stored setting the sound counts as switched on.
    if (!IOUtil::ReadBoolFromLocalProfileRoot("sound", true)) return;
    const auto clip = Util::LoadResourceAndCacheBundle<engine::AudioClip>("Audio/" + name, ".wav");
    if (!clip) return DBG::Log("The sound \"{0}\" can't be loaded.", DBG::ERROR, DBG::Main, name);
    source.SetClip(clip);
    source.Play();
}

void PlaySplash(MainContext& main) {
    // The black cover goes up even if the picture couldn't be created.
    if (main.blackout) main.blackout->SetActive(true);
    if (!main.splashSprite) return;
    main.splashSprite->SetActive(true);
    // A fade still running from an earlier call would otherwise go on changing the same alpha.
    main.splashTween.Stop();
    auto* widget = main.splashSprite->GetComponent<engine::Widget>();
    main.splashTween = engine::Tween::Value<float>(widget, "alpha", 0.0f, 1.0f, SPLASH_SECONDS,
                                                   [widget](const float& alpha) { widget->SetAlpha(alpha); });
    main.splashTween.InRealTime();
}

}  // namespace

// Can be called at any time, since objects that exist are kept. If the picture can't be
// instantiated, splashSprite stays null and the next call tries again.
void Main::InitSplashSprite() {
    MainContext& main = Context();
    engine::SceneObject* root = main.uiRoot.Get();
    if (!main.blackout) main.blackout = engine::Templates::Instantiate("Blackout", root);
    if (main.splashSprite) return;
    if (auto* splash = engine::Templates::Instantiate<SplashScreenController>("SplashSprite", root))
        main.splashSprite = &splash->Object();
}

engine::Tween& Main::splashTween() {
    InitSplashSprite();
    return Context().splashTween;
}

void Main::PlaySplashFromHard() {
    InitSplashSprite();
    PlayRavelinGamesJingle();
    PlaySplash(Context());
    HandleLoadingWinOnReset();
}

void Main::PlaySplashFromSoft() {
    InitSplashSprite();
    Context().coversSoftReset = true;
    PlaySplash(Context());
}

void Main::HandleLoadingWinOnReset() {
    // A populated world needs no loading windows over it.
    if (GlobalVars::isWorldFinishedPopulating) return;
    WinMgr::SetLoadingWinActiveGameStart(true);
    WinMgr::SetLoadingGlobeWinActive(true);
    if (LoadingGlobeWinController* globe = WinMgr::loadinGlobeWin(Load::Never)) globe->SetInitialLoad();
}

// One call does at most one step: nothing during the fade, then the loading windows after a soft
// reset, then the lifting. Because the lifting requires an active blackout, the game's jingle
// plays once for each time the cover goes up.
void Main::DisableBlackout() {
    MainContext& main = Context();
    if (main.splashTween.IsPlaying()) return;
    if (main.coversSoftReset) {
        main.coversSoftReset = false;
        HandleLoadingWinOnReset();
        return;
    }
    // The cover stays until a loading window or the finished world is there to be seen.
    const bool isCovered = WinMgr::IsLoadingWinActive() || GlobalVars::isWorldFinishedPopulating;
    if (!isCovered || !main.blackout || !main.blackout->IsActiveSelf()) return;
    main.blackout->SetActive(false);
    if (main.splashSprite) main.splashSprite->SetActive(false);
    PlayOstraviaJingle();
}

void Main::DestroySplashSprite() {
    MainContext& main = Context();
    if (main.splashSprite) main.splashSprite->Destroy();
    main.splashSprite = nullptr;
    // The tween's callback holds a plain pointer to the widget of the destroyed picture, so it is
    // dropped together with it. The blackout is kept.
    main.splashTween = {};
}

void Main::PlayRavelinGamesJingle() {
    static auto* source = new engine::AudioSource;  // plays on while the process ends
    PlayJingle(*source, "studio_jingle");
}

void Main::PlayOstraviaJingle() {
    static auto* source = new engine::AudioSource;
    PlayJingle(*source, "game_jingle");
}

}  // namespace game
