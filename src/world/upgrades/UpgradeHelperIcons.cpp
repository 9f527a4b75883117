/*
 * Builds the icons through which a player starts, finishes or cancels an upgrade. The ordinary
 * list and the town hall's list each add their own upgrade icon when no work is running, then
 * share _FillActionIconDataList for the finish and cancel icons of running work. Taps that touch
 * the job go through UnlessInFlight, which finds the helper again and refuses while the server is
 * still busy with an item. Cancelling first opens a question that follows the job until it is
 * answered.
 */
#include <utility>

#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/UtilUpgradeCosts.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// The action icons of an entity with levels.
namespace game {

namespace {

// Reads the refund at the moment of the call, so the text is right both when the question opens
// and when it is replaced later.
std::string RefundText(const char* id, const UpgradeHelper& upgrade) {
    const auto [resource, amount] = upgrade.GetRefund();
    return Util::WithRoomForRefund(MiscMessageMgr::GetWithLoc(id, NumericFormatter::ToDelimitedString(amount),
                                                              UIMarkup::GetResourceTextIcon(resource)),
                                   resource, amount);
}

}  // namespace

// Shows a banner and returns true while the server handles a speed-up or a manual.
bool UpgradeHelper::RefuseWhileInFlight() const {
    // Manuals are tested first because they have a banner of their own; for speed-ups JobSpeedUps
    // decides and informs the player.
    if (!IsUpgradeManualInFlight()) return JobSpeedUps::RefuseWhileInFlight(ec);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("manual_wait"));
    return true;
}

template <class Function>
std::function<void()> UpgradeHelper::UnlessInFlight(Function action) const {
    // An icon can outlive its entity, so the action keeps a reference that may become empty and
    // looks the helper up at each tap. The action is handed that helper and should not capture one
    // itself. If the entity is gone, the tap does nothing.
    return [self = engine::Ref(&ec), action] {
        auto* upgrade = self ? self->Get<UpgradeHelper>() : nullptr;
        if (upgrade && !upgrade->RefuseWhileInFlight()) action(*upgrade);
    };
}

ActionIconData UpgradeHelper::_GetActionIconData(bool alternate) const {
    ActionIconData icon = ActionIconData::Make("action_upgrade", "upgrade");
    if (alternate) icon.id = "action_upgrade_alternate";
    const bool isRuin = ec.HasTag(TagEnum::alliance_gate) || ec.HasTag(TagEnum::embassy) || ec.HasTag(TagEnum::museum);
    // These buildings stand in the city as ruins before their first level, so the first upgrade is
    // offered as a repair.
    if (isRuin && GetLevel() < 1) icon.title = MiscMessageMgr::GetInterned("action_repair");
    icon.costType = TypeOf(alternate);
    icon.cost = static_cast<float>(AmountOf(alternate));
    // Each of the two resources has its own discount, so the mark may appear on one icon and not
    // on the other.
    icon.showDiscount = (alternate ? GetAlternatePercentDiscount() : GetUpgradePercentDiscount()) > 0;
    // With a choice of two resources there is no room for the citizens.
    if (GetAlternateUpgradeType() == TagEnum::NULL_TAG) icon.citizensConsumed = NumCitizensConsumed();
    icon.action = UnlessInFlight([alternate](UpgradeHelper& self) { WinMgr::ShowUpgradeWin(self.ec, alternate); });
    return icon;
}

void UpgradeHelper::FillActionIconDataList(Icons& list) {
    // A citizen_home gets no upgrade icon, but still gets finish and cancel from the call below
    // while it is being worked on.
    if (HasNextUpgradeLevel() && !ec.IsUpgrading() && !ec.HasTag(TagEnum::citizen_home)) {
        list.push_back(_GetActionIconData(false));
        // A second price means a second icon, which differs in id, resource, cost and discount.
        if (GetAlternateUpgradeType() != TagEnum::NULL_TAG) list.push_back(_GetActionIconData(true));
    }
    _FillActionIconDataList(list);
}

void UpgradeHelper::FillActionIconDataListTownHall(Icons& list) {
    // Returns before anything is added, so finish and cancel are missing as well while the rails
    // hold back the next age.
    if (OwnerTotal(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1 && RailsMgr::IsEnabled() && !RailsMgr::AllowAgeUp()) return;
    // A town hall in STATE_AGE_READY2 has done its work and only waits for AgeUp, so no further
    // age is offered yet.
    if (!ec.IsUpgrading() && m_stateMachine.currentState != STATE_AGE_READY2) {
        const int nextAge = GetLevel() + 1;
        const std::string picture = "age" + std::to_string(nextAge);
        ActionIconData icon = _GetActionIconData(false);
        icon.id = "action_ageup";
        // No further age can be reached, so the icon is stripped of its costs and only opens a
        // window about the coming age. That starts no work, which is why it needs no
        // UnlessInFlight.
        if (!HasNextUpgradeLevel() || IsPlayerAtMaxAllowedAge()) {
            icon.title = Age::GetAgeName(nextAge);
            icon.icon = picture;
            icon.citizensConsumed = 0;
            icon.cost = 0;
            icon.costType = TagEnum::NULL_TAG;
            icon.action = [nextAge] { WinMgr::ShowComingSoonAgeWin(nextAge); };
        } else {
            icon.title = Age::GetShortAgeName(nextAge);
            // At level 3, with a maximum of at least 4, the picture is "age4". Level 0, or a level
            // at or above the maximum, shows "age2".
            icon.icon = GetLevel() >= 1 && GetLevel() < GlobalVars::GetMaximumAllowedAge() ? picture : "age2";
        }
        list.push_back(std::move(icon));
    }
    _FillActionIconDataList(list);
}

// With speed-ups or allies at hand, their window takes the place of crowns.
ActionIconData UpgradeHelper::MakeFinishIcon() const {
    const int cost = ec.GetJobBuyThroughCost();
    ActionIconData finish = ActionIconData::Make("action_finish", "finish");
    if (OwnerTotal(TagEnum::STAT_FTUE_INITIAL_FINISHED) >= 1 &&
        Util::CanShowSpeedUpActionForJob(cost, AllianceSpeedupRequestUtility::SpeedupType::BUILDING)) {
        finish.title = MiscMessageMgr::GetInterned("action_speed_up");
        finish.action = UnlessInFlight([](UpgradeHelper& self) { WinMgr::ShowSpeedUpUseWin(self.ec); });
        // Returned without a cost, since the window offers several ways to go on and the price in
        // crowns is only one of them.
        return finish;
    }
    finish.cost = static_cast<float>(cost);
    finish.costType = TagEnum::GEMS;
    finish.action = UnlessInFlight([](UpgradeHelper& self) { WinMgr::BuyThroughOrAskForCrowns(self.ec); });
    return finish;
}

// Finish and cancel.
void UpgradeHelper::_FillActionIconDataList(Icons& list) {
    if (!ec.IsUpgrading()) return;
    list.push_back(MakeFinishIcon());
    // The finish icon is already in the list here, so the rails can only withhold cancel.
    if (RailsMgr::IsEnabled() && !RailsMgr::AllowFreeUnderFive()) return;
    ActionIconData cancel = ActionIconData::Make("action_cancel", "cancel");
    cancel.action = UnlessInFlight([](UpgradeHelper& self) { self.AskToCancel(); });
    list.push_back(std::move(cancel));
}

void UpgradeHelper::AskToCancel() {
    const bool isConstruction = GetLevel() < 1;
    // Remembers which refund the open question promises, so that the update below can tell when
    // its text has become outdated.
    m_fullRefund = GetTimeSpent() < GlobalVars::FREE_CANCEL_BUFFER;
    const char* body = m_fullRefund ? (isConstruction ? "popup_construction_refund_full" : "popup_upgrade_refund_full")
                                    : (isConstruction ? "popup_construction_refund_half" : "popup_upgrade_refund_half");
    const std::string title = MiscMessageMgr::GetWithLoc("popup_cancel");
    // The popup calls back later, when the entity may be gone, so each callback searches again and
    // accepts null.
    const auto find = [self = engine::Ref(&ec)] { return self ? self->Get<UpgradeHelper>() : nullptr; };
    // The work, or the time for a full refund, may end while the question is open.
    const auto update = [find](PopupWinController& popup) {
        UpgradeHelper* upgrade = find();
        // Once the work has ended there is nothing to cancel, and the question closes by itself.
        if (!upgrade || !upgrade->ec.IsUpgrading()) return popup.OnClose();
        if (!upgrade->m_fullRefund || upgrade->GetTimeSpent() <= GlobalVars::FREE_CANCEL_BUFFER) return;
        // Cleared before the text changes, so the switch to half happens once and not at every
        // update.
        upgrade->m_fullRefund = false;
        popup.bodyLabel->SetText(RefundText("popup_upgrade_refund_half", *upgrade));
    };
    WinMgr::ShowYesNoPopup(title, RefundText(body, *this), update, [find] {
        UpgradeHelper* upgrade = find();
        // Checked again at the answer: the work may have ended, or a speed-up may have been sent,
        // since the question was opened.
        if (!upgrade || !upgrade->ec.IsUpgrading() || upgrade->RefuseWhileInFlight()) return;
        upgrade->ec.CancelUpgrade();
        upgrade->UpdateRoadConnections(true);
    });
}

}  // namespace game
