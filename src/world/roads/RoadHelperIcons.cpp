/*
 * Builds the buttons of a selected road and answers questions about the running job. With no
 * upgrade under way, a tile offers its own upgrade window; otherwise it offers to finish and, in
 * some setups, to cancel. These two act on the road that RoadMgr names at the moment of the click,
 * not on the selected tile. The callbacks hold references and test them, since tile and job may
 * both be gone by then.
 */
#include "config/settings/CitySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextFormat.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/roads/RoadHelper.h"
#include "world/roads/RoadMgr.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// The actions of a selected road: the one upgrade of the whole network.
namespace game {

namespace {

std::string CancelQuestion(const EntityController& road) {
    // With an upgrade time of 3600 and 3590 left, 10 have elapsed; the text promises the full
    // refund while that is below FREE_CANCEL_BUFFER, and half from then on.
    const double elapsed = road.GetUpgradeTime() - road.GetJobTimeLeft();
    const auto [resource, amount] = road.GetRefund();
    const std::string format = MiscMessageMgr::GetWithLoc(
        elapsed < GlobalVars::FREE_CANCEL_BUFFER ? "popup_upgrade_refund_full" : "popup_upgrade_refund_half");
    return Util::WithRoomForRefund(
        TextFormat::Format(format, TextFormat::Format("{0:N0}", amount), UIMarkup::GetResourceTextIcon(resource)),
        resource, amount);
}

// The work, or the time for a full refund, may end while the question is open.
void AskToCancelRoadJob(const EntityController& road) {
    const auto update = [](PopupWinController& popup) {
        // Asked again on each update, so the text follows the refund and the popup closes once no
        // road is being upgraded.
        const EntityController* upgrading = RoadMgr::GetUpgradingRoad();
        upgrading ? popup.bodyLabel->SetText(CancelQuestion(*upgrading)) : popup.OnClose();
    };
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_cancel"), CancelQuestion(road), update, [] {
        // The road is looked up once more on yes, because the job may have ended since the last
        // update.
        const EntityController* upgrading = RoadMgr::GetUpgradingRoad();
        if (upgrading && !JobSpeedUps::RefuseWhileInFlight(*upgrading)) RoadMgr::CancelRoadUpgrade();
    });
}

// These forward to the road that is being upgraded.
template <class Answer>
Answer AskUpgradingRoad(Answer (EntityController::*question)() const) {
    const EntityController* road = RoadMgr::GetUpgradingRoad();
    // Without a job, the time left is 0 and so is the refund's amount.
    return road ? (road->*question)() : Answer();
}

}  // namespace

ActionIconData RoadHelper::_GetActionIconData() const {
    ActionIconData icon = ActionIconData::Make("action_upgrade", "upgrade");
    icon.costType = ec.GetUpgradeType();
    icon.cost = static_cast<float>(ec.GetUpgradeAmount());
    icon.showDiscount = ec.GetPercentDiscount() >= 1;
    icon.citizensConsumed = ec.NumCitizensConsumed();
    icon.action = [road = engine::Ref(&ec)] {
        // Opens for the selected tile, so the network's upgrade can start from whichever road the
        // player taps.
        if (road) WinMgr::ShowUpgradeWin(*road, false);
    };
    return icon;
}

void RoadHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!RoadMgr::IsRoadNetworkUpgrading()) {
        // At the highest level, with no job running, the list gets no icon from here.
        if (ec.HasNextUpgradeLevel()) list.push_back(_GetActionIconData());
        return;
    }
    ActionIconData finish = ActionIconData::Make("action_finish", "finish");
    finish.costType = TagEnum::GEMS;
    finish.cost = static_cast<float>(GetJobBuyThroughCost());
    finish.action = [tile = engine::Ref(&ec)] {
        if (EntityController* road = RoadMgr::GetUpgradingRoad(); tile && road) WinMgr::BuyThroughOrAskForCrowns(*road);
    };
    list.push_back(std::move(finish));
    // Finish is already in the list here; only cancel is withheld, and only if the rails are
    // enabled and AllowFreeUnderFive is false.
    if (RailsMgr::IsEnabled() && !RailsMgr::AllowFreeUnderFive()) return;
    ActionIconData cancel = ActionIconData::Make("action_cancel", "cancel");
    cancel.action = [tile = engine::Ref(&ec)] {
        const EntityController* road = RoadMgr::GetUpgradingRoad();
        // Tested before the question is shown and again after yes, as a speed-up may be sent in
        // between.
        if (tile && road && !JobSpeedUps::RefuseWhileInFlight(*road)) AskToCancelRoadJob(*road);
    };
    list.push_back(std::move(cancel));
}

int RoadHelper::GetJobBuyThroughCost() const {
    const EntityController* road = RoadMgr::GetUpgradingRoad();
    // The price comes from the upgrading road, so it is the same on each tile.
    return road ? road->GetJobBuyThroughCost() : 0;
}

double RoadHelper::GetJobTimeLeft() const {
    return AskUpgradingRoad(&EntityController::GetJobTimeLeft);
}

std::pair<TagEnum, int> RoadHelper::GetRefund() const {
    return AskUpgradingRoad(&EntityController::GetRefund);
}

}  // namespace game
