#pragma once

#include <functional>
#include <string>
#include <utility>

#include "engine/Pending.h"

namespace game {

// Products that are bought in the device's store.
struct PurchaseMgr {
    PENDING("purchases in a store; without one it answers at once that billing isn't supported");
    struct PurchaseItemInit {
        std::string googleProductId, iTunesProductId;
        int vipPoints = 0;
    };
    // isAnswered runs once the store has told whether it can bill.
    static void Init(std::function<void()>, std::function<void()>, const std::function<void()>& isAnswered) {
        isAnswered();
    }
    static void AddPurchasableItem(const PurchaseItemInit&) {}
    static void SetConfigsFinished() {}
    static void OnApplicationResume() {}
    static void ProcessPendingPayments() {}
};

}  // namespace game
