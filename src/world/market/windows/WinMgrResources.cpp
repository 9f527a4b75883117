/*
 * Turns a shortage into a question with a price and, after a yes, takes the crowns and hands over
 * what was missing. The Show functions first turn away what needs another answer, such as a popup
 * that is already open, gems or full storages. They then keep the need in two closures: one
 * rewrites the texts and the price from the player's current totals, the other works out the price
 * anew and checks the crowns before paying. Finishing a job works alike, with an offer that is
 * fetched again each time.
 */
#include "world/market/windows/WinMgrResources.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/session/MainBattle.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "liveops/store/windows/WinMgrStore.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/ResourceNeed.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/JobSpeedUps.h"

// Offers to buy what is missing of resources, blueprints and crowns.
namespace game::WinMgr {
namespace {

std::string NeedText(std::string_view id) {
    return MiscMessageMgr::GetWithLoc(id);
}

bool IsStorageResource(TagEnum resource) {
    return resource == TagEnum::GOLD || resource == TagEnum::FOOD || resource == TagEnum::OIL;
}

std::string AmountText(int32_t amount) {
    return NumericFormatter::ToDelimitedString(amount);
}

void ShowEnough(PopupWinController& popup, TagEnum resource) {
    const std::string icon = UIMarkup::GetResourceTextIcon(resource);
    popup.SetTexts(MiscMessageMgr::GetWithLoc("popup_resource_enough", icon),
                   MiscMessageMgr::GetWithLoc("popup_resource_task", icon), NeedText("popup_ok"));
}

// Blueprints, and a resource that may be missing as well.
struct MuseumNeed {
    int32_t blueprints = 0;  // needed in all
    ResourceNeed resource;

    // Follows the current total and doesn't go below zero: 5 needed and 3 owned gives 2, while 5
    // needed and 8 owned gives 0.
    int32_t MissingBlueprints() const {
        return std::max(blueprints - Main::pm()->GetTotalStat(TagEnum::ARTIFACT_LEVELUP1), 0);
    }
    int32_t BlueprintPrice() const { return BuyoutCalculator::ConvertBlueprintsToGems(MissingBlueprints()); }
    int32_t Price() const { return BlueprintPrice() + resource.Price(); }
};

// Runs again while the popup is open, so the text can change from both parts to one of them, or to
// the message that there is enough, as the player's totals grow.
void ShowMuseumNeed(PopupWinController& popup, const MuseumNeed& need) {
    const int32_t blueprints = need.MissingBlueprints(), amount = need.resource.Missing();
    if (blueprints < 1 && amount < 1) return ShowEnough(popup, need.resource.resource);
    const std::string icon = UIMarkup::GetResourceTextIcon(need.resource.resource);
    const std::string_view blueprintIcon = UIMarkup::levelup1Icon;
    std::string body;
    if (amount < 1)
        body = MiscMessageMgr::GetWithLoc("popup_resource_buy", AmountText(blueprints), blueprintIcon);
    else if (blueprints < 1)
        body = MiscMessageMgr::GetWithLoc("popup_resource_buy", AmountText(amount), icon);
    else
        body = MiscMessageMgr::GetWithLoc("popup_resource_buy_two", AmountText(blueprints), blueprintIcon,
                                          AmountText(amount), icon);
    popup.SetTexts(NeedText("popup_resource_more"), body, CrownCaption(need.Price()));
}

// Anything below 1 crown is worded as free instead of showing a zero.
std::string FinishQuestion(int32_t crowns) {
    return crowns < 1 ? NeedText("popup_finish_instant_body_free")
                      : MiscMessageMgr::GetWithLoc("popup_finish_task", AmountText(crowns), UIMarkup::gemsIcon);
}

void RecordAnswer(const char* step, TagEnum resource) {
    Analytics::GetEvent<PaymentEvent>().ProductStep(Tag::GetStringFromTag(resource), step);
}

// The caption passed here shows the price at the opening; update replaces it with the current one.
// Only the refusal is recorded here. The yes is recorded by buy itself, because buy can still end
// early for lack of crowns.
void AskToBuy(TagEnum resource, int32_t price, PopupUpdate update, Action buy) {
    Analytics::GetEvent<PaymentEvent>().EnterFunnel("need_resources", "view_need_resources");
    ShowOkClosePopupWithUpdate({}, std::move(update), std::move(buy), CrownCaption(price),
                               [resource] { RecordAnswer("click_need_resources_no", resource); });
}

// Pays for blueprints and resource in a single deduction, then adds both. If the crowns don't
// suffice, nothing is changed and neither callback runs.
void BuyForMuseum(const MuseumNeed& need, const Action& callback, const Action& onConfirm) {
    if (!HasCrowns(need.Price())) return;
    PlayerModel& model = *Main::pm();
    const TagEnum resource = need.resource.resource;
    const PurchaseSubject& subject = need.resource.subject;
    // Amounts and prices are fixed in locals before anything is paid or added. They derive from
    // the player's totals, so after the SimAdd calls the same methods would find less missing, or
    // nothing.
    const int32_t blueprints = need.MissingBlueprints(), blueprintPrice = need.BlueprintPrice();
    const int32_t amount = need.resource.Missing(), price = need.resource.Price();
    // Each part is reported on its own, and only if it costs something.
    if (blueprintPrice > 0) RecordCrownsSpent(subject, blueprintPrice, blueprints);
    if (price > 0) RecordCrownsSpent(subject, price, amount);
    model.DeductCrowns(resource, amount, price, 0, blueprints, blueprintPrice, callback);
    // NULL_TAG means that only blueprints were asked for, so there is no resource to report or
    // add.
    if (resource != TagEnum::NULL_TAG) {
        RecordBought(subject, resource, amount, Main::GetPaidResourceAmount(resource, price, amount));
        model.SimAdd(resource, amount);
    }
    RecordBought(subject, TagEnum::ARTIFACT_LEVELUP1, blueprints, 0);
    model.sm.SimAdd(TagEnum::ARTIFACT_LEVELUP1, blueprints);
    Main::SavePlayerState();
    if (blueprints < 1 && callback) callback();  // the server has nothing to answer
    if (onConfirm) onConfirm();
    RecordAnswer("click_need_resources_yes", resource);
}

}  // namespace

// Without a player model, or below age 2, the answer is true but no banner appears.
bool ExceedResourceCapacity(int32_t resourceAmount, TagEnum resourceKey, const PurchaseSubject& subject) {
    const PlayerModel* model = Main::pm();
    if (!model) return true;
    // Summed in 64 bits because two int32_t values can exceed their range: 2,000,000,000 owned
    // plus 500,000,000 is more than 2,147,483,647. Filling the storage exactly is allowed, so 900
    // plus 100 with a maximum of 1,000 returns false.
    const int64_t wanted = int64_t{model->GetTotalStat(resourceKey)} + resourceAmount;
    if (model->GetMaxResourceQuantity(resourceKey) >= wanted) return false;
    if (model->GetAge() < 2) return true;
    Analytics::GetEvent<DialogEvent>().GlobalMessage("resource_cant_hold", subject.objectName, subject.objectLevel);
    Util::ShowCantHoldResourceMessage(resourceKey);
    return true;
}

void ShowResourceBuyPopup(int32_t amount, TagEnum type, Action callback, PurchaseSubject subject) {
    // A question that is already open stays as it is; the new request is dropped and its callback
    // doesn't run.
    if (IsActive(WindowId::okCloseWin)) return;
    if (type == TagEnum::GEMS) return NotEnoughCrowns();
    // Just gold, food and oil are held against the storages; other resources go straight to the
    // offer.
    if (IsStorageResource(type) && ExceedResourceCapacity(amount, type, subject)) return;
    const ResourceNeed need = ResourceNeed::Of(type, amount, std::move(subject));
    // The need is captured by value because both closures run after this function has returned.
    const auto update = [need](PopupWinController& popup) {
        const int32_t missing = need.Missing();
        if (missing < 1) return ShowEnough(popup, need.resource);
        popup.SetTexts(NeedText("popup_resource_more"),
                       MiscMessageMgr::GetWithLoc("popup_resource_buy", AmountText(missing),
                                                  UIMarkup::GetResourceTextIcon(need.resource)),
                       CrownCaption(need.Price()));
    };
    const auto buy = [need, callback = std::move(callback)] {
        // The price is worked out at the moment of the answer, since the player's total may have
        // changed while the popup was open. Only a completed purchase reaches the callback and the
        // recorded yes.
        if (!HasCrowns(need.Price())) return;
        need.Buy();
        if (callback) callback();
        RecordAnswer("click_need_resources_yes", need.resource);
    };
    AskToBuy(type, need.Price(), update, buy);
}

// Keeps the price that was shown as an upper limit. Say 10 crowns were shown: if the job costs 8
// by the time of the yes, it is finished; if it costs 12, the question is asked again with 12 as
// the new limit.
void AskToFinishNow(std::function<std::optional<FinishOffer>()> getOffer, Action finish) {
    const std::optional<FinishOffer> offer = getOffer();
    if (!offer) return;
    if (offer->crowns < 1 || Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return finish();
    const auto update = [getOffer, shown = offer->crowns](PopupWinController& popup) {
        const std::optional<FinishOffer> now = getOffer();
        if (!now || now->timeLeft <= 1) return popup.CloseAll();
        // The text can fall below the first price but not rise above it. A higher price appears
        // only in the new question that follows a yes.
        popup.bodyLabel->SetText(FinishQuestion(std::min(now->crowns, shown)));
    };
    const auto onYes = [getOffer, finish = std::move(finish), shown = offer->crowns] {
        // The job may have ended between the last update and the answer; then there is nothing to
        // finish.
        const std::optional<FinishOffer> now = getOffer();
        if (!now) return;
        now->crowns > shown ? AskToFinishNow(getOffer, finish) : finish();
    };
    ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_now"), FinishQuestion(offer->crowns), update, onYes);
}

void BuyThroughOrAskForCrowns(EntityController& entity) {
    if (JobSpeedUps::RefuseWhileInFlight(entity)) return;
    entity.CanBuyThrough() ? entity.DoBuyThrough() : NotEnoughCrowns();
}

// Until the guided start is finished this returns silently: no popup opens and neither callback
// runs.
void NotEnoughCrowns(Action onPurchaseSuccess, bool isCraftingArtifact, Action onPurchaseCancel) {
    const PlayerModel* model = Main::pm();
    if (!model || model->GetTotalStat(TagEnum::STAT_FTUE_INITIAL_FINISHED) < 1) return;
    const char* title = isCraftingArtifact ? "popup_resource_more" : "popup_crown_title";
    const char* body = isCraftingArtifact ? "popup_buy_crowns_artifact" : "popup_buy_crowns";
    Analytics::GetEvent<PaymentEvent>().EnterFunnel("need_resources", "view_not_enough_crowns");
    const auto onYes = [onPurchaseSuccess = std::move(onPurchaseSuccess)] {
        Analytics::GetEvent<PaymentEvent>().Step("click_not_enough_crowns_yes");
        NotEnoughCrownHelper(onPurchaseSuccess);
    };
    const auto onNo = [onPurchaseCancel = std::move(onPurchaseCancel)] {
        Analytics::GetEvent<PaymentEvent>().Step("click_not_enough_crowns_no");
        if (onPurchaseCancel) onPurchaseCancel();
    };
    ShowYesNoPopup(NeedText(title), NeedText(body), onYes, onNo);
}

void NotEnoughCrownHelper(Action onPurchaseSuccess) {
    // From a battle the player is taken home first. The store then opens with an empty callback,
    // so what was meant to follow the purchase isn't carried out of the battle.
    if (Main::IsInAttackState()) return Main::GoHomeFromBattle([] { NotEnoughCrownHelper({}); });
    ShowPurchaseCrowns(onPurchaseSuccess);
}

// The two amounts differ in kind: amount is all the blueprints needed, from which the owned ones
// are subtracted later, while resourceAmount is what is missing already.
void ShowMuseumResourcePopup(int32_t amount, int32_t resourceAmount, TagEnum resource, Action callback,
                             Action onConfirm, PurchaseSubject subject) {
    if (IsActive(WindowId::okCloseWin) || !Main::pm()) return;
    if (resource == TagEnum::GEMS) return NotEnoughCrowns();
    if (IsStorageResource(resource) && ExceedResourceCapacity(resourceAmount, resource, subject)) return;
    const MuseumNeed need{amount, ResourceNeed::Of(resource, resourceAmount, std::move(subject))};
    AskToBuy(
        resource, need.Price(), [need](PopupWinController& popup) { ShowMuseumNeed(popup, need); },
        [need, callback = std::move(callback), onConfirm = std::move(onConfirm)] {
            BuyForMuseum(need, callback, onConfirm);
        });
}

}  // namespace game::WinMgr
