/*
 * Draws a place for each of the attacker's missiles ahead of the battle, keeps them in
 * SpellMgrState, and launches them later by index. SelectMissileTargets has to run first, since
 * CastMissileSpell does nothing for an index that isn't in the list. One MissileTargets serves
 * both missile tactics, so they keep their distance from each other's targets too. A launch
 * removes the reticle that was prepared for it and then goes through CastSpell like other tactics.
 */
#include <algorithm>
#include <optional>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgrState.h"
#include "config/settings/ArmySettings.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The player doesn't aim missiles: their targets are drawn before the battle. The draws use the general stream, and a
// replay has each launch as a command.
namespace game {
namespace {

// Spreads missiles over the city. Once no building is left that is far enough from the others, it reuses targets.
class MissileTargets {
  public:
    MissileTargets() {
        for (const auto& building : TagQuery::All(TagEnum::building))
            if (IsTargetableByMissile(*building)) m_potentialMissileTargets.push_back(building->isobody->position());
    }

    // Works in two phases. At first it draws buildings and discards for good those too close to a
    // chosen one. Once none are left, the chosen places become the pool and are refilled whenever
    // they run out, so with 3 places and 8 missiles the rounds are 3, 3 and 2. Empty only if no
    // building can be targeted, because the first one drawn has nothing to be too close to.
    std::optional<engine::Vector3> GetRandomMissileTarget() {
        while (!m_potentialMissileTargets.empty()) {
            const engine::Vector3 place = DrawOne();
            // In the second phase the distance isn't checked: each place is itself among the
            // chosen ones, at distance 0.
            if (m_allValidMissileTargetsFound) return place;
            if (IsValidMissileTargetLocation(place)) return m_validMissileTargets.emplace_back(place);
        }
        if (m_validMissileTargets.empty()) return std::nullopt;
        m_allValidMissileTargetsFound = true;
        m_potentialMissileTargets = m_validMissileTargets;
        return DrawOne();
    }

  private:
    static bool IsTargetableByMissile(const EntityController& building) {
        return std::ranges::none_of(GlobalVars::MissileUntargetables,
                                    [&building](TagEnum tag) { return building.HasTag(tag); });
    }

    bool IsValidMissileTargetLocation(engine::Vector3 location) const {
        return std::ranges::none_of(m_validMissileTargets, [location](engine::Vector3 chosen) {
            return engine::Vector3::Distance(chosen, location) < GlobalVars::MissileTargetMinDist;
        });
    }

    // Removes what it draws, so a place can't come up twice before the pool is refilled. The pool
    // must not be empty.
    engine::Vector3 DrawOne() {
        auto& places = m_potentialMissileTargets;
        const auto drawn = places.begin() + Util::RandomRange(0, static_cast<int32_t>(places.size()));
        // Copied before the erase, which invalidates the iterator.
        const engine::Vector3 place = *drawn;
        places.erase(drawn);
        return place;
    }

    std::vector<engine::Vector3> m_potentialMissileTargets, m_validMissileTargets;
    bool m_allValidMissileTargetsFound = false;
};

MissileCastInfo CreateMissileCastInfo(const SpellConfig& missile, engine::Vector3 position) {
    // Played for the whole length of the battle so that it still exists whenever the battle screen
    // shows it.
    engine::SceneObject* reticle = ParticleEffectsMgr::Play(missile.particleName, IsoTransform::iso2Screen(position),
                                                            missile.radius, ParticleEffectsMgr::WHOLE_EFFECT, nullptr,
                                                            static_cast<float>(BattleMgr::GetBattleDuration()));
    if (reticle) reticle->SetActive(false);
    return {missile.name, position, reticle};
}

std::vector<MissileCastInfo> FindTargetsForMissileSpell(const SpellConfig& missile, const PlayerModel& attacker,
                                                        MissileTargets& targets) {
    std::vector<MissileCastInfo> casts;
    for (int32_t i = 0; i < SpellMgr::GetNumMissiles(missile.name, attacker); ++i) {
        const auto target = targets.GetRandomMissileTarget();
        // No target now means none for the remaining missiles either, so the loop ends. The list
        // can therefore be shorter than GetNumMissiles.
        if (!target) {
            DBG::Log("Failed to find an {0} target for missile number {1} try...", DBG::WARN, DBG::Main, missile.name,
                     i);
            break;
        }
        casts.push_back(CreateMissileCastInfo(missile, *target));
    }
    return casts;
}

bool OwnsTactic(const PlayerModel* pm, TagEnum tactic) {
    return pm && pm->GetSpellCount(tactic) > 0;
}

}  // namespace

void SpellMgr::SelectMissileTargets() {
    MissileCasts& casts = SpellMgrState::Get().m_missileCastInfo;
    // Cleared before the early return, so that nothing from the last battle remains at home or
    // without an attacker.
    casts.clear();
    const PlayerModel* attacker = Main::IsAtPeacefulHome() ? nullptr : BattleMgr::GetAttackerModel();
    if (!attacker) return;
    MissileTargets targets;
    // The order matters: offensive_missile draws first, so the event's missiles are the first to
    // be left with reused targets.
    for (const TagEnum name : {TagEnum::offensive_missile, TagEnum::event_offensive_missile})
        if (const SpellConfig* missile = OwnsTactic(attacker, name) ? SpellConfig::Get(name) : nullptr)
            casts.emplace_back(name, FindTargetsForMissileSpell(*missile, *attacker, targets));
}

bool SpellMgr::HasOffensiveMissileSpell(const PlayerModel* pm) {
    return OwnsTactic(pm, TagEnum::offensive_missile);
}

bool SpellMgr::HasEventOffensiveMissileSpell(const PlayerModel* pm) {
    return OwnsTactic(pm, TagEnum::event_offensive_missile);
}

int32_t SpellMgr::GetNumMissiles(TagEnum missileSpell, const PlayerModel& pm) {
    if (missileSpell == TagEnum::event_offensive_missile) return pm.GetTotalStat(TagEnum::EVENT_NUM_MISSILES);
    if (missileSpell != TagEnum::offensive_missile) return 0;
    // The battle is asked about only away from home. With NUM_MISSILES at 3 and a war bonus of 2
    // there are 5 missiles in a world war and 3 elsewhere; the event's missiles get no such bonus.
    const bool isAtWar = !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar();
    return pm.GetTotalStat(TagEnum::NUM_MISSILES) +
           (isAtWar ? pm.GetTotalStat(TagEnum::TECH_WAR_OFFENSIVE_MISSILE_TARGET_BONUS) : 0);
}

const SpellMgr::MissileCasts& SpellMgr::GetMissileCastLocations() {
    return SpellMgrState::Get().m_missileCastInfo;
}

const std::vector<MissileCastInfo>& SpellMgr::GetMissileCastLocations(TagEnum missileSpell) {
    // Static because a reference to it is returned.
    static const std::vector<MissileCastInfo> NONE;
    for (const auto& [name, casts] : GetMissileCastLocations())
        if (name == missileSpell) return casts;
    return NONE;
}

// An index outside the list is ignored. The entry stays in the list after the launch, so the
// indices of the other missiles don't shift.
void SpellMgr::CastMissileSpell(int32_t index, TagEnum spellName) {
    const std::vector<MissileCastInfo>& casts = GetMissileCastLocations(spellName);
    if (index < 0 || index >= std::ssize(casts)) return;
    const MissileCastInfo& cast = casts[static_cast<size_t>(index)];
    if (cast.reticle) cast.reticle->Destroy();  // it loops, and would pulse until the battle is left
    // No caster means that the attacker casts it, and the cooldown is respected.
    CastSpell(spellName, cast.location, nullptr, false);
}

}  // namespace game
