/*
 * Holds what building weapons share: a clock, the lockdown and suppression timed by it, the choice
 * of projectile by level, and the bonuses on damage. SetLockdown and SetSuppressed note the
 * clock's present value, and AdvanceClock ends each effect once its duration has passed; its
 * result tells the derived weapon whether it may act in this step. WithBattleBonuses takes a
 * percentage gathered elsewhere, adds what the owner, the attacker and a war contribute, and
 * applies the lower limit last.
 */
#include "battle/defences/Weapon.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "progression/museum/UtilArtifacts.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"

namespace game {

namespace {

constexpr Defence::TagBonus WEAPON_COALITION_BONUSES[] = {
    {TagEnum::defensive, TagEnum::boost_coalition_defensive_building_attack},
    {TagEnum::tower_air, TagEnum::boost_coalition_air_defense_attack},
};

}  // namespace

ProjectilesByLevel::ProjectilesByLevel(const BXmlNode& helper, std::string_view element) {
    // An entry without a level is stored with 0, which For() skips.
    for (const BXmlNode& entry : helper.FindChildren(element))
        m_entries.emplace_back(Util::BXmlInt(entry, "level", 0), Util::BXmlTagEnumNoEdit(entry, "name"));
}

// Picks the highest entry that isn't above the building's level: with entries for 1, 5 and 10,
// level 7 gets that of 5. The entries need no sorting, and of two with the same level the later
// one wins.
TagEnum ProjectilesByLevel::For(const EntityController& building) const {
    const int level = building.GetLevel();
    const std::pair<int, TagEnum>* best = nullptr;
    for (const auto& entry : m_entries)
        if (entry.first > 0 && entry.first <= level && (!best || entry.first >= best->first)) best = &entry;
    if (best) return best->second;
    DBG::Log("No valid projectile found for: Level {0}{1}", DBG::ERROR, DBG::System, level, building.Name());
    return TagEnum::NULL_TAG;
}

WeaponConfig::WeaponConfig(const BXmlNode& node)
    : projectilesByLevel(node, "projectile"),
      targetType(Util::BXmlTagEnum(node, "targetType", TagEnum::ground_unit)),
      damageBonusTarget(Util::BXmlTagEnum(node, "damageBonusTarget", TagEnum::NULL_TAG)),
      damageBonusAmount(Util::BXmlFloat(node, "damageBonusAmount", 0)) {}

float WeaponConfig::DamageAgainst(const EntityController& target, float damage) const {
    return damageBonusAmount > 0 && target.HasTag(damageBonusTarget) ? damage * damageBonusAmount : damage;
}

// The start times and durations can keep old values: they matter only while a flag is set, and
// setting it writes them anew.
void Weapon::Reset() {
    m_attackTime = m_sigmaDelta = m_damageDealt = 0;
    m_lockdown = m_suppressed = m_isConnectedToTownHall = false;
    m_currentTarget = nullptr;
}

void Weapon::SetLockdown(bool onOff, double duration) {
    m_lockdown = onOff;
    if (!onOff) return;
    // A new lockdown replaces a running one instead of extending it: 5 seconds set at clock 10 end
    // at 15.
    m_startLockdownTime = m_attackTime;
    m_durationLockdown = static_cast<float>(duration);
}

void Weapon::SetSuppressed(double duration, int amount) {
    m_suppressed = true;
    m_startSuppressedTime = m_attackTime;
    m_durationSuppressed = static_cast<float>(duration);
    // Slowed() multiplies the attack period by this amount, so 2 turns 1.5 seconds into 3.
    m_suppressedAmount = amount;
    ec.PlayParticle(TagEnum::building_suppressed);
}

void Weapon::EndSuppression() {
    // AdvanceClock calls this in every step after the duration has passed; the exchange makes sure
    // that the particle is stopped just once.
    if (std::exchange(m_suppressed, false)) ec.StopParticle(TagEnum::building_suppressed);
}

bool Weapon::AdvanceClock() {
    // The clock must advance during a lockdown too, or the lockdown would never run out.
    m_attackTime += Main::FIXED_UPDATE_TIME;
    if (m_attackTime - m_startSuppressedTime >= m_durationSuppressed) EndSuppression();
    if (m_attackTime - m_startLockdownTime >= m_durationLockdown) m_lockdown = false;
    return !m_lockdown;
}

float Weapon::UsablePeriod(float period) {
    if (period > 0) return period;
    DBG::Log("****fire rate zero will cause infinite loop, something's very wrong****");
    return 1;
}

float Weapon::Stat(TagEnum stat) const {
    return static_cast<float>(ec.GetStats().Get(stat));
}

int Weapon::GetPowerPlantBonus() const {
    return Defence::SumOfPowerPlants(ec, TagEnum::power_plant_damage, TagEnum::power_plant_damage_boosted);
}

// Each fractional artifact bonus is cut to a whole number before it is added. Starting from 20, an
// artifact bonus of 10.9 gives 30, and an attacker's reduction of 12.5 then leaves 18. At a
// peaceful home only the owner's artifacts count.
int Weapon::WithBattleBonuses(int percent) const {
    percent += engine::RoundTowardZero(Util::GetArtifactDamageBonus(ec.pm, ec.entityId, &ec));
    if (!Main::IsAtPeacefulHome()) {
        if (Main::ShouldApplyCoalitions()) percent += Defence::SumOfBonuses(ec, WEAPON_COALITION_BONUSES);
        percent -=
            engine::RoundTowardZero(Util::GetArtifactDamageReduction(BattleMgr::GetAttackerModel(), ec.entityId, &ec));
        if (BattleMgr::IsWorldWar()) {
            percent += OwnerTotal(TagEnum::alliance_perk_war_building_hp_and_damage) +
                       OwnerTotal(TagEnum::alliance_perk_war_base_building_damage);
            if (ec.HasTag(TagEnum::tower_silo))
                percent += OwnerTotal(TagEnum::TECH_WAR_DEFENSIVE_MISSILE_SILO_DAMAGE_BONUS);
        }
    }
    // A lower limit only: if it is -50, a sum of -70 becomes -50, while high sums pass unchanged.
    return std::max(percent, engine::RoundTowardZero(GlobalVars::MAX_DEBUFF_AMOUNT));
}

void Weapon::SetConnected(bool connected, bool showMessage, std::span<const Defence::TagBonus> bonuses) {
    // Set before the early return, so that connections made silently or while the world is being
    // populated count as well.
    m_isConnectedToTownHall = connected;
    if (!showMessage || GlobalVars::inMapEditorMode || !GlobalVars::isWorldFinishedPopulating) return;
    std::string text;
    for (const auto& [tag, stat] : bonuses) {
        // Bonuses that don't concern this building or that the owner lacks are left out. If none
        // remain, no bubble text appears.
        if (!ec.HasTag(tag) || OwnerTotal(stat) <= 0) continue;
        text += std::string(connected ? UIMarkup::greenColor : UIMarkup::errorColor) + (connected ? "+ " : "- ") +
                Defence::Percent(OwnerTotal(stat)) + " ";
    }
    if (!text.empty()) ec.AddBubbleText(text + MiscMessageMgr::GetWithLoc("radar_tech_damage_bonus"));
}

}  // namespace game
