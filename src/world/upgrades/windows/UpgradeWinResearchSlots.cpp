/*
 * Answers a tap on research when the building has no free slot, by asking the player in a popup
 * what to do. OnNoResearchSlotsAvailable chooses the popup by whether the second slot is already
 * owned; FollowResearch supplies the function that refreshes its text and button. The callbacks
 * hold their own reference to the building and check it again when tapped, as it may be gone or
 * finished by then.
 */
#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "progression/research/ResearchHelper.h"
#include "progression/research/windows/ResearchActions.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/ResourceNeed.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/upgrades/windows/UpgradeWinController.h"

// A building researches one thing at a time, or two with a second slot. Beyond that, both ways out are offered.
namespace game {

namespace {

using Researcher = engine::Ref<EntityController>;

// True means that the action has to stop; the player has then already been told to wait.
bool RefuseWhileSpeedUpIsSent(const EntityController& building) {
    if (!building.IsSpeedUpInFlightResearch()) return false;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_wait_research"));
    return true;
}

std::string FinishCaption(const EntityController& building) {
    const int cost = building.GetBuyThroughCost();
    if (cost <= 0) return MiscMessageMgr::GetWithLoc("action_free");
    return Util::GetCostButtonText(TagEnum::GEMS, cost, TagEnum::NULL_TAG, 0, false);
}

// The price falls, and the research may end, while the question is open.
WinMgr::PopupUpdate FollowResearch(Researcher building, const char* body) {
    // The body is captured as a bare pointer, so it must outlive the popup. The string literals
    // passed here do.
    return [building, body](PopupWinController& popup) {
        const bool isRunning = building && building->IsResearching();
        popup.bodyLabel->SetText(isRunning
                                     ? MiscMessageMgr::GetWithLoc(body, CrownCaption(building->GetBuyThroughCost()))
                                     : MiscMessageMgr::GetWithLoc("upgrade_one_upgrade_body_finished"));
        popup.SetDoLabel(isRunning ? FinishCaption(*building) : MiscMessageMgr::GetWithLoc("popup_ok"));
    };
}

// If the research ended while the popup was open, its button reads as a plain OK and this does
// nothing, so no crowns are asked for.
void FinishResearch(const Researcher& building) {
    if (!building || !building->IsResearching() || RefuseWhileSpeedUpIsSent(*building)) return;
    WinMgr::BuyThroughOrAskForCrowns(*building);
}

void OfferSecondSlot(const Researcher& building) {
    if (ResearchHelper* researcher = building ? ResearchHelper::Of(*building) : nullptr)
        ResearchActions::OfferSecondSlot(*researcher);
}

}  // namespace

void UpgradeWinController::OnNoResearchSlotsAvailable() const {
    if (!ec) return;
    // Captures a copy of the reference instead of the window, whose ec may be changed to another
    // subject while the popup is open.
    const auto finish = [building = ec] { FinishResearch(building); };
    const std::string price = CrownCaption(ec->GetBuyThroughCost());
    if (ec->HasSecondArmorySlotUnlocked()) {
        // Checked up front only here, where finishing is the sole choice. Without the second slot
        // the popup still opens, since buying the slot remains possible, and FinishResearch makes
        // the check on the tap.
        if (RefuseWhileSpeedUpIsSent(*ec)) return;
        return WinMgr::ShowOkClosePopupWithUpdate(MiscMessageMgr::GetWithLoc("upgrade_one_upgrade_title"),
                                                  FollowResearch(ec, "upgrade_one_upgrade_body"), finish, price);
    }
    constexpr const char* BODY = "popup_upgrade_no_second_slot_body";
    WinMgr::ShowOkOtherPopupWithUpdate(
        MiscMessageMgr::GetWithLoc("popup_upgrade_no_second_slot_title"), MiscMessageMgr::GetWithLoc(BODY, price),
        FollowResearch(ec, BODY), finish, price, [building = ec] { OfferSecondSlot(building); },
        MiscMessageMgr::GetWithLoc("popup_upgrade_no_second_slot_other"));
}

}  // namespace game
