#pragma once

#include <functional>
#include <string>
#include <string_view>

#include "core/collections/SmallerDictionary.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"
#include "engine/ui/ProgressBar.h"

namespace game {

// Covers the screen while the game starts, restarts or travels. Its bar is driven by named steps with an estimated time
// each: a running step moves it by real time, at most as far as its estimate; between steps time alone moves it.
//
//     RegisterLoadingBar(24, {});
//     StartLoadingStep("login", 4);   ...   FinishLoadingStep("login");
class LoadingWinController : public engine::Controller {
  public:
    using Action = std::function<void()>;

    engine::Bound<engine::ProgressBar> progressBar{this, "progressBar"};
    engine::Bound<engine::Label> tipLabel{this, "tipLabel"};
    engine::Bound<engine::SceneObject> hiddenPanel{this, "hiddenPanel"};  // the background's content
    engine::Bound<engine::SceneObject> progPanel{this, "progPanel"};
    engine::Bound<engine::SceneObject> wwLogo{this, "wwLogo"}, wwTexture{this, "wwTexture"};  // at war
    engine::Bound<engine::SceneObject> regularLogo{this, "regularLogo"}, regularTexture{this, "regularTexture"};

    void OnEnable() override;
    void OnDisable() override { m_countdownBehaviour = false; }
    void Update(float seconds) override;

    // A new bar; the action runs once, when it is full.
    void RegisterLoadingBar(float totalTime, Action OnComplete = {});
    // The same, and the label counts the seconds left instead of showing a tip.
    void RegisterCountdownLoadingBar(float totalTime, Action OnComplete);
    void StartLoadingStep(std::string_view step, float estimatedTime);
    void FinishLoadingStep(std::string_view step);
    // Shows another progress instead, for as long as it is below 1.
    void SetSecondaryProgress(float progress);

    void ShowBackgroundContent(bool show);
    void ShowProgBar(bool show);
    void SetTooltip(std::string_view text);
    void LoadToolTip();  // another tip for the player's age

  private:
    struct LoadingStep {
        float estimatedTime = 0;
        double timeStarted = 0;  // real seconds
    };

    float ElapsedTime() const;
    void ShowTip();
    void ShowWorldWarLook(bool atWar);

    float m_totalTime = 0;
    float m_realTime = 0;  // estimates of the finished steps
    double m_lastStepFinishTime = 0;
    bool m_secondary = false, m_countdownBehaviour = false;
    float m_secondaryProgress = 0;
    Action m_onComplete;
    SmallerDictionary<std::string, LoadingStep> m_loadingSteps;
};

}  // namespace game
