/*
 * Runs one slot of the deployment tray, which can hold troops, a general, a tactic, a rally, a
 * missile launcher, a general's ability or a whole allied force. Set gives the slot its kind and
 * resets all state; nearly every other method then branches on that kind. The slot keeps two
 * numbers: what is left to deploy, refreshed by UpdateCount, and who is alive on the field,
 * refreshed by FixedUpdate. Launchers stand apart: Update counts them down, and OnClickHandler
 * fires them once.
 */
#include "battle/session/windows/DeployTroopsSlotController.h"

#include <fmt/format.h>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/BattleWinController.h"
#include "battle/session/windows/SpellSlotController.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/ArmySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

const engine::TemplateComponent<DeployTroopsSlotController> s_deploySlot("DeployTroopsSlotController");

constexpr engine::Color SLOT_ALIVE{1, 0.94f, 0.24f}, SLOT_ALIVE_WITH_BONUS{0.43f, 0.94f, 0.24f},
    SLOT_NONE_LEFT{0.6f, 0.6f, 0.6f, 0.8f}, SLOT_AMOUNT{1, 0.988f, 0.835f}, SLOT_GREY{0.5f, 0.5f, 0.5f},
    SLOT_AIR_FRAME{0.6f, 0.9f, 1};

// Minions and escorts belong to their master's slot.
template <class Fits>
int32_t CountTrayUnits(const Fits& fits) {
    // Empty entries in the active list are skipped before the predicate reads the entity id.
    return static_cast<int32_t>(std::ranges::count_if(BattleMgr::GetActiveTroopList(), [&](const auto& unit) {
        return unit && fits(unit->entityId) && !unit->IsMinionInReplay() && !unit->HasTroopMaster();
    }));
}

void ShowSlotNumber(engine::Label& label, bool isShown, int32_t number) {
    label.SetText(isShown ? std::to_string(number) : std::string());
}

bool MayLaunchMissiles() {
    // The window is asked for without loading it; while there is none, missiles may not be
    // launched and the countdown in Update stands still.
    const BattleWinController* hud = WinMgr::battleWin(Load::Never);
    return hud && hud->CanLaunchMissile();
}

}  // namespace

void DeployTroopsSlotController::Reset() {
    Set(Kind::Empty, TagEnum::NULL_TAG, 0);
}

// Slots are reused, so everything left from the previous kind must be cleared here. The kind, type
// and level come first because the count, the sprite and the labels are all derived from them.
void DeployTroopsSlotController::Set(Kind kind, TagEnum type, int32_t level) {
    m_kind = kind;
    m_type = type;
    m_level = level;
    m_isSelected = m_isDisabled = m_isDropped = m_justFinishedCooldown = m_missileLaunched = m_isLauncherReady = false;
    m_storedAlive = 0;
    // The count has to be read after m_isDropped is cleared; otherwise an allied force put into a
    // reused slot would count as already deployed.
    m_count = ReadCount();
    // The handle also holds a launcher's delayed change of sprite, so stopping it keeps that
    // change from reaching the slot's next kind.
    m_flash.Stop();
    airReturnAnimation->SetActive(false);
    Object().SetName(kind == Kind::Empty           ? "empty"
                     : kind == Kind::MercenaryArmy ? "mercenary_army"
                     : kind == Kind::DonatedTroops ? "donated_troops"
                                                   : ToText(type));
    // Exactly one of the three containers is active for any kind; the default one also serves an
    // empty slot.
    m_missileSiloContainer->SetActive(kind == Kind::Launcher);
    m_generalSpellContainer->SetActive(kind == Kind::Ability);
    m_defaultContainer->SetActive(kind != Kind::Launcher && kind != Kind::Ability);
    UpdateSprite();
    UpdateUI();
}

void DeployTroopsSlotController::SwitchToGeneralAbility(TagEnum ability) {
    // A null ability is logged and the slot keeps its present content.
    if (ability == TagEnum::NULL_TAG) {
        return DBG::Log("DeployTroopsSlotController.SwitchToGeneralAbility(): dtsc {0} passed null ability", DBG::ERROR,
                        DBG::Main, Name());
    }
    Set(Kind::Ability, ability);
    BattleUI::Pop(*m_generalSpellContainer);
}

void DeployTroopsSlotController::Disable() {
    m_isDisabled = true;
    UpdateUI();
}

TagEnum DeployTroopsSlotController::spellTag() const {
    // For kinds that cast nothing, such as troops and generals, the result is NULL_TAG, which
    // UpdateUI takes as having no cooldown to show.
    const bool casts =
        m_kind == Kind::Rally || m_kind == Kind::Launcher || m_kind == Kind::Tactic || m_kind == Kind::Ability;
    return casts ? m_type : TagEnum::NULL_TAG;
}

bool DeployTroopsSlotController::IsAirUnit() const {
    return m_kind == Kind::Troop && TroopConfig::IsAir(m_type);
}

void DeployTroopsSlotController::SetSelected(bool selected) {
    m_isSelected = selected;
    UpdateUI();
}

void DeployTroopsSlotController::MarkDropped() {
    // Only the flag changes here. The count of an allied force drops to 0 at the next UpdateCount.
    m_isDropped = true;
}

int32_t DeployTroopsSlotController::ReadCount() const {
    switch (m_kind) {
        case Kind::Launcher:
        case Kind::Tactic:
            return Main::pm()->GetSpellCount(m_type);
        case Kind::Troop:
        case Kind::General:
            return TroopMgr::GetTroopCount(m_type);
        case Kind::MercenaryArmy:
            // As a number this is 1 while the army can still be sent and 0 afterwards. A marker in
            // the world counts as sent even if this slot was not marked as dropped.
            return !m_isDropped && !TagQuery::First(TagEnum::mercenary_army_marker);
        case Kind::DonatedTroops:
            return !m_isDropped;
        default:
            return 0;
    }
}

bool DeployTroopsSlotController::UpdateCount() {
    // The stored count is replaced and the result tells whether it changed; redrawing is left to
    // the caller.
    const int32_t before = std::exchange(m_count, ReadCount());
    return before != m_count;
}

int32_t DeployTroopsSlotController::GetActiveTroopCount(TagEnum kind) {
    return CountTrayUnits([kind](TagEnum unit) { return unit == kind; });
}

int32_t DeployTroopsSlotController::CountAlive() const {
    switch (m_kind) {
        case Kind::Troop:
        case Kind::General:
            return GetActiveTroopCount(m_type);
        case Kind::MercenaryArmy:
            return CountTrayUnits(&TroopConfig::IsMercenary);
        case Kind::DonatedTroops:
            return BattleMgr::GetActiveDonatedCount();
        case Kind::Tactic:
            // A tactic counts the units it has summoned that are still active. Kinds without units
            // of their own fall through to 0.
            return BattleMgr::GetActiveSummonedCount(m_type);
        default:
            return 0;
    }
}

bool DeployTroopsSlotController::IsAvailable() const {
    // A rally has no stock, and ReadCount gives 0 for it, so only its cooldown matters. A tactic
    // needs both stock and a finished cooldown.
    if (m_kind == Kind::Rally || m_kind == Kind::Tactic)
        return (m_kind == Kind::Rally || m_count > 0) && !SpellMgr::OnCooldown(m_type);
    // Owning a transport is not enough: at least one of that type must also be deployable now.
    if (m_kind == Kind::Troop && Util::IsTransportType(m_type))
        return m_count > 0 && BattleMgr::IsAnyTransportDeployable(m_type);
    return m_count > 0;
}

void DeployTroopsSlotController::UpdateSprite() {
    switch (m_kind) {
        case Kind::Empty:
            return m_picture->Clear();
        case Kind::Rally:
            return m_picture->Show(SpellSlotController::GetImageId(m_type));
        case Kind::Tactic:
            return m_picture->ShowTactic(m_type, Main::pm()->GetSpellLevel(m_type));
        case Kind::Troop:
        case Kind::General:
            return m_picture->ShowUnit(m_type, m_level);
        case Kind::MercenaryArmy:
            return m_picture->Show("mercenary_army");
        case Kind::DonatedTroops:
            return m_picture->Show(Main::pm()->IsInAlliance() ? Main::pm()->GetAllianceCrestSprite()
                                                              : "donated_troops");
        case Kind::Ability:
            Extensions::SetUISpriteNameUsingXmlId(m_spellSprite, ToText(m_type));
            // If there is no "_dead" sprite for the ability, the ordinary one stands in for it.
            if (!Extensions::SetUISpriteNameUsingXmlId(m_spellDisabledSprite, ToText(m_type) + "_dead", true))
                Extensions::SetUISpriteNameUsingXmlId(m_spellDisabledSprite, ToText(m_type));
            return SetSpriteRadialFill(1);
        case Kind::Launcher:
            // A launcher starts its full wait again whenever it is set, and shows its dead sprite
            // until Update finds the timer at zero.
            m_missileLaunchTimer = GetMissileLaunchWaitTime();
            m_missileSiloCountdownLabel->SetColor({});
            m_missileSiloEffectContainer->SetActive(false);
            return ShowLauncher("_dead");
    }
}

void DeployTroopsSlotController::UpdateUI() {
    SpellSlotController::ShowSelection(*m_selectedSprite, m_isSelected);
    // Only the selection applies to a launcher, whose look is driven by Update and OnClickHandler.
    // An ability shows a radial fill instead of counts, so it leaves before the shared part too.
    if (m_kind == Kind::Launcher) return;
    if (m_kind == Kind::Ability) return UpdateAbility();
    const bool isAvailable = IsAvailable();
    m_BackSprite->SetSpriteName(m_kind == Kind::Empty ? "slot"
                                : isAvailable         ? "buildingBackground"
                                                      : "buildingBackgroundDEAD");
    m_BackSprite->SetColor(isAvailable && IsAirUnit() ? SLOT_AIR_FRAME : engine::Color{});
    m_picture->SetTint(isAvailable ? engine::Color{} : SpellSlotController::UNAVAILABLE_TINT);
    m_countLabel->SetColor(isAvailable ? SLOT_AMOUNT : SLOT_GREY);
    const TagEnum tactic = spellTag();
    // This clears the cooldown label for anything not cooling down. It must come before
    // UpdateLabels, which may write the cooldown of a transport into the same label.
    ShowCooldown(tactic != TagEnum::NULL_TAG && SpellMgr::OnCooldown(tactic) ? SpellMgr::CooldownRemaining(tactic) : 0);
    UpdateLabels();
}

void DeployTroopsSlotController::ShowCooldown(double seconds) {
    // Rounding up turns 2.3 seconds into 3, so the label does not reach zero before the cooldown
    // is over.
    m_cooldownLabel->SetText(seconds > 0 ? UIMarkup::GetTimeString(std::ceil(seconds)) : std::string());
}

void DeployTroopsSlotController::UpdateAbility() {
    const SpellConfig* ability = SpellConfig::Get(m_type);
    // A disabled ability, or one without a configuration, is shown with no fill at all.
    if (m_isDisabled || !ability) return SetSpriteRadialFill(0);
    if (ability->cooldown > 0 && SpellMgr::OnCooldown(m_type)) {
        m_justFinishedCooldown = true;
        // The fill grows as the cooldown runs out: with a cooldown of 20 and 5 remaining it is 1 -
        // 5 / 20 = 0.75.
        SetSpriteRadialFill(1 - static_cast<float>(SpellMgr::CooldownRemaining(m_type)) / ability->cooldown);
    } else if (std::exchange(m_justFinishedCooldown, false)) {
        SetSpriteRadialFill(1);
        BattleUI::Pop(*m_generalSpellContainer);
    }
}

// The slot counts what is left in the tray, and after that, in another colour, who is still alive.
void DeployTroopsSlotController::UpdateLabels() {
    m_airDeployedLabel->SetText({});
    if (IsAirUnit()) return UpdateAirLabels();
    // With 3 in the tray and 2 alive the slot shows 3; once the tray is empty it shows 2. A
    // general who is still in the tray shows no number.
    const bool showsCount = m_count > 0 && (m_kind == Kind::Troop || m_kind == Kind::Tactic);
    const bool showsAlive = m_count < 1 && m_kind != Kind::Empty && m_kind != Kind::Rally;
    ShowSlotNumber(*m_countLabel, showsCount, m_count);
    ShowSlotNumber(*m_aliveLabel, showsAlive, m_storedAlive);
    m_aliveLabelback->SetActive(showsCount || showsAlive);
    const bool survives = m_hadDefensiveBonus && (m_kind == Kind::Troop || m_kind == Kind::General);
    // The order of the cases matters: kinds other than troops turn grey at zero even with the
    // defensive bonus, while troops keep a live colour at zero.
    m_aliveLabel->SetColor(m_storedAlive == 0 && m_kind != Kind::Troop ? SLOT_NONE_LEFT
                           : survives                                  ? SLOT_ALIVE_WITH_BONUS
                                                                       : SLOT_ALIVE);
}

// Aircraft come back: the slot counts those that are ready, and beside that those that are away.
void DeployTroopsSlotController::UpdateAirLabels() {
    // For aircraft other than transports, the tray count is what is ready and the living ones are
    // those that are away.
    int32_t ready = m_count, away = m_storedAlive;
    if (Util::IsTransportType(m_type)) {
        away = BattleMgr::GetNumTransportsInCooldown(m_type);
        // With 3 transports alive and 1 cooling down, 2 are ready and 1 is away. With 2 alive and
        // both cooling down none is ready, so the shortest cooldown is shown and the number away
        // is blanked.
        ready = BattleMgr::GetNumTransportsAliveInCombat(m_type) - away;
        if (ready == 0 && away > 0) ShowCooldown(BattleMgr::GetSmallestTransportCooldown(m_type));
        if (ready < 1) away = 0;
    }
    m_aliveLabel->SetText({});
    ShowSlotNumber(*m_countLabel, ready > 0, ready);
    ShowSlotNumber(*m_airDeployedLabel, away > 0, away);
    m_aliveLabelback->SetActive(ready > 0);
}

void DeployTroopsSlotController::FlashSlot() {
    constexpr float FLASH_SECONDS = 0.5f;
    // A flash already under way is not restarted, and an inactive slot does not begin one. The
    // handle is shared with a pressed launcher, so that blocks a flash as well.
    if (m_flash.IsRunning() || !IsActiveAndEnabled()) return;
    airReturnAnimation->SetActive(true);
    m_flash = After(FLASH_SECONDS, [this] { airReturnAnimation->SetActive(false); });
}

void DeployTroopsSlotController::FixedUpdate() {
    if (m_kind == Kind::Empty) return;
    const int32_t alive = CountAlive();
    const bool hasBonus = BattleMgr::GetDefensiveBonus();
    // Redrawing happens only when the number alive or the defensive bonus has changed. Changes in
    // the tray count are not noticed here but through UpdateCount.
    if (alive == m_storedAlive && hasBonus == m_hadDefensiveBonus) return;
    m_storedAlive = alive;
    m_hadDefensiveBonus = hasBonus;
    UpdateUI();
}

double DeployTroopsSlotController::GetMissileLaunchWaitTime() {
    const int32_t bonus = Main::pm()->GetTotalStat(TagEnum::TECH_OFFENSIVE_MISSILE_SILO_COOLDOWN_BONUS);
    // The bonus is a percentage off the wait: a bonus of 20 turns a wait of 50 into 40. The 100.0
    // keeps the division from dropping fractions.
    return (100.0 - bonus) / 100 * GlobalVars::MissileLaunchWaitTime;
}

// The state is a suffix of the sprite's name: empty for ready, "_pressed" during the press and
// "_dead" while waiting or after the launch.
void DeployTroopsSlotController::ShowLauncher(const char* state) {
    const std::string button = m_type == TagEnum::offensive_missile ? "missilesilo_button" : "scud_missile_button";
    Extensions::SetUISpriteNameUsingXmlId(m_missileSiloButtonSprite, button + state);
}

void DeployTroopsSlotController::Update(float seconds) {
    if (m_kind != Kind::Launcher || m_missileLaunched || m_isLauncherReady) return;
    const bool counts = MayLaunchMissiles();
    // Time passes only while the battle window allows launches, and the timer stops at zero
    // instead of going negative.
    if (counts) m_missileLaunchTimer = std::max(0.0, m_missileLaunchTimer - seconds);
    const int32_t shown = engine::RoundHalfAway(m_missileLaunchTimer);
    m_missileSiloCountdownLabel->SetText(fmt::format("{:02}:{:02}", shown / 100, shown % 100));
    if (!counts || m_missileLaunchTimer > 0) return;
    // This flag ends the countdown: later calls return at the top, so the launcher lights up and
    // pops only once.
    m_isLauncherReady = true;
    ShowLauncher("");
    m_missileSiloEffectContainer->SetActive(m_type == TagEnum::offensive_missile);
    BattleUI::Pop(m_missileSiloButtonSprite->Object());
}

void DeployTroopsSlotController::OnClickHandler() {
    constexpr float SECONDS_PRESSED = 0.3f;
    if (m_kind != Kind::Launcher) return;
    if (m_isLauncherReady && !m_missileLaunched && Main::TakesBattleInputs()) {
        // The flag is set before the missile is cast and is cleared only by Set, so further clicks
        // lead to the message below instead of a second launch.
        m_missileLaunched = true;
        ShowLauncher("_pressed");
        // The pressed sprite lasts 0.3 seconds. Keeping the call in m_flash lets Set stop it when
        // the slot changes its kind.
        m_flash = After(SECONDS_PRESSED, [this] { ShowLauncher("_dead"); });
        m_missileSiloEffectContainer->SetActive(false);
        m_missileSiloCountdownLabel->SetColor(SLOT_GREY);
        return Main::CastMissileSpell(m_type);
    }
    // A click that launches nothing gets an answer: deployed if the launcher has fired, otherwise
    // unavailable, which covers both an unfinished countdown and a moment when battle inputs are
    // not taken. The wording is plural when the attacker's launch has more than one missile.
    const bool isPlural = SpellMgr::GetNumMissiles(m_type, *BattleMgr::GetAttackerModel()) > 1;
    const char* const deployed = isPlural ? "input_missiles_deployed" : "input_missile_deployed";
    const char* const unavailable = isPlural ? "input_missiles_unavailable" : "input_missile_unavailable";
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(m_missileLaunched ? deployed : unavailable));
}

}  // namespace game
