/*
 * Runs a unit's life from creation through pooled reuse, entry into the simulation, fixed steps,
 * damage and death. The constructor builds the helper objects, InitOnceOnCreateNew reads the tags
 * that fix the unit's kind, and Reset blanks its state before another life. OnAddedToSimulation
 * then loads the level's stats, settles the side and fills the health, in that order, because the
 * health is worked out from the stats. From there SimTick drives the current behaviour and
 * UpdateHealth applies hits and healing, both only while m_inSimulation is set. OnDeath takes the
 * unit out and then tells its factory, its master and the battle records.
 */
#include "battle/combat/TroopHelper.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/ai/ParatrooperTroopUnitHelper.h"
#include "battle/ai/TroopAI.h"
#include "battle/ai/TroopHelper_AwayHelper.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopHelper_HomeHelper.h"
#include "battle/combat/CombatProgress.h"
#include "battle/combat/TroopAttackHelper.h"
#include "battle/combat/TroopAuraHelper.h"
#include "battle/combat/UtilCombatVisuals.h"
#include "battle/session/BattleMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/ArmySettings.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/effects/ParticleEffectsMgr.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

// A unit's life and health.
namespace game {

TroopHelperConfig::TroopHelperConfig(const BXmlNode& node)
    : nationSpecific(Util::BXmlBool(node, "nationSpecific", false)),
      nationLevel(Util::BXmlInt(node, "nationLevel", 0)),
      attackAnimations(Util::BXmlInt(node, "attackAnimations", 0)),
      ai(Util::BXmlTagEnumNoEdit(node, "ai")) {}

// Both configurations start on the shared default, so the stat getters work before the first
// look-up.
TroopHelper::TroopHelper(EntityController& entity)
    : EntityHelper(entity),
      m_levelConfig(TroopLevelConfig::gDefault()),
      m_levelConfigDualAttack(TroopLevelConfig::gDefault()),
      m_hasDualAttack(ec.HasTag(TagEnum::dual_attack)) {
    // This helper and the aura stay null for units of other kinds, so later uses have to test
    // them.
    if (ec.IsParatrooper()) m_paratrooperHelper = std::make_unique<ParatrooperTroopUnitHelper>(ec);
    if (ec.HasTag(TagEnum::has_troop_aura)) m_troopAuraHelper = std::make_unique<TroopAuraHelper>(ec, *this);
    m_attackHelper = std::make_unique<TroopAttackHelper>(*this);
    m_homeStateMachineHelper = std::make_unique<TroopHelper_HomeHelper>(*this);
    // The away helper is handed the attack helper, so that one must exist first.
    m_attackStateMachineHelper = std::make_unique<TroopHelper_AwayHelper>(*this, *m_attackHelper);
    // Comes once both behaviours exist: m_currentStateMachineHelper starts null, and SimTick calls
    // it without a test.
    SetAttackMode(false);
}

// Defined here because the unique_ptr members need the complete helper types, which the header
// only declares.
TroopHelper::~TroopHelper() = default;

// Reset does not read these tags again, so they have to hold for as long as the object is reused.
// Tags that may change during a life are left to ReadRoles.
void TroopHelper::InitOnceOnCreateNew() {
    m_isAirBarracksTroop = ec.HasTag(TagEnum::air_barracks_troop);
    m_isBarracksTroop = ec.HasTag(TagEnum::barracks_troop);
    m_isOilBarracksTroop = ec.HasTag(TagEnum::oil_barracks_troop);
    m_isMercenaryTroop = ec.HasTag(TagEnum::mercenary);
    m_isGeneral = ec.HasTag(TagEnum::general);
    m_isCommando = ec.HasTag(TagEnum::uses_commando_AI);
    m_isSpy = ec.HasTag(TagEnum::spy);
    isHealer = ec.HasTag(TagEnum::healer);
    m_isDecoy = ec.HasTag(TagEnum::decoy_troop);
    m_isAirHoverUnit = ec.HasTag(TagEnum::heli);
    m_shouldSnapToCamp = ec.HasTag(TagEnum::should_snap_to_camp);
    m_ignoresLibraryTechs = ec.HasTag(TagEnum::ignore_library_techs);
    m_isSupportHelicopter = ec.HasTag(TagEnum::support_heli);
    ReadRoles();
}

// The tags that a conversion or a switch to the defence may change.
void TroopHelper::ReadRoles() {
    isOnDefense = ec.HasTag(TagEnum::defender);
    isOnOffense = ec.HasTag(TagEnum::player_troop);
    isBatteringRam = ec.HasTag(TagEnum::can_sap);
    usesPlaneAI = ec.HasTag(TagEnum::plane_ai);
    m_sneaksThroughGates = ec.HasTag(TagEnum::sneaks_through_gates);
}

// On a missing level both pointers still get the default, so only the return value tells the
// caller that there is no configuration.
bool TroopHelper::FetchLevelConfigs() {
    const auto config = TroopConfig::GetLevelConfig(ec.entityId, ec.GetNation(), ec.GetLevel());
    m_levelConfig = config ? config : TroopLevelConfig::gDefault();
    m_levelConfigDualAttack = config ? config->dualAttack : TroopLevelConfig::gDefault();
    return config != nullptr;
}

// Nothing of the last life may remain, or a replay would depend on what the pool holds.
void TroopHelper::Reset() {
    m_level = 1;
    FetchLevelConfigs();
    ReadRoles();
    // With no health, IsDead() is true from here until FillHealthOnEntry has run.
    m_health = m_startingDamagePercent = burstAttacksRemaining = m_remainingPopCap = 0;
    m_maxHealthInBattle.reset();
    m_attackTime = 0;
    m_generalHealthUpdateThreshold = 100;
    m_status = {};
    m_weakening.Reset();
    if (m_paratrooperHelper) m_paratrooperHelper->Reset();
    m_canSurvive = m_usedBatteringRamSkill = m_isMinionInReplay = false;
    cachedSpeedValid = useMeleeMode = useCastOnAttackVariants = isDualAttackCurrentlyOn = false;
    splashRadiusBonus = 0;
    spreadRadius = 1;
    m_currentHelicopterMode = EHelicopterMode::None;
    m_defaultDeployTarget = nullptr;
    // Set already here, before entry, because UpdateHealth and StartSuppression ignore a unit
    // whose flag is off.
    m_inSimulation = true;
    m_attackers.clear();
    SetMaster(nullptr);
    m_summoningEntity = TagEnum::NULL_TAG;

    m_attackStateMachineHelper->Reset();
    m_homeStateMachineHelper->Reset();
    m_attackHelper->Reset();
    if (m_troopAuraHelper) m_troopAuraHelper->Reset();
    SetAttackMode(false);
}

void TroopHelper::OnAddedToSimulation() {
    m_inSimulation = true;
    // Looked up again because the level may have been set since Reset. Without a configuration the
    // unit leaves at once and none of the steps below run.
    if (!FetchLevelConfigs()) return ec.RemoveFromSimulation();  // the look-up has logged it
    // A minion that appears after its master has been converted changes sides too, with the
    // master's own reductions.
    const TroopHelper* master = m_master ? m_master->GetTroopHelper() : nullptr;
    if (master && master->GetIsConverted()) {
        SwitchToDefense();
        DoConvert(master->GetConvertReductionAttackSpeed(), master->GetConvertReductionHealth());
    }
    // The conversion above swaps tags, so the role flags are taken from them once more.
    ReadRoles();
    if (!m_ignoresLibraryTechs && ec.HasTag(TagEnum::heavytank))
        splashRadiusBonus = static_cast<float>(OwnerTotal(TagEnum::TECH_HEAVY_TANK_SPLASH_DAMAGE_RADIUS_BONUS));
    FillHealthOnEntry();
    m_attackHelper->OnAddedToSimulation();
    AI().OnAddedToSimulation();
    if (PlainConfig().moveSpeed > 0) ec.isobody->SetSpeed(PlainConfig().moveSpeed);
    // A melee radius of 0 means that there is none, and the attack radius with its bonuses is used
    // instead.
    spreadRadius = meleeAttackRadius() > 0 ? meleeAttackRadius() : GetAttackRadius();
    ShowOnEntry();
    // Has to follow FillHealthOnEntry, which would overwrite any health set earlier.
    if (!Main::IsAtPeacefulHome()) BattleMgr::UpdateReturnedUnitHealth(ec);
    if (m_master) m_master->OnMinionSpawn(ec);
    if (m_troopAuraHelper) m_troopAuraHelper->OnAddedToSimulation();
    BattleMgr::CheckAddToTroopNetwork(ec);
}

// The flat bonus is stored before GetMaxHealth is asked, because away from home that call keeps
// its first result and a later bonus would go unnoticed.
void TroopHelper::FillHealthOnEntry() {
    m_upgradeLevel = ec.GetLevel();
    m_flatBonusHP = ec.pm ? TroopConfig::GetFlatHPBonus(*ec.pm, ec.entityId, ec.pm->GetNation(), m_upgradeLevel) : 0;
    SetMaxHealth(engine::RoundTowardZero(PlainConfig().maxHealth));
    health(GetMaxHealth());
    // At 30 percent a unit with 1000 health is sent -300 and starts with 700. The percentage was
    // cut to a whole number when it was set, so anything below 1 does nothing.
    if (m_startingDamagePercent >= 1) ec.UpdateHealth(-(static_cast<float>(m_startingDamagePercent) / 100 * health()));
}

void TroopHelper::ShowOnEntry() {
    if (!ec.display) return;
    if (m_isGeneral && ec.IsInAttackMode()) {
        ec.Object().SetLocalPosition({});
        ParticleEffectsMgr::Play(TagEnum::general_summon, ec);
        ec.display->ShowGeneralGlow();
        ec.display->ShowGeneralLevel(ec.GetLevel());
    }
    Util::ShowSideColor(ec);
    ec.display->ShowShadow();
    if (PlainConfig().persistentBattleFx != TagEnum::NULL_TAG && !Main::IsAtPeacefulHome())
        Util::ShowBuffEffect(ec, PlainConfig().persistentBattleFx, true);
}

void TroopHelper::SimTick() {
    if (!m_inSimulation) return;
    // The clock moves first, so the behaviour and the expiry checks below see the same time.
    m_attackTime += Main::FIXED_UPDATE_TIME;
    // A knocked-back unit stands still while its clock and effects run on. A dead one is ticked
    // all the same, so that a knockback can't hold up what its behaviour does about the death.
    if (!IsBeingKnockedBack() || IsDead()) m_currentStateMachineHelper->SimTick();
    if (!m_attackers.empty()) RetargetNextAttacker();
    // Expiry comes after the behaviour, so an effect still counts in the step in which it runs
    // out.
    EndExpiredEffects();
    UpdateEnrage();
    if (m_troopAuraHelper) m_troopAuraHelper->SimTick();
}

void TroopHelper::OnRemovedFromSimulation() {
    m_inSimulation = false;
    CheckAndStopAllBuffs();
    ec.Object().SetActive(false);
}

// --- health

float TroopHelper::GetMaxHealth() const {
    // Away from home the first result is kept, so code that changes the base, the flat bonus, the
    // owner or the side must reset m_maxHealthInBattle.
    if (m_maxHealthInBattle) return *m_maxHealthInBattle;
    const float base = maxHealth();
    // With a base of 1000, a bonus of 20 percent gives 1200 and a flat bonus of 50 makes it 1250.
    // A bonus of -30 gives 700, or MAX_DEBUFF_AMOUNT percent of the base if that is more. The flat
    // part is added afterwards and is never scaled.
    const float boosted = std::max((GetHealthBonus() + 100) * base / 100, GlobalVars::MAX_DEBUFF_AMOUNT / 100 * base);
    const auto total = static_cast<float>(engine::RoundTowardZero(boosted + static_cast<float>(m_flatBonusHP)));
    if (!Main::IsAtPeacefulHome()) m_maxHealthInBattle = total;
    return total;
}

void TroopHelper::SetMaxHealth(int amount) {
    m_maxHealth = amount;
    m_maxHealthInBattle.reset();
}

void TroopHelper::UpdateHealth(float delta, bool) {
    // Invulnerability turns healing away as well as damage.
    if (!m_inSimulation || IsInvulnerable()) return;
    // Protection of 0.25 turns -100 into -75. Healing passes unchanged.
    const float amount = delta < 0 && m_status.protection.isOn ? (1 - m_status.protectionValue) * delta : delta;
    const float most = GetMaxHealth();
    if (Main::IsInRealMultiplayerPlayerAttack()) {  // a challenge costs no troops, and doesn't count
        // Only healing that fits is counted: 80 points for a unit at 950 of 1000 count as 50.
        if (amount > 0)
            CombatProgress::Count(TagEnum::event_heal_troops,
                                  engine::RoundTowardZero(std::min(amount, most - health())));
        else if (amount < 0 && ec.HasTag(TagEnum::defender))
            CombatProgress::Count(TagEnum::event_damage_defenders_and_buildings,
                                  engine::RoundTowardZero(std::min(-delta, health())));
    }
    // The setter cuts towards zero, so at 100 health a hit of 0.5 leaves 99, while healing of 0.5
    // is lost. There is no lower bound here, and health may go below zero.
    health(std::min(health() + amount, most));
    if (m_isGeneral && Main::ShouldSaveInBattle()) RecordGeneralHealth();
}

// About once for each quarter of its health, so that a battle that is cut off still costs the general's rest.
void TroopHelper::RecordGeneralHealth() {
    constexpr int PERCENT_BETWEEN_RECORDS = 25;
    const int percent = engine::RoundTowardZero(health() / GetMaxHealth() * 100);
    // The threshold starts at 100, so 99 percent is recorded and the next record waits for less
    // than 75. A dead general is recorded whatever the threshold is.
    if (!ec.pm || (percent >= m_generalHealthUpdateThreshold && m_health > 0)) return;
    // Falls by one step for each record, even after a deep hit: a drop from 100 to 20 percent is
    // recorded now and again on the next calls.
    m_generalHealthUpdateThreshold -= PERCENT_BETWEEN_RECORDS;
    ec.pm->battleConsumptionHistory.UpdateGeneralHealthPercents(ec.entityId, percent);
    Main::SavePlayerModel();
}

// --- death

void TroopHelper::OnDeath() {
    ec.ChangeDisplayState(TagEnum::die);
    ec.RemoveFromSimulation();
    BattleMgr::CheckRemoveFromTroopNetworks(ec);
    if (ec.HasTag(TagEnum::defender)) {
        if (ec.m_creatingFactory) ec.m_creatingFactory->OnDefenderDeath(ec);
        BattleMgr::RecordDefenderDeath(ec);
    }
    if (ec.HasTag(TagEnum::player_troop)) BattleMgr::RecordTroopDeath(ec);
    // DoConvert has already reported a converted unit to its master as lost, and a second report
    // would count it twice.
    if (m_master && !GetIsConverted()) m_master->OnMinionDeath(ec);
    AI().OnDeath();
    ec.AttackLimiterReset();
    CastSpellOnDeath();
}

// A summoning tactic is cast at the level that the unit's configuration names, any other at the attacker's level.
void TroopHelper::CastSpellOnDeath() {
    const TagEnum name = castOnDeathSpell(), requirement = castOnDeathSpellRequirement();
    const SpellConfig* spell = name != TagEnum::NULL_TAG ? SpellConfig::Get(name) : nullptr;
    if (!spell || (requirement != TagEnum::NULL_TAG && OwnerTotal(requirement) < 1)) return;
    const bool isHeavyTank = ec.entityId == TagEnum::heavytank || ec.entityId == TagEnum::defender_heavytank;
    // Heavy tanks need this technology in addition to the requirement named in their
    // configuration.
    if (isHeavyTank && OwnerTotal(TagEnum::TECH_GIVE_HEAVY_TANK_MACHINE_GUNNERS_ON_DEATH) < 1) return;

    const SpellLevelConfig* firstLevel = spell->GetSpellLevel(1);
    // One effect of another type is enough to make this false. It is true when the spell has no
    // first level or that level has no effects.
    const bool onlySummons =
        !firstLevel || std::ranges::all_of(firstLevel->GetSpellEffects(ec.pm), [](const SpellEffectConfig* effect) {
            return effect->type == "summon" || effect->type == "artifact_summon";
        });
    const int spellLevel = onlySummons ? castOnDeathSpellLevel() : SpellMgr::GetSpellLevel(name, true);
    SpellMgr::CastUnitSpell(name, spellLevel, ec.isobody->position(), nullptr, &ec,
                            onlySummons && !spell->forceNonInstant, true);
}

// --- selection

void TroopHelper::Select() {
    // The pick is kept between selections and attached anew only if it is gone or now belongs to
    // another entity.
    if (!m_readyToFirePick || !m_readyToFirePick->IsOf(ec))
        m_readyToFirePick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Battle);
    if (m_readyToFirePick) Util::EnableGameObject(&m_readyToFirePick->Object());
}

void TroopHelper::Unselect() {
    // A pick that has moved on to another unit must stay visible there.
    if (m_readyToFirePick && m_readyToFirePick->IsOf(ec)) Util::DisableGameObject(&m_readyToFirePick->Object());
}

REGISTER_HELPER(TroopHelper, TroopHelperConfig);

}  // namespace game
