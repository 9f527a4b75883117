#pragma once

#include <functional>
#include <set>
#include <string>
#include <string_view>

#include "engine/Pending.h"

namespace game {

// Products that are bought in the device's store.
struct PurchaseMgr {
    // A transaction that the server has verified waits until its package is handed out, which takes it.
    static void AddVerifiedTransaction(std::string id) { m_verified.insert(std::move(id)); }
    static bool TakeVerifiedTransaction(const std::string& id) { return m_verified.erase(id) > 0; }

    PENDING("purchases in a store; without one it answers at once that billing isn't supported");
    struct PurchaseItemInit {
        std::string googleProductId, iTunesProductId;
        int vipPoints = 0;
    };
    struct ItemDescription {
        std::string title, price, formattedPrice, currencyCode;
        double decimalPrice = 0;
    };
    using OnSuccess = std::function<void(const std::string& transactionId)>;
    using OnFail = std::function<void(bool isCancelled)>;

    // isAnswered runs once the store has told whether it can bill.
    static void Init(std::function<void()>, std::function<void()>, const std::function<void()>& isAnswered) {
        isAnswered();
    }
    static int AddPurchasableItem(const PurchaseItemInit&) { return -1; }  // its store id; -1: it can't be bought
    static void SetConfigsFinished() {}
    static void OnApplicationResume() {}
    static void ProcessPendingPayments() {}

    static bool StoreDataReceived() { return false; }
    static void GetAllItemsFromStore() {}
    static const ItemDescription* GetItemDescription(int) { return nullptr; }  // null: the store hasn't told
    static std::string GetItemStoreStringId(int) { return {}; }
    static bool IsInPurchase() { return false; }
    static bool CanCurrentlyPurchase() { return false; }
    static bool IsConnected() { return true; }  // to the player's account there
    static void TryToConnectToSocialSystem() {}
    // For purchases that end when nobody waits for them any more.
    static void RegisterPurchaseCallback(std::string_view, OnSuccess, OnFail) {}
    static void PurchaseItem(int, int, const OnSuccess&, const OnFail& onFail, std::string_view) { onFail(false); }

  private:
    static inline std::set<std::string> m_verified;
};

}  // namespace game
