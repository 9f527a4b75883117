/*
 * Runs the museum window, either for a museum entity or for a spied player's data. Show and
 * ShowReadOnly set the wing and the mode, then UpdateUI redraws: ReadArtifacts fetches the owner's
 * artifacts, PlaceArtifacts spreads them over slots and sorts these into m_slotControllers, and
 * CheckNotifs sets the arrows. Scrolling and arrows use indexes into that sorted list, so it has
 * to be rebuilt before they run. Show and SwitchWing therefore call UpdateUI before AutoScroll.
 */
#include "progression/museum/windows/MuseumWinController.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/lifecycle/UtilMemory.h"
#include "battle/replay/SpyReportUtils.h"
#include "battle/session/windows/BattleUI.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/war/WorldWarMgr.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// Holds text keys, not finished texts; they go through GetWithLoc when they are used.
struct MuseumWingLook {
    const char *title, *subtitle, *buffs;
    engine::Color curtain;
};

// By MuseumWing.
constexpr MuseumWingLook WING_LOOKS[] = {
    {},
    {"museum_peace_title", "museum_active_exhibitions_title", "active_buffs_help_text", {0.62f, 0.3f, 0.22f, 1}},
    {"museum_war_title", "museum_war_wing_subtitle_default", "active_buffs_help_war_text", {0.2f, 0.32f, 0.52f, 1}}};

// The wing's number is the index, with no range check. The blank entry at 0 keeps the two wings at
// 1 and 2, so the table has to follow the enum's order, and a new wing needs its own entry.
const MuseumWingLook& LookOf(MuseumWing wing) {
    return WING_LOOKS[static_cast<size_t>(wing)];
}

MuseumWing OtherWing(MuseumWing wing) {
    return wing == MuseumWing::PEACE ? MuseumWing::WAR : MuseumWing::PEACE;
}

const MuseumExhibitionsConfig& Exhibitions() {
    return *Main::gameConfig().museumExhibitionsConfig;
}

// Open exhibits first, then the others as the museum's levels will open them.
bool IsExhibitBefore(const MuseumExhibitSlotController* a, const MuseumExhibitSlotController* b) {
    // If just one of the two is locked, the unlocked one comes first, whether or not an artifact
    // stands in it.
    if (a->IsLocked() != b->IsLocked()) return b->IsLocked();
    const auto &first = a->GetPlace(), &second = b->GetPlace();
    // Among locked places a required level of 3 comes before 7. Equal levels compare as neither
    // before the other, and the stable sort then keeps the order in which they were built.
    if (a->IsLocked())
        return Exhibitions().GetMuseumReq(first.category, first.index, first.wing) <
               Exhibitions().GetMuseumReq(second.category, second.index, second.wing);
    if (first.category == second.category) return first.index < second.index;
    return Exhibitions().PlaceOf(first.category, first.wing) < Exhibitions().PlaceOf(second.category, second.wing);
}

// A missing gate and one that isn't constructed yet lead to the same message.
void OpenAllianceWindow() {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    if (gate && gate->IsConstructed()) return WinMgr::ShowAllianceManagerWin();
    GlobalMessage::Add(std::string(UIMarkup::errorColor) + MiscMessageMgr::GetWithLoc("museum_war_wing_need_repair"));
}

}  // namespace

void MuseumWinController::Init() {
    WindowController::Init();
    // This is the template that PlaceArtifacts copies; the copies are switched on one by one
    // there.
    exhibitSlot->SetActive(false);
    totalBuffsWin->Init();
    upgradeMaterialsWin->Init();
    // Takes the index member by reference and sets it to -1 before scrolling, so a second tap does
    // nothing until CheckNotifs finds a target again. With 7 stored, it scrolls to 7 and leaves -1
    // behind.
    const auto jump = [this](int& index) {
        if (index >= 0) ScrollTo(std::exchange(index, -1));
    };
    Util::OnTap(wingButton, "museum_win_wing_click", [this] { SwitchWing(OtherWing(m_wing)); });
    Util::OnTap(infoButton, "museum_win_info_click",
                [] { WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::MUSEUM, ""); });
    Util::OnTap(inventoryButton, "museum_win_inventory_click", [this] {
        HideMiscWins();
        WinMgr::ShowArtifactInventoryWin();
    });
    Util::OnTap(craftButton, "artifact_inventory_win_craft_click", [this] {
        HideMiscWins();
        WinMgr::ShowCraftArtifactWin();
    });
    Util::OnTap(fragmentsButton, "artifact_inventory_win_mysterious_fragment_info_click",
                [] { WinMgr::ShowInfoWinTradeItem(TagEnum::MYSTERIOUS_FRAGMENT); });
    Util::OnTap(viewBuffsButton, "museum_win_buffs_click", [this] { ShowBuffs(); });
    Util::OnTap(spyBuffsButton, "museum_win_spy_buffs_click", [this] { ShowBuffs(); });
    // Toggles the panel, and refreshes its content only when it has just been opened.
    Util::OnTap(upgradeMaterialsButton, "museum_win_upgrade_mats_button_click", [this] {
        engine::SceneObject& panel = upgradeMaterialsWin->Object();
        panel.SetActive(!panel.IsActiveSelf());
        if (panel.IsActiveSelf()) upgradeMaterialsWin->UpdateUI();
    });
    Util::OnTap(notifLeft, "museum_win_notif_left_click", [this, jump] { jump(m_openLeftIndex); });
    Util::OnTap(notifRight, "museum_win_notif_right_click", [this, jump] { jump(m_openRightIndex); });
    Util::OnTap(allianceButton, "museum_win_alliance_click", OpenAllianceWindow);
    ArtifactPanels::OnBackdropTap(Object(), [this] { HideMiscWins(); });
    // The arrows depend on what is in view, so they are worked out again whenever the row moves.
    exhibitScroll->OnMove = [this](engine::Vector3) { CheckNotifs(); };
}

// Drops the shown artifacts and the read-only mode. The player model is tested because the window
// may be disabled when there is none.
void MuseumWinController::OnDisable() {
    WindowController::OnDisable();
    HideMiscWins();
    m_activeArtifacts.clear();
    m_isReadOnly = false;
    if (Main::pm()) Main::pm()->CheckConditionalSaleStatus();
}

void MuseumWinController::Close() {
    // While a leveling request is held the window stays open and the player is asked to wait.
    if (ArtifactRequests::leveling.IsHeld())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("settings_please_wait"));
    DBG::AddEventHistory("museum_win_close_click");
    // Read before closing, because OnDisable resets the flag.
    const bool wasReadOnly = m_isReadOnly;
    // Taken out of the member first, so it can't run twice, and a callback that shows the museum
    // again can store a new one without losing it.
    const auto onComplete = std::exchange(m_onComplete, nullptr);
    WindowController::Close();
    if (wasReadOnly) return;
    Util::WaitForNextFrame([] { Util::OnLowMemoryNotification(); });
    if (onComplete) onComplete();
}

void MuseumWinController::HideMiscWins() {
    upgradeMaterialsWin->Object().SetActive(false);
    totalBuffsWin->Hide();
}

// --- what it shows

bool MuseumWinController::CanEnterWing() const {
    // Judges m_wing, so callers set the wing first and undo it on a refusal. Despite being const
    // it has an effect: a refusal shows a message.
    if (m_wing != MuseumWing::WAR || GlobalVars::EnableMuseumWarWing) return true;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("artifact_war_wing_disabled"));
    return false;
}

void MuseumWinController::Show(EntityController& museum, MuseumWing wing, std::function<void()> onComplete) {
    m_museum = &museum;
    m_wing = wing;
    m_onComplete = std::move(onComplete);
    // Has to be cleared before UpdateUI, since ReadArtifacts leaves the data alone in read-only
    // mode.
    m_isReadOnly = false;
    SetReadOnlyUI(false);
    HideMiscWins();
    // A disabled war wing falls back to the peace wing, so the window opens in either case.
    if (!CanEnterWing()) m_wing = MuseumWing::PEACE;
    UpdateUI(true);
    AutoScroll(nullptr);
    // In the peace wing, the sequence that draws attention to the war wing is tried only while
    // this stat is still zero.
    const bool hasSeenWarWing = Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_WW_WING_INTRO) > 0;
    if (m_wing == MuseumWing::WAR)
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_WW_WING_INTRO, "WW_Wing_Intro");
    else if (!hasSeenWarWing)
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_WW_WING_ATTENTION, "WW_Wing_Attention");
}

void MuseumWinController::ShowReadOnly(int32_t museumLevel, const std::vector<ArtifactPtr>& activeArtifacts,
                                       const MuseumUtils::BonusArtifacts& bonusArtifacts,
                                       const std::string& playerName) {
    // There is no museum entity behind this view. With the reference null and the flag set,
    // ReadArtifacts returns early and can't replace the data passed in here.
    m_museum = nullptr;
    m_onComplete = nullptr;
    m_wing = MuseumWing::WAR;
    m_isReadOnly = true;
    m_museumLevel = museumLevel;
    m_activeArtifacts = activeArtifacts;
    m_bonusArtifacts = bonusArtifacts;
    HideMiscWins();
    SetReadOnlyUI(true);
    const auto shown = static_cast<int32_t>(activeArtifacts.size());
    const int32_t all = SpyReportUtils::GetTotalNumArtifactExhibits();
    // The casts avoid integer division: 6 of 24 gives 0.25. A total of zero gives an empty bar
    // instead of a division by zero.
    spyProgressBar->SetValue(all > 0 ? static_cast<float>(shown) / static_cast<float>(all) : 0);
    spyProgressLabel->SetText(MiscMessageMgr::GetWithLoc("spy_progress_bar", shown, all));
    spyNameLabel->SetText(MiscMessageMgr::GetWithLoc("spy_museum_player", BattleUI::SafeName(playerName)));
    UpdateUI(false);
    exhibitScroll->ResetPosition();
}

void MuseumWinController::SetReadOnlyUI(bool readOnly) {
    spyContainer->SetActive(readOnly);
    normalButtons->SetActive(!readOnly);
    wingButton->SetActive(!readOnly);
}

// The new wing is put in place before the check, which looks at m_wing, and the former one comes
// back on a refusal. The AutoScroll call with null can't lead back here, because only an artifact
// makes it change wings.
void MuseumWinController::SwitchWing(MuseumWing wing) {
    const MuseumWing before = std::exchange(m_wing, wing);
    if (!CanEnterWing()) {
        m_wing = before;
        return;
    }
    HideMiscWins();
    UpdateUI(true);
    AutoScroll(nullptr);
    if (m_wing == MuseumWing::WAR) RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_WW_WING_INTRO, "WW_Wing_Intro");
}

void MuseumWinController::ReadArtifacts() {
    if (!m_museum || m_isReadOnly) return;
    // The artifacts come from the museum's own player model, not from Main::pm().
    const ServerModel& owner = m_museum->pm->sm;
    m_activeArtifacts = owner.GetActiveArtifacts(m_wing, ArtifactCategory::ALL, ArtifactRegion::ALL);
    m_bonusArtifacts = owner.GetBonusArtifacts();
    m_museumLevel = m_museum->GetLevel();
}

// With false the stored artifacts are drawn again as they are. The fragment and inventory counts
// belong to the local player, even when the museum is somebody else's.
void MuseumWinController::UpdateUI(bool refreshActiveArtifacts) {
    if (refreshActiveArtifacts) ReadArtifacts();
    const MuseumWingLook& look = LookOf(m_wing);
    SetTitle(MiscMessageMgr::GetWithLoc(look.title));
    curtain->SetColor(look.curtain);
    wingButtonLabel->SetText(MiscMessageMgr::GetWithLoc(LookOf(OtherWing(m_wing)).title));
    joinAllianceContainer->SetActive(!m_isReadOnly && m_wing == MuseumWing::WAR && Main::pm()->GetClanId2() == -1);
    fragmentsLabel->SetText(Util::FormatItemCount(Main::pm()->GetTotalStat(TagEnum::MYSTERIOUS_FRAGMENT)));
    const size_t news = Main::pm()->sm.GetUpgradedArtifacts().size();
    inventoryNotif->SetActive(news > 0);
    inventoryNotifLabel->SetText(std::to_string(news));
    UpdateSubtitle();
    PlaceArtifacts();
    CheckNotifs();
}

// --- the exhibits

// Each artifact goes to the next place of its exhibition, and the places that are left follow empty.
void MuseumWinController::PlaceArtifacts() {
    // One entry for each slot to show, with a null artifact for an empty place.
    std::vector<std::pair<ArtifactPtr, MuseumExhibitSlotController::Place>> places;
    // Counts the places used per category, which is also the index of the next free one: with two
    // taken, the next artifact gets index 2 and the count becomes 3.
    SmallerDictionary<ArtifactCategory, int32_t> taken;
    const auto add = [&](const ArtifactPtr& artifact, ArtifactCategory category) {
        places.push_back({artifact, {category, m_wing, taken.GetOrAdd(category)++, m_museumLevel, m_isReadOnly}});
    };
    const auto& exhibits = Exhibitions().GetAllExhibitsForWing(m_wing);
    for (const ArtifactPtr& artifact : m_activeArtifacts) {
        // The bonus artifacts take part in choosing the exhibition, so the category used here
        // comes from this lookup and not straight from the artifact.
        const ArtifactCategory category = MuseumUtils::GetExhibitCategoryForArtifact(*artifact, m_bonusArtifacts);
        // Artifacts beyond the number of exhibits are left out of the row.
        if (taken.GetOrAdd(category) < Exhibitions().GetNumExhibits(category, m_wing)) add(artifact, category);
    }
    // Fills up to the number of level requirements: with three of them and one artifact placed,
    // empty places 1 and 2 follow. A disabled category gets no empty places. Every add raises the
    // count, so the loop ends.
    for (const auto& [category, exhibition] : exhibits)
        while (!MuseumUtils::IsExhibitCategoryDisabled(category) &&
               taken.GetOrAdd(category) < std::ssize(exhibition.museumReqs))
            add(nullptr, category);

    while (std::cmp_less(exhibitGrid->ChildCount(), places.size())) engine::AddChild(*exhibitGrid, *exhibitSlot);
    m_slotControllers.clear();
    // The grid grows when needed but doesn't shrink; copies beyond the number of places are
    // switched off and kept for later.
    for (int i = 0; i < exhibitGrid->ChildCount(); ++i) {
        engine::SceneObject* object = exhibitGrid->Child(i);
        object->SetActive(std::cmp_less(i, places.size()));
        if (!object->IsActiveSelf()) continue;
        auto* slot = object->GetComponent<MuseumExhibitSlotController>();
        slot->Show(places[static_cast<size_t>(i)].first, places[static_cast<size_t>(i)].second);
        // The first test matters: an empty slot and an unset mark are both null, and comparing
        // them alone would make empty slots glow.
        slot->SetGlow(slot->GetArtifact() && slot->GetArtifact() == m_marked);
        m_slotControllers.push_back(slot);
    }
    // Stable, so places that compare equal keep the order they were built in.
    std::ranges::stable_sort(m_slotControllers, IsExhibitBefore);
    // Guided sequences point at an exhibit by its place in the row.
    for (size_t i = 0; i < m_slotControllers.size(); ++i) {
        engine::SceneObject& object = m_slotControllers[i]->Object();
        // Going upwards from 0 means that moving one slot doesn't disturb those already placed,
        // and the unused copies end up behind them.
        object.SetSiblingIndex(static_cast<int>(i));
        // Slot 3 gets the prefix "03_" and slot 12 gets "12_". Show has just set the name anew, so
        // prefixes don't pile up from one redraw to the next.
        object.SetName((i < 10 ? "0" : "") + std::to_string(i) + "_" + object.Name());
    }
    exhibitGrid->GetComponent<engine::Arrangement>()->Reposition();
}

// Once the exhibits are in their places.
void MuseumWinController::ScrollTo(int index) {
    constexpr float BEFORE = 0.4f;  // exhibits
    exhibitScroll->ResetPosition();
    // The wait gives the layout a frame to settle. The window may be gone or hidden by then, hence
    // the weak reference and the check.
    Util::WaitForNextFrame([self = engine::Ref(this), index] {
        if (!self || !self->IsShown()) return;
        const float width = self->exhibitGrid->GetComponent<engine::Grid>()->cellWidth;
        const float all = self->exhibitScroll->ContentRect().width,
                    seen = self->exhibitScroll->GetPanel()->LocalRect().width;
        // Leaves a bit of the previous exhibit in view. For index 5 and a width of 200 this is
        // 920; with 3000 of content and 1000 visible the share is 920 / 2000 = 0.46. Index 0 gives
        // -80, which is clamped to 0.
        const float x = (static_cast<float>(index) - BEFORE) * width;
        // Content that fits the view has nothing to scroll, and the test also avoids dividing by
        // zero.
        self->exhibitScroll->SetShare(all > seen ? std::clamp(x / (all - seen), 0.0f, 1.0f) : 0, 0);
        self->CheckNotifs();
    });
}

void MuseumWinController::AutoScroll(const ArtifactPtr& artifact) {
    // Switching rebuilds the slots, so it has to precede the search. If the wing is refused, the
    // artifact isn't found and the row goes to its start.
    if (artifact && artifact->Wing() != m_wing) SwitchWing(artifact->Wing());
    const auto target = std::ranges::find_if(m_slotControllers, [&](const MuseumExhibitSlotController* slot) {
        return artifact ? slot->GetArtifact() == artifact : slot->IsOpen();
    });
    // Kept so that PlaceArtifacts can restore the glow after a redraw; a null artifact clears it.
    m_marked = artifact;
    for (MuseumExhibitSlotController* slot : m_slotControllers)
        slot->SetGlow(artifact && slot->GetArtifact() == artifact);
    if (target == m_slotControllers.end()) return ScrollTo(0);
    ScrollTo(static_cast<int>(target - m_slotControllers.begin()));
}

// Arrows lead to open exhibits that are out of sight.
void MuseumWinController::CheckNotifs() {
    const engine::Panel* panel = exhibitScroll->GetPanel();
    const engine::Rect view = panel->LocalRect();
    m_openLeftIndex = m_openRightIndex = -1;
    // In read-only mode the loop doesn't run, so both indexes stay -1 and the arrows are hidden.
    for (size_t i = 0; !m_isReadOnly && i < m_slotControllers.size(); ++i) {
        if (!m_slotControllers[i]->IsOpen()) continue;
        const float x = panel->Object().InverseTransformPoint(m_slotControllers[i]->Object().Position()).x;
        // The left side keeps the first match and the right side the last, so both arrows lead to
        // the outermost open exhibit: with 1 and 2 off to the left and 7 and 9 off to the right,
        // they lead to 1 and 9.
        if (x < view.x && m_openLeftIndex < 0) m_openLeftIndex = static_cast<int>(i);
        if (x > view.XMax()) m_openRightIndex = static_cast<int>(i);
    }
    notifLeft->SetActive(m_openLeftIndex >= 0);
    notifRight->SetActive(m_openRightIndex >= 0);
}

void MuseumWinController::ShowBuffs() {
    // Artifacts without unlocked modifiers would give an empty list, so a message takes the place
    // of the panel.
    const bool hasBonuses = std::ranges::any_of(
        m_activeArtifacts, [](const ArtifactPtr& artifact) { return artifact->UnlockedModifiers() > 0; });
    HideMiscWins();
    if (hasBonuses)
        return totalBuffsWin->Show(m_activeArtifacts, MiscMessageMgr::GetWithLoc(LookOf(m_wing).buffs), m_isReadOnly);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(m_isReadOnly ? "spy_player_has_no_active_benefits"
                                                               : "artifact_modifier_list_empty_text"));
}

void MuseumWinController::UpdateSubtitle() {
    // The peace wing ignores the war state and so gets its default subtitle.
    const WorldWarState state = m_wing == MuseumWing::WAR ? WorldWarMgr::GetState() : WorldWarState::NONE;
    const std::string text =
        state == WorldWarState::BATTLE_DAY
            ? MiscMessageMgr::GetWithLoc("museum_war_wing_subtitle_war_day", WorldWarMgr::GetWarDayTimeRemainingText())
        : state == WorldWarState::PLANNING_DAY ? MiscMessageMgr::GetWithLoc("museum_war_wing_subtitle_plan_day",
                                                                            WorldWarMgr::GetPlanDayTimeRemainingText())
                                               : MiscMessageMgr::GetWithLoc(LookOf(m_wing).subtitle);
    subtitleLabel->SetText(text);
}

// Only these two states put a remaining time in the subtitle, so only they need it written again
// as time passes.
void MuseumWinController::FixedUpdate() {
    const WorldWarState state = m_wing == MuseumWing::WAR ? WorldWarMgr::GetState() : WorldWarState::NONE;
    if (state == WorldWarState::BATTLE_DAY || state == WorldWarState::PLANNING_DAY) UpdateSubtitle();
}

REGISTER_WINDOW(MuseumWinController);

}  // namespace game
