/*
 * Shows the player's artifacts as a scrolling list, two cards to a cell, and lets some of them be
 * picked and broken down together. Show and SetSort read the owned artifacts anew, sort them into
 * m_artifacts and tell the grid how many cells that makes; the grid then calls back for each cell,
 * which finds its artifacts by position. Break mode lays a second meaning over the same cards: a
 * tap changes m_artifactsToBreak instead of opening an artifact. The list and the cell count have
 * to change together, which is why UpdateArtifacts sets both.
 */
#include "progression/museum/windows/ArtifactInventoryWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/lifecycle/UtilMemory.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/MuseumData.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/ArtifactBreakdown.h"
#include "progression/museum/windows/ArtifactPanels.h"
#include "progression/museum/windows/MuseumWinController.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/info/WinMgrInventory.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

using Inventory = ArtifactInventoryWinController;

// The cell callback in Init asks each cell for this component to reach its two cards.
const engine::TemplateComponent<ArtifactInventoryDuoController> s_artifactDuo("ArtifactInventoryDuoController");

// What each button of the sort menu chooses; a second touch reverses it where there is a reverse.
struct ArtifactSortChoice {
    // Equal values mean that there is no reverse, so a second touch sets the same sort again.
    int first, second;
    const char* history;
};
// An entry belongs to the button at the same position in sortButtons, so both have to keep the
// same order.
constexpr ArtifactSortChoice SORT_CHOICES[] = {
    {Inventory::SORT_NEWEST_TO_OLDEST, Inventory::SORT_OLDEST_TO_NEWEST, "artifact_sort_create_time_click"},
    {Inventory::SORT_QUALITY_HIGH_TO_LOW, Inventory::SORT_QUALITY_LOW_TO_HIGH, "artifact_sort_quality_click"},
    {Inventory::SORT_LEVEL_HIGH_TO_LOW, Inventory::SORT_LEVEL_LOW_TO_HIGH, "artifact_sort_level_click"},
    {Inventory::SORT_CATEGORY, Inventory::SORT_CATEGORY, "artifact_sort_category_click"},
    {Inventory::SORT_WAR, Inventory::SORT_WAR, "artifact_sort_war_click"}};

// The smaller one comes first.
int64_t SortKey(const Artifact& artifact, int sort) {
    // One ascending sort serves all orders, because the descending ones negate their value: levels
    // 3 and 7 become -3 and -7, and 7 comes first.
    switch (sort) {
        case Inventory::SORT_OLDEST_TO_NEWEST:
            return artifact.createTimeSeconds;
        case Inventory::SORT_QUALITY_HIGH_TO_LOW:
            return -static_cast<int64_t>(artifact.quality);
        case Inventory::SORT_QUALITY_LOW_TO_HIGH:
            return static_cast<int64_t>(artifact.quality);
        case Inventory::SORT_LEVEL_HIGH_TO_LOW:
            return -artifact.Level();
        case Inventory::SORT_LEVEL_LOW_TO_HIGH:
            return artifact.Level();
        case Inventory::SORT_CATEGORY:
            return Main::gameConfig().museumExhibitionsConfig->PlaceOf(artifact.category, artifact.Wing());
        case Inventory::SORT_WAR:
            // Artifacts for war get 0 and so come before those for peace.
            return artifact.isPeace ? 1 : 0;
        default:
            // Newest first, also for a number that no case knows. The time is widened before the
            // minus, so that the negation happens in 64 bits.
            return -int64_t{artifact.createTimeSeconds};
    }
}

// The text for one picked card. The sum of the whole selection is printed on the done button by
// UpdateBreakMode.
std::string PayoutOf(const Artifact& artifact) {
    return ArtifactBreakdown::PrintPayout(MuseumData::GetBreakdownPayout(artifact), "+", "\n");
}

}  // namespace

// Everything is wired up here once; no artifacts are read until Show. The slot is only the pattern
// for the cells, so it is hidden itself.
void ArtifactInventoryWinController::Init() {
    constexpr int BUFFERED_CELLS = 10;
    WindowController::Init();
    artifactSlot->SetActive(false);
    m_infScroller.OnCellActivated = [this](int index, engine::SceneObject& cell) {
        auto* duo = cell.GetComponent<ArtifactInventoryDuoController>();
        // Cell 3 shows the artifacts 6 and 7. With 7 artifacts there are 4 cells, and the last one
        // has only number 6: its lower card gets no artifact and hides. The upper one needs no
        // check, since the cell count is rounded up from the same list.
        const auto top = static_cast<size_t>(index) * 2;
        FillCard(*duo->topController, m_artifacts[top]);
        FillCard(*duo->bottomController, top + 1 < m_artifacts.size() ? m_artifacts[top + 1] : nullptr);
        // A guided sequence points at the first one.
        if (top == 0 && RailsMgr::IsArtifactInventoryFTUEActive())
            duo->topController->Object().SetName("ftueFirstItem");
    };
    m_infScroller.Init(*artifactScroll, *artifactSlot, BUFFERED_CELLS, 0, "artifactInventory");

    Util::OnTap(sortButton, "artifact_inventory_win_sortButton_click",
                [this] { sortMenu->SetActive(!sortMenu->IsActiveSelf()); });
    // Stops at the shorter of the two lists, so a scene with fewer or more buttons than choices
    // doesn't read past an end.
    for (size_t i = 0; i < std::min(sortButtons.size(), std::size(SORT_CHOICES)); ++i)
        Util::OnTap(&sortButtons[i]->Object(), SORT_CHOICES[i].history, [this, choice = SORT_CHOICES[i]] {
            // While newest first is active, its button switches to oldest first and the next touch
            // switches back. Coming from another sort, a button begins with its first choice.
            SetSort(m_sort == choice.first ? choice.second : choice.first);
        });
    // The currency is captured by value, as this helper and its parameters are gone by the time of
    // a tap.
    const auto explain = [this](engine::SceneObject* button, const char* history, TagEnum currency) {
        Util::OnTap(button, history, [this, currency] {
            sortMenu->SetActive(false);
            WinMgr::ShowInfo(ToText(currency), 1);
        });
    };
    explain(fragmentsButton, "artifact_inventory_win_mysterious_fragment_info_click", TagEnum::MYSTERIOUS_FRAGMENT);
    explain(blueprintsButton, "artifact_inventory_win_blueprints_info_click", TagEnum::ARTIFACT_LEVELUP1);
    explain(crownsButton, "artifact_inventory_win_crowns_info_click", TagEnum::GEMS);
    ArtifactPanels::OnBackdropTap(Object(), [this] { sortMenu->SetActive(false); });
    Util::OnTap(addInventoryCapButton, "artifact_inventory_win_add_cap_click", [this] {
        sortMenu->SetActive(false);
        // This callback and the one for crafting capture nothing and go through WinMgr, so they
        // don't depend on this window still existing when they run.
        ArtifactPanels::OfferMoreRoom([] { WinMgr::RefreshArtifactInventoryWin(); });
    });
    Util::OnTap(craftButton, "artifact_inventory_win_craft_click", [this] {
        sortMenu->SetActive(false);
        WinMgr::ShowCraftArtifactWin([] { WinMgr::RefreshArtifactInventoryWin(); });
    });
    Util::OnTap(breakButton, "artifact_inventory_win_break_click", [this] { EnterBreakMode(); });
    Util::OnTap(cancelBreakButton, "artifact_inventory_win_cancel_break_click", [this] { CancelBreakMode(); });
    Util::OnTap(&breakDoneButton->Object(), "artifact_inventory_win_break_done_click", [this] { OnBreak(); });
}

// Stays open as long as SayToWait reports that a request has to be waited for.
void ArtifactInventoryWinController::Close() {
    if (!ArtifactRequests::SayToWait()) WindowController::Close();
}

// Leaves break mode and lets go of the artifacts, so the next opening starts with the normal
// buttons and no picks. The chosen sort is kept.
void ArtifactInventoryWinController::OnDisable() {
    WindowController::OnDisable();
    m_breakMode = false;
    m_artifactsToBreak.clear();
    m_artifacts.clear();
    if (auto* museum = WinMgr::IsActive(WindowId::museumWin) ? WinMgr::museumWin(Load::Never) : nullptr)
        museum->AutoScroll(nullptr);
    // Memory is tidied a frame later, after this method is through, and only if there still is a
    // player model.
    if (Main::pm()) Util::WaitForNextFrame([] { Util::OnLowMemoryNotification(); });
}

// The buttons come first, then the labels and the list, which starts at its beginning. Upgrades
// that the player hasn't seen yet follow once the window is filled.
void ArtifactInventoryWinController::Show() {
    sortMenu->SetActive(false);
    UpdateBreakMode();
    UpdateUI();
    UpdateArtifacts();
    WinMgr::ShowUnseenUpgrades();
}

std::vector<ArtifactPtr> ArtifactInventoryWinController::GetArtifacts() const {
    std::vector<ArtifactPtr> artifacts = Main::pm()->sm.GetOwnedArtifacts();
    // The sort is stable: artifacts with equal keys, such as two of the same level, keep the order
    // in which the player model returned them.
    std::ranges::stable_sort(artifacts, {}, [this](const ArtifactPtr& artifact) { return SortKey(*artifact, m_sort); });
    return artifacts;
}

void ArtifactInventoryWinController::UpdateArtifacts(bool resetToOrigin) {
    m_artifacts = GetArtifacts();
    // Rounds up to whole cells: 7 artifacts make 4, 6 make 3 and none make 0. This has to come
    // before Update, which asks for the cells.
    m_infScroller.SetNumTotalCells(static_cast<int>(m_artifacts.size() + 1) / 2);
    m_infScroller.Update(resetToOrigin);
}

void ArtifactInventoryWinController::UpdateUI() {
    // With 50 places the glow begins at 45 artifacts.
    constexpr int NEARLY_FULL = 5;
    const PlayerModel& pm = *Main::pm();
    const int32_t places = Util::GetModifiedArtifactStorageCap();
    inventoryCapLabel->SetText(
        MiscMessageMgr::GetWithLoc("artifact_inventory_capacity_label", pm.sm.GetArtifactCount(), places));
    fragmentsLabel->SetText(Util::FormatItemCount(pm.GetTotalStat(TagEnum::MYSTERIOUS_FRAGMENT)));
    blueprintsLabel->SetText(Util::FormatItemCount(pm.GetTotalStat(TagEnum::ARTIFACT_LEVELUP1)));
    crownsLabel->SetText(NumericFormatter::ToDelimitedString(pm.GetTotalStat(TagEnum::GEMS)));
    addInventoryCapButton->SetActive(places < Util::GetMaxArtifactInventoryCap());
    addInventoryCapGlow->SetActive(pm.sm.NumArtifactsInInventory() >= places - NEARLY_FULL);
    // The number of the sort is part of the text's key: sort 3 reads "artifact_sort_3", which is
    // then put into the text "artifact_sort".
    sortLabel->SetText(MiscMessageMgr::GetWithLoc(
        "artifact_sort", MiscMessageMgr::GetWithLoc("artifact_sort_" + std::to_string(m_sort))));
}

// Picks for a breakdown survive a new order, since they are held as artifacts and not as
// positions.
void ArtifactInventoryWinController::SetSort(int sort) {
    m_sort = sort;
    sortMenu->SetActive(false);
    UpdateUI();
    UpdateArtifacts();
}

void ArtifactInventoryWinController::FillCard(ArtifactCardController& card, const ArtifactPtr& artifact) {
    // The tap keeps the artifact itself, not its position, so it still means the same one after
    // the list was sorted again.
    card.Show(artifact, [this, artifact] { OnArtifactTap(artifact); });
    // Outside break mode the card stays as Show left it; an empty lower card needs nothing more
    // either.
    if (!artifact || !m_breakMode) return;
    card.HideUpgrade();
    const bool isPicked = std::ranges::count(m_artifactsToBreak, artifact) > 0;
    card.SetSelected(isPicked);
    card.SetPayout(isPicked ? PayoutOf(*artifact) : std::string());
    // These are the same two conditions that OnArtifactTap refuses, so a dimmed card is one that
    // can't be picked. A change to one place needs the other too.
    card.SetDimmed(artifact->IsUpgrading() || Main::pm()->sm.IsArtifactActive(*artifact));
}

void ArtifactInventoryWinController::OnArtifactTap(const ArtifactPtr& artifact) {
    sortMenu->SetActive(false);
    if (!m_breakMode) return WinMgr::ShowArtifactWin(artifact);
    // The upgrade is checked first, so an artifact that is both upgrading and on show gets the
    // message about the upgrade.
    const char* refusal = artifact->IsUpgrading()                      ? "artifact_break_upgrade_error"
                          : Main::pm()->sm.IsArtifactActive(*artifact) ? "artifact_break_active_error"
                                                                       : nullptr;
    if (refusal) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc(refusal));
    // Erasing tells how many were removed: 0 means that it wasn't picked yet, so now it is. A
    // second tap takes it out again, and none can be in the list twice.
    if (std::erase(m_artifactsToBreak, artifact) == 0) m_artifactsToBreak.push_back(artifact);
    UpdateBreakMode();
    // Redraws the cells where they are; a jump to the start after each pick would lose the
    // player's place.
    m_infScroller.Update(false);
}

// --- breaking down

void ArtifactInventoryWinController::EnterBreakMode() {
    if (ArtifactRequests::SayToWait()) return;
    sortMenu->SetActive(false);
    // Without a single artifact that can be broken down, the window stays in its normal mode and
    // says so.
    if (Main::pm()->sm.GetBreakableArtifacts(ArtifactCategory::ALL, ArtifactRegion::ALL).empty())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("artifact_break_nothing"));
    // A guide that starts here doesn't end the method: break mode opens beneath it.
    if (RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_ARTIFACT_BREAK, "Artifact_Break"))
        Main::pm()->SimAdd(TagEnum::STAT_FTUE_ARTIFACT_BREAK_SINGLE, 1);
    m_breakMode = true;
    m_artifactsToBreak.clear();
    UpdateBreakMode();
    m_infScroller.Update(false);
}

// Both the cancel button and a finished breakdown end here. While a change or a leveling is held
// nothing happens, so the picks can't vanish under a running request; the callback of OnBreak
// therefore takes effect only once both are free. The list is read again because artifacts may be
// gone, but keeps its scroll position.
void ArtifactInventoryWinController::CancelBreakMode() {
    if (ArtifactRequests::change.IsHeld() || ArtifactRequests::leveling.IsHeld()) return;
    m_breakMode = false;
    m_artifactsToBreak.clear();
    UpdateBreakMode();
    UpdateUI();
    UpdateArtifacts(false);
}

// Brings buttons and texts in line with m_breakMode and the picks, so it has to follow every
// change to either. The cells are not touched; callers update the grid themselves.
void ArtifactInventoryWinController::UpdateBreakMode() {
    const bool isEmpty = m_artifactsToBreak.empty();
    normalButtons->SetActive(!m_breakMode);
    breakButtons->SetActive(m_breakMode);
    isEmpty ? Util::GrayOutButton(breakDoneButton) : Util::GreenOutButton(breakDoneButton);
    breakDoneLabel->SetText(ArtifactBreakdown::GetButtonText(ArtifactBreakdown::SumOf(m_artifactsToBreak)));
    breakHelperLabel->SetText(isEmpty ? MiscMessageMgr::GetWithLoc("museum_breakdown_inventory_helper")
                                      : MiscMessageMgr::GetWithLoc("artifact_selected", m_artifactsToBreak.size()));
}

void ArtifactInventoryWinController::OnBreak() {
    // The gray button is only a look as far as this method is concerned, so an empty selection is
    // answered here with a hint.
    if (m_artifactsToBreak.empty())
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("artifact_select_artifacts_to_break"));
    // The window may be gone when the answer comes, hence the reference that is checked first.
    ArtifactBreakdown::TryBreakArtifacts(m_artifactsToBreak, [self = engine::Ref(this)] {
        if (self) self->CancelBreakMode();
    });
}

REGISTER_WINDOW(ArtifactInventoryWinController);

}  // namespace game
