/*
 * Turns account operations into requests to the game server and their replies into ZelResults.
 * AskPlatform is the common path: it adds the token and the device, stores a token that comes
 * back, and then runs the callback. One static session holds the token, the typed name and
 * password and the login type for all of them. GetLoginType only repeats what the last GetUserInfo
 * or Logout left there, so it is current only after their callbacks.
 */
#include "services/platform/Kite.h"

#include <filesystem>
#include <memory>

#include "app/Main.h"
#include "app/MainContext.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/IOUtil.h"
#include "core/text/TextNumbers.h"
#include "engine/Device.h"
#include "engine/Files.h"
#include "server/RequestLock.h"
#include "server/ServerHVMREST.h"
#include "server/ServerRequests.h"
#include "services/platform/UtilWebPages.h"
#include "services/platform/windows/AccountLoginView.h"
#include "ui/popups/WinMgrPopups.h"

namespace game {

namespace {

struct PlatformSession {
    bool isTokenRead = false;
    std::string token;
    ZelLoginType loginType = ZelLoginType::ZelLoginTypeNotLogined;
    std::string name, password;  // typed last, until they were used
    // A request copies this when it starts, and its reply counts only if the number is still the
    // same. If Login makes it 1 and the player cancels, it is 2, and the reply that carries 1 is
    // dropped.
    int32_t logins = 0;          // number of logins that the player has started or canceled
};

RequestLock s_bannerRequest;

PlatformSession& OwnSession() {
    static PlatformSession session;
    return session;
}

std::string TokenFile() {
    return IOUtil::PersistentDataPath() + "platform";
}

// The file opens the account, so only its owner may read it.
void StoreToken(const std::string& token) {
    // Memory comes first, so the running session has the new token even if the file can't be
    // written.
    OwnSession().token = token;
    std::error_code ignored;
    if (token.empty())
        std::filesystem::remove(TokenFile(), ignored);
    else
        engine::WriteSecretFile(TokenFile(), token);
}

// A failure can come from two layers. If the transport failed, the code is chosen here; otherwise
// the server's own code counts, with NO_ANSWER as the fallback, so that a reply without a code
// isn't taken for a success.
ZelResult ResultOf(const ServerTransportData& reply, ZelRequestTypeTag tag) {
    ZelResult result{.requestTag = tag};
    if (!reply.IsGood()) {
        // A full disk on the server is told apart because RefusalText has a text of its own for
        // it.
        result.errorCode = reply.StatusCode == ServerStatus::STORAGE_FAILURE ? ZelErrorCode::SERVER_DISK_FULL
                                                                             : ZelErrorCode::NO_ANSWER;
        result.errorText = reply.Error.empty() ? "no answer" : reply.Error;
        return result;
    }
    result.errorCode = ZelErrorCode{reply.Data["errorCode"].ToInt(static_cast<int32_t>(ZelErrorCode::NO_ANSWER))};
    result.result = reply.Data["result"];
    return result;
}

void AnswerLater(Kite::Callback OnResult, ZelResult result) {
    ServerRequests::RunLater([OnResult = std::move(OnResult), result = std::move(result)] { OnResult(result); });
}

void AskPlatform(const char* operation, ZelRequestTypeTag tag, Kite::Callback OnResult,
                 JsonValue body = JsonValue::MakeMap()) {
    // Without a server the answer is a success with an empty result. It still goes through
    // AnswerLater, so that callers see the same order of events as with a real request.
    if (ServerHVMREST::GetBaseURL().empty()) return AnswerLater(std::move(OnResult), {.requestTag = tag});
    body.Set("token", Kite::Token());
    body.Set("device", Main::Context().uniqueDeviceId);
    auto request = ServerDataTransferHVMREST::Post("Platform", std::string("platform/") + operation, body);
    request->PathKind = ServerTransportData::Place::GAME;
    request->Queue = ServerQueue::IMMEDIATE;
    ServerRequests::Send(std::move(request), [tag, OnResult = std::move(OnResult)](const ServerTransportData& reply) {
        const ZelResult result = ResultOf(reply, tag);
        // This isn't limited to logins: any operation may bring a new token. It is stored before
        // the callback, because a request that the callback starts must already carry it.
        if (const std::string* token = result.result["token"].AsText()) StoreToken(*token);
        OnResult(result);
    });
}

// The switch is set only when an account conflict is being resolved, and "existing" is false only
// after the player has agreed to create an account.
JsonValue TypedLogin(bool isSwitch, bool isExisting = true) {
    const PlatformSession& session = OwnSession();
    return JsonValue::MakeMap(
        {{"name", session.name}, {"password", session.password}, {"switch", isSwitch}, {"existing", isExisting}});
}

void ForgetPassword() {
    OwnSession().password.clear();
}

// Why a login was refused, for the player.
const char* RefusalText(ZelErrorCode code) {
    switch (code) {
        case ZelErrorCode::CODE_WRONG_NAME_OR_PASSWORD:
            return "platform_login_wrong";
        case ZelErrorCode::CODE_TOO_MANY_TRIES:
            return "platform_login_tries";
        case ZelErrorCode::CODE_BAD_NAME_OR_PASSWORD:
            return "platform_login_short";
        case ZelErrorCode::SERVER_DISK_FULL:
            return "platform_disk_full";
        default:
            return "platform_login_failed";
    }
}

// A slip in the name of an account mustn't found another one, so the player is asked first.
void TryTypedLogin(const Kite::Callback& OnResult, bool mayCreate = false) {
    AskPlatform(
        "login", ZelRequestTypeTag::ZelRequestTypeLogin,
        [OnResult, login = OwnSession().logins](const ZelResult& result) {
            // OnResult was already told of the cancellation, so calling it here would answer
            // twice.
            if (login != OwnSession().logins) return;  // the player has given up meanwhile
            if (result.IsGood() || result.errorCode == ZelErrorCode::CODE_USING_ZelSN_USER_NEED_RESOLVE) {
                AccountLoginView::Hide();
                // The password is kept if the conflict has to be resolved, because
                // ResolveAlreadyLoginedUser sends it again.
                if (result.IsGood()) ForgetPassword();
                return OnResult(result);
            }
            // Creating repeats the same request with the name and password still in the session,
            // so they mustn't be cleared before.
            if (result.errorCode == ZelErrorCode::CODE_UNKNOWN_NAME)
                return AccountLoginView::AskToCreate([OnResult] { TryTypedLogin(OnResult, true); });
            // The view stays open and OnResult isn't called, so the player can type again within
            // the same operation.
            AccountLoginView::Refuse(MiscMessageMgr::GetWithLoc(RefusalText(result.errorCode)));
        },
        TypedLogin(false, !mayCreate));
}

ZelResult Canceled(ZelRequestTypeTag tag) {
    return {.errorCode = ZelErrorCode::CODE_LOGIN_USER_CANCELED, .errorText = "canceled", .requestTag = tag};
}

// The notice before a purchase. If something replaces its popup, the purchase counts as canceled.
class SettlementNotice {
  public:
    explicit SettlementNotice(Kite::Callback OnResult) : m_onResult(std::move(OnResult)) {}
    // The popup's buttons share the notice, so this runs when the last of their callbacks is
    // destroyed.
    ~SettlementNotice() { Answer(ZelErrorCode::CODE_LOGIN_USER_CANCELED); }
    // A copy would send an answer of its own when it is destroyed.
    SettlementNotice(const SettlementNotice&) = delete;

    void Answer(ZelErrorCode code) {
        // The first answer takes the callback away, so after a button was used the destructor's
        // answer does nothing.
        if (m_onResult) AnswerLater(std::exchange(m_onResult, nullptr), {.errorCode = code});
    }

  private:
    Kite::Callback m_onResult;
};

}  // namespace

const std::string& Kite::Token() {
    PlatformSession& session = OwnSession();
    // The flag is set on the first call whether or not there is a file, so the disk is read once
    // at most. Later changes reach the session through StoreToken.
    if (std::exchange(session.isTokenRead, true) || !std::filesystem::exists(TokenFile())) return session.token;
    const auto text = IOUtil::ReadTextFile(TokenFile());
    if (!text) engine::KeepFileAside(TokenFile());
    // An unreadable file gives an empty token, as on a device where nobody has logged in.
    session.token = TrimBlanks(text.value_or(""));
    return session.token;
}

void Kite::EnterKite(Callback OnResult) {
    AskPlatform("enter", ZelRequestTypeTag::ZelRequestTypeLoginWithHV, std::move(OnResult));
}

void Kite::Login(Callback OnResult) {
    // Replies to an earlier attempt no longer match the number and are dropped.
    ++OwnSession().logins;
    AccountLoginView::Show(
        [OnResult](const std::string& name, const std::string& password) {
            // Both are kept in the session because the steps after a first refusal, creating an
            // account or resolving a conflict, send them again.
            OwnSession().name = name;
            OwnSession().password = password;
            TryTypedLogin(OnResult);
        },
        [OnResult] {
            // Counted before the callback, so that a request still under way can't answer after
            // the cancellation.
            ++OwnSession().logins;
            OnResult(Canceled(ZelRequestTypeTag::ZelRequestTypeLogin));
        });
}

void Kite::LoginAsGuest(Callback OnResult) {
    AskPlatform("guest", ZelRequestTypeTag::ZelRequestTypeLoginWithGuest, std::move(OnResult));
}

void Kite::ResolveAlreadyLoginedUser(Callback OnResult) {
    AskPlatform("login", ZelRequestTypeTag::ZelRequestTypeLogin, std::move(OnResult), TypedLogin(true));
    // The request body already has its own copy of the password, so it can go without waiting for
    // the reply.
    ForgetPassword();
}

void Kite::GetUserInfo(Callback OnResult) {
    AskPlatform("user", {}, [OnResult = std::move(OnResult)](const ZelResult& result) {
        constexpr auto GUEST = static_cast<int32_t>(ZelLoginType::ZelLoginTypeGuest);
        // An answer without a member type counts as a guest, and so does the empty success without
        // a server. A failed request leaves the last known type.
        if (result.IsGood())
            OwnSession().loginType = ZelLoginType{result.result["zelsnUserInfo"]["memType"].ToInt(GUEST)};
        OnResult(result);
    });
}

void Kite::Logout(Callback OnResult) {
    AskPlatform("logout", {}, [OnResult = std::move(OnResult)](const ZelResult& result) {
        // If the platform no longer knows the token, there is nothing left to log out from, so the
        // device forgets it too. The result still carries the error, and callers have to accept it
        // with IsAuthCrashError.
        if (result.IsGood() || IsAuthCrashError(result.errorCode)) {
            StoreToken({});
            OwnSession().loginType = ZelLoginType::ZelLoginTypeNotLogined;
        }
        OnResult(result);
    });
}

ZelLoginType Kite::GetLoginType() {
    return OwnSession().loginType;
}

void Kite::LoadLocatedCountry(Callback OnResult) {
    AskPlatform("country", ZelRequestTypeTag::ZelRequestTypeGetCountry, std::move(OnResult));
}

void Kite::ShowDataBackup(Callback OnResult) {
    AskPlatform("backup", {}, [OnResult = std::move(OnResult)](const ZelResult& result) {
        if (!result.IsGood()) {
            Util::GenericPopup(MiscMessageMgr::GetWithLoc("link_title"),
                               MiscMessageMgr::GetWithLoc("platform_login_failed"));
            // The callback doesn't wait for the error popup to be closed.
            return OnResult(result);
        }
        // Whole minutes, rounded down: 599 seconds are shown as 9.
        const int32_t minutes = result.result["seconds"].ToInt() / 60;
        const auto close = [OnResult, result] { OnResult(result); };
        WinMgr::ShowConfirmPopup(
            MiscMessageMgr::GetWithLoc("link_title"),
            MiscMessageMgr::GetWithLoc("platform_backup_body", result.result["code"].ToText(), minutes), close,
            MiscMessageMgr::GetWithLoc("popup_ok"), close);
    });
}

void Kite::ShowDataRestore(Callback OnResult) {
    constexpr auto TAG = ZelRequestTypeTag::ZelRequestTypeDataRestore;
    WinMgr::ShowInputPopup(
        MiscMessageMgr::GetWithLoc("link_title"), MiscMessageMgr::GetWithLoc("platform_restore_body"),
        [OnResult](const std::string& typed) {
            AskPlatform("restore", TAG, OnResult, JsonValue::MakeMap({{"code", TrimBlanks(typed)}}));
        },
        [OnResult] { OnResult(Canceled(TAG)); });
}

void Kite::ShowBanner(int32_t group, std::function<void()> OnClosed) {
    // A call that is turned away here never runs its OnClosed.
    if (!s_bannerRequest.TryHold()) return;
    AskPlatform(
        "banner", {},
        [OnClosed = std::move(OnClosed)](const ZelResult& result) {
            // Released before the callback, which may ask for the next banner.
            s_bannerRequest.Release();
            const std::string text = result.result["text"].ToText();
            // No message and a failed request are treated alike, so a caller that waits for the
            // banner goes on in both cases.
            if (!result.IsGood() || text.empty()) return OnClosed();
            WinMgr::ShowConfirmPopup(result.result["title"].ToText(), text, OnClosed,
                                     MiscMessageMgr::GetWithLoc("popup_ok"), OnClosed);
        },
        JsonValue::MakeMap({{"group", group}, {"language", LocMgr::GetCurrentLanguage()}}));
}

void Kite::ShowWeb(const std::string& /*title*/, const std::string& url) {
    Util::ShowWebPage(url);
}

void Kite::ShowSettlementFund(const std::string& itemName, const std::string& price, Callback OnResult) {
    const auto notice = std::make_shared<SettlementNotice>(std::move(OnResult));
    WinMgr::ShowOkCancelPopup(
        itemName, MiscMessageMgr::GetWithLoc("platform_settlement_body", itemName, price),
        [notice] { notice->Answer(ZelErrorCode::Success); },
        [notice] { notice->Answer(ZelErrorCode::CODE_SETTLEMENT_FUND_CANCELED); });
}

void Kite::ConnectGamePlatform(const Callback& OnResult) {
    OnResult({.errorCode = ZelErrorCode::CODE_SNS_USER_CANCEL, .errorText = "not connected"});
}

void Kite::Reset() {
    // Only memory is cleared. The token file stays, and the next call of Token reads it again.
    OwnSession() = {};
}

}  // namespace game
