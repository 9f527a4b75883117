/*
 * Turns an action tag into what the player sees of a unit's body, with one method for each sort of
 * entity. The usual path asks ConfigMgr for a sprite configuration and hands it to Show, together
 * with a Manner that names only the departures from the defaults. Deaths of troops, defenders and
 * caravans leave that path for PlayDeath. Rotating shooters bypass Show as well: they compare
 * level, action, art set and rotation with those remembered from earlier calls, and then either
 * rebuild the body or only change its picture.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/defences/RotatingShooterHelperConfig.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/DisplayStateHelper.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperForwards.h"

// Body animation for each sort of entity.
namespace game {

void ChangeDisplayStateHelper::ChangeTroopDisplayState(TagEnum action) {
    using enum TagEnum;
    // The first match wins: no_death_fx overrules everything with NULL_TAG, and a general that is
    // also a vehicle gets general_death.
    if (action == die) {
        PlayDeath(ec.HasTag(no_death_fx)     ? NULL_TAG
                  : ec.HasTag(general)       ? general_death
                  : Util::IsVehicle(ec)      ? death_vehicle
                  : ec.HasTag(decoy_tank)    ? decoy_tank_death
                  : ec.HasTag(decoy_soldier) ? decoy_soldier_death
                                             : death_small);
        m_display.HideShadow();
        return;
    }
    // Switches a hidden body back on along with its shadow, before anything is played on it. If
    // the body is already active, the shadow is left alone.
    if (m_currentBodyDisplay && !m_currentBodyDisplay->IsActiveSelf()) {
        m_currentBodyDisplay->SetActive(true);
        m_display.ShowShadow();
    }
    const bool isAtHome = Main::IsAtPeacefulHome();
    // Outside the peaceful home an air_unit keeps this effect whatever it does, even when idle. At
    // home it needs walk or run like the others.
    if (action == walk || action == run || (ec.HasTag(air_unit) && !isAtHome))
        m_display.ShowVehicleDust();
    else
        m_display.HideVehicleDust();
    const bool isAircraft =
        AskFirst<TroopHelper>(ec, false, [](const auto& troop) { return troop.IsAirBarracksTroop(); });
    // A smaller z lies further in front, so a flying unit at -40 covers the bodies at 400. At the
    // peaceful home aircraft get the ordinary 400.
    const bool flies = !isAtHome && (isAircraft || ec.HasTag(flying));
    if (flies) ec.UpdatePersistentBattleFxParticle(Direction());
    // Two attacks in a row each start from the first frame, so every blow is seen. Aircraft are
    // excepted and don't restart.
    Show(TroopSprite(action, isAircraft), action,
         {.teamColor = true,
          .z = flies ? FLYING_DEPTH : BODY_DEPTH,
          .always = true,
          .restarts = !isAircraft && (action == attack || action == attack2)});
}

ConfigMgr::Config ChangeDisplayStateHelper::TroopSprite(TagEnum action, bool isAircraft) const {
    // A barracks troop skips all three special cases, even if it is also a mercenary or a general.
    // Whatever matches none of them ends at the barracks configuration too.
    if (!AskFirst<TroopHelper>(ec, false, [](const auto& troop) { return troop.IsBarracksTroop(); })) {
        if (isAircraft) return ConfigMgr::GetAirBarracksTroopSpriteConfig(ec, action);
        if (ec.IsMercenary()) return ConfigMgr::GetMercenarySpriteConfig(ec, action);
        if (ec.IsGeneral()) return ConfigMgr::GetGeneralSpriteConfig(ec, action);
    }
    return ConfigMgr::GetBarracksTroopSpriteConfig(ec, action);
}

void ChangeDisplayStateHelper::ChangeDefenderDisplayState(TagEnum action) {
    using enum TagEnum;
    if (action == die) {
        // Vehicles are asked for before generals here, the reverse of the order for troops, so an
        // entity that is both gets death_vehicle.
        PlayDeath(Util::IsVehicle(ec) ? death_vehicle : ec.HasTag(general) ? general_death : death_small);
        m_display.HideShadow();
        m_display.HideGeneralGlow();
        m_display.HideGeneralLevel();
        return;
    }
    Show(ConfigMgr::GetDefenderSpriteConfig(ec, action), action, {.teamColor = true, .restarts = action == attack});
}

void ChangeDisplayStateHelper::ChangeTowerTroopDisplayState(TagEnum action) {
    Show(ConfigMgr::GetBarracksTroopSpriteConfig(ec, action), action,
         {.teamColor = true, .restarts = action == TagEnum::attack});
}

void ChangeDisplayStateHelper::ChangeFaunaDisplayState(TagEnum action) {
    // Death is an ordinary animation of the animal's own sprite here, without PlayDeath, and so
    // has to begin at its first frame.
    Show(ConfigMgr::GetFaunaSpriteConfig(ec, action), action, {.restarts = action == TagEnum::die});
    // Has to follow Show, which may have put a different body in place. It undoes any transparency
    // left by an earlier fade.
    Util::ChangeAlpha(m_currentBodyDisplay.Get(), 1);
}

void ChangeDisplayStateHelper::ChangeCitizenDisplayState(TagEnum action) {
    Show(ConfigMgr::GetCitizenSpriteConfig(ec.GetGender(), ec.GetLevel(), ec.GetArtset(), action, Direction()), action,
         {.restarts = action == TagEnum::hunt});
}

void ChangeDisplayStateHelper::ChangeCaravanDisplayState(TagEnum action) {
    if (action == TagEnum::die) return PlayDeath(TagEnum::death_small);
    Show(ConfigMgr::GetCaravanSpriteConfig(ec, action), action, {});
}

void ChangeDisplayStateHelper::ChangeEmissaryDisplayState(TagEnum action) {
    Show(ConfigMgr::GetEmissarySpriteConfig(ec, action), action, {});
}

void ChangeDisplayStateHelper::ChangeEmissaryGuardDisplayState(TagEnum action) {
    Show(ConfigMgr::GetEmissaryGuardSpriteConfig(ec, action), action, {});
}

void ChangeDisplayStateHelper::ChangeLeagueBoatDisplayState(TagEnum action) {
    Show(ConfigMgr::GetLeagueBoatSpriteConfig(ec, action), action, {.z = GlobalVars::LeagueBoatZLayer});
}

void ChangeDisplayStateHelper::ChangeTurtleShipDisplayState(TagEnum action) {
    Show(ConfigMgr::GetTurtleShipSpriteConfig(ec, action), action, {.z = GlobalVars::LeagueBoatZLayer});
}

void ChangeDisplayStateHelper::ChangeExpeditionBoatDisplayState(TagEnum action) {
    Show(ConfigMgr::GetExpeditionBoatSpriteConfig(ec, action), action, {.z = GlobalVars::LeagueBoatZLayer});
}

void ChangeDisplayStateHelper::ChangeCrownPassBoatDisplayState(TagEnum action) {
    Show(ConfigMgr::GetCrownPassBoatSpriteConfig(ec, action), action, {.z = GlobalVars::LeagueBoatZLayer});
}

void ChangeDisplayStateHelper::ChangeCrownDockState(TagEnum action) {
    // The dock has no body animation: these two actions switch its filling on or off, and any
    // other action leaves it as it was.
    if (action == TagEnum::empty || action == TagEnum::filled) m_display.SetShowFill(action == TagEnum::filled);
}

void ChangeDisplayStateHelper::BuildTurret(const SpriteConfig& config, int level) {
    float z = BODY_DEPTH;  // and before every sprite of its building
    // With a last offset of 4, z becomes 400 - 0.01 * 5 = 399.95, just in front of that asset.
    // Only the last asset is read, so this relies on it having the highest offset.
    if (m_display.config && !m_display.config->assets.empty())
        z -= 0.01f * (m_display.config->assets.back()->depthSortOffset + 1);
    // The fixed ASIA art set doubles as a mark: the caller compares m_currentBodyArtSet with it to
    // see whether the present body is a turret.
    ForceUpdateCurrentBodyDisplay(config, TagEnum::ASIA, level, false, z);
    const RotatingShooterHelperConfig* shooter = ec.c->rotatingShooterHelperConfig.Get();
    // The offset is added to the present position, so it belongs to a newly built body only.
    // Repeating it at each turn would make the turret drift.
    if (shooter && m_currentBodyDisplay)
        m_currentBodyDisplay->SetLocalPosition(m_currentBodyDisplay->LocalPosition() +
                                               IsoTransform::iso2Screen(shooter->GetSourceOffset(level)));
}

// Turrets: one picture for each rotation, drawn facing west, so they are mirrored the other way round.
void ChangeDisplayStateHelper::ChangeRotatingShooterDisplayState(TagEnum action, TagEnum rotation) {
    // Recording the action matters: the next real action then differs from m_lastAction, which
    // forces the turret to be rebuilt.
    if (action == TagEnum::none || action == TagEnum::die) {
        HideBody();
        m_lastAction = action;
        return;
    }
    const int level = std::max(ec.GetLevel(), 1);
    const ConfigMgr::Config config = ConfigMgr::GetRotatingShooterSpriteConfig(ec, level, action, rotation);
    if (!config->HasPath()) return HideBody();
    // A new level or action rebuilds the turret. If only the rotation is new, the existing body is
    // kept and gets another picture below; if nothing is new, the call ends here.
    if (level != m_currentBodyDisplayLevel || action != m_lastAction || m_currentBodyArtSet != TagEnum::ASIA)
        BuildTurret(*config, level);
    else if (rotation == m_lastDirection)
        return;
    // The cannon's shot is played from its first frame by PlayAction, which is given the rotation,
    // so the picture and mirroring steps below don't apply.
    if (action == TagEnum::attack && ec.entityId == TagEnum::cannon) return PlayAction(*config, action, rotation, true);
    m_lastDirection = rotation;
    m_lastAction = action;
    if (!m_currentBodyDisplay) {
        DBG::Log(
            "[ROTATE] m_currentBodyDisplay is null when trying to change rotating shooter display state! entity={0}",
            DBG::ERROR, DBG::Main, ec.entityId);
        return;
    }
    if (m_cachedAnimation) {
        // The flag is negated because the art faces west: ShouldFlipHorizontal true means
        // unmirrored here, and false means mirrored. The scale of 1 or -1 below follows the same
        // rule for static sprites.
        m_cachedAnimation->SetMeshFlipped(!config->ShouldFlipHorizontal);
    } else if (auto* sprite = m_currentBodyDisplay->GetComponent<engine::Sprite>()) {
        sprite->SetFrame(config->Animation.value_or(""));
        sprite->SetScale({config->ShouldFlipHorizontal ? 1.0f : -1.0f, 1});
    }
}

}  // namespace game
