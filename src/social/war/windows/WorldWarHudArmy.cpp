/*
 * Connects the war's HUD with the buildings of the player's city: training and the embassy's
 * coalitions. The buildings are looked up by tag on each call, because they may be absent or
 * upgrading. The button updates are called from the HUD's refresh and its fixed steps, and
 * UpdateFinishButton relies on the retrain button having been set before. The coalition notice
 * stays away once HideCoalitionsNotif has run.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/training/UtilTraining.h"
#include "battle/training/windows/TrainNavWinController.h"
#include "battle/training/windows/WinMgrTraining.h"
#include "config/settings/ArmySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WinMgrWar.h"
#include "social/war/windows/WorldWarHudController.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// The shortcuts of the war's HUD to the player's army and coalitions.
namespace game {

// --- training

void WorldWarHudController::Train() {
    WinMgr::HideChatWin();
    // The order of this list is the order of preference: the first building found that is not
    // upgrading opens its window, and the rest are not looked at. The message at the end is
    // reached when no kind has such a building.
    for (const TagEnum kind : {TagEnum::barracks, TagEnum::oil_barracks, TagEnum::air_barracks, TagEnum::castle,
                               TagEnum::spell_factory, TagEnum::mercenary_camp, TagEnum::stronghold})
        for (const engine::Ref<EntityController>& building : TagQuery::All(kind)) {
            if (!building || building->IsUpgrading()) continue;
            // Each kind in the list above needs its row in ARMY_BUILDINGS, since the row is used
            // directly.
            const auto row = std::ranges::find(ARMY_BUILDINGS, kind, &ArmyBuilding::tag);
            WinMgr::ShowTrainingWin(row->window, *building, true);
            return;
        }
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("all_barracks_upgrading"));
}

void WorldWarHudController::UpdateRetrainButton() {
    const WorldWarState state = WorldWarMgr::GetState();
    const bool isUnderWay = state == WorldWarState::PLANNING_DAY || state == WorldWarState::BATTLE_DAY;
    retrainButton->SetActive(isUnderWay && GlobalVars::EnableRetrainWin && Main::pm()->CanRetrain());
}

void WorldWarHudController::UpdateFinishButton() {
    // The two buttons exclude each other, and retraining goes first. The cost is worked out only
    // while the button is shown.
    const bool isShown = !retrainButton->IsActiveSelf() && Util::CanFinishTraining();
    finishTrainingButton->SetActive(isShown);
    if (isShown)
        finishTrainingLabel->SetText(NumericFormatter::ToDelimitedString(Util::GetFinishAllTrainingCost()) +
                                     std::string(UIMarkup::gemsIcon));
}

// --- coalitions

bool WorldWarHudController::ShowCoalitionsButton() {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    return embassy && !embassy->IsUpgrading();
}

void WorldWarHudController::OpenCoalitionsWin() {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    if (!embassy) return;
    // An embassy at level 0 cannot open its window yet, so a popup offers to show the building
    // instead.
    if (embassy->GetLevel() > 0) return embassy->OpenCoalitionsWin(false);
    WinMgr::ShowGenericPopup(
        MiscMessageMgr::GetWithLoc("research_coalitions"), MiscMessageMgr::GetWithLoc("coalitions_repair_embassy"),
        [embassy] {
            // The war is closed first to reveal the city. The embassy is tested again, because it
            // may be gone by the time the player answers.
            WinMgr::HideWorldWar();
            if (embassy) Util::LookAt(*embassy);
        },
        MiscMessageMgr::GetWithLoc("show_me"), {}, MiscMessageMgr::GetWithLoc("map_editor_cancel"));
}

void WorldWarHudController::ShowCoalitionsNotif() {
    const WorldWarDotData* own = WorldWarMgr::GetMyDotData();
    if (m_didHideCoalitionsNotif || !own) return;
    const auto embassy = TagQuery::First(TagEnum::embassy);
    // Free places are the embassy's maximum less the coalitions of the player's base: 3 - 1 = 2
    // shows the notice with a 2. Without an embassy the maximum counts as 0, so the notice is
    // hidden.
    const int32_t free =
        (embassy ? embassy->GetMaxActiveCoalitions() : 0) - static_cast<int32_t>(own->GetActiveCoalitions().size());
    coalitionsNotifPanel->SetActive(free >= 1);
    coalitionsNotifLabel->SetText(std::to_string(free));
}

void WorldWarHudController::HideCoalitionsNotif() {
    m_didHideCoalitionsNotif = true;
    coalitionsNotifPanel->SetActive(false);
}

// The active coalitions, and a plus for each that could be formed.
void WorldWarHudController::UpdateBuffs() {
    const auto embassy = TagQuery::First(TagEnum::embassy);
    coalitionsStrip->SetActive(embassy && !WorldWarMgr::IsObserver());
    // The strip is active only if there is an embassy, so this test also covers the uses of
    // embassy below.
    if (!coalitionsStrip->IsActiveSelf()) return;
    const std::vector<TagEnum> active = embassy->GetActiveCoalitions();
    SmallerDictionary<TagEnum, int> levels;
    for (const TagEnum coalition : active) levels.Set(coalition, Main::pm()->GetCoalitionLevel(coalition));
    WinMgr::ShowBuffs(*activeCoalitions, *activeCoalitionsSlot, active, levels, true, false);
    // With a maximum of 3 and one active coalition, two placeholders follow the active one. The
    // second call reads the same dictionary, so the placeholder needs a level in it as well.
    const int32_t free = embassy->GetMaxActiveCoalitions() - static_cast<int32_t>(active.size());
    if (free < 1) return;
    levels.Set(TagEnum::coalition_none, 1);
    WinMgr::ShowBuffs(*activeCoalitions, *activeCoalitionsSlot,
                      std::vector<TagEnum>(static_cast<size_t>(free), TagEnum::coalition_none), levels,
                      std::string("buff_coalition_empty_add"), false);
}

}  // namespace game
