#pragma once

#include <cstdint>
#include <string>

namespace game {

// The platform's codes, as its server sends them too. The negative ones are set by the client.
enum class ZelErrorCode : int32_t {
    SERVER_DISK_FULL = -2,
    NO_ANSWER = -1,
    Success = 0,
    CODE_UNKNOWN_TOKEN = 1001,  // an authentication crash: the device's token is invalid
    CODE_WRONG_NAME_OR_PASSWORD = 1003,
    CODE_TOO_MANY_TRIES = 1004,
    CODE_BAD_NAME_OR_PASSWORD = 1005,  // not accepted
    CODE_WRONG_LINK_CODE = 1006,
    CODE_UNKNOWN_NAME = 1007,                   // there is no account with this name
    CODE_USING_ZelSN_USER_NEED_RESOLVE = 1202,  // the account already exists; logging in to it is a separate step
    CODE_PARSE_ERR1 = 10001,
    CODE_LOGIN_USER_CANCELED = 10006,
    CODE_SETTLEMENT_FUND_CANCELED = 10102,
    CODE_SETTLEMENT_FUND_DISAGREE = 10103,
    CODE_SNS_USER_CANCEL = 90401,
};

// The status that callers of KiteHelper get.
inline std::string ToText(ZelErrorCode code) {
    return std::to_string(static_cast<int32_t>(code));
}

// Which request a result answers.
enum class ZelRequestTypeTag : int32_t {
    ZelRequestTypeLoginWithHV = 0,
    ZelRequestTypeGameServiceScreen = 30,
    ZelRequestTypeGetCountry = 32,
    ZelRequestTypeDataRestore = 7501,
    ZelRequestTypePlateButtonClick = 7600,
    ZelRequestTypeLogin = 9000,
    ZelRequestTypeLoginWithGuest = 9999,
};

enum class ZelLoginType : int32_t {
    ZelLoginTypeNotLogined = -1,
    ZelLoginTypeEmail = 4,  // by name and password
    ZelLoginTypeFaceBook = 101,
    ZelLoginTypeTwitter = 102,
    ZelLoginTypeGooglePlus = 103,
    ZelLoginTypeApple = 110,
    ZelLoginTypeGuest = 9999,
};

}  // namespace game
