#pragma once

#include "engine/Animation.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

struct WorldWarConfig;

// The war's chest on a bar between both alliances. It lies nearer to the one that leads, by stars, else by destruction,
// else by the time that its attacks took.
class WorldWarChestHudController : public engine::Controller {
  public:
    struct Score {
        int32_t stars = 0;
        float destruction = 0;  // percent
        double battleTime = 0;  // seconds
    };

    engine::Bound<engine::ProgressBar> warChestProgress{this, "warChestProgress"};
    engine::Bound<engine::SceneObject> warChestButton{this, "warChestButton"};
    float animDurationSeconds = 2;

    void Init();
    void SetVisible(bool isVisible) { Object().SetActive(isVisible); }
    void SetNewTarget(const Score& own, const Score& enemy, const WorldWarConfig& config);
    void UpdateUI(float seconds);  // once per frame
    void Finish();                 // jumps to its place, as the HUD isn't visible
    const char* GetEndAnimationClipName() const;
    // 0: the player's alliance has the chest, 1: the enemy.
    static float PlaceOf(const Score& own, const Score& enemy, const WorldWarConfig& config);

  private:
    static void OnChestTapped();

    engine::Ref<engine::Animation> chestAnim;
    float m_curDurationSeconds = 0, m_targetPosition = 0.5f;
    bool m_isPlaying = false;
};

}  // namespace game
