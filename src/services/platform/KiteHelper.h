#pragma once

#include <cstdint>
#include <functional>
#include <string>

namespace game {

class JsonValue;
enum class ZelLoginType : int32_t;

// Account operations of the publisher's platform. Each reports once: success, or a status (the platform's error code,
// "-1" for what is refused here) and a message.
struct KiteHelper {
    using Action = std::function<void()>;
    using ErrorAction = std::function<void(const std::string& status, const std::string& message)>;

    enum class UserState { Unknown, LoggingOut, LoggedOut, LoggingIn, LoggedInAsGuest, LoggedInAsSocial };
    struct KiteUser {
        std::string ZelSN;     // the user's number; the game server verifies it by the platform's token
        std::string ZelkCode;  // the account code that the player knows as the player id
        UserState state = UserState::Unknown;
        bool isGuest = false;
    };
    static const KiteUser& User();

    static void init();
    static void setLocale(const std::string& language);
    // Logs in the user of this device, or a new guest if there is none.
    static void singleLogin(Action OnComplete, ErrorAction OnError);
    static void bindAccount(Action OnComplete, ErrorAction OnError);  // a guest gets a name and a password
    static void logout(Action OnComplete, ErrorAction OnError);
    static void setGiveCode(Action OnComplete, ErrorAction OnError);
    static void setEnterCode(Action OnComplete, ErrorAction OnError);
    static ZelLoginType GetLoginType();
    // The country that the device is in, as {"errorCode", "type", "countryCode"}.
    static void LoadLocatedCountry(const std::function<void(const JsonValue&)>& OnComplete);

    // --- banners, promotion pages and the settlement-fund notice (KitePromotions.cpp)
    static constexpr int32_t MAINTENANCE_BANNER_GROUP = 7, SUPPORT_BANNER_GROUP = 11;
    static void showBanner(int32_t group, Action OnComplete);  // dropped while another one is asked for
    static void showCrossPromo();                              // other games of the publisher, if it has any to show
    static void showPromo(const std::string& url, const std::string& title, const std::string& promoCode);
    // The confirmation that players in Japan see before they pay.
    static void showSettlementFund(const std::string& itemName, const std::string& itemPrice, Action OnComplete,
                                   ErrorAction OnError);
};

}  // namespace game
