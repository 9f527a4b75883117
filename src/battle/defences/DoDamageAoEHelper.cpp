/*
 * Lets a building strike or heal all receivers in its arc at once. SimTick adds up the time since
 * the last attack and compares it with the period from GetPulseFireRate; when that has passed,
 * Attack picks a target, hits the units and starts the clock anew. A flamethrower also goes
 * through the states ready, pulsing and cooldown: ShowFiring starts the pulse, and
 * GetPulseFireRate ends the pulse and the cooldown. GetDamage serves both the hits and the info
 * rows, so a change to the bonuses shows in both.
 */
#include "battle/defences/DoDamageAoEHelper.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "battle/ai/AoeManager.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/combat/UtilTargets.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/BoostsInRange.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

namespace {

// Percents that GetDamageBonus adds to the base of 100. The road table below counts only while the
// building is connected to the town hall.
constexpr Defence::TagBonus AREA_DAMAGE_BONUSES[] = {
    {TagEnum::tower_aoe, TagEnum::TECH_FIRE_TOWER_ATTACK_BONUS},
    {TagEnum::tower_redoubt, TagEnum::TECH_REDOUBT_ATTACK_BONUS},
};
constexpr Defence::TagBonus AREA_ROAD_BONUSES[] = {{TagEnum::tower_redoubt, TagEnum::TECH_RADAR_REDOUBT_DAMAGE_BONUS}};
constexpr int ARC_ALL_AROUND = 360, FLAME_HIT_SIZE = 3;
constexpr float FLAMETHROWER_SCAN_PERIOD = 1;  // seconds between two looks for a target

InfoBarData AreaDamageTypeRow() {
    return Defence::Row("cannon_info_damage_type", MiscMessageMgr::GetWithLoc("cannon_info_damage_type_area2"),
                        "icon_action_favorite_target", 0, 0);
}

}  // namespace

// A missing garrisonedLevel becomes 99, so a tower below that level doesn't fire the garrison's
// projectile. The pulse times are kept as read here; values below one second are raised where they
// are used.
DoDamageAoEHelperConfig::DoDamageAoEHelperConfig(const BXmlNode& node)
    : WeaponConfig(node),
      garrisonedLevel(Util::BXmlInt(node, "garrisonedLevel", 99)),
      garrisonedProjectile(Util::BXmlTagEnum(node, "garrisonedProjectile", TagEnum::NULL_TAG)),
      garrisonedOffset(Util::BXmlFloat(node, "garrisonedOffset", 0)),
      arcAngle(Util::BXmlInt(node, "arcAngle", 60)),
      aoeParticle(Util::BXmlTagEnum(node, "aoeParticle", TagEnum::NULL_TAG)),
      aoeTickParticle(Util::BXmlString(node, "aoeTickParticle", "")),
      pulseCooldown(Util::BXmlFloat(node, "pulseCooldown", 2)),
      pulseDuration(Util::BXmlFloat(node, "pulseDuration", 2)) {}

const DoDamageAoEHelperConfig& DoDamageAoEHelper::Config() const {
    return *ec.c->doDamageAoEHelperConfig;
}

bool DoDamageAoEHelper::IsFlamethrower() const {
    return ec.HasTag(TagEnum::defensive_flamethrower);
}

bool DoDamageAoEHelper::IsHealer() const {
    return ec.IsHealer() || ec.HasTag(TagEnum::healer);
}

// The stored place of the last pulse needs no reset, because StartPulseAttack sets it before it is
// read. Clearing mPlayingAoeParticle lets OnAddedToSimulation start the looping effect again.
void DoDamageAoEHelper::Reset() {
    Weapon::Reset();
    ec.SetTarget(nullptr);
    mPlayingAoeParticle = false;
    m_pulse_state = EPulseState::ready;
    m_pulse_sigma_delta = 0;
}

void DoDamageAoEHelper::OnAddedToSimulation() {
    // ChooseTarget goes by this stored range, so a later change of the RANGE stat has no effect on
    // targeting until the building is added again.
    m_range = GetRange();
    Defence::Watch(ec, Config().targetType, 0, m_range);
    ec.SetEntityColor(Util::GetDefenderColor());
    // The flag keeps the effect from being started twice when this runs again without a Reset.
    if (Main::IsAtPeacefulHome() || Config().aoeParticle == TagEnum::NULL_TAG || mPlayingAoeParticle) return;
    ParticleEffectsMgr::Play(Config().aoeParticle, IsoTransform::iso2Screen(ec.isobody->position()),
                             engine::RoundTowardZero(m_range), ParticleEffectsMgr::WHOLE_EFFECT, &ec);
    mPlayingAoeParticle = true;
}

// --- attacking

void DoDamageAoEHelper::SimTick() {
    // A dead building neither counts time nor attacks, but its suppression and its looping effect
    // still have to be ended.
    if (ec.IsDead()) {
        EndSuppression();
        if (mPlayingAoeParticle) ec.StopParticle(Config().aoeParticle);
        return;
    }
    // On a skipped tick neither the attack clock nor the pulse clock moves on.
    if (Main::IsAtPeacefulHome() || ec.IsUpgrading() || !AdvanceClock()) return;
    m_sigmaDelta += Main::FIXED_UPDATE_TIME;
    // Despite its name the rate is in seconds between attacks. It has to be asked for before the
    // test for `pulsing` below, since the call may end the pulse, and then no more flame is drawn
    // in this tick.
    const float rate = Slowed(GetPulseFireRate());
    // A flamethrower that is ready returns 0, which here means "look for a target once a second",
    // not "attack at once".
    const float period = rate == 0 && IsFlamethrower() ? FLAMETHROWER_SCAN_PERIOD : UsablePeriod(rate);
    // The death of the target doesn't end a pulse: the flame goes on burning at the stored place.
    if (m_currentTarget && m_currentTarget->IsDead()) m_currentTarget = nullptr;
    if (m_pulse_state == EPulseState::pulsing) {
        ec.TargetWithParticle(Tag::GetTagFromString(Config().aoeTickParticle), m_last_pulse_target_location, 0);
        m_pulse_sigma_delta += Main::FIXED_UPDATE_TIME;
    }
    if (period < m_sigmaDelta) Attack();
}

float DoDamageAoEHelper::GetPulseDuration() const {
    return std::max(Config().pulseDuration, MIN_PULSE_DURATION);
}

float DoDamageAoEHelper::GetPulseFireRate() {
    // The stat is in tenths of a second: 15 means an attack every 1.5 seconds.
    if (!IsFlamethrower()) return Stat(TagEnum::ATTACK_SPEED) / 10;
    if (m_pulse_state == EPulseState::pulsing) {
        if (m_pulse_sigma_delta < GetPulseDuration()) return PULSE_RATE;
        // Falls through to the 0 below, so the period of this tick is the scan period. The clock
        // was set back by the last burn, so no attack follows yet.
        m_pulse_state = EPulseState::cooldown;
    } else if (m_pulse_state == EPulseState::cooldown) {
        // The cooldown is measured by the attack clock, which runs from the last burn. With a
        // cooldown of 2, the tick that reaches 2 seconds makes the weapon ready and returns 0; as
        // 2 is more than the scan period of 1, Attack looks for a target in that same tick.
        const float cooldown = std::max(Config().pulseCooldown, MIN_PULSE_COOLDOWN);
        if (m_sigmaDelta < cooldown) return cooldown;
        m_pulse_state = EPulseState::ready;
    }
    return 0;
}

// Only a flamethrower ever leaves the state `ready`.
void DoDamageAoEHelper::Attack() {
    // During a pulse no new target is chosen.
    if (m_pulse_state == EPulseState::ready) ChooseTarget();
    // A pulse burns even without a target, and during a cooldown nobody is hit.
    if (m_pulse_state == EPulseState::pulsing || (m_pulse_state == EPulseState::ready && m_currentTarget)) {
        // Worked out once, so that all units of one attack start from the same figure;
        // DamageAgainst then adapts it to each unit.
        const float damage = GetDamage();
        for (const auto& unit : AoeManager::GetReceiversInRange(ec, true))
            if (unit && IsInArc(*unit)) Hit(*unit, Config().DamageAgainst(*unit, damage));
    }
    // A building with a looping effect doesn't fire visibly. As pulses start in ShowFiring alone,
    // a flamethrower has them only while no such effect plays.
    if (m_currentTarget && !mPlayingAoeParticle) ShowFiring();
    // Also set back when nobody was hit, so the next look for a target waits a full period.
    m_sigmaDelta = 0;
}

// Keeps the current target while it stays in reach, so the aim doesn't jump to whoever comes
// closer. A paratrooper that is still falling isn't taken as a new target.
void DoDamageAoEHelper::ChooseTarget() {
    const auto isInReach = [this](const EntityController& unit) { return Util::AttackerRangeCheck(unit, ec, m_range); };
    if (m_currentTarget && isInReach(*m_currentTarget)) return;
    EntityController* closest = AoeManager::GetClosestReceiver(ec, true);
    m_currentTarget = closest && !closest->IsFallingParatrooper() && isInReach(*closest) ? closest : nullptr;
    if (!m_currentTarget) ec.StopTargetedParticle();
}

// Measures the angle at the building between the aim and the unit. With an arcAngle of 60, a unit
// 45 degrees off is hit and one at exactly 60 is not. Without a target the aim is the place where
// the last pulse began.
bool DoDamageAoEHelper::IsInArc(const EntityController& unit) const {
    if (Config().arcAngle == ARC_ALL_AROUND) return true;
    const engine::Vector3 aim = m_currentTarget ? m_currentTarget->isobody->position() : m_last_pulse_target_location;
    const float angle = Util::DegreesBetweenPoints(aim, ec.isobody->position(), unit.isobody->position());
    return angle < static_cast<float>(Config().arcAngle);
}

// Healing is damage with a negative sign.
void DoDamageAoEHelper::Hit(EntityController& unit, float damage) {
    Hurt(unit, IsHealer() ? -damage : damage);
    if (IsHealer()) Util::ShowHealAnimation(unit);
    // Turns a percent into a fraction: a total of 25 gives 0.25, and 0 means no suppression at
    // all.
    const float suppression = static_cast<float>(OwnerTotal(TagEnum::TECH_MACHINEGUN_TOWER_SUPPRESSION)) / 100;
    if (ec.HasTag(TagEnum::tower_redoubt) && suppression > 0 && m_currentTarget)
        m_currentTarget->StartSuppression(OwnerTotal(TagEnum::TECH_MACHINEGUN_TOWER_SUPPRESSION_DURATION), suppression,
                                          suppression);
    if (mPlayingAoeParticle && !Config().aoeTickParticle.empty()) Util::ShowAnimation(unit, Config().aoeTickParticle);
    if (IsFlamethrower())
        ParticleEffectsMgr::Play(TagEnum::flame_hit, IsoTransform::iso2Screen(unit.isobody->position()),
                                 FLAME_HIT_SIZE);
}

// Needs a current target, which Attack checks before the call.
void DoDamageAoEHelper::ShowFiring() {
    const auto aimAndFire = [this] {
        ec.SetTarget(m_currentTarget.Get());
        ec.FireProjectile();
    };
    if (ec.HasTag(TagEnum::tower_redoubt)) {
        if (ec.GetLevel() >= Config().garrisonedLevel) {
            aimAndFire();
            ec.TargetWithParticle(Config().garrisonedProjectile, *m_currentTarget, Config().garrisonedOffset);
        } else {
            ec.TargetWithParticle(TagEnum::redoubt, *m_currentTarget, 0);
        }
        AudioMgr::Play(ec, AudioClipAction::Attack);
    }
    // The test for `ready` matters: without it each burning step would set the pulse clock back to
    // zero, and the pulse would never end.
    if (IsFlamethrower() && m_pulse_state == EPulseState::ready) {
        aimAndFire();
        StartPulseAttack();
    }
}

void DoDamageAoEHelper::StartPulseAttack() {
    m_pulse_state = EPulseState::pulsing;
    m_pulse_sigma_delta = 0;
    m_last_pulse_target_location = m_currentTarget->isobody->position();
}

// --- numbers

float DoDamageAoEHelper::GetRange() const {
    return ec.GetAttackBounds().extents.x + Stat(TagEnum::RANGE);
}

// A level's damage of 200 with a bonus of 130 percent gives 260.
float DoDamageAoEHelper::GetDamage() const {
    return Stat(TagEnum::DAMAGE) * static_cast<float>(GetDamageBonus()) / 100;
}

// A town hall gets the percent of the power plants alone. An air defence adds two boosts: 10 from
// plants, 5 for air defences and 20 for defences in general make 35.
int DoDamageAoEHelper::GetDamageBoost() const {
    int percent = GetPowerPlantBonus();
    if (ec.HasTag(TagEnum::town_hall)) return percent;
    if (ec.HasTag(TagEnum::air_defense)) percent += BoostsInRange::GetAmount(ec, TagEnum::boost_air_defense_damage);
    return percent + BoostsInRange::GetAmount(ec, TagEnum::boost_defensive);
}

// A boost of 20, technologies of 10 and a road bonus of 5 give 135, which WithBattleBonuses then
// adapts to the battle.
int DoDamageAoEHelper::GetDamageBonus(int boost) const {
    const int ofRoad = m_isConnectedToTownHall ? Defence::SumOfBonuses(ec, AREA_ROAD_BONUSES) : 0;
    return WithBattleBonuses(100 + boost + Defence::SumOfBonuses(ec, AREA_DAMAGE_BONUSES) + ofRoad);
}

void DoDamageAoEHelper::OnRoadConnectionBuffAdd(bool showMessage) {
    SetConnected(true, showMessage, AREA_ROAD_BONUSES);
}

void DoDamageAoEHelper::OnRoadConnectionBuffRemove(bool showMessage) {
    SetConnected(false, showMessage, AREA_ROAD_BONUSES);
}

// --- info rows

InfoBarData DoDamageAoEHelper::RangeRow() const {
    // Rounded up for display: 7.2 shows as 8, while the fight uses the exact range.
    const float range = std::ceil(GetRange());
    return Defence::Row("cannon_info_range", Defence::Grouped(range), "icon_action_radius", range, 0);
}

void DoDamageAoEHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const float damage = GetDamage(), period = Stat(TagEnum::ATTACK_SPEED) / 10;
    // Fractions are cut off: 130 damage every 1.5 seconds shows as 86. Without a period or damage
    // the list gets no rows at all, not even the range.
    const int dps = period > 0 ? engine::RoundTowardZero(damage / period) : 0;
    if (dps <= 0) return;
    // The colour marks boosts from buildings and power plants; technologies alone don't cause it.
    const auto text = [isBoosted = GetDamageBoost() > 0](int amount) {
        return isBoosted ? Defence::Colored(UIMarkup::bonusColor, Defence::Grouped(amount)) : Defence::Grouped(amount);
    };
    if (ec.HasTag(TagEnum::healer)) {
        list.push_back(Defence::Row("action_sub_dps_heal", text(dps), "icon_action_heals", dps, dps + 1));
    } else {
        list.push_back(AreaDamageTypeRow());
        list.push_back(Defence::Row("action_sub_dps", text(dps), "icon_action_dps", dps, dps + 1));
    }
    // The damage of a whole pulse, with one hit per PULSE_RATE: 20 damage over 2 seconds at 0.1
    // gives 400.
    const int ofPulse = engine::RoundTowardZero(damage * GetPulseDuration() / PULSE_RATE);
    if (IsFlamethrower() && ofPulse > 0)
        list.push_back(Defence::Row("action_sub_dot", text(ofPulse), "icon_action_dps", ofPulse, 0));
    list.push_back(RangeRow());
}

void DoDamageAoEHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const float damage = GetDamage(), period = Stat(TagEnum::ATTACK_SPEED) / 10;
    const auto perSecond = [period](float amount) { return period > 0 ? engine::RoundTowardZero(amount / period) : 0; };
    const int dps = perSecond(damage);
    // Both figures are cut to whole numbers before subtracting, so the shown value plus the change
    // is the next level's value. With 100 damage, 20 more at the next level and a period of 2, it
    // is 60 - 50 = 10.
    const int change = perSecond(damage + static_cast<float>(ec.GetNextLevelAmount(TagEnum::DAMAGE))) - dps;
    if (change <= 0) return;
    const int highest = perSecond(static_cast<float>(ec.GetMaxLevelAmount(TagEnum::DAMAGE)));
    list.push_back(Defence::Row("action_sub_dps", Defence::Grouped(dps), "icon_action_dps", dps, highest));
    // Has to come before the next push_back, as it changes the last row of the list.
    list.back().changedAmount = Defence::Grouped(change);
    list.push_back(RangeRow());
    list.push_back(AreaDamageTypeRow());
}

REGISTER_HELPER(DoDamageAoEHelper, DoDamageAoEHelperConfig);

}  // namespace game
