#pragma once

#include <functional>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "engine/Task.h"
#include "engine/Tween.h"
#include "presentation/sprites/ConfigMgr.h"

namespace engine {
class AnimatedSprite;
class SceneObject;
}  // namespace engine

namespace game {

class Display;
class EntityController;

// The body of whatever moves or acts: one sprite, chosen by what the entity does and which way it faces.
class ChangeDisplayStateHelper {
  public:
    explicit ChangeDisplayStateHelper(Display& display);

#define UNIT_DISPLAY_STATE(operation) void operation(TagEnum action);
#include "presentation/display/UnitDisplayStates.inc"
#undef UNIT_DISPLAY_STATE
    void ChangeCrownDockState(TagEnum action);
    void ChangeRotatingShooterDisplayState(TagEnum action, TagEnum rotation);

    void UpdateCurrentBodyDisplay(const SpriteConfig& config, TagEnum artSet, int level, bool teamColor, float z);
    void ForceUpdateCurrentBodyDisplay(const SpriteConfig& config, TagEnum artSet, int level, bool teamColor, float z);
    void PlayAction(const SpriteConfig& config, TagEnum action, TagEnum direction, bool fromFrameZero = false);

    void DoInteruptingAnimation(TagEnum action, float time);  // then back to what it did before
    void DoInteruptingAnimation_FreezeAtEnd(TagEnum action, float time);
    void CancelInterruptingAnimation_EndWithCurrentAction();
    void DoFighterFlippedSpriteWorkAround() {}  // a mirrored sprite turns at once
    void FadeIn(std::function<void()> completion, float time);
    void FadeOut(std::function<void()> completion);
    TagEnum GetLastAction() const { return m_lastAction; }
    void ClearCachedAnimation();
    void Reset();
    void RemoveCurrentState();

  private:
    // How a sort of entity is shown, where it differs from the usual.
    struct Manner {
        bool teamColor = false;
        float z = BODY_DEPTH;
        bool always = false;    // also when neither action nor direction is new
        bool restarts = false;  // always, and from the first frame
    };
    static constexpr float BODY_DEPTH = 400, FLYING_DEPTH = -40;

    // The common way: changes the body if need be, and plays what is new.
    void Show(const ConfigMgr::Config& config, TagEnum action, const Manner& manner);
    ConfigMgr::Config TroopSprite(TagEnum action, bool isAircraft) const;
    void BuildTurret(const SpriteConfig& config, int level);
    void Fade(float from, float to, float time, std::function<void()> completion);
    void DismissBody();
    void HideBody();
    void PlayDeath(TagEnum effect);
    TagEnum Direction() const;
    engine::Task Interrupt(TagEnum action, float time, bool returns);

    Display& m_display;
    EntityController& ec;
    int m_currentBodyDisplayLevel = -1;
    TagEnum m_currentBodyArtSet{};
    engine::Ref<engine::SceneObject> m_currentBodyDisplay;
    engine::Ref<engine::AnimatedSprite> m_cachedAnimation;
    TagEnum m_lastAction{}, m_lastDirection{};
    TagEnum m_actionBeforeInterrupt{};
    engine::TaskHandle m_interruptingAnimationTask;
    engine::Tween m_fade;  // fades the current body, even if it was replaced
    bool m_wasInterrupted = false;
    bool m_splunkSent = false;
};

}  // namespace game
