/*
 * Leads the user through the login states on top of Kite. singleLogin, bindAccount and
 * setEnterCode leave their callbacks in a pending slot; the replies pass through OnLogin, LoadUser
 * and OnUserLoaded until TakeUser has set the user, and then the slots are ended. The user's state
 * also decides which operations may begin. It and the slots are one static state, so a single
 * loaded user can complete a login and a bind together.
 */
#include "services/platform/KiteHelper.h"

#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "engine/Preferences.h"
#include "server/ServerHVMREST.h"
#include "services/platform/CountryMgr.h"
#include "services/platform/Kite.h"

namespace game {

namespace {

constexpr const char* CODE_KEY = "zelkCode";

// The callbacks of a running operation. A new call replaces them, so that a login that was started again doesn't
// complete twice.
class PendingOperation {
  public:
    void Begin(KiteHelper::Action OnComplete, KiteHelper::ErrorAction OnError) {
        m_onComplete = std::move(OnComplete);
        m_onError = std::move(OnError);
    }
    // Clears the callbacks first, because they may begin the next request.
    void End(const ZelResult& result) {
        const auto OnComplete = std::exchange(m_onComplete, nullptr);
        const auto OnError = std::exchange(m_onError, nullptr);
        if (result.IsGood()) {
            if (OnComplete) OnComplete();
        } else if (OnError) {
            OnError(ToText(result.errorCode), result.errorText);
        }
    }

  private:
    KiteHelper::Action m_onComplete;
    KiteHelper::ErrorAction m_onError;
};

struct KiteState {
    KiteHelper::KiteUser user;
    PendingOperation singleLogin, bind;
};

KiteState& State() {
    static KiteState state;
    return state;
}

void SetCode(const std::string& code) {
    State().user.ZelkCode = code;
    engine::Preferences::SetText(CODE_KEY, code);
    engine::Preferences::Save();
}

// An answer without a user is no login.
ZelResult TakeUser(ZelResult result) {
    KiteHelper::KiteUser& user = State().user;
    // Without a server an answer that names no user is normal, because Kite then reports an empty
    // success.
    if (result.IsGood() && !ServerHVMREST::GetBaseURL().empty() && result.result["zelsn"].ToText().empty())
        result = {.errorCode = ZelErrorCode::NO_ANSWER, .errorText = "the answer names no user"};
    if (!result.IsGood()) {
        // Unknown makes the next singleLogin enter the platform again instead of only loading the
        // user.
        user.state = KiteHelper::UserState::Unknown;
        return result;
    }
    // GetUserInfo has stored the login type before this runs. Every type but the email login
    // counts as a guest.
    user.isGuest = Kite::GetLoginType() != ZelLoginType::ZelLoginTypeEmail;
    user.state = user.isGuest ? KiteHelper::UserState::LoggedInAsGuest : KiteHelper::UserState::LoggedInAsSocial;
    user.ZelSN = result.result["zelsn"].ToText();
    SetCode(result.result["zelkCode"].ToText());
    return result;
}

void LoadUser();

void OnUserLoaded(const ZelResult& result) {
    // The device's token is no longer valid, so log in as a new guest.
    if (Kite::IsAuthCrashError(result.errorCode)) {
        State().user.state = KiteHelper::UserState::LoggedOut;
        // Kite stores the token from the guest login before it calls back, so LoadUser already
        // asks with the new one. If the login fails, its error takes the same path as a failed
        // load and ends the waiting operations.
        return Kite::LoginAsGuest([](const ZelResult& login) {
            State().user.state = KiteHelper::UserState::LoggingIn;
            login.IsGood() ? LoadUser() : OnUserLoaded(login);
        });
    }
    const ZelResult taken = TakeUser(result);
    // Both slots get the same result, and an empty one ignores it.
    State().bind.End(taken);
    State().singleLogin.End(taken);
}

void LoadUser() {
    Kite::GetUserInfo(OnUserLoaded);
}

// Handles the result of a login, or of a code from another device.
void OnLogin(const ZelResult& result) {
    if (result.errorCode == ZelErrorCode::CODE_USING_ZelSN_USER_NEED_RESOLVE)
        return Kite::ResolveAlreadyLoginedUser(OnLogin);
    // The user's state hasn't been touched yet, so a guest who cancels the login is still a guest
    // and can try again.
    if (!result.IsGood()) return State().bind.End(result);
    State().user.state = KiteHelper::UserState::LoggingIn;
    LoadUser();
}

}  // namespace

const KiteHelper::KiteUser& KiteHelper::User() {
    return State().user;
}

void KiteHelper::init() {
    // The code saved by SetCode is available before the platform has answered.
    State().user.ZelkCode = engine::Preferences::GetText(CODE_KEY);
    Kite::LoadLocatedCountry([](const ZelResult& result) {
        const JsonValue& country = result.result["country"];
        // A failed answer, or one without a text, leaves the last known country.
        if (result.IsGood() && country.IsText()) CountryMgr::SetCountry(*country.AsText());
    });
}

void KiteHelper::setLocale(const std::string& /*language*/) {
    // The platform's screens are popups in the game's own language.
}

void KiteHelper::singleLogin(Action OnComplete, ErrorAction OnError) {
    State().singleLogin.Begin(std::move(OnComplete), std::move(OnError));
    // The platform was already entered, so it is enough to load the user again.
    if (State().user.state != UserState::Unknown) return LoadUser();
    // The login doesn't wait for the banner to be closed.
    showBanner(MAINTENANCE_BANNER_GROUP, [] {});
    Kite::EnterKite([](const ZelResult& result) { result.IsGood() ? LoadUser() : OnUserLoaded(result); });
}

void KiteHelper::bindAccount(Action OnComplete, ErrorAction OnError) {
    // Unknown: the last answer of the platform was lost, and the next one tells who it is.
    if (State().user.state != UserState::LoggedInAsGuest && State().user.state != UserState::Unknown)
        return OnError("-1", "User must logged in as guest to bind Social Media");
    State().bind.Begin(std::move(OnComplete), std::move(OnError));
    Kite::Login(OnLogin);
}

void KiteHelper::logout(Action OnComplete, ErrorAction OnError) {
    if (State().user.state != UserState::LoggedInAsSocial)
        return OnError("-1", "User must logged-in as social media for logging-out");
    // While this state lasts, bindAccount and a second logout are refused by their own tests.
    State().user.state = UserState::LoggingOut;
    Kite::Logout([OnComplete = std::move(OnComplete), OnError = std::move(OnError)](const ZelResult& result) {
        // An unknown token counts as a finished logout, because Kite has cleared it in that case
        // too. After any other error the state goes back, so that the logout can be repeated.
        if (!result.IsGood() && !Kite::IsAuthCrashError(result.errorCode)) {
            State().user.state = UserState::LoggedInAsSocial;
            return OnError(ToText(result.errorCode), result.errorText);
        }
        State().user = {.state = UserState::Unknown};
        // Resetting the user doesn't reach the preferences, from which init would read the old
        // code at the next start.
        SetCode({});
        // The next guest has no city yet, so the login mustn't ask for the old one.
        Main::Context().userId = -1;
        IOUtil::SaveLastProfileId(ServerHVMREST::GetServerName(), Main::GetShaderMaxValue(), -1);
        OnComplete();
    });
}

void KiteHelper::setGiveCode(Action OnComplete, ErrorAction OnError) {
    Kite::ShowDataBackup([OnComplete = std::move(OnComplete), OnError = std::move(OnError)](const ZelResult& result) {
        result.IsGood() ? OnComplete() : OnError(ToText(result.errorCode), result.errorText);
    });
}

void KiteHelper::setEnterCode(Action OnComplete, ErrorAction OnError) {
    // Shares its slot with bindAccount: whichever begins later drops the other's callbacks without
    // calling them.
    State().bind.Begin(std::move(OnComplete), std::move(OnError));
    Kite::ShowDataRestore(OnLogin);
}

ZelLoginType KiteHelper::GetLoginType() {
    return Kite::GetLoginType();
}

void KiteHelper::LoadLocatedCountry(const std::function<void(const JsonValue&)>& OnComplete) {
    Kite::LoadLocatedCountry([OnComplete](const ZelResult& result) {
        // OnComplete also runs after a failure, so it has to read errorCode before it uses the
        // country.
        OnComplete(JsonValue::MakeMap({{"errorCode", static_cast<int32_t>(result.errorCode)},
                                       {"type", static_cast<int32_t>(result.requestTag)},
                                       {"countryCode", result.result["country"]}}));
    });
}

}  // namespace game
