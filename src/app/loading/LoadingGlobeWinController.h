#pragma once

#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace game {

// Covers the screen while the world changes. The panel `game` shows the start's picture; the panel `battle` shows
// clouds that close over the city and open over the opponent's. Hiding the screen cancels its pending waits.
class LoadingGlobeWinController : public engine::Controller {
  public:
    using Action = std::function<void()>;
    static constexpr float SECONDS_TO_COVER = 0.4f;

    engine::Bound<engine::Widget> battle{this, "battle"}, game{this, "game"};
    engine::Bound<engine::SceneObject> leftClouds{this, "leftClouds"}, rightClouds{this, "rightClouds"};
    engine::Bound<engine::Widget> searchingContainer{this, "searchingContainer"};
    engine::Bound<engine::SceneObject> searchingIcon{this, "searchingIcon"}, ageBadge{this, "ageBadge"};
    engine::Bound<engine::Label> searchingLabel{this, "searchingLabel"}, versionLabel{this, "versionLabel"};
    engine::Bound<engine::TextureView> gameLoadingImage{this, "gameLoadingImage"};
    engine::Bound<engine::TextureView> battleLoadingImage{this, "battleLoadingImage"};
    bool isEnteringWorld = false, isLeavingWorld = false;

    void SetWindowActive(bool active);
    void SetInitialLoad() { m_initialLoad = true; }
    void OnSoftReset();
    void OnHardReset();
    void LoadGameLoadingScreen(const std::string& imageName);

    void LeaveWorld(float secondsToCover = SECONDS_TO_COVER);  // 0: the world changes at once
    // The two ways out: from the clouds, and from the start. Each hides the screen, then runs the action.
    void EnterWorld(Action OnComplete);
    void OnAppEnterAnimation(Action OnComplete);

    void OnEnable() override;
    void OnDisable() override;
    void Update(float seconds) override;

  private:
    void ShowPanel(bool isBattle);
    void MoveClouds(float closedShare, float seconds);
    void SetCloudsClosed(float share);
    void ZoomIn();
    void SetCatchingTouches(bool catches);
    void LoadBattleLoadingScreen(const std::string& imageName);

    bool m_battleLoadingScreenSet = false, m_initialLoad = false, m_timeoutEnabled = false;
    double m_loadingWinTimeoutTime = 0;  // seconds left
    float m_cloudsClosed = 0;
};

}  // namespace game
