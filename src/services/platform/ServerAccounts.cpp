/*
 * Posts the requests that tie a city to an outside account, and turns the replies into a login, a
 * message or a question to the player. NetworkLoginPlayer links the current city and reports a
 * second city of the same account. GetDeviceLinkUser only looks up what a code leads to; after the
 * player's yes, TakeLinkedCity sends that code to the same address that NetworkLoginPlayer uses.
 * What a later step needs travels in the callbacks by value, except for the flag hasOtherCity,
 * which postpones a question until the player is at home.
 */
#include "services/platform/ServerAccounts.h"

#include <fmt/format.h>

#include "app/Main.h"
#include "app/lifecycle/MainLogin.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "server/ServerRequests.h"
#include "services/platform/Kite.h"
#include "services/platform/SocialNetworkMgr.h"
#include "services/platform/windows/AccountSyncWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/buildings/Age.h"

namespace game {

namespace {

// Runs after the player's yes in GetDeviceLinkUser. The link code takes the place of the overwrite
// fields that NetworkLoginPlayer sends.
void TakeLinkedCity(int32_t playerId, SocialNetwork network, const std::string& networkId, const std::string& code,
                    int32_t city) {
    // The token is read anew instead of being carried over from the lookup, as the player may have
    // thought about the question for a while.
    const JsonValue body = JsonValue::MakeMap({{"network", ToText(network)},
                                               {"network_id", networkId},
                                               {"network_token", Kite::Token()},
                                               {"link_code", code}});
    ServerRequests::Send(
        ServerDataTransferHVMREST::Post("NetworkLoginPlayer", fmt::format("users/{}/network/login", playerId), body),
        [city](const ServerTransportData& reply) {
            // The answer may be lost, and the city taken over. The login then opens the one that the account has.
            if (!reply.Success) return Main::LoginByID(city, true);
            // Here an answer did arrive and it is a refusal, so the player stays in the present
            // city.
            if (!reply.IsGood()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("platform_login_failed"));
            if (!reply.Data["linked"].ToBool()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("link_error"));
            Main::LoginByID(city, true);
        });
}

}  // namespace

// With the id -1 nothing is sent, and OnComplete isn't called either.
void ServerHVMREST::NetworkLoginPlayer(int32_t playerId, SocialNetwork network, const std::string& networkId,
                                       std::function<void(bool isLinked)> OnComplete, int32_t otherCity) {
    if (playerId == -1) return;
    // The default -1 gives overwrite=false, a plain link. With otherCity 42 the body says
    // overwrite=true and existing_network_id=42, which settles the conflict against city 42.
    const JsonValue body = JsonValue::MakeMap({{"network", ToText(network)},
                                               {"network_id", networkId},
                                               {"network_token", Kite::Token()},
                                               {"overwrite", otherCity != -1},
                                               {"existing_network_id", otherCity}});
    ServerRequests::Send(
        ServerDataTransferHVMREST::Post("NetworkLoginPlayer", fmt::format("users/{}/network/login", playerId), body),
        [network, OnComplete = std::move(OnComplete)](const ServerTransportData& reply) {
            const bool isGood = reply.IsGood();
            // The caller hears first, before the preference changes and a window may open.
            // SoftConnect passes an empty function, hence the check.
            if (OnComplete) OnComplete(isGood);
            // The preference follows the reply, so a failed link also takes back the true that
            // ConnectTo has set in advance.
            SocialNetworkMgr::SetPreference(network, isGood);
            // A good reply can still report a conflict: existing_network says that the account
            // already has another city.
            if (!isGood || !reply.Data["existing_network"].ToBool()) return;
            if (!Main::IsAtPeacefulHome()) {  // it can wait for the end of the battle
                // The reply's data isn't kept. SoftConnect sends the request again from the main
                // screen, and the server then describes the other city anew.
                SocialNetworkMgr::hasOtherCity = true;
                return WinMgr::OnShowMainHud(engine::Callback<>(&SocialNetworkMgr::SoftConnect));
            }
            const JsonValue& data = reply.Data;
            // The fallbacks apply to a reply that lacks a usable number: -1 stands for no city,
            // and 1 is the lowest age used here. The server's "level" is what the game calls age.
            WinMgr::ShowAccountSyncWin(network, {.userId = data["existing_network_id"].ToInt(-1),
                                                 .name = data["existing_network_player_name"].ToText(),
                                                 .nation = data["existing_network_player_nation"].ToText(),
                                                 .age = data["existing_network_player_level"].ToInt(1),
                                                 .crowns = data["existing_network_player_crowns"].ToInt(),
                                                 .xp = data["existing_network_player_xp"].ToInt(),
                                                 .hasAccount = data["existing_associated"].ToBool()});
        });
}

void ServerHVMREST::GetDeviceLinkUser(int32_t playerId, SocialNetwork network, const std::string& networkId,
                                      const std::string& code) {
    constexpr int32_t DEVICE_TYPE = 5;
    // Two tokens go out: "network_token" proves the platform user, "token" is the code from the
    // other device.
    const JsonValue body = JsonValue::MakeMap({{"network", ToText(network)},
                                               {"network_id", networkId},
                                               {"network_token", Kite::Token()},
                                               {"token", code},
                                               {"device_type", DEVICE_TYPE}});
    ServerRequests::Send(
        ServerDataTransferHVMREST::Post("GetDeviceLinkUser", fmt::format("users/{}/linktoken", playerId), body),
        [playerId, network, networkId, code](const ServerTransportData& reply) {
            // Without this check a late reply would put a question before a player who has already
            // closed the window.
            if (!WinMgr::IsActive(WindowId::linkDeviceWin)) return;  // the player has given up meanwhile
            const auto text = [](const char* id) { return MiscMessageMgr::GetWithLoc(id); };
            const JsonValue& data = reply.Data;
            // Both failures return before the window is hidden, so the player can correct the code
            // and try again.
            if (!reply.IsGood()) return GlobalMessage::Add(text("platform_login_failed"));
            if (!data["existing_network"].ToBool()) return GlobalMessage::Add(text("link_error"));
            WinMgr::Hide(WindowId::linkDeviceWin);
            // In this case the lookup ends with a notice, and TakeLinkedCity is never reached.
            if (data["existing_associated"].ToBool())
                return WinMgr::ShowConfirmPopup(text("existing_account_title"), text("link_existing_associated"), {},
                                                text("popup_ok"));
            // Kept for the callback, because TakeLinkedCity logs in to this city and its own reply
            // isn't asked for the id.
            const int32_t city = data["existing_network_id"].ToInt(-1);
            // The name comes from another player's city and is put into markup, so it is escaped.
            // The age is shown by its name, not its number.
            const std::string question = MiscMessageMgr::GetWithLoc(
                "link_account_body", UIMarkup::Escape(data["existing_network_player_name"].ToText()),
                Age::GetAgeName(data["existing_network_player_level"].ToInt(1)));
            // Nothing has changed up to this point; only a yes sends the second request.
            WinMgr::ShowYesNoPopup(text("existing_account_title"), question,
                                   [playerId, network, networkId, code, city] {
                                       TakeLinkedCity(playerId, network, networkId, code, city);
                                   });
        });
}

}  // namespace game
