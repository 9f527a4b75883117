/*
 * Signs in to the chat service, exchanges messages with it, and asks the game's server about
 * friendly challenges. Chat requests pass through AskChat, which adds the address, the login and
 * the queue; TellChat wraps it for messages, where only the delivery matters. They share one
 * session, whose number goes up at each sign-in and each close, so that late answers can be told
 * apart. InitChat has to come first: until then AskChat sends nothing and reports Lost. The
 * challenge functions at the end use neither the session nor its login.
 */
#include "server/requests/ServerChat.h"

#include <fmt/format.h>

#include <random>
#include <utility>

#include "app/Main.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/settings/ReplaySettings.h"
#include "config/settings/ServerSettings.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "server/ServerRequests.h"
#include "server/transport/ServerUrl.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatTime.h"

namespace game {
namespace {

using ChatFields = std::vector<std::pair<const char*, std::string>>;
using ServerTransfer = ServerDataTransferHVMREST;

struct ChatSession {
    std::string user, password;
    int32_t number = 0;  // of the sign-in; answers to an earlier one count for nothing
    int32_t sending = 0;
    bool isInit = false;
};

// The session is never destroyed, so a callback that runs while the program exits can still use
// it.
ChatSession& Chat() {
    static auto* session = new ChatSession;
    return *session;
}

// Only the values are escaped, so the names must be plain. The pairs userId 7 and language ENGLISH
// give "userId=7&language=ENGLISH".
std::string WriteForm(const ChatFields& fields) {
    std::string form;
    for (const auto& [name, value] : fields)
        form += fmt::format("{}{}={}", form.empty() ? "" : "&", name, EscapeUrl(value));
    return form;
}

// "channels64/7" or "channels/7", depending on whether texts are sent as Base64.
std::string ChatPath(const char* place, std::string_view rest = {}) {
    return fmt::format("{}{}{}", place, GlobalVars::BASE_64_ENCODE_CHAT ? "64" : "", rest);
}

// With id 7 and "/bump" this gives "channels/7/bump", or "channels64/7/bump" when texts go as
// Base64.
std::string ChannelPath(int32_t allianceId, std::string_view rest = {}) {
    return ChatPath("channels", fmt::format("/{}{}", allianceId, rest));
}

// Only status 400 is a refusal. Any other failure, such as 500, counts as Lost, just like no
// answer at all.
ChatDelivery DeliveryOf(const ServerTransportData& reply) {
    constexpr int32_t REFUSED = 400;
    if (reply.Success) return ChatDelivery::Done;
    return reply.HttpStatus == REFUSED ? ChatDelivery::Refused : ChatDelivery::Lost;
}

// Nothing is sent for a chat that has ended; the completion still learns of it.
void AskChat(const char* name, const std::string& path, const ChatFields& fields, int32_t retries,
             std::function<void(const ServerTransportData*, ChatDelivery)> OnEnd) {
    ChatSession& chat = Chat();
    if (!chat.isInit)
        return ServerRequests::RunLater([OnEnd = std::move(OnEnd)] { OnEnd(nullptr, ChatDelivery::Lost); });
    // Post gives the request an id, by which the chat service recognises a repeated one.
    auto request = ServerTransfer::Post(name, ServerHVMREST::Settings().chatAddress + "chat/chat/" + path);
    // The path already begins with the chat service's own address, so it must not be taken as
    // relative to the game's server.
    request->PathKind = ServerTransportData::Place::ABSOLUTE;
    request->Query = "sessionId=" + EscapeUrl(ServerRequests::Session().token);
    // Having no fields is what marks a fetch, and Post's settings are then turned into a GET
    // without a body. A message must therefore have at least one field, or it would go out as a
    // fetch and not be counted.
    const bool isFetch = fields.empty();
    if (isFetch) {
        request->RequestType = ServerRequestType::GET;
        request->BodyKind = ServerBody::NONE;
        request->Queue = ServerQueue::IMMEDIATE;
    } else {
        request->BodyKind = ServerBody::TEXT;
        request->Body = WriteForm(fields);
        request->Queue = ServerQueue::CHAT;
        // Counted before Send, so IsChatSending is already true when this function returns.
        ++chat.sending;
    }
    request->Retries = retries;
    request->RampsRetryDelay = request->IsSecondary = request->UsesDigest = true;
    // Without an envelope the reply isn't unpacked for the callers: InitChat and GetMessages parse
    // StringData themselves.
    request->HasEnvelope = false;
    request->User = chat.user;
    request->Password = chat.password;
    ServerRequests::Send(std::move(request),
                         [isFetch, session = chat.number, OnEnd = std::move(OnEnd)](const ServerTransportData& reply) {
                             // This comes before the look at the session number, because messages
                             // of an ended session were counted too. Skipping them would leave
                             // IsChatSending true for good.
                             if (!isFetch) --Chat().sending;
                             // An answer from before a new sign-in or a close gives null, but its
                             // delivery is still the real one. A message sent in session 3 and
                             // accepted after session 4 has begun gives null and Done.
                             OnEnd(reply.Success && session == Chat().number ? &reply : nullptr, DeliveryOf(reply));
                         });
}

void TellChat(const char* name, const std::string& path, const ChatFields& fields,
              ServerHVMREST::DeliveryAction OnComplete) {
    // The reply pointer is ignored, so a message that arrived still counts as Done when the chat
    // was closed in the meantime.
    AskChat(name, path, fields, GlobalVars::CHAT_MESSAGE_RETRY,
            [OnComplete = std::move(OnComplete)](const ServerTransportData*, ChatDelivery delivery) {
                if (OnComplete) OnComplete(delivery);
            });
}

// Records that can't be read are left out, so the result may be shorter than the list.
std::vector<ChatMessagePtr> ReadMessages(const JsonValue& records) {
    std::vector<ChatMessagePtr> messages;
    for (const JsonValue& record : records.Items())
        if (ChatMessagePtr message = ChatMessages::Read(record)) messages.push_back(std::move(message));
    return messages;
}

// The four numbers are joined in decimal without padding, so the length varies; with 32-bit
// numbers it is 40 digits at most.
std::string NewPassword() {
    std::random_device random;  // the system's own, good for secrets
    return fmt::format("{}{}{}{}", random(), random(), random(), random());
}

}  // namespace

AllNewMessages AllNewMessages::FromServer(const JsonValue& reply) {
    AllNewMessages news;
    news.messages = ReadMessages(reply["messages"]);
    // Each entry is JSON text inside the JSON reply and is parsed by itself; one that doesn't give
    // a map is dropped without losing the rest.
    for (const JsonValue& troop : reply["myFulfillments"].Items())
        if (JsonValue read = Util::JsonDeserialize(troop.ToText()); read.IsMap())
            news.myFulfillments.push_back(std::move(read));
    // "amount" becomes open and "userFulfilled" becomes troopsOfMine. If a key comes twice, the
    // later total wins.
    for (const JsonValue& total : reply["fulfillmentUpdates"].Items())
        news.fulfillmentUpdates[total["messageKey"].ToText()] = {total["amount"].ToInt(),
                                                                 total["userFulfilled"].ToInt()};
    for (const JsonValue& id : reply["fulfillmentDeletions"].Items()) news.fulfillmentDeletions.push_back(id.ToText());
    return news;
}

// The messages alone don't decide, since a reply may bring nothing but changes to requests for
// troops.
bool AllNewMessages::HasContent() const {
    return !messages.empty() || !myFulfillments.empty() || !fulfillmentUpdates.empty() || !fulfillmentDeletions.empty();
}

bool ServerHVMREST::IsChatInit() {
    return Chat().isInit;
}

bool ServerHVMREST::IsChatSending() {
    return Chat().sending > 0;
}

// The flag stops new requests, and the new number makes the answers still under way arrive as
// null.
void ServerHVMREST::CloseChat() {
    Chat().isInit = false;
    ++Chat().number;
}

void ServerHVMREST::InitChat(std::function<void(const std::vector<ChatMessagePtr>*)> OnComplete) {
    ChatSession& chat = Chat();
    // Raised before AskChat notes the number for its answer: this sign-in's answer will match,
    // those to earlier requests won't.
    ++chat.number;
    // AskChat sends nothing without this flag, so it is set before the sign-in itself. IsChatInit
    // therefore tells that a sign-in was begun, not that the service accepted it.
    chat.isInit = true;
    chat.user = std::to_string(ServerRequests::Session().playerId);
    chat.password = NewPassword();
    AskChat("InitChat", ChatPath("users"),
            {{"userId", chat.user},
             {"username", Main::pm()->GetPlayerName()},
             {"password", chat.password},
             {"channelId", std::to_string(Main::pm()->GetClanId2())},
             {"language", "ENGLISH"}},
            GlobalVars::CHAT_MESSAGE_RETRY_DISCONNECTED,
            [OnComplete = std::move(OnComplete)](const ServerTransportData* reply, ChatDelivery) {
                if (!reply) return OnComplete(nullptr);
                const std::vector<ChatMessagePtr> messages = ReadMessages(Util::JsonDeserialize(reply->StringData));
                // The list lives only during this call, so the callback must copy what it wants to
                // keep.
                OnComplete(&messages);
            });
}

// The empty fields make this a fetch. The callback gets null if the request failed, the session
// has changed or the reply isn't a map; otherwise the news is valid only during the call.
void ServerHVMREST::GetMessages(std::function<void(const AllNewMessages*)> OnComplete) {
    AskChat("GetMessages", ChannelPath(Main::pm()->GetClanId2()), {}, GlobalVars::CHAT_MESSAGE_RETRY,
            [OnComplete = std::move(OnComplete)](const ServerTransportData* reply, ChatDelivery) {
                const JsonValue data = reply ? Util::JsonDeserialize(reply->StringData) : JsonValue();
                if (!data.IsMap()) return OnComplete(nullptr);
                const AllNewMessages news = AllNewMessages::FromServer(data);
                OnComplete(&news);
            });
}

void ServerHVMREST::SaveMessage(const ChatMessage& message, DeliveryAction OnComplete) {
    TellChat("SaveMessage", ChannelPath(message.allianceId), ChatMessages::Write(message), std::move(OnComplete));
}

// Only the old time is taken from the earlier message. Channel, type, new time and text come from
// the later one, so both must stand for the same message.
void ServerHVMREST::BumpMessage(const ChatMessage& before, const ChatMessage& now, DeliveryAction OnComplete) {
    TellChat("BumpMessage", ChannelPath(now.allianceId, "/bump"),
             {{"messageType", std::string(ToText(now.type))},
              {"oldTime", ToChatTimeText(before.time)},
              {"newTime", ToChatTimeText(now.time)},
              {"newMessage", ChatMessages::EncodeText(now.text)}},
             std::move(OnComplete));
}

// This path has no Base64 form, as no text is sent: channel, type and time name the message.
void ServerHVMREST::DeleteMessage(const ChatMessage& message, DeliveryAction OnComplete) {
    TellChat("DeleteMessage", "messages/delete",
             {{"channelId", std::to_string(message.allianceId)},
              {"messageType", std::string(ToText(message.type))},
              {"time", ToChatTimeText(message.time)}},
             std::move(OnComplete));
}

// This goes to the game's server, not to the chat service, so it works without a chat session, and
// the text is Base64 whatever BASE_64_ENCODE_CHAT says. Waiting saves are sent off first.
void ServerHVMREST::CreateChallengeBaseRequest(const std::string& text, int32_t layout, bool isWorldWar,
                                               SuccessAction OnComplete) {
    FlushAllBatches();
    ServerRequests::AskWhether(
        ServerTransfer::ChangeNow(
            "CreateChallengeBaseRequest", "challengeBase/create",
            JsonValue::MakeMap({{"message", Util::Base64Encode(text)},
                                {"layoutIndex", layout},
                                {"isWorldWarLayout", isWorldWar},
                                {"replayVersion", std::to_string(GlobalVars::ReplayDataVersion)}})),
        std::move(OnComplete));
}

void ServerHVMREST::GetFriendlyBattleResults(
    int32_t challengerId, int32_t allianceId,
    std::function<void(const std::vector<std::shared_ptr<AttackHistoryData>>*)> OnComplete) {
    ServerRequests::Ask(
        ServerTransfer::Post("GetFriendlyBattleResults", "challengeBase/attackResults",
                             JsonValue::MakeMap({{"userId", challengerId}, {"allianceId", allianceId}})),
        [OnComplete = std::move(OnComplete)](const JsonValue& data) {
            if (data.IsNull()) return OnComplete(nullptr);
            std::vector<std::shared_ptr<AttackHistoryData>> attacks;
            // Unreadable records are skipped. If none is left, the callback gets an empty list,
            // since null is kept for a failure.
            for (const JsonValue& record : data["attacks"].Items())
                if (auto attack = AttackHistoryData::FromServer(record)) attacks.push_back(std::move(attack));
            OnComplete(&attacks);
        });
}

}  // namespace game
