/*
 * Connects the buttons of research windows with the helper: finish, cancel and buy the second
 * slot. Each action first checks that the slot is in a fitting state, then acts at once or opens a
 * popup. Popups stay open while the game goes on, so their callbacks hold a reference to the
 * building and look at the state again before they change anything. Cancelling and buying through
 * are refused while speed-up items are on their way to the server.
 */
#include "progression/research/windows/ResearchActions.h"

#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "progression/research/ResearchHelper.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/UtilUpgradeCosts.h"

namespace game::ResearchActions {

namespace {

bool LeadsToSpeedUps(const ResearchHelper& researcher, bool firstSlot) {
    return Util::CanShowSpeedUpActionForJob(researcher.GetBuyThroughCost(firstSlot), researcher.GetSpeedupType());
}

// Tells the player to wait and returns true if a request is in flight; callers must stop then.
bool RefuseWhileSpeedUpIsSent(const ResearchHelper& researcher, bool firstSlot) {
    if (!researcher.IsSpeedUpInFlight(firstSlot)) return false;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    return true;
}

std::string CancelQuestion(const Cancellable& research) {
    const char* body = research.isRefundFull ? "research_cancel_body_full" : "research_cancel_body_half";
    const auto [resource, amount] = research.refund;
    return Util::WithRoomForRefund(MiscMessageMgr::GetWithLoc(body, research.name), resource, amount);
}

}  // namespace

void Finish(ResearchHelper& researcher, bool firstSlot) {
    // Due research isn't running any more: it goes to BuyThrough, which collects it without a
    // price. A free slot goes there too and is ignored, and a request in flight ends in the
    // message to wait.
    const bool isRunning = researcher.IsResearching(firstSlot) && !researcher.IsDue(firstSlot);
    if (!isRunning || researcher.IsSpeedUpInFlight(firstSlot) || !LeadsToSpeedUps(researcher, firstSlot))
        return BuyThrough(researcher, firstSlot);
    WinMgr::ShowSpeedUpUseWin(researcher.MakeSpeedableTarget(firstSlot), {}, {});
}

void BuyThrough(ResearchHelper& researcher, bool firstSlot) {
    if (!researcher.IsResearching(firstSlot) || RefuseWhileSpeedUpIsSent(researcher, firstSlot)) return;
    if (researcher.IsDue(firstSlot)) return researcher.FinishResearch(firstSlot);
    researcher.CanBuyThrough(firstSlot) ? researcher.AskToBuyThrough(firstSlot) : WinMgr::NotEnoughCrowns();
}

FinishCaption GetFinishCaption(const ResearchHelper& researcher, bool firstSlot) {
    // The order matters: an offer of speed-ups comes before the price, so a cost is shown only
    // when Finish would lead to buying through. A price of 0 reads as free, one of 1 or more as an
    // amount of crowns.
    if (!researcher.IsResearching(firstSlot)) return {};
    if (LeadsToSpeedUps(researcher, firstSlot)) return {MiscMessageMgr::GetWithLoc("action_speed_up"), true};
    const int32_t price = researcher.GetBuyThroughCost(firstSlot);
    if (price < 1) return {MiscMessageMgr::GetWithLoc("action_free")};
    return {Util::GetCostButtonText(TagEnum::GEMS, price, TagEnum::NULL_TAG, 0, false)};
}

void AskToCancel(ResearchHelper& researcher, bool firstSlot) {
    if (!researcher.IsResearching(firstSlot) || RefuseWhileSpeedUpIsSent(researcher, firstSlot)) return;
    const auto running = [&researcher, building = engine::Ref(&researcher.Entity()), firstSlot,
                          number = researcher.GetSlot(firstSlot).number]() -> std::optional<Cancellable> {
        // The building is tested before researcher is used, because the reference alone doesn't
        // keep the helper alive. Due research counts as ended here, since its result is to be
        // collected and not refunded.
        if (!building || researcher.GetSlot(firstSlot).number != number || researcher.IsDue(firstSlot)) return {};
        return Cancellable{researcher.GetItemBeingResearchedDisplayName(firstSlot), researcher.IsRefundFull(firstSlot),
                           researcher.GetRefund(firstSlot)};
    };
    AskToCancel(running, [&researcher, firstSlot] { researcher.CancelResearch(firstSlot); });
}

// While the question is open, the refund may shrink and the research may end.
void AskToCancel(std::function<std::optional<Cancellable>()> running, Action cancel) {
    const std::optional<Cancellable> now = running();
    if (!now) return;
    // Asks again on each update: the text follows the refund from full to half, and the popup
    // closes by itself when the research has ended. It has its own copy of running, so moving the
    // original into the answer below does no harm.
    const auto update = [running](PopupWinController& popup) {
        const std::optional<Cancellable> research = running();
        research ? popup.bodyLabel->SetText(CancelQuestion(*research)) : popup.OnClose();
    };
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("research_cancel_title"), CancelQuestion(*now), update,
                           [running = std::move(running), cancel = std::move(cancel)] {
                               // The research may have ended since the last update of the popup,
                               // so a yes is checked once more.
                               if (running()) cancel();
                           });
}

void OfferSecondSlot(ResearchHelper& researcher) {
    if (researcher.HasSecondSlotUnlocked()) return;
    if (!researcher.HasMoreToResearch()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("research_nothing_left"));
    const int32_t price = researcher.CanBuySecondSlot();
    if (price < 1) return WinMgr::NotEnoughCrowns();
    const std::string body = MiscMessageMgr::GetWithLoc(
        "popup_unlock_second_slot_body", researcher.Entity().GetDisplayName(),
        NumericFormatter::ToDelimitedString(price), UIMarkup::GetResourceTextIcon(researcher.GetSecondSlotCostType()));
    // The price in the text is the one at opening. DoBuySecondSlot checks again whether the slot
    // is for sale and affordable, so a slot bought meanwhile isn't paid for twice.
    WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_unlock_second_slot_title"), body,
                           [&researcher, building = engine::Ref(&researcher.Entity())] {
                               if (building) researcher.DoBuySecondSlot();
                           });
}

}  // namespace game::ResearchActions
