/*
 * Runs the bar that stays up while the player moves between army buildings: a row of tabs, back
 * and next buttons, and resource counters. Show makes a building current in ec, creates the tabs
 * if the bar was hidden and refreshes their marks. Tabs and arrows both end in SwitchTo, which
 * marks the new tab, slides the old training window out and opens the one that ARMY_BUILDINGS
 * assigns to the target. Tabs hold references that can go empty, so each use checks the building
 * first.
 */
#include "battle/training/windows/TrainNavWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/training/windows/TrainingWinController.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

const engine::TemplateComponent<TrainNavSlotController> s_trainNavSlot("TrainNavSlotController");

// The first row whose tag the building carries wins, so row order matters for a building with
// several of the tags. The result points into the table and is null when no row fits.
const ArmyBuilding* ArmyBuildingOf(const EntityController& building) {
    const auto found = std::ranges::find_if(ARMY_BUILDINGS, [&](const auto& row) { return building.HasTag(row.tag); });
    return found == std::end(ARMY_BUILDINGS) ? nullptr : found;
}

// The barracks that was opened comes first.
EntityController::Entities GenerateCycleList(EntityController& opened) {
    EntityController::Entities buildings;
    // Tabs follow the order of the rows, then that of the query. If barracks A, B and C exist and
    // B was opened, the result starts B, A, C when their row is the first. An opened building of
    // another kind keeps its ordinary place.
    for (const ArmyBuilding& row : ARMY_BUILDINGS)
        for (const EntityController::Ref& building : TagQuery::All(row.tag))
            buildings.insert(
                building == &opened && row.window == WindowId::trainTroopsWin ? buildings.begin() : buildings.end(),
                building);
    return buildings;
}

}  // namespace

void TrainNavWinController::Init() {
    WindowController::Init();
    Util::SetOnClick(nextButton, engine::Callback<>(this, [this] { Step(1); }));
    Util::SetOnClick(backButton, engine::Callback<>(this, [this] { Step(-1); }));
}

void TrainNavWinController::Show(EntityController& building) {
    // Set before CreateNavgrid, which reads ec to decide which tab leads. While the bar stays up
    // the tabs aren't rebuilt, so switching buildings moves the mark and leaves the order alone.
    ec = &building;
    if (!IsShown()) {
        WinMgr::SetActiveAnimated(&Object(), true);
        CreateNavgrid();
    }
    UpdateNavgrid();
}

void TrainNavWinController::Close() {
    // The bar doesn't look up which training window is open; it hides each of them and then
    // itself.
    WinMgr::HideTrainTroops();
    WinMgr::HideTrainGeneral();
    WinMgr::HideTrainSpells();
    WinMgr::HideTrainTroopSpells();
    WinMgr::HideMercWin();
    WinMgr::HideTrainNavWin();
}

// --- resources

void TrainNavWinController::ShowCounter(TagEnum resource) {
    // At most one counter is on, since the tag is compared with three different values; a tag such
    // as NULL_TAG turns them all off.
    Util::SetActive(food, resource == TagEnum::FOOD);
    Util::SetActive(oil, resource == TagEnum::OIL);
    Util::SetActive(gold, resource == TagEnum::GOLD);
}

void TrainNavWinController::Update(float seconds) {
    const PlayerModel* player = Main::pm();
    if (!player || !Main::IsAtPeacefulHome()) return;
    for (const auto& [counter, resource] :
         {std::pair{food.Get(), TagEnum::FOOD}, {oil.Get(), TagEnum::OIL}, {gold.Get(), TagEnum::GOLD}}) {
        const int32_t most = player->GetTotalMaxStat(resource);
        // A stock above the limit is shown as the limit: 12000 with room for 10000 counts towards
        // 10000. Hidden counters are fed as well.
        counter->SetTarget(std::min(player->GetTotalStat(resource), most));
        counter->SetMax(most);
        counter->Follow(seconds);
    }
}

// --- tabs

void TrainNavWinController::CreateNavgrid() {
    Util::DestroyChildren(*navgrid, true);
    m_navgridSlots.clear();
    for (const EntityController::Ref& building : GenerateCycleList(*ec)) {
        engine::SceneObject* tab = engine::AddChild(*navgrid, *navslot);
        // Named before the slot is added below, so the names count from 0 and equal the index in
        // m_navgridSlots.
        tab->SetName(std::to_string(m_navgridSlots.size()));
        tab->SetActive(true);
        auto* slot = tab->GetComponent<TrainNavSlotController>();
        slot->building = building;
        Extensions::SetUISpriteNameUsingXmlId(slot->itemSprite, ToText(building->entityId));
        // The callback keeps a copy of the reference, so it can tell at the time of the tap
        // whether the building still exists. Like Step, it doesn't enter a building under upgrade.
        Util::SetOnClick(tab, engine::Callback<>(this, [this, building] {
                             if (building && !building->IsUpgrading()) SwitchTo(*building, false);
                         }));
        m_navgridSlots.emplace_back(slot);
    }
    nextButton->SetActive(!m_navgridSlots.empty());
    backButton->SetActive(!m_navgridSlots.empty());
}

void TrainNavWinController::UpdateNavgrid() {
    for (const auto& slot : m_navgridSlots) {
        const EntityController* building = slot->building.Get();
        // A tab whose building is gone keeps its last marks; it stays in the row until the tabs
        // are created again.
        if (!building) continue;
        slot->selectedsprite->SetActive(ec == building);
        slot->progresssprite->SetActive(building->IsBusy());
        slot->fullsprite->SetActive(building->IsFull());
        slot->buildsprite->SetActive(building->IsUpgrading());
    }
}

int32_t TrainNavWinController::GetCurrentFactoryIndex() const {
    // Gives -1 when the current building has no tab, which Step has to allow for.
    const auto found = std::ranges::find_if(m_navgridSlots, [this](const auto& slot) { return slot->building == ec; });
    return found == m_navgridSlots.end() ? -1 : static_cast<int32_t>(found - m_navgridSlots.begin());
}

// To the next building in that direction that isn't being upgraded, wrapping round.
void TrainNavWinController::Step(int32_t direction) {
    const auto count = static_cast<int32_t>(m_navgridSlots.size());
    int32_t index = GetCurrentFactoryIndex();
    // Without a current tab, going back should reach the last one. With 4 tabs, -1 would lead to
    // (-1 - 1 + 4) % 4 = 2 and skip tab 3, while 0 leads to 3. Going forward, -1 already leads to
    // 0.
    if (index < 0 && direction < 0) index = 0;
    // One full round at most, so the search ends even if each building is being upgraded. With no
    // tabs the body never runs, which also keeps the modulo from dividing by zero.
    for (int32_t tried = 0; tried < count; ++tried) {
        // Adding count keeps the left side from going negative, where % would give a negative
        // index: from 0 back with 4 tabs is 3.
        index = (index + direction + count) % count;
        EntityController* building = m_navgridSlots[static_cast<size_t>(index)]->building.Get();
        if (building && !building->IsUpgrading()) return SwitchTo(*building, direction < 0);
    }
}

// The tab is marked at once; the window changes when the old one has slid out.
void TrainNavWinController::SwitchTo(EntityController& target, bool right) {
    TrainingWinController* leaving = WinMgr::GetActiveTrainingWin();
    const ArmyBuilding* row = ArmyBuildingOf(target);
    // Leaves before anything has changed if the target is already current, no training window is
    // open to slide out, or the target has no row.
    if (ec == &target || !leaving || !row) return;
    // Must come before the callback is made: Show points ec at the target, and the capture below
    // copies ec as the building to open.
    Show(target);
    leaving->SlideOff(right, [leaving, window = row->window, building = ec, right] {
        if (!building) return;
        // Two buildings can share one window, such as two barracks. The window that slid out is
        // then the one to show next and stays active; otherwise it is switched off.
        if (WinMgr::GetWindow(window, Load::IfNeeded) != &leaving->Object()) leaving->Object().SetActive(false);
        // The new window gets the opposite flag from the one that left, so the two slides mirror
        // each other.
        if (TrainingWinController* next = WinMgr::ShowTrainingWin(window, *building, true)) next->SlideOn(!right);
    });
}

REGISTER_WINDOW(TrainNavWinController);

}  // namespace game
