/*
 * Turns an action tag into the picture an entity's body shows. For most sorts of entity the method
 * picks a config lookup, a depth and replay flags and passes them to Show, which rebuilds the body
 * when needed and then plays a clip. The last action and direction, the level and the art set are
 * shared by these paths and decide what can be skipped, so a new path must keep them up to date.
 * Turrets manage their body themselves. Interruptions go through the entity's own
 * ChangeDisplayState and later return to a remembered action.
 */
#include "presentation/DisplayStateHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/TroopConfig.h"
#include "config/GlobalVars.h"
#include "core/DBG.h"
#include "engine/Pending.h"
#include "engine/SceneObject.h"
#include "engine/Sprite.h"
#include "presentation/Display.h"
#include "presentation/DisplayConfig.h"
#include "presentation/EntityFactory.h"
#include "presentation/ParticleEffectsMgr.h"
#include "presentation/UtilDirections.h"
#include "presentation/UtilSprites.h"
#include "world/EntityController.h"
#include "world/HelperForwards.h"

namespace game {

namespace {

// Local z of the body. The flying depth is used only for troops that fly away from home.
constexpr float BODY_DEPTH = 400, FLYING_DEPTH = -40;

// Not every figure has every movement of its own: whoever builds or hunts moves like in a fight, the others wait.
std::string FindClip(const engine::SpriteCollection& sprites, const std::string& clip) {
    if (sprites.FindClip(clip) >= 0) return clip;
    const size_t separator = clip.rfind('_');
    const std::string action = clip.substr(0, separator);
    const std::string direction = separator == std::string::npos ? "_se" : clip.substr(separator);
    // "run_ne" gives "walk_ne", "build_ne" gives "attack_ne", and "idle" without a direction gives
    // "idle_se". A bare "run" becomes "walk_se", because walking is tested first.
    const bool walks = action == "run", waits = direction == "_se" && separator == std::string::npos;
    const std::string instead = (walks ? "walk" : waits ? "idle" : "attack") + direction;
    return sprites.FindClip(instead) >= 0 ? instead : clip;
}

}  // namespace

// Both references are bound for good, so the display must already have its entity and must outlive
// this helper.
ChangeDisplayStateHelper::ChangeDisplayStateHelper(Display& display) : m_display(display), ec(*display.ec) {}

TagEnum ChangeDisplayStateHelper::Direction() const {
    return m_display.GetCurrentDirectionName();
}

// --- the body

void ChangeDisplayStateHelper::UpdateCurrentBodyDisplay(const SpriteConfig& config, TagEnum artSet, int level,
                                                        bool teamColor, float z) {
    // The body is kept only if level, art set and path all match and its animation is still known.
    // ClearCachedAnimation and Reset rely on this test to bring about a rebuild.
    if (level == m_currentBodyDisplayLevel && artSet == m_currentBodyArtSet && m_cachedAnimation &&
        m_currentBodyDisplay && m_currentBodyDisplay->Name() == config.Path)
        return;
    ForceUpdateCurrentBodyDisplay(config, artSet, level, teamColor, z);
}

void ChangeDisplayStateHelper::ForceUpdateCurrentBodyDisplay(const SpriteConfig& config, TagEnum artSet, int level,
                                                             bool teamColor, float z) {
    RemoveCurrentState();
    m_lastAction = TagEnum::NULL_TAG;  // the new body doesn't do yet what the old one did
    m_currentBodyDisplayLevel = level;
    m_currentBodyArtSet = artSet;
    engine::SceneObject* body = EntityFactory::CreateSpriteByImageConfig(config);
    // Without a sprite the body stays null, though level and art set are already noted. The null
    // animation makes the next update try again.
    if (!body) return;
    body->SetActive(true);
    body->SetParent(m_display.display.Get(), false);
    constexpr float TANK_IN_BATTLE = 1.2f;
    const bool isTank = Main::IsInAttackState() && ec.IsGeneral() && TroopConfig::IsTankGeneral(ec.entityId, level);
    // Chosen while the body is built. UpdateCurrentBodyDisplay doesn't look at it again for a body
    // that still fits.
    body->SetLocalScale(isTank ? TANK_IN_BATTLE : 1);
    body->SetLocalPosition({0, 0, z});
    m_currentBodyDisplay = body;
    m_cachedAnimation = body->GetComponent<engine::AnimatedSprite>();
    if (teamColor && m_display.usingEntityColor) m_display.UpdateEntityColor();
}

void ChangeDisplayStateHelper::PlayAction(const SpriteConfig& config, TagEnum action, TagEnum direction,
                                          bool fromFrameZero) {
    if (!m_cachedAnimation) {
        // The exchange lets the message through once per helper, however often the action is
        // tried. Returning before the last action is noted leaves the next call free to try again.
        if (!std::exchange(m_splunkSent, true))
            DBG::Log("{0} tried to play {1} {2} but m_cachedAnimation is null", DBG::SEVERE, DBG::Main, ec.entityId,
                     action, direction);
        return;
    }
    m_lastDirection = direction;
    m_lastAction = action;
    // If the previous frame was 3, the new clip starts at 4, so a unit that turns while walking
    // doesn't begin its step anew.
    const int next = fromFrameZero ? 0 : m_cachedAnimation->PreviousFrame() + 1;  // a walk keeps its step
    m_cachedAnimation->SetFlipped(config.ShouldFlipHorizontal);
    m_cachedAnimation->PlayFrom(FindClip(*m_cachedAnimation->Collection(), config.Animation.value_or("")), next);
}

void ChangeDisplayStateHelper::Show(Lookup lookup, TagEnum action, bool teamColor, float z, bool always,
                                    bool fromFrameZero) {
    // The lookup depends on the entity and the action. No config or no path means there is no
    // picture for this, and the body is hidden but kept.
    const ConfigMgr::Config config = lookup(ec, action);
    if (!config || !config->Path) return HideBody();
    UpdateCurrentBodyDisplay(*config, ec.GetArtset(), ec.GetLevel(), teamColor, z);
    // Needed even when no clip is started below: the same action may be asked for again after
    // HideBody, and the body must reappear.
    if (m_currentBodyDisplay) m_currentBodyDisplay->SetActive(true);
    const TagEnum direction = Direction();
    // A rebuilt body passes this test for any real action, because the rebuild has set the last
    // action to NULL_TAG. `always` is for actions that must play again on each call.
    if (always || action != m_lastAction || direction != m_lastDirection)
        PlayAction(*config, action, direction, fromFrameZero);
}

// Only switches the body off. Sprite, animation and last action remain, so Show can bring it back
// without building it.
void ChangeDisplayStateHelper::HideBody() {
    if (m_currentBodyDisplay) m_currentBodyDisplay->SetActive(false);
}

void ChangeDisplayStateHelper::PlayDeath(TagEnum effect) {
    HideBody();
    if (effect != TagEnum::NULL_TAG) ParticleEffectsMgr::Play(effect, ec);
}

// The sprite stays in place, but the next update no longer accepts it and builds a new one.
void ChangeDisplayStateHelper::ClearCachedAnimation() {
    m_cachedAnimation = nullptr;
}

void ChangeDisplayStateHelper::Reset() {
    m_lastAction = TagEnum::NULL_TAG;
    // Makes the next update see a different level and replace the body. The old sprite isn't
    // dismissed until then.
    m_currentBodyDisplayLevel = -1;
    m_interruptingAnimationTask.Stop();
    m_wasInterrupted = false;
}

void ChangeDisplayStateHelper::RemoveCurrentState() {
    // The cached animation is a component of this sprite, so both pointers must be dropped
    // together.
    if (m_currentBodyDisplay) EntityFactory::DismissSprite(*m_currentBodyDisplay);
    m_currentBodyDisplay = nullptr;
    m_cachedAnimation = nullptr;
}

// --- what each sort of entity does

void ChangeDisplayStateHelper::ChangeTroopDisplayState(TagEnum action) {
    using enum TagEnum;
    if (action == die) {
        // The first match wins: no_death_fx suppresses the effect for all kinds, and a general in
        // a vehicle dies as a general. For defenders the vehicle comes before the general.
        PlayDeath(ec.HasTag(no_death_fx)     ? NULL_TAG
                  : ec.HasTag(general)       ? general_death
                  : Util::IsVehicle(ec)      ? death_vehicle
                  : ec.HasTag(decoy_tank)    ? decoy_tank_death
                  : ec.HasTag(decoy_soldier) ? decoy_soldier_death
                                             : death_small);
        m_display.HideShadow();
        return;
    }
    // Death hides body and shadow, so any later action must bring both back.
    if (m_currentBodyDisplay && !m_currentBodyDisplay->IsActiveSelf()) {
        m_currentBodyDisplay->SetActive(true);
        m_display.ShowShadow();
    }
    const bool isAtHome = Main::IsAtPeacefulHome();
    // Air units away from home raise dust whatever they do, the others only while walking or
    // running.
    if (action == walk || action == run || (ec.HasTag(air_unit) && !isAtHome))
        m_display.ShowVehicleDust();
    else
        m_display.HideVehicleDust();
    const bool isAircraft =
        AskFirst<TroopHelper>(ec, false, [](const auto& troop) { return troop.IsAirBarracksTroop(); });
    // At home even aircraft stand at the ordinary body depth.
    const bool flies = !isAtHome && (isAircraft || ec.HasTag(flying));
    if (flies) ec.UpdatePersistentBattleFxParticle(Direction());
    const Lookup lookup = isAircraft         ? &ConfigMgr::GetAirBarracksTroopSpriteConfig
                          : ec.IsMercenary() ? &ConfigMgr::GetMercenarySpriteConfig
                          : ec.IsGeneral()   ? &ConfigMgr::GetGeneralSpriteConfig
                                             : &ConfigMgr::GetBarracksTroopSpriteConfig;
    // Troops replay on each call. A walk goes on from its next frame, while an attack starts at
    // frame zero, except for aircraft, which go on as well.
    Show(lookup, action, true, flies ? FLYING_DEPTH : BODY_DEPTH, true,
         !isAircraft && (action == attack || action == attack2));
}

void ChangeDisplayStateHelper::ChangeDefenderDisplayState(TagEnum action) {
    using enum TagEnum;
    if (action == die) {
        PlayDeath(Util::IsVehicle(ec) ? death_vehicle : ec.HasTag(general) ? general_death : death_small);
        m_display.HideShadow();
        m_display.HideGeneralGlow();
        m_display.HideGeneralLevel();
        return;
    }
    // Each attack call restarts the clip, so each shot is seen. Other actions play only when the
    // action or direction changes.
    const bool attacks = action == attack;
    Show(&ConfigMgr::GetDefenderSpriteConfig, action, true, BODY_DEPTH, attacks, attacks);
}

void ChangeDisplayStateHelper::ChangeTowerTroopDisplayState(TagEnum action) {
    const bool attacks = action == TagEnum::attack;
    Show(&ConfigMgr::GetBarracksTroopSpriteConfig, action, true, BODY_DEPTH, attacks, attacks);
}

void ChangeDisplayStateHelper::ChangeFaunaDisplayState(TagEnum action) {
    // Fauna has a death clip in place of an effect, so `die` goes through Show and starts at the
    // first frame.
    const bool dies = action == TagEnum::die;
    Show(&ConfigMgr::GetFaunaSpriteConfig, action, false, BODY_DEPTH, dies, dies);
    // Undoes the transparency that a FadeOut may have left on the body.
    Util::ChangeAlpha(m_currentBodyDisplay.Get(), 1);
}

void ChangeDisplayStateHelper::ChangeCitizenDisplayState(TagEnum action) {
    // Each call for a hunt starts the clip again from its first frame.
    const bool hunts = action == TagEnum::hunt;
    Show(&ConfigMgr::GetCitizenSpriteConfig, action, false, BODY_DEPTH, hunts, hunts);
}

void ChangeDisplayStateHelper::ChangeCaravanDisplayState(TagEnum action) {
    // A caravan has an effect for its death, so the body is hidden and no clip is looked up.
    if (action == TagEnum::die) return PlayDeath(TagEnum::death_small);
    Show(&ConfigMgr::GetCaravanSpriteConfig, action, false, BODY_DEPTH);
}

void ChangeDisplayStateHelper::ChangeEmissaryDisplayState(TagEnum action) {
    Show(&ConfigMgr::GetEmissarySpriteConfig, action, false, BODY_DEPTH);
}

void ChangeDisplayStateHelper::ChangeEmissaryGuardDisplayState(TagEnum action) {
    Show(&ConfigMgr::GetEmissaryGuardSpriteConfig, action, false, BODY_DEPTH);
}

void ChangeDisplayStateHelper::ChangeLeagueBoatDisplayState(TagEnum action) {
    // Boats and ships take their depth from a layer of their own instead of BODY_DEPTH.
    Show(&ConfigMgr::GetLeagueBoatSpriteConfig, action, false, GlobalVars::LeagueBoatZLayer);
}

void ChangeDisplayStateHelper::ChangeTurtleShipDisplayState(TagEnum action) {
    Show(&ConfigMgr::GetTurtleShipSpriteConfig, action, false, GlobalVars::LeagueBoatZLayer);
}

void ChangeDisplayStateHelper::ChangeExpeditionBoatDisplayState(TagEnum action) {
    Show(&ConfigMgr::GetExpeditionBoatSpriteConfig, action, false, GlobalVars::LeagueBoatZLayer);
}

void ChangeDisplayStateHelper::ChangeCrownPassBoatDisplayState(TagEnum action) {
    Show(&ConfigMgr::GetCrownPassBoatSpriteConfig, action, false, GlobalVars::LeagueBoatZLayer);
}

void ChangeDisplayStateHelper::ChangeCrownDockState(TagEnum action) {
    // The dock has no body here. Any action but these two leaves its fill as it was.
    if (action == TagEnum::empty || action == TagEnum::filled) m_display.SetShowFill(action == TagEnum::filled);
}

// Turrets: one picture for each rotation, drawn facing west, so they are mirrored the other way round.
void ChangeDisplayStateHelper::ChangeRotatingShooterDisplayState(TagEnum action, TagEnum rotation) {
    if (action == TagEnum::none || action == TagEnum::die) {
        HideBody();
        // Noting the action makes the next real one differ from it, which leads to a new, visible
        // body below.
        m_lastAction = action;
        return;
    }
    // A level of 0 uses the pictures of level 1.
    const int level = std::max(ec.GetLevel(), 1);
    const ConfigMgr::Config config = ConfigMgr::GetRotatingShooterSpriteConfig(ec, level, action, rotation);
    if (!config || !config->Path) return HideBody();
    // The art set is fixed for turrets. While level and action stay the same, a new rotation
    // reuses the body; any other change rebuilds it.
    if (level == m_currentBodyDisplayLevel && action == m_lastAction && m_currentBodyArtSet == TagEnum::ASIA) {
        if (rotation == m_lastDirection) return;
    } else {
        float z = BODY_DEPTH;
        if (m_display.config && !m_display.config->assets.empty())
            z -= 0.01f * (m_display.config->assets.back()->depthSortOffset + 1);
        ForceUpdateCurrentBodyDisplay(*config, TagEnum::ASIA, level, false, z);
        PENDING("where the shooter stands on its building");
    }
    // PlayAction notes rotation and action itself, so returning before the assignments below is
    // fine.
    if (action == TagEnum::attack && ec.entityId == TagEnum::cannon) return PlayAction(*config, action, rotation, true);
    // For turrets this field holds the rotation, not the direction of the entity. Both values are
    // noted before the check for a body, so a missing body is logged once per change and not on
    // each call.
    m_lastDirection = rotation;
    m_lastAction = action;
    if (!m_currentBodyDisplay) {
        DBG::Log(
            "[ROTATE] m_currentBodyDisplay is null when trying to change rotating shooter display state! entity={0}",
            DBG::ERROR, DBG::Main, ec.entityId);
        return;
    }
    // An animated body has a flip switch of its own. A plain sprite gets its frame by name and is
    // mirrored with a negative x scale, so both branches turn the picture the same way.
    if (m_cachedAnimation) {
        m_cachedAnimation->SetFlipped(!config->ShouldFlipHorizontal);
    } else if (auto* sprite = m_currentBodyDisplay->GetComponent<engine::Sprite>()) {
        sprite->SetFrame(config->Animation.value_or(""));
        sprite->SetScale({config->ShouldFlipHorizontal ? 1.0f : -1.0f, 1});
    }
}

// --- interruptions and fades

engine::Task ChangeDisplayStateHelper::Interrupt(TagEnum action, float time, bool returns) {
    // The flag goes up before the entity is asked for the interrupting action and down before it
    // is asked for the old one, so each request sees the flag that belongs to it.
    ec.isInAnimationInterrupt = true;
    ec.ChangeDisplayState(action);
    co_await engine::Seconds(time);
    ec.isInAnimationInterrupt = false;
    if (returns) ec.ChangeDisplayState(m_actionBeforeInterrupt);
}

void ChangeDisplayStateHelper::DoInteruptingAnimation(TagEnum action, float time) {
    // A second interruption returns to what was before the first.
    if (!m_interruptingAnimationTask.IsRunning()) m_actionBeforeInterrupt = m_lastAction;
    // Must follow the question above: once stopped, the task would no longer count as running, and
    // the first interruption would be taken for the action to return to. Stopping also keeps the
    // old timer from ending the new interruption early.
    m_interruptingAnimationTask.Stop();
    m_wasInterrupted = true;
    m_interruptingAnimationTask = ec.StartTask(Interrupt(action, time, true));
}

void ChangeDisplayStateHelper::DoInteruptingAnimation_FreezeAtEnd(TagEnum action, float time) {
    // With `returns` false the entity isn't sent back to its former action, so the body stays as
    // the interruption left it until the next request. The flag is still cleared after `time`.
    ec.StartTask(Interrupt(action, time, false));
}

void ChangeDisplayStateHelper::CancelInterruptingAnimation_EndWithCurrentAction() {
    // The mark outlasts the interruption itself. A cancel after it has run out therefore asks for
    // the current action once more.
    if (!m_wasInterrupted) return;
    // The interruption itself may be what the entity was last asked for.
    const bool isInterrupted = m_interruptingAnimationTask.IsRunning();
    m_interruptingAnimationTask.Stop();
    // A stopped task never reaches its own line that clears the flag, so it is done here, before
    // the entity is asked for an action.
    ec.isInAnimationInterrupt = false;
    ec.ChangeDisplayState(isInterrupted ? m_actionBeforeInterrupt : ec.currentDisplayAction);
}

void ChangeDisplayStateHelper::FadeIn(std::function<void()> completion, float time) {
    // Without a body the completion runs at once, so a caller that waits for it isn't left
    // hanging.
    if (m_currentBodyDisplay)
        Util::FadeIn(*m_currentBodyDisplay, time, std::move(completion));
    else if (completion)
        completion();
}

void ChangeDisplayStateHelper::FadeOut(std::function<void()> completion) {
    // The length is fixed at 1, while FadeIn lets the caller choose. A missing body again means
    // immediate completion.
    if (m_currentBodyDisplay)
        Util::FadeOut(*m_currentBodyDisplay, 1, std::move(completion));
    else if (completion)
        completion();
}

}  // namespace game
