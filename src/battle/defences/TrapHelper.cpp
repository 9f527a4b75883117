/*
 * Keeps a trap's state, saved form, looks and numbers. A string state machine drives it: the idle
 * tick looks for units, entering the fire state runs the trap's effects, and entering the spent
 * state uncovers it. The display, the save and the battle counter read the state machine's
 * nextState, so a change shows there before the next tick. Range, damage and the other figures are
 * worked out anew on each call from the trap's stats and its owner's bonuses, and the firing code
 * relies on them.
 */
#include "battle/defences/TrapHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/defences/DefenceRules.h"
#include "battle/session/BattleMgr.h"
#include "config/bxml/UtilBXml.h"
#include "core/io/JsonValue.h"
#include "engine/graphics/Particles.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"

namespace game {

namespace {

// These keys are part of the save format: GetSaveObject writes them and LoadObject reads them
// back, so renaming one loses that value from existing saves.
constexpr const char *TRAP_STATE_KEY = "nextState", *TRAP_BATTLES_KEY = "battlesSinceTriggered";
constexpr Defence::TagBonus TRAP_RANGE_BONUSES[] = {{TagEnum::trap_air, TagEnum::TECH_SAM_BATTERY_RANGE_BONUS}};
constexpr Defence::TagBonus TRAP_SLOW_BONUSES[] = {
    {TagEnum::trap_caltrops, TagEnum::TECH_DECEPTION_CALTROP_SLOW_BONUS}};
constexpr Defence::TagBonus TRAP_AMBUSH_BONUSES[] = {
    {TagEnum::trap_ambush, TagEnum::TECH_DECEPTION_AMBUSH_TRAP_BONUS},
    {TagEnum::trap_afv, TagEnum::TECH_TRAP_AFV_SPAWN_TROOP_BONUS},
};

// In a world war every attacker meets the traps armed.
bool AreTrapsAtWar() {
    return !Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar();
}

}  // namespace

TrapHelperConfig::TrapHelperConfig(const BXmlNode& node)
    : ignoreReveal(Util::BXmlBool(node, "ignoreReveal", false)),
      defenderType(Util::BXmlTagEnumNoEdit(node, "defenderType")),
      targetType(Util::BXmlTagEnum(node, "targetType", TagEnum::ground_unit)),
      particleFx(Util::BXmlTagEnumNoEdit(node, "particleFx")),
      arcAngle(Util::BXmlInt(node, "arcAngle", 0)) {
    // When a kind is listed twice the first entry wins: amounts of 2 and then 3 for the same
    // building leave 2.
    for (const BXmlNode& spawner : node.FindChild("defenderSpawners").FindChildren("building")) {
        const TagEnum kind = Util::BXmlTagEnumNoEdit(spawner, "tag");
        if (!defenderSpawners.ContainsKey(kind)) defenderSpawners.Set(kind, Util::BXmlInt(spawner, "amount", 0));
    }
    for (const BXmlNode& particle : node.FindChild("particles").FindChildren("particle"))
        particlesByLevel.Set(Util::BXmlInt(particle, "level", 0), Util::BXmlTagEnumNoEdit(particle, "name"));
}

// A level without a particle is a normal answer here; the trap's own GetParticle is the one that
// logs it.
TagEnum TrapHelperConfig::GetParticle(int level) const {
    const TagEnum* particle = particlesByLevel.Find(level);
    return particle ? *particle : TagEnum::NULL_TAG;
}

const TrapHelperConfig& TrapHelper::Config() const {
    return *ec.c->trapHelperConfig;
}

// --- life

void TrapHelper::InitOnceOnCreateNew() {
    m_stateMachine.Register(STATE_IDLE, StateMachine::ON_ENTER, [this] { ec.UpdateDisplay(); });
    // Traps at a peaceful home or under upgrade stay idle, because this search is what moves them
    // to the fire state.
    m_stateMachine.Register(STATE_IDLE, StateMachine::ON_TICK, [this] {
        if (!Main::IsAtPeacefulHome() && !ec.IsUpgrading()) SearchForEnemy();
    });
    m_stateMachine.Register(STATE_FIRE, StateMachine::ON_ENTER, [this] { OnFire(); });
    m_stateMachine.Register(STATE_SPENT, StateMachine::ON_ENTER, [this] { Reveal(); });
}

// Puts the trap back to armed and forgets its last battle. The slow and damage reduction flags are
// not touched here; OnAddedToSimulation clears them.
void TrapHelper::Reset() {
    m_stateMachine.nextState = STATE_IDLE;
    m_stateMachine.ReenterCurrentState();
    m_spawnedDefenders.clear();
    m_buffedTargets.clear();
    m_currentTarget = m_decoyEntity = nullptr;
    m_hightlight = m_disarmHighlight = nullptr;
    m_totalDamageDealt = 0;
    m_rearmCostTotal = m_battlesSinceTriggered = 0;
    m_bDisarmed = false;
}

void TrapHelper::OnAddedToSimulation() {
    m_shouldSlow = m_shouldDamageReduction = false;
    // The owner sees the traps at home, while in battle they start out hidden until Reveal shows
    // them.
    if (ec.display) Main::IsAtPeacefulHome() ? ec.display->Show() : ec.display->Hide();
    // Counts the multiplayer attacks that a trap enters already spent. OnFire sets the count to 0,
    // so two such attacks after the one in which it fired give 2.
    if (IsTrapSpent() && Main::IsInMultiplayerPlayerAttack()) {
        ++m_battlesSinceTriggered;
        Main::UpdateEntity(ec);
    }
    // Makes the trap an area-effect source, which is what lets SearchForEnemy and DoDamage ask for
    // the receivers in its range. The range is passed as it stands at this moment.
    Defence::Watch(ec, Config().targetType, 0, GetRange());
}

void TrapHelper::OnRemovedFromSimulation() {
    HideRearmBubble();
    m_guitarPick = nullptr;
    ShowLight(TagEnum::NULL_TAG);
}

void TrapHelper::SimTick() {
    if (ec.IsInAttackMode()) m_stateMachine.Tick();
    if (ec.HasTag(TagEnum::trap_ambush_air) && Main::IsAtPeacefulHome() && ec.TotalParticlesTracked() == 0)
        ec.UpdateDisplay();  // brings its light back
    UpdateRearmBubble();
}

JsonValue TrapHelper::GetSaveObject() {
    // A trap caught in the fire state is saved as spent, so loading can't fire it again or hand it
    // back armed. At war it is saved as idle instead.
    const std::string_view state = !IsTrapFired()    ? m_stateMachine.nextState
                                   : AreTrapsAtWar() ? STATE_IDLE
                                                     : STATE_SPENT;
    return JsonValue::MakeMap({{TRAP_STATE_KEY, std::string(state)}, {TRAP_BATTLES_KEY, m_battlesSinceTriggered}});
}

// A trap is armed unless the save marks it as spent.
void TrapHelper::LoadObject(const JsonValue& save) {
    constexpr int MOST_BATTLES = 1'000'000;
    // The count is held between 0 and the limit, so a saved -5 becomes 0 and 2,000,000 becomes
    // 1,000,000.
    m_battlesSinceTriggered = std::clamp(save[TRAP_BATTLES_KEY].ToInt(m_battlesSinceTriggered), 0, MOST_BATTLES);
    // Any state text other than the spent one, including the fire state, loads as idle.
    const bool isSpent = save[TRAP_STATE_KEY].ToText() == STATE_SPENT && !AreTrapsAtWar();
    m_stateMachine.nextState = isSpent ? STATE_SPENT : STATE_IDLE;
    m_stateMachine.ReenterCurrentState();
}

// --- looks

void TrapHelper::UpdateDisplay(bool) {
    const int level = ec.InSimulation ? ec.GetLevel() : std::max(ec.GetLevel(), 1);  // while it is being placed
    // Spent is tested before fired. A level 3 trap shows "level_3" while armed, "level_3_fire"
    // once fired and "level_3_sprung" when spent.
    ec.ShowDisplayState("level_" + std::to_string(level) + (IsTrapSpent() ? "_sprung" : IsTrapFired() ? "_fire" : ""));
    ec.UpdateSecondaryDisplay();
    if (ec.HasTag(TagEnum::trap_ambush_air) && ec.InSimulation)
        ShowLight(IsTrapSpent() ? TagEnum::Red_Light : IsTrapFired() ? TagEnum::Yellow_Light : TagEnum::Green_Light);
}

// The light hangs on the display, and is hidden with it.
void TrapHelper::ShowLight(TagEnum light) {
    // All three lights are stopped first so that at most one burns; NULL_TAG just puts them out.
    for (TagEnum other : {TagEnum::Green_Light, TagEnum::Yellow_Light, TagEnum::Red_Light}) ec.StopParticle(other);
    if (light != TagEnum::NULL_TAG) ec.PlayParticle(light);
}

void TrapHelper::Reveal() {
    if (ec.display) ec.display->Show();
    ec.UpdateDisplay();
}

bool TrapHelper::DoesIgnoreReveal() const {
    return (ec.HasTag(TagEnum::trap_ambush_air) && OwnerTotal(TagEnum::TECH_GCI_RADAR_SATELLITES_BONUS) > 0) ||
           Config().ignoreReveal;
}

void TrapHelper::Disarm() {
    // Only the first call reveals the trap, though SearchForEnemy may call this on every tick
    // while a disarming unit stands in range.
    if (!std::exchange(m_bDisarmed, true)) Reveal();
}

// The glow is created once and kept in the caller's reference, then shown again on later calls.
// Once it exists, another glowType doesn't replace it, and an empty one still shows it.
void TrapHelper::ShowGlow(engine::Ref<engine::SceneObject>& glow, const std::string& glowType) {
    if (!glow && !glowType.empty()) {
        glow = EntityFactory::createSpriteByConfig(glowType);
        if (!glow) return;
        glow->SetLocalPosition({IsoTransform::iso2Screen(ec.isobody->position()).XY(), 0});
        BattleMgr::AddHighlight(*glow);
    }
    if (!glow) return;
    glow->SetActive(true);
    engine::ParticleEmitter::PlayAll(*glow);
}

void TrapHelper::GiveHighlight(const std::string& glowType) {
    ShowGlow(m_hightlight, glowType);
}

void TrapHelper::HideHighlight() {
    if (m_hightlight) m_hightlight->SetActive(false);
}

void TrapHelper::GiveDisarmHighlight(const std::string& glowType) {
    HideHighlight();
    ShowGlow(m_disarmHighlight, glowType);
}

// --- numbers

int TrapHelper::Stat(TagEnum stat) const {
    return ec.GetStats().Get(stat);
}

float TrapHelper::GetRange() const {
    return static_cast<float>(Stat(TagEnum::RANGE) + Defence::SumOfBonuses(ec, TRAP_RANGE_BONUSES));
}

// Every percentage is taken of the base damage, so bonuses add up and don't compound. Each share
// is rounded by itself, half to even: at base 10, two war bonuses of 25 percent give 2 each, for
// 14 in all and not 15.
int TrapHelper::GetDamage() const {
    const int base = Stat(TagEnum::DAMAGE);
    const auto share = [&](TagEnum percent) {
        return engine::RoundHalfEven(static_cast<float>(OwnerTotal(percent)) / 100 * static_cast<float>(base));
    };
    int damage = base;
    if (ec.HasTag(TagEnum::trap_spike_pit))
        damage += share(TagEnum::TECH_DECEPTION_SPIKE_TRAP_DAMAGE_BONUS);
    else if (ec.HasTag(TagEnum::trap_air))
        damage += share(TagEnum::TECH_DECEPTION_SAM_BATTERY_ATTACK_BONUS);
    if (AreTrapsAtWar())
        damage += share(TagEnum::alliance_perk_war_building_hp_and_damage) + share(TagEnum::TECH_WAR_TRAP_DAMAGE_BONUS);
    return damage;
}

int TrapHelper::GetAmbush() const {
    return Stat(TagEnum::AMBUSH) + Defence::SumOfBonuses(ec, TRAP_AMBUSH_BONUSES);
}

int TrapHelper::GetAmbusherLevel() const {
    // A stat of 0 still gives level 1 defenders.
    return std::max(1, Stat(TagEnum::DEFENDER_LEVEL));
}

int TrapHelper::GetSlow() const {
    return Stat(TagEnum::SLOW) + Defence::SumOfBonuses(ec, TRAP_SLOW_BONUSES);
}

float TrapHelper::GetAttackSpeedBonus() const {
    // The stat is subtracted here but added for movement: 25 gives a factor of 0.75 for attack
    // speed and 1.25 for movement speed.
    return static_cast<float>(100 - Stat(TagEnum::ATTACK_SPEED)) / 100;
}

float TrapHelper::GetMovementSpeedBonus() const {
    return static_cast<float>(100 + Stat(TagEnum::MOVEMENT_SPEED)) / 100;
}

REGISTER_HELPER(TrapHelper, TrapHelperConfig);

}  // namespace game
