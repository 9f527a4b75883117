#pragma once

#include <string_view>

#include "engine/SceneObject.h"
#include "ui/manager/WinMgr.h"

// The screens that cover the game while it loads, and the small signs of work going on.
namespace game::WinMgr {

bool IsLoadingWinActive();
void SetLoadingWinActive(bool active);           // with its background's content
void SetLoadingWinActiveGameStart(bool active);  // with the globe behind it
void RegisterLoadingBar(float totalEstimatedTime);
void ShowCountdownLoadingWin(float totalEstimatedTime, Action onComplete);  // hides before the action runs
void ShowSecondaryLoadingBar(float progress);  // another progress, as long as it is below 1
// Only while the window shows.
void StartLoadingBarStep(std::string_view step, float estimatedTime);
void FinishLoadingBarStep(std::string_view step);
void LoadToolTip();
void SetLoadingTip(std::string_view text);

DownloadBundleWinController* ShowDownloadBundleWin();  // the caller sets it up; null if it can't be loaded

bool IsLoadingGlobeWinActive();
void SetLoadingGlobeWinActive(bool active);
void ShowPlayerIdWhileLoading(std::string_view playerId);

void ShowSavingAnimation();
void HideSavingAnimation();
void ShowVideoLoading();
void HideVideoLoading();
bool IsVideoLoadingActive();

}  // namespace game::WinMgr

namespace game {

// An indicator that something loads.
class ILoader {
  public:
    virtual ~ILoader() = default;
    virtual bool IsLoading() const = 0;
    virtual void IsLoading(bool isLoading) = 0;
};

// The loading indicator inside a window that waits for its data.
class WinLoader final : public ILoader {
  public:
    explicit WinLoader(engine::SceneObject* loadSnake) : m_loadSnake(loadSnake) {}
    bool IsLoading() const override { return m_isLoading; }
    void IsLoading(bool isLoading) override;

  private:
    engine::Ref<engine::SceneObject> m_loadSnake;
    bool m_isLoading = false;
};

}  // namespace game
