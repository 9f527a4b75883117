#pragma once

#include <functional>
#include <string>

#include "ui/manager/WinMgr.h"

// Questions that come up when something is missing: resources, citizens or crowns. Their texts and prices follow what
// the player has while they are open, and nothing is paid before the answer is checked once more.
namespace game {

enum class TagEnum : uint16_t;

namespace WinMgr {

// The purchased object, for analytics.
struct PurchaseSubject {
    std::string categoryName, objectName;
    int32_t objectLevel = 0;
};

// Offers to buy what is missing of a resource; callback runs once it was bought.
void ShowResourceBuyPopup(int32_t amount, TagEnum type, Action callback, PurchaseSubject subject = {});
// Whether to finish something for crowns at once; closes when no time is left. What is free, and new players, go ahead
// without a question.
void AskToFinishNow(int32_t price, double timeLeft, Action finish);
// Leads to the store of crowns. Not before a new player has finished the guided start.
void NotEnoughCrowns(Action onPurchaseSuccess = {}, bool isCraftingArtifact = false, Action onPurchaseCancel = {});
// Finishes the job of an entity or of one of its helpers for crowns, or says that there aren't enough.
void BuyThroughOrAskForCrowns(auto& job) {
    if (job.CanBuyThrough())
        job.DoBuyThrough();
    else
        NotEnoughCrowns();
}
void NotEnoughCrownHelper(Action onPurchaseSuccess);
// Blueprints and, unless it is NULL_TAG, a resource together. amount: blueprints needed in all.
void ShowMuseumResourcePopup(int32_t amount, int32_t resourceAmount, TagEnum resource, Action callback,
                             Action onConfirm, PurchaseSubject subject = {});

// Offers to finish what busy citizens do, so that they are free.
void ShowWorkerFinishPopup(int32_t available, int32_t consumed, Action callback);
void ShowResourceBuyAndWorkerFinishPopup(int32_t workersNeeded, int32_t resourceAmount, TagEnum resourceKey,
                                         Action callback, PurchaseSubject subject = {});
bool ShouldShowHouseBuyWin();

// Returns true and shows a banner if the storages can't hold the amount.
bool ExceedResourceCapacity(int32_t resourceAmount, TagEnum resourceKey, const PurchaseSubject& subject = {});

}  // namespace WinMgr
}  // namespace game
