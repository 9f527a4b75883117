/*
 * Holds the one body sprite of a display and plays the clip for the entity's current action. Show
 * replaces the body if level, art set or path differ, and then starts a clip if the action or the
 * direction is new. An interruption plays another action for a time, after which the entity
 * returns to the earlier one or stays as it is. Fades change the alpha of the same body and report
 * their end through a completion. The helper keeps references to the display and its entity, so
 * both must outlive it.
 */
#include "presentation/display/DisplayStateHelper.h"

#include <utility>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

// Falls back on another clip if the figure lacks this one: "walk" for "run", "idle" without a direction, else "attack".
std::string FindClip(const engine::SpriteCollection& sprites, const std::string& clip) {
    if (sprites.FindClip(clip) >= 0) return clip;
    // A missing "run_ne" becomes "walk_ne", and a missing "shoot_ne" becomes "attack_ne". A clip
    // without an underscore is given the direction "_se". If the substitute is missing too, the
    // name asked for is returned unchanged.
    const size_t separator = clip.rfind('_');
    const std::string action = clip.substr(0, separator);
    const std::string direction = separator == std::string::npos ? "_se" : clip.substr(separator);
    const bool walks = action == "run", waits = direction == "_se" && separator == std::string::npos;
    const std::string instead = (walks ? "walk" : waits ? "idle" : "attack") + direction;
    return sprites.FindClip(instead) >= 0 ? instead : clip;
}

}  // namespace

// The entity is taken from the display here, so the display must have its ec before it creates the
// helper.
ChangeDisplayStateHelper::ChangeDisplayStateHelper(Display& display) : m_display(display), ec(*display.ec) {}

TagEnum ChangeDisplayStateHelper::Direction() const {
    return m_display.GetCurrentDirectionName();
}

// --- the body

void ChangeDisplayStateHelper::UpdateCurrentBodyDisplay(const SpriteConfig& config, TagEnum artSet, int level,
                                                        bool teamColor, float z) {
    // Compares the body's name with the path, so this relies on a sprite being named after its
    // path. Colour and depth aren't compared: a change of these alone keeps the old body.
    if (level == m_currentBodyDisplayLevel && artSet == m_currentBodyArtSet && m_cachedAnimation &&
        m_currentBodyDisplay && m_currentBodyDisplay->Name() == config.Path)
        return;
    ForceUpdateCurrentBodyDisplay(config, artSet, level, teamColor, z);
}

void ChangeDisplayStateHelper::ForceUpdateCurrentBodyDisplay(const SpriteConfig& config, TagEnum artSet, int level,
                                                             bool teamColor, float z) {
    DismissBody();
    m_lastAction = TagEnum::NULL_TAG;  // the new body has no animation yet
    m_currentBodyDisplayLevel = level;
    m_currentBodyArtSet = artSet;
    engine::SceneObject* body = EntityFactory::CreateSpriteByImageConfig(config);
    // If no sprite could be made, m_cachedAnimation stays null, so the next update tries again
    // even with the same level and art set.
    if (!body) return;
    body->SetActive(true);
    body->SetParent(m_display.display.Get(), false);
    constexpr float TANK_IN_BATTLE = 1.2f;
    const bool isTank = Main::IsInAttackState() && ec.IsGeneral() && TroopConfig::IsTankGeneral(ec.entityId, level);
    body->SetLocalScale(isTank ? TANK_IN_BATTLE : 1);
    body->SetLocalPosition({0, 0, z});
    m_currentBodyDisplay = body;
    m_cachedAnimation = body->GetComponent<engine::AnimatedSprite>();
    // A new sprite doesn't have the side's colour yet.
    if (teamColor && m_display.usingEntityColor) m_display.UpdateEntityColor();
}

void ChangeDisplayStateHelper::PlayAction(const SpriteConfig& config, TagEnum action, TagEnum direction,
                                          bool fromFrameZero) {
    if (!m_cachedAnimation) {
        // Logged once per helper, as a body without an animation would otherwise fill the log with
        // each action.
        if (!std::exchange(m_splunkSent, true))
            DBG::Log("{0} tried to play {1} {2} but m_cachedAnimation is null", DBG::SEVERE, DBG::Main, ec.entityId,
                     action, direction);
        return;
    }
    m_lastDirection = direction;
    m_lastAction = action;
    // If frame 4 was the last one shown, the new clip goes on with frame 5, so a change of
    // direction doesn't start the movement over.
    const int next = fromFrameZero ? 0 : m_cachedAnimation->PreviousFrame() + 1;  // a walk keeps its step
    m_cachedAnimation->SetMeshFlipped(config.ShouldFlipHorizontal);
    m_cachedAnimation->PlayFrom(FindClip(*m_cachedAnimation->Collection(), config.Animation.value_or("")), next);
}

void ChangeDisplayStateHelper::Show(const ConfigMgr::Config& config, TagEnum action, const Manner& manner) {
    // The body is only hidden here and stays in place with its animation.
    if (!config || !config->HasPath()) return HideBody();
    UpdateCurrentBodyDisplay(*config, ec.GetArtset(), ec.GetLevel(), manner.teamColor, manner.z);
    const TagEnum direction = Direction();
    // Playing the same action in the same direction again would disturb the running clip, so it is
    // done only on request: "always" goes on from the current frame, "restarts" begins at frame 0.
    if (manner.always || manner.restarts || action != m_lastAction || direction != m_lastDirection)
        PlayAction(*config, action, direction, manner.restarts);
}

void ChangeDisplayStateHelper::HideBody() {
    if (m_currentBodyDisplay) m_currentBodyDisplay->SetActive(false);
}

void ChangeDisplayStateHelper::PlayDeath(TagEnum effect) {
    HideBody();
    if (effect != TagEnum::NULL_TAG) ParticleEffectsMgr::Play(effect, ec);
}

void ChangeDisplayStateHelper::ClearCachedAnimation() {
    m_cachedAnimation = nullptr;
}

void ChangeDisplayStateHelper::Reset() {
    m_lastAction = TagEnum::NULL_TAG;
    // No longer matches an ordinary level, so the next Show fetches a new body.
    m_currentBodyDisplayLevel = -1;
    m_interruptingAnimationTask.Stop();
    // A stopped task doesn't reach its own last lines, so the entity's flag has to be cleared
    // here.
    m_wasInterrupted = ec.isInAnimationInterrupt = false;
}

void ChangeDisplayStateHelper::RemoveCurrentState() {
    // The fade works on whatever body is current, so it is stopped before the body goes.
    m_fade.Stop();
    DismissBody();
}

void ChangeDisplayStateHelper::DismissBody() {
    if (m_currentBodyDisplay) EntityFactory::DismissSprite(*m_currentBodyDisplay);
    m_currentBodyDisplay = nullptr;
    // The animation is a component of the dismissed body, so both references are given up
    // together.
    m_cachedAnimation = nullptr;
}

// --- interruptions and fades

// The entity doesn't tick meanwhile, so the time is counted in fixed steps: a battle must not depend on the frame rate.
engine::Task ChangeDisplayStateHelper::Interrupt(TagEnum action, float time, bool returns) {
    ec.isInAnimationInterrupt = true;
    ec.ChangeDisplayState(action);
    // Rounds up to whole steps: 0.25 seconds with a step of 0.1 wait three steps. A time of 0 or
    // less doesn't wait at all.
    for (float left = time; left > 0; left -= engine::Clock::FixedStep()) co_await engine::NextFixedStep();
    ec.isInAnimationInterrupt = false;
    if (returns) ec.ChangeDisplayState(m_actionBeforeInterrupt);
}

void ChangeDisplayStateHelper::DoInteruptingAnimation(TagEnum action, float time) {
    // A second interruption returns to what was before the first.
    if (!m_interruptingAnimationTask.IsRunning()) m_actionBeforeInterrupt = m_lastAction;
    // Comes after the question whether the task is running, which it would change. Left alone, the
    // old task would clear the flag and switch the action back in the middle of the new
    // interruption.
    m_interruptingAnimationTask.Stop();
    m_wasInterrupted = true;
    m_interruptingAnimationTask = ec.StartTask(Interrupt(action, time, true));
}

void ChangeDisplayStateHelper::DoInteruptingAnimation_FreezeAtEnd(TagEnum action, float time) {
    // The entity stays in the action when the time is up, and only the flag is cleared. The task
    // isn't stored, so neither Reset nor a cancel stops it.
    ec.StartTask(Interrupt(action, time, false));
}

void ChangeDisplayStateHelper::CancelInterruptingAnimation_EndWithCurrentAction() {
    if (!m_wasInterrupted) return;
    // currentDisplayAction may be the interrupting action itself.
    const bool isInterrupted = m_interruptingAnimationTask.IsRunning();
    m_interruptingAnimationTask.Stop();
    // The stopped task can't do this any more.
    ec.isInAnimationInterrupt = false;
    // If the interruption was still running, the action before it returns. If it had already
    // ended, the current action is simply set again.
    ec.ChangeDisplayState(isInterrupted ? m_actionBeforeInterrupt : ec.currentDisplayAction);
}

void ChangeDisplayStateHelper::FadeIn(std::function<void()> completion, float time) {
    Fade(0, 1, time, std::move(completion));
}

void ChangeDisplayStateHelper::FadeOut(std::function<void()> completion) {
    const auto* look = m_currentBodyDisplay ? m_currentBodyDisplay->GetComponent<SpriteLook>() : nullptr;
    // Starts at the body's present alpha, so a half transparent body doesn't flash up first.
    // Without a look it starts opaque.
    Fade(look ? look->tint.a : 1, 0, 1, std::move(completion));
}

void ChangeDisplayStateHelper::Fade(float from, float to, float time, std::function<void()> completion) {
    if (!m_currentBodyDisplay || !m_currentBodyDisplay->GetComponent<engine::Sprite>()) {
        if (completion) completion();  // nothing to fade, but the caller still waits
        return;
    }
    // Looks up the body at each step, so a body exchanged during the fade takes over the current
    // alpha. The lambda holds this helper, which therefore has to live as long as the tween runs.
    const auto show = [this](const float& alpha) { Util::ChangeAlpha(m_currentBodyDisplay.Get(), alpha); };
    show(from);
    m_fade = engine::Tween::Value<float>(&m_display, "fade", from, to, time, show).OnComplete(std::move(completion));
}

}  // namespace game
