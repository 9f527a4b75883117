#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// Accounts of the publisher's platform. Everybody plays as a guest of this device.
struct KiteHelper {
    PENDING("accounts of the publisher's platform");
    using Action = std::function<void()>;
    using ErrorAction = std::function<void(const std::string& name, const std::string& message)>;
    struct PlatformUser {
        std::string ZelkCode;  // the account code that the player knows as the player id
        std::string serial;
    };
    static const PlatformUser& User() {
        static const PlatformUser user;
        return user;
    }
    static void init(const std::string& /*pushSenderId*/) {}
    static void setLocale(const std::string&) {}
    static void showCrossPromo() {}  // other games of the publisher, if it has any to show
    static inline bool kiteLoginInProgress = false;
    static int32_t GetLoginType() { return -1; }
    // The country that the device is in, as {"errorCode", "type", "countryCode"}.
    static void LoadLocatedCountry(const std::function<void(const JsonValue&)>& OnComplete) {
        OnComplete(JsonValue::MakeMap({{"errorCode", -1}}));
    }
    // The confirmation that players in Japan see before they pay: the item and its price.
    static void showSettlementFund(const std::string&, const std::string&, const Action& OnComplete,
                                   const std::function<void(int32_t status, const std::string& message)>&) {
        OnComplete();
    }
    static void singleLogin(const Action& OnComplete, const ErrorAction&) { OnComplete(); }
    static void bindAccount(const Action&, const ErrorAction& OnError) { OnError("NOT_SUPPORTED", {}); }
    static void logout(const Action&, const ErrorAction& OnError) { OnError("-1", {}); }
};

}  // namespace game
