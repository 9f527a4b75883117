/*
 * Lists the participants of one side in a panel that slides in beside the war map. The chosen side
 * is kept by the map window: a tab writes it there, and UpdateUI reads it back to color the panel
 * and fetch that side's participants. The grid then asks for rows by index, and each row fills
 * itself from its participant and from the state of the war. Tapping a row makes the map zoom to
 * that territory.
 */
#include "social/war/windows/WorldWarQuickAllianceWinController.h"

#include "battle/replay/AttackHistoryData.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WorldWarDotController.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarQuickAllianceSlotController> s_quickAllianceSlot(
    "WorldWarQuickAllianceSlotController");
const engine::TemplateComponent<WorldWarQuickAllianceWinController> s_quickAllianceWin(
    "WorldWarQuickAllianceWinController");

using engine::Color;

struct QuickLook {
    Color background, selected, rank;
};
// Indexed by a bool that tells whether the side is the good one, so the red look must stay first,
// at 0, and the blue one second, at 1.
constexpr QuickLook QUICK_LOOKS[] = {{{0.44f, 0.15f, 0.14f}, {1, 0.29f, 0.29f, 0.5f}, {1, 0.5f, 0.5f}},
                                     {{0.09f, 0.34f, 0.49f}, {0.25f, 0.75f, 1, 0.5f}, {0.5f, 0.75f, 1}}};

constexpr Color HAS_ROOM{1, 0.75f, 0}, FULL{0.37f, 1, 0.37f, 0.5f};

// May return null, so each caller has to cope with a map window that is not there.
WorldWarWinController* WarMap() {
    return WinMgr::worldWarWin(Load::Never);
}

}  // namespace

// --- a row

void WorldWarQuickAllianceSlotController::Init(const WorldWarDot& participant, int index) {
    const WorldWarDotData& dot = *participant;
    const bool isGood = dot.IsGoodGuy();
    const QuickLook& look = QUICK_LOOKS[isGood];
    slotNumber->SetText(std::to_string(index + 1));
    playerName->SetText(WarUI::NameOf(dot));
    level->SetText(WarUI::LevelOf(dot.clanMember));
    nationAndAge->SetText(WarUI::AgeAndNation(dot.clanMember.age, dot.clanMember.nation));
    selectedSprite->SetColor(look.selected);
    rankSprite->SetColor(look.rank);

    const WorldWarWinController* map = WarMap();
    // Compares addresses, not ids: a row is marked only if the map's controller holds the very
    // same data object. Without a map both marks are off.
    const auto shows = [&dot](const WorldWarDotController* shown) { return shown && shown->GetDot() == &dot; };
    selectedSprite->Object().SetActive(map && shows(map->GetSelectedDotController()));
    recommendedAttackSprite->SetActive(map && shows(map->recommendedDotController()));

    const WorldWarState state = WorldWarMgr::GetState();
    // Donations appear on the planning day and only for the good side. Stars replace them in every
    // other state, for both sides.
    donationsWin->SetActive(isGood && state == WorldWarState::PLANNING_DAY);
    starsWin->SetActive(state != WorldWarState::PLANNING_DAY);
    // Troops still pending count as given. With room for 35, 30 donated and 4 pending show
    // "34/35", while 30 and 5 show the text for a full base.
    const int32_t given =
        WarUI::CountDonated(dot, WarUI::RoomRule::ByLevel).troops + WarUI::CountPending(dot.position).troops;
    const bool hasRoom = given < dot.totalDonatedTroops;
    donationsLabel->SetText(hasRoom ? std::to_string(given) + "/" + std::to_string(dot.totalDonatedTroops)
                                    : MiscMessageMgr::GetWithLoc("donated_full"));
    donationsLabel->SetColor(hasRoom ? HAS_ROOM : FULL);
    WarUI::ShowStars(bestAttackStars, dot.stars);
    // The handler keeps a copy of participant, not the local reference dot, and looks up the map
    // at the tap, since the window may have gone by then.
    Util::OnTap(&Object(), "world_war_quick_player_click", [participant] {
        if (WorldWarWinController* window = WarMap()) window->ZoomToDot(*participant);
    });
}

// --- the panel

void WorldWarQuickAllianceWinController::Init() {
    constexpr int BUFFERED_ROWS = 10;
    InitPanel();
    infiniteGrid.OnCellActivated = [this](int index, engine::SceneObject& row) {
        // The index is checked against the current list before it is used. A negative one becomes
        // a huge size_t and fails the same test.
        if (static_cast<size_t>(index) < currentDots.size())
            row.GetComponent<WorldWarQuickAllianceSlotController>()->Init(currentDots[static_cast<size_t>(index)],
                                                                          index);
    };
    infiniteGrid.Init(*grid, *playerSlot, BUFFERED_ROWS, 0, "WorldWarQuickAllianceWinController");
    Util::OnTap(&goodGuyTab->Object(), "world_war_quick_good_click", [this] { ShowSide(true); });
    Util::OnTap(&badGuyTab->Object(), "world_war_quick_bad_click", [this] { ShowSide(false); });
}

void WorldWarQuickAllianceWinController::Toggle() {
    if (IsPanelShown()) return ClosePanel();
    // The panel has to slide in first, because UpdateUI returns at once while it is not shown.
    SlideIn();
    UpdateUI();
}

// The map also highlights the side that the list shows.
void WorldWarQuickAllianceWinController::ShowSide(bool isGood) {
    if (WorldWarWinController* map = WarMap()) {
        map->SetShouldShowGoodGuys(isGood);
        map->UpdateZoomVisibility();
    }
    UpdateUI();
}

void WorldWarQuickAllianceWinController::UpdateUI() {
    if (!IsPanelShown()) return;
    const WorldWarWinController* map = WarMap();
    // Without a map there is no chosen side, and the list falls back to the bad one.
    const bool isGood = map && map->ShouldShowGoodGuys();
    background->SetColor(QUICK_LOOKS[isGood].background);
    goodGuyTab->SetNormalSprite(isGood ? "tab_active" : "tab");
    badGuyTab->SetNormalSprite(isGood ? "tab" : "tab_active");
    const auto showTab = [](const Alliance* alliance, engine::Label& label, engine::Image& crest) {
        if (!alliance) return;
        label.SetText(UIMarkup::Escape(alliance->info.clanName));
        WarUI::ShowCrest(&crest, alliance);
    };
    showTab(WorldWarMgr::GetGoodAlliance(), *goodGuyTabLabel, *goodGuyTabCrest);
    showTab(WorldWarMgr::GetBadAlliance(), *badGuyTabLabel, *badGuyTabCrest);
    const std::vector<WorldWarDot>& dots = WorldWarMgr::GetGuys(isGood);
    // Must be compared before the assignment, after which the two lists would be equal and the
    // grid would never learn that the side has changed.
    const bool isOtherList = currentDots != dots;
    currentDots = dots;
    infiniteGrid.SetNumTotalCells(static_cast<int>(currentDots.size()));
    infiniteGrid.Update(isOtherList);
}

}  // namespace game
