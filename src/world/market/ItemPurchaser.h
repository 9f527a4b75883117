#pragma once

#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "engine/Ref.h"
#include "world/market/windows/MultidropArrow.h"

namespace game {

class ConfirmationOverlay;
class EntityController;
struct StorePurchase;

// Carries what a player buys from the store to its place in the home city: the new entity is shown near the camera with
// buttons to confirm and cancel, moved by the player, checked, paid, built and saved. Each store has one.
//
//     if (ConfirmationOverlay* overlay = purchaser.StartPurchase(kind, true)) {
//         overlay->SetConfirmationAction([&] { … purchaser.CompletePurchase() … });
//         overlay->SetCancelAction([&] { purchaser.CancelPurchase(true); });
//     }
class ItemPurchaser {
  public:
    using Places = std::vector<engine::Vector3>;
    // Why a purchase didn't happen: nothing if it succeeded, an empty text if the player has already been asked for
    // something, or else a text for the player. The placement stays open after a refusal.
    using Refusal = std::optional<std::string>;

    ItemPurchaser() = default;
    ItemPurchaser(const ItemPurchaser&) = delete;  // its arrows point to it
    ItemPurchaser& operator=(const ItemPurchaser&) = delete;

    static inline bool baseSqueezeEnabled = false;  // a full city is put closer together

    // --- placing. Lines of walls and roads go on with firstPurchase false.
    ConfirmationOverlay* StartPurchase(TagEnum itemName, bool firstPurchase);
    ConfirmationOverlay* StartReplace(TagEnum itemName, EntityController& oldItem);
    bool IsPurchaseAllowed() const;
    Refusal CompletePurchase(Places* previouslyPurchasedThisUpdate = nullptr);
    Refusal CompleteReplacement();  // the old entity is removed by whoever replaces it
    Refusal DraggablePurchaseComplete(Places* previouslyPurchasedThisUpdate = nullptr);
    void CancelPurchase(bool unselect);
    void SetMultidropPurchase(EntityController& purchase);  // the next piece, placed relative to the last one
    EntityController* ItemToPurchase() const;

    // --- four arrows around what is being placed, until the purchase is cancelled
    void CreateMultidropArrows();
    void OnArrowClicked(const MultidropArrow& clicked);

    // Show and hide the highlight of connected roads, once new roads have joined the simulation.
    static void DelayedShowRoadCircuit();
    static void DelayedHideRoadCircuit();

    // --- without a place (ItemPurchaserPackages.cpp)
    // A cash item needs a verified transaction, and each transaction counts once. Returns false if nothing is given.
    static bool PurchaseResourcePackage(TagEnum itemName, const StorePurchase& bought);
    static void PurchaseResourcePackage(TagEnum itemName, int amount);  // of a resource that is sold by the unit

  private:
    void PlaceFirst(TagEnum itemName);
    bool ContinuePurchaseMode(TagEnum itemName);
    ConfirmationOverlay* AttachOverlay();
    void RemoveOverlay();
    void EndSelection(const EntityController& target) const;
    static void EndShowInFront(EntityController& entity);
    void CancelItem();
    void ForgetLastPurchased();

    engine::Ref<EntityController> m_itemToPurchase;  // being placed
    engine::Ref<EntityController> m_lastPurchased;   // the next of a line begins here
    engine::Ref<EntityController> m_oldItemBeingReplaced;
    engine::Ref<ConfirmationOverlay> m_confirmationOverlay;
    std::vector<std::unique_ptr<MultidropArrow>> arrows;
    bool m_firstPurchase = false;
};

}  // namespace game
