#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>

namespace game {

// A product as the store describes it.
struct StoreItem {
    std::string productIdentifier, title, description;
    std::string price, formattedPrice;  // "4.99" and "$4.99"; empty until the store has told
    std::string currencyCode, countryCode;
    double decimalPrice = 0;
    int32_t vipPoints = 0;
};

// What was bought. A handler needs nothing else: by the time the store answers, the offer may have ended, another
// window may be open, or the game may have started anew.
struct StorePurchase {
    std::string transactionId, productId;
    std::string token;       // of the offer, as PurchaseItem got it
    bool isResumed = false;  // paid before the game last started: the server's counts include it already
    int32_t crowns = 0;      // that the server has paid out
};

// Products that are bought in the store, and the transactions that are still open there. Features buy through
// CashPurchase.h. The store is the game's own and takes no money; docs/protocol/store.md.
//
// The server pays out what a product holds when it verifies the purchase. Only packages of the market are delivered by
// the client. A transaction stays open until the server has the save that contains or notes the goods, so that a crash
// can neither lose nor duplicate them.
struct PurchaseMgr {
    struct PurchaseItemInit {
        std::string googleProductId, iTunesProductId;
        int32_t vipPoints = 0;
    };
    using OnSuccess = std::function<void(const StorePurchase&)>;
    using OnFail = std::function<void(bool isCancelled)>;

    // isAnswered runs when the store has reported whether it accepts payments. onSuccess or onFailure runs when it has
    // listed its products.
    static void Init(std::function<void()> onSuccess, std::function<void()> onFailure,
                     const std::function<void()>& isAnswered);
    static int AddPurchasableItem(const PurchaseItemInit& item);  // its store id, the same for the same product
    static void SetConfigsFinished();
    static void OnHeartbeat();  // asks again for what the store hasn't answered
    static void OnApplicationResume();
    static void OnSoftReset();  // calls onFail of a running purchase, as if cancelled
    // Purchases that an earlier run has paid for and not received.
    static void ProcessPendingPayments();

    static bool StoreDataReceived();  // it has listed its products, and there are some
    static void GetAllItemsFromStore();
    static const StoreItem& GetItemDescription(int storeId);  // an empty one for what the store doesn't know
    static std::string GetItemStoreStringId(int storeId);

    static bool IsInPurchase();
    static bool CanCurrentlyPurchase();         // the reason why not is logged
    static bool IsReady();                      // the same without logging; cheap enough for every frame
    static bool HasUnansweredPurchase();        // it may have been paid: then its goods come once the store answers
    static bool IsConnected() { return true; }  // to the player's account there
    static void TryToConnectToSocialSystem() {}
    static void SetLastPackageOfInterest(std::string_view packageId);

    // Registers the handler for purchases that complete after a restart. productId may also be a prefix of product ids.
    // Packages of the market need no handler.
    static void RegisterPurchaseCallback(const std::string& productId, OnSuccess onSuccess, OnFail onFail);
    // Exactly one of the two runs, later. The player is told that no money is taken, and may cancel.
    static void PurchaseItem(int storeId, int quantity, OnSuccess onSuccess, OnFail onFail, std::string_view token);

    // Verified transactions whose package hasn't been delivered yet. Delivery takes the transaction, so it happens only
    // once.
    static void AddVerifiedTransaction(std::string id);
    static bool TakeVerifiedTransaction(const std::string& id);
    static bool ShouldLog(std::string_view step);  // true only the first time for each diagnostic message
};

}  // namespace game
