/*
 * Fills a fixed pool of tray places and a separate row of tactic buttons, and keeps at most one of
 * them chosen. A tap hands the choice on to TroopMgr, GameInputArbitrator or SpellMgr. Init must
 * run before OnOpen, which indexes the places that Init creates. While the tray is open, Update
 * polls the places for changed counts, and the deploy and death events turn a general's place into
 * its ability and later disable it.
 */
#include "battle/session/windows/DeployTroopsWinController.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/army/TroopTraySortHelper.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/tactics/SpellMgr.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

using TrayKind = DeployTroopsSlotController::Kind;

const engine::TemplateComponent<DeployTroopsWinController> s_deployTroopsWin("DeployTroopsWinController");

// A combat tactic gets a tap text even when isLeft is false; for the others, false picks one of
// the two deployed texts. A tag without a config gives an empty text.
std::string GetTacticInstruction(TagEnum tactic, bool isLeft) {
    const SpellConfig* config = SpellConfig::Get(tactic);
    if (!config) return {};
    const char* id = !isLeft && !config->combatTactic
                         ? (config->summonTroops ? "deploy_troops_deployed" : "deploy_spell_deployed")
                     : config->summonTroops               ? "deploy_tap_troops"
                     : tactic == TagEnum::cavalry_charge  ? "deploy_tap_charge"
                     : tactic == TagEnum::perpetual_rally ? "deploy_tap_rally"
                                                          : "deploy_tap_spell";
    return MiscMessageMgr::GetWithLoc(id, SpellMgr::GetDisplayName(tactic));
}

std::string GetTrayInstruction(const DeployTroopsSlotController& slot) {
    const bool isLeft = slot.GetCount() > 0;
    switch (slot.GetKind()) {
        case TrayKind::DonatedTroops:
            return MiscMessageMgr::GetWithLoc(isLeft ? "deploy_tap_donated" : "deploy_donated_deployed");
        case TrayKind::MercenaryArmy:
            return MiscMessageMgr::GetWithLoc(isLeft ? "deploy_tap_mercs" : "deploy_mercs_deployed");
        case TrayKind::General:
            return MiscMessageMgr::GetWithLoc(isLeft ? "deploy_tap_general" : "deploy_general_deployed",
                                              TroopConfig::GetDisplayName(slot.GetTagType(), slot.GetLevel()));
        case TrayKind::Troop:
            return MiscMessageMgr::GetWithLoc(isLeft ? "deploy_tap_troops" : "deploy_troops_deployed",
                                              TroopConfig::GetDisplayName(slot.GetTagType(), slot.GetLevel()));
        default:
            // An ability reads as left whatever its count, so its text asks for a tap.
            return GetTacticInstruction(slot.spellTag(), isLeft || slot.GetKind() == TrayKind::Ability);
    }
}

TagEnum GetAbilityOfGeneral(TagEnum kind) {
    const auto troop = TroopConfig::Get(kind);
    return troop ? troop->generalAbility : TagEnum::NULL_TAG;
}

}  // namespace

void DeployTroopsWinController::Init() {
    // The 40 places are created once; Reset and FillSlots reuse them, so the click callbacks stay
    // bound to the same objects.
    for (size_t i = 0; i < NUM_SLOTS; ++i) {
        auto* place = engine::AddChild(*grid, *slot)->GetComponent<Slot>();
        m_slotControllers.emplace_back(place);
        Util::SetOnClick(&place->Object(), engine::Callback<>(place, [this, place] {
            DBG::AddEventHistory("deploy_troops_win_info_click: " + place->Name());
            // The slot acts first, since SetSelectedSlot returns early for a launcher. Firing
            // missiles thus leaves the current selection alone.
            place->OnClickHandler();
            SetSelectedSlot(*place);
        }));
    }
    for (const auto& tactic : Main::gameConfig().combatTactics) AddSpell(tactic->name);
    selectedTroopWin->Init();
}

void DeployTroopsWinController::AddSpell(TagEnum tactic) {
    if (tactic == TagEnum::perpetual_rally) return;  // it has the tray's first place
    auto* button = engine::AddChild(*spellGrid, *spellSlot)->GetComponent<SpellSlotController>();
    button->Init(tactic);
    button->Object().SetActive(true);
    m_spellSlotControllers.emplace_back(button);
    Util::SetOnClick(&button->Object(), engine::Callback<>(button, [this, button] {
        DBG::AddEventHistory("deploy_troops_win_info_click: " + button->Name());
        SetSelectedSpellSlot(*button);
    }));
}

void DeployTroopsWinController::OnEnable() {
    BattleMgr::OnTroopDeployedEvent.AddOnce(engine::Bind<&DeployTroopsWinController::HandleOnTroopDeployed>(this));
    BattleMgr::OnTroopDeathEvent.AddOnce(engine::Bind<&DeployTroopsWinController::HandleOnTroopDeath>(this));
}

void DeployTroopsWinController::OnDisable() {
    BattleMgr::OnTroopDeployedEvent.RemoveOwner(this);
    BattleMgr::OnTroopDeathEvent.RemoveOwner(this);
}

// Empties the places without destroying them. With m_filledSlots at 0, AddSlot starts at the first
// place again, and the cleared m_defaultSlot lets FillSlots pick a new one.
void DeployTroopsWinController::Reset() {
    DropSelection();
    for (const auto& place : m_slotControllers) place->Reset();
    m_filledSlots = 0;
    m_defaultSlot = nullptr;
    instructionLabel->SetText({});
}

void DeployTroopsWinController::OnOpen() {
    Reset();
    FillSlots();
    // Shows the filled places plus one empty one, and at least 14 in total: 20 filled places show
    // indexes 0 to 20, while 5 show 0 to 13.
    for (size_t i = 0; i < NUM_SLOTS; ++i)
        m_slotControllers[i]->Object().SetActive(i <= m_filledSlots || i < MIN_NUM_SLOTS);
    for (const auto& button : m_spellSlotControllers) button->UpdateSprite();
    UpdateAllSpellUI();
    clippingWin->ResetPosition();
    // Without a default the choice falls on the place after the rally. If that is empty or a
    // launcher, SetSelectedSlot returns and nothing is selected.
    SetSelectedSlot(m_defaultSlot ? *m_defaultSlot : *m_slotControllers[1]);
    selectedTroopWin->OnOpen();
}

void DeployTroopsWinController::FillSlots() {
    PlayerModel& player = *Main::pm();
    const TagCounts& tactics = player.GetSpellInventory();
    AddSlot(TrayKind::Rally, TagEnum::perpetual_rally);
    for (const TagEnum missile : {TagEnum::offensive_missile, TagEnum::event_offensive_missile})
        if (tactics.Find(missile)) AddSlot(TrayKind::Launcher, missile);

    TroopTraySortHelper sorter;
    for (const TroopModel& entry : TroopMgr::GetTroops()) sorter.AddItemToGroups(entry.troopType, entry);
    // A tactic goes in without a TroopModel, which is how the loop below tells it from a unit.
    // Missiles stay out because their launchers were added above.
    for (const auto& [tactic, count] : tactics)
        if (!SpellMgr::IsOffensiveMissileSpell(tactic)) sorter.AddItemToGroups(tactic, std::nullopt);

    // The donated troops follow the first entry of the army.
    bool isDonatedDue = player.HasDonatedTroops2();
    for (const auto& [kind, entry] : sorter.GetSortedItems()) {
        if (!entry) {
            AddSlot(TrayKind::Tactic, kind);
            continue;
        }
        Slot* last = AddArmySlot(*entry);
        // The donated troops' place replaces the entry's own in last, so when the first army entry
        // is a ground kind, the donated troops become the default choice. An air entry leaves the
        // default to a later ground one.
        if (std::exchange(isDonatedDue, false)) last = AddSlot(TrayKind::DonatedTroops, TagEnum::NULL_TAG);
        if (!m_defaultSlot && !TroopConfig::IsAir(kind)) m_defaultSlot = last;
    }
}

// m_filledSlots is both the count and the next free index, so places fill without gaps.
DeployTroopsSlotController* DeployTroopsWinController::AddSlot(Slot::Kind kind, TagEnum type, int32_t level) {
    if (m_filledSlots == NUM_SLOTS) return nullptr;
    Slot* place = m_slotControllers[m_filledSlots++].Get();
    place->Set(kind, type, level);
    return place;
}

// All mercenaries share one place, stored with NULL_TAG: the first entry creates it and later ones
// return null. FillSlots tolerates null, as m_defaultSlot then stays unset for the next entry.
DeployTroopsSlotController* DeployTroopsWinController::AddArmySlot(const TroopModel& entry) {
    if (entry.numTroops < 1) return nullptr;
    const TagEnum type = TroopConfig::GetType(entry.troopType);
    if (type != TagEnum::mercenary)
        return AddSlot(type == TagEnum::general ? TrayKind::General : TrayKind::Troop, entry.troopType, entry.level);
    return FindSlot(TrayKind::MercenaryArmy) ? nullptr : AddSlot(TrayKind::MercenaryArmy, TagEnum::NULL_TAG);
}

// Kind and type must both match. Leaving out the type finds places set with NULL_TAG, such as the
// mercenaries, but not a troop's place, which carries its own tag.
DeployTroopsSlotController* DeployTroopsWinController::FindSlot(Slot::Kind kind, TagEnum type) const {
    for (const auto& place : m_slotControllers)
        if (place->GetKind() == kind && place->GetTagType() == type) return place.Get();
    return nullptr;
}

// Clears the choice in the tray, among the tactic buttons and in the input together, so that a new
// one never competes with an old one.
void DeployTroopsWinController::DropSelection() {
    if (const auto troops = std::exchange(m_selectedSlot, nullptr)) troops->SetSelected(false);
    if (const auto tactic = std::exchange(m_selectedSpellSlot, nullptr)) tactic->SetSelected(false);
    GameInputArbitrator::SetDonatedTroopsSelected(false);
    GameInputArbitrator::SetMercenaryArmySelected(false);
    GameInputArbitrator::UnselectSpell();
    QueueSpellToCast(TagEnum::NULL_TAG);
}

void DeployTroopsWinController::SetSelectedSlot(Slot& chosen) {
    const TrayKind kind = chosen.GetKind();
    if (!chosen.GetIsEnabled() || kind == TrayKind::Launcher) return;
    const SpellConfig* tactic = SpellConfig::Get(chosen.spellTag());
    // An instant tactic is cast without reaching DropSelection, so whatever was chosen before
    // stays chosen.
    if (tactic && tactic->instantCast) return QueueSpellToCast(tactic->name);
    // Has to precede the lines below, which set the same flags and active spell that it clears.
    DropSelection();
    m_selectedSlot = &chosen;
    chosen.SetSelected(true);
    QueueSpellToCast(chosen.spellTag());
    if (kind == TrayKind::Troop || kind == TrayKind::General) TroopMgr::SetActiveTroopType(chosen.GetTagType());
    GameInputArbitrator::SetDonatedTroopsSelected(kind == TrayKind::DonatedTroops);
    GameInputArbitrator::SetMercenaryArmySelected(kind == TrayKind::MercenaryArmy);
    GameInputArbitrator::ChangeSelection(nullptr, false);
    instructionLabel->SetText(GetTrayInstruction(chosen));
}

void DeployTroopsWinController::SetSelectedSlot(std::string_view name) {
    const auto found =
        std::ranges::find_if(m_slotControllers, [name](const auto& place) { return place->Name() == name; });
    if (found != m_slotControllers.end()) SetSelectedSlot(**found);
}

void DeployTroopsWinController::SetSelectedSpellSlot(SpellSlotController& chosen) {
    if (!chosen.GetIsEnabled()) return;
    DropSelection();
    m_selectedSpellSlot = &chosen;
    chosen.SetSelected(true);
    QueueSpellToCast(chosen.GetName());
    instructionLabel->SetText(GetTacticInstruction(chosen.GetName(), true));
}

void DeployTroopsWinController::UnselectAll() {
    if (m_selectedSlot) m_selectedSlot->SetSelected(false);
}

// NULL_TAG goes through before the config lookup because it means no tactic, and must not be
// logged as an unknown one. An instant tactic is cast here, provided the battle takes input;
// another one becomes the active spell.
void DeployTroopsWinController::QueueSpellToCast(TagEnum tactic) {
    if (tactic == TagEnum::NULL_TAG) return SpellMgr::ActiveSpell(tactic);
    const SpellConfig* config = SpellConfig::Get(tactic);
    if (!config) return DBG::Log("SpellConfig.Get({0}) == null!", DBG::ERROR, DBG::Main, ToText(tactic));
    if (!config->instantCast) return SpellMgr::ActiveSpell(tactic);
    if (!Main::TakesBattleInputs()) return;
    SpellMgr::CastInstantSpell(*config, true);
    if (SpellMgr::IsSingleUseAbility(*config)) DisableGeneralAbility(tactic);
}

int32_t DeployTroopsWinController::GetNumTransportsAliveInCombat() {
    int32_t count = 0;
    for (const TagEnum kind : GlobalVars::airTransportTypes) count += BattleMgr::GetNumTransportsAliveInCombat(kind);
    return count;
}

void DeployTroopsWinController::Update(float) {
    const auto hasChanged = [](const auto& place) { return place->UpdateCount(); };
    // UpdateCount has to run on every place, so this counts the changes. A search that stopped at
    // the first change would leave the later places with old counts.
    const bool countsChanged = std::ranges::count_if(m_slotControllers, hasChanged) > 0;
    if (countsChanged) UpdateInstruction();
    // One more refresh follows the last cooldown, so that its end is drawn.
    const bool wasCooling =
        std::exchange(m_cooldownRefresh, SpellMgr::AnyCooldownActive() || GetNumTransportsAliveInCombat() > 0);
    // If the last cooldown ends in frame 10, m_cooldownRefresh is false but wasCooling is still
    // true, so frame 10 redraws; frame 11 finds both false and returns. Living transports count as
    // a cooldown here.
    if (!countsChanged && !wasCooling && !m_cooldownRefresh) return;
    UpdateAllTroopUI();
    UpdateAllSpellUI();
}

// Reads the counts stored by UpdateCount, so those must be refreshed first. When units are left
// but no place is selected, the label keeps its text.
void DeployTroopsWinController::UpdateInstruction() {
    if (std::ranges::none_of(m_slotControllers, [](const auto& place) { return place->GetCount() > 0; }))
        instructionLabel->SetText(MiscMessageMgr::GetWithLoc("deploy_all_deployed"));
    else if (m_selectedSlot)
        instructionLabel->SetText(GetTrayInstruction(*m_selectedSlot));
}

void DeployTroopsWinController::UpdateAllTroopUI() {
    for (size_t i = 0; i < m_filledSlots; ++i) m_slotControllers[i]->UpdateUI();
}

void DeployTroopsWinController::UpdateAllSpellUI() {
    for (const auto& button : m_spellSlotControllers) button->UpdateUI();
}

void DeployTroopsWinController::FlashUnitSlot(TagEnum kind) {
    if (Slot* place = FindSlot(TrayKind::Troop, kind)) place->FlashSlot();
}

// Works for kinds stored with NULL_TAG, since FindSlot gets no type here.
void DeployTroopsWinController::MarkDropped(Slot::Kind kind) {
    if (Slot* place = FindSlot(kind)) place->MarkDropped();
}

void DeployTroopsWinController::HandleOnTroopDeployed(TagEnum kind) {
    const TagEnum ability = GetAbilityOfGeneral(kind);
    Slot* place = FindSlot(TrayKind::General, kind);
    if (ability == TagEnum::NULL_TAG || !place) return;
    // This general's place stays a general's until the stat reaches 1.
    if (kind == TagEnum::general_kavrel && Main::pm()->GetTotalStat(TagEnum::TECH_KAVREL_SKILL) < 1) return;
    const int32_t level = Main::pm()->GetTroopLevel(kind);
    const auto config = TroopConfig::GetLevelConfig(kind, level);
    if (!config) {
        return DBG::Log("Couldn't get {0}'s TroopLevelConfig for level {1}. Something is likely misconfigured.",
                        DBG::ERROR, DBG::Main, ToText(kind), level);
    }
    // A configured ability level of 0 is raised to 1.
    BattleMgr::GetAttackerModel()->SetSpellLevel(ability, std::max(1, config->abilityLevel));
    // The text is written before the switch, because GetTrayInstruction chooses it by the place's
    // kind, and the fresh count lets it say that the general is deployed. Clearing the pointer
    // keeps later updates from describing the ability as selected.
    if (m_selectedSlot == place) {
        place->UpdateCount();
        UpdateInstruction();
        m_selectedSlot = nullptr;
    }
    place->SwitchToGeneralAbility(ability);
}

// A kind without an ability yields NULL_TAG, which matches no Ability place, as
// HandleOnTroopDeployed never switches one to it.
void DeployTroopsWinController::HandleOnTroopDeath(TagEnum kind) {
    DisableGeneralAbility(GetAbilityOfGeneral(kind));
}

void DeployTroopsWinController::DisableGeneralAbility(TagEnum ability) {
    Slot* place = FindSlot(TrayKind::Ability, ability);
    if (!place) return;
    // Dropping the selection also clears the active spell, which would otherwise outlast its
    // disabled place.
    if (m_selectedSlot == place) DropSelection();
    place->Disable();
}

}  // namespace game
