/*
 * Builds the action buttons of a selected road and carries out what they do. The network has one
 * upgrade at a time, so finish and cancel act on whichever road RoadMgr names as upgrading, which
 * need not be the selected one. Their handlers ask RoadMgr again when pressed, since the job may
 * have ended meanwhile.
 */
#include "config/GlobalVars.h"
#include "content/MiscMessageMgr.h"
#include "core/TextFormat.h"
#include "engine/Pending.h"
#include "progression/RailsMgr.h"
#include "ui/ActionIconData.h"
#include "ui/UIMarkup.h"
#include "ui/WinMgrPopups.h"
#include "ui/WinMgrResources.h"
#include "ui/WinMgrUpgrade.h"
#include "world/EntityController.h"
#include "world/RoadHelper.h"
#include "world/RoadMgr.h"
#include "world/UpgradeHelper.h"

// What a selected road offers: the one upgrade of the network.
namespace game {

namespace {

UpgradeHelper* FindRoadJob() {
    const EntityController* road = RoadMgr::GetUpgradingRoad();
    return road ? road->Get<UpgradeHelper>() : nullptr;
}

// One name serves three uses: "upgrade" gives the id action_upgrade, that id looks up the title,
// and the bare name is the icon.
ActionIconData MakeRoadIcon(const char* name) {
    ActionIconData icon;
    icon.id = std::string("action_") + name;
    icon.title = MiscMessageMgr::GetWithLoc(icon.id);
    icon.icon = name;
    return icon;
}

void FinishRoadJob() {
    EntityController* road = RoadMgr::GetUpgradingRoad();
    if (road && road->CanBuyThrough())
        road->DoBuyThrough();
    else
        WinMgr::NotEnoughCrowns();
}

// A job found here also means that GetUpgradingRoad isn't null, so the calls below may dereference
// it.
void AskToCancelRoadJob() {
    const UpgradeHelper* job = FindRoadJob();
    if (!job) return;
    // With 600 in all and 590 left, 10 have elapsed; that figure picks the full or the half refund
    // text.
    const double elapsed = job->GetUpgradeTime() - RoadMgr::GetUpgradingRoad()->GetJobTimeLeft();
    const auto [resource, amount] = RoadMgr::GetUpgradingRoad()->GetRefund();
    const std::string format = MiscMessageMgr::GetWithLoc(
        elapsed < GlobalVars::FREE_CANCEL_BUFFER ? "popup_upgrade_refund_full" : "popup_upgrade_refund_half");
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("popup_cancel"),
        TextFormat::Format(format, TextFormat::Format("{0:N0}", amount), UIMarkup::GetResourceTextIcon(resource)), [] {
            // The upgrade may finish while the popup is open, so the state is checked again at the
            // answer.
            if (RoadMgr::IsRoadNetworkUpgrading()) RoadMgr::CancelRoadUpgrade();
        });
}

}  // namespace

// Needs an UpgradeHelper on the entity; FillActionIconDataList checks for one before it calls
// this.
ActionIconData RoadHelper::_GetActionIconData() const {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    ActionIconData icon = MakeRoadIcon("upgrade");
    icon.costType = upgrade->GetUpgradeType();
    icon.cost = static_cast<float>(upgrade->GetUpgradeAmount());
    icon.showDiscount = ec.GetPercentDiscount() >= 1;
    icon.citizensConsumed = ec.NumCitizensConsumed();
    // The road may be gone before the button is pressed, so the Ref is tested first.
    icon.action = [road = engine::Ref(&ec)] {
        if (road) WinMgr::ShowUpgradeWin(*road, false);
    };
    return icon;
}

void RoadHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    const auto* upgrade = ec.Get<UpgradeHelper>();
    if (!RoadMgr::IsRoadNetworkUpgrading()) {
        if (upgrade && upgrade->HasNextUpgradeLevel()) list.push_back(_GetActionIconData());
        return;
    }
    ActionIconData finish = MakeRoadIcon("finish");
    finish.costType = TagEnum::GEMS;
    const EntityController* road = RoadMgr::GetUpgradingRoad();
    finish.cost = static_cast<float>(road ? road->GetJobBuyThroughCost() : 0);
    finish.action = &FinishRoadJob;
    list.push_back(std::move(finish));
    // While rails are enabled, cancel is offered only if AllowFreeUnderFive holds.
    if (RailsMgr::IsEnabled() && !RailsMgr::AllowFreeUnderFive()) return;
    ActionIconData cancel = MakeRoadIcon("cancel");
    cancel.action = &AskToCancelRoadJob;
    list.push_back(std::move(cancel));
}

std::pair<TagEnum, int> RoadHelper::GetRefund() const {
    const UpgradeHelper* job = FindRoadJob();
    return job ? job->GetRefund() : std::pair<TagEnum, int>();
}

}  // namespace game
