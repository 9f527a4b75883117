/*
 * Puts a single ship into the battle, keeps it there while its general lives and carries out area
 * attacks on its behalf. Summon places the ship and hands it to the simulation,
 * OnAddedToSimulation looks up the general, and SimTick watches that link and starts the
 * departure. PerformSpellAttack packs the damage into a callback, which runs through a projectile
 * or after a short wait.
 */
#include "battle/combat/TurtleShipHelper.h"

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "battle/combat/Projectile.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/UtilAreaEffects.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {

EntityController* TurtleShipHelper::Summon(PlayerModel& owner) {
    if (EntityController* present = TagQuery::First(TagEnum::turtleShip).Get()) return present;
    EntityController* ship = EntityFactory::CreateEntityByConfig(TagEnum::turtleShip, owner);
    if (!ship) return nullptr;
    // The ship is placed before it joins the simulation, so it doesn't appear elsewhere first.
    ship->isobody->ForcePosition2(GlobalVars::TurtleShipLoc);
    Main::AddToSimulation(ship);
    return ship;
}

void TurtleShipHelper::OnAddedToSimulation() {
    constexpr float SECONDS_TO_APPEAR = 3;
    m_general = nullptr;
    m_isLeaving = false;
    if (Main::IsAtPeacefulHome()) return ec.display->Hide();
    ec.ChangeDisplayState(TagEnum::walk);
    ec.display->FadeIn({}, SECONDS_TO_APPEAR);
    // The general is looked up once, here. It must already be in the battle, because SimTick
    // treats a missing general like a dead one and sends the ship away.
    m_general = TagQuery::First(GENERAL);
}

// The fade-out follows the frame rate, so the ship is removed by the battle's clock instead.
void TurtleShipHelper::SimTick() {
    constexpr float SECONDS_TO_LEAVE = 1;
    if (m_isLeaving || Main::IsAtPeacefulHome() || (m_general && !m_general->IsDead())) return;
    // Set before the wait, so later ticks don't start a second fade and removal.
    m_isLeaving = true;
    ec.display->FadeOut({});
    // The callback holds a reference that can be checked, not this helper, because the ship may be
    // gone when the wait ends.
    BattleMgr::WaitSecondsDeterministic(SECONDS_TO_LEAVE, [ship = EntityController::Ref(&ec)] {
        if (ship) Main::RemoveFromSimulation(ship.Get());
    });
}

void TurtleShipHelper::PerformSpellAttack(const SpellConfig& spell, int level, engine::Vector3 location,
                                          const PlayerModel* casterModel) {
    constexpr float SECONDS_WITHOUT_SHOT = 0.5f;
    constexpr int IMPACT_SIZE = 3;
    const SpellLevelConfig* config = spell.GetSpellLevel(level);
    const auto effects = config ? config->GetSpellEffects(casterModel) : std::vector<const SpellEffectConfig*>();
    if (effects.empty()) return;
    // Without the null check, a missing caster would equal a missing defender. A null caster
    // therefore strikes as the attacker.
    const bool defends = casterModel && casterModel == BattleMgr::GetDefenderModel();
    // The values are copied because the strike runs after this method has returned. Only the first
    // effect of the level is used.
    const auto strike = [effect = *effects.front(), radius = static_cast<float>(spell.radius),
                         impact = spell.projectileHitAnimation, location, defends] {
        const auto amount = static_cast<float>(effect.amount);
        defends ? Util::DoAoeDamageDefender(effect, amount, radius, location, BattleMgr::GetDefenderModel())
                : Util::DoAoeDamage(effect, amount, radius, location, BattleMgr::GetAttackerModel());
        if (impact != TagEnum::NULL_TAG) Util::ShowImpact(impact, location, IMPACT_SIZE);
    };
    // The hit animation decides whether a shot is fired. Without one, the strike waits on the
    // battle's clock and shows no impact.
    if (spell.projectileHitAnimation != TagEnum::NULL_TAG) {
        AudioMgr::Play(ec, AudioClipAction::Attack);
        // The shot starts from the ship's fixed place plus the spell's own offset, not from the
        // body's current position.
        const engine::Vector3 gun = TroopAttackHelper::GetProjectileStartingPos(
            GlobalVars::TurtleShipLoc + engine::Vector3{spell.projectileOffsetX, spell.projectileOffsetY},
            spell.projectileAnimationHeightOffset);
        Projectile::Fire(spell.projectileAnimation, gun, location, strike);
    } else {
        BattleMgr::WaitSecondsDeterministic(SECONDS_WITHOUT_SHOT, strike);
    }
    // This particle doesn't wait for the strike and appears with or without a shot.
    if (spell.forwardAttackParticle != TagEnum::NULL_TAG)
        ec.FireParticleInForward(spell.forwardAttackParticle, spell.forwardAttackParticleHeightOffset,
                                 spell.forwardAttackParticleOffsetX, spell.forwardAttackParticleOffsetY);
}

REGISTER_HELPER(TurtleShipHelper, TurtleShipHelperConfig);

}  // namespace game
