#pragma once

#include <functional>
#include <optional>
#include <string>

#include "ui/manager/WinMgr.h"

// Questions that come up when something is missing: resources, citizens or crowns. Their texts and prices follow what
// the player has while they are open, and nothing is paid before the answer is checked once more.
namespace game {

class EntityController;
enum class TagEnum : uint16_t;

namespace WinMgr {

// The purchased object, for analytics.
struct PurchaseSubject {
    std::string categoryName, objectName;
    int32_t objectLevel = 0;
};

// Offers to buy what is missing of a resource; callback runs once it was bought.
void ShowResourceBuyPopup(int32_t amount, TagEnum type, Action callback, PurchaseSubject subject = {});

// What it takes to finish a job at once.
struct FinishOffer {
    int32_t crowns = 0;
    double timeLeft = 0;
};
// Asks whether to finish a job at once; what is free, and new players, go ahead without a question. getOffer tells what
// that job costs now, and nothing once it has ended: the question then closes. "Yes" never takes more than it has
// shown.
void AskToFinishNow(std::function<std::optional<FinishOffer>()> getOffer, Action finish);
// Leads to the store of crowns. Not before a new player has finished the guided start.
void NotEnoughCrowns(Action onPurchaseSuccess = {}, bool isCraftingArtifact = false, Action onPurchaseCancel = {});
// Finishes an entity's job for crowns, or says why not: there aren't enough, or a speed-up is on its way.
void BuyThroughOrAskForCrowns(EntityController& entity);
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
