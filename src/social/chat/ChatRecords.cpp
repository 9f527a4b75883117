/*
 * Translates between chat records and message objects, in both directions. Read checks the sender
 * and time, lets ReadOfType build the object with the fields of its kind, and then fills in what
 * all kinds share. Write does the reverse for outgoing messages and for the outbox, so a field
 * changed on one side must be changed on the other.
 */
#include <algorithm>
#include <utility>

#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ServerSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilEncoding.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatTime.h"

// Messages as they travel. docs/protocol/chat.md.
namespace game {
namespace {

using Type = ChatMessage::Type;

// Must undo exactly what EncodeText does, so both follow the same setting.
std::string TypedText(const JsonValue& text) {
    return GlobalVars::BASE_64_ENCODE_CHAT ? Util::Base64Decode(text.ToText()) : Util::TotallyUnEscape(text.ToText());
}

ChatMessagePtr ReadTroopRequest(const JsonValue& record) {
    constexpr int32_t MOST_ROOM = 1000;
    auto message = std::make_shared<TroopRequestMessage>();
    // Keeps the room between 1 and 1000: a record with 0 gives 1, and one with 5000 gives 1000.
    message->capacity = std::clamp(record["capacity"].ToInt(), 1, MOST_ROOM);
    message->userAge = std::max(record["requesterAge"].ToInt(), 0);
    message->userLevel = std::max(record["requesterLevel"].ToInt(), 0);
    return message;
}

ChatMessagePtr ReadReplay(const JsonValue& record) {
    auto message = std::make_shared<ReplayMessage>();
    message->replayUrl = record["url"].ToText();
    message->version = record["ver"].ToText("99999");
    // Replays have no number fields of their own for the two players: entity carries the
    // attacker's and capacity the attackee's. Write fills them in the same way.
    message->attacker = {record["entity"].ToInt(-1), record["attacker"].ToText()};
    message->attackee = {record["capacity"].ToInt(-1), record["attackee"].ToText()};
    message->attackerAlliance = record["attackerAlliance"].ToText();
    message->attackeeAlliance = record["attackeeAlliance"].ToText();
    message->attackerCrest = record["attackerCrest"].ToInt();
    message->attackeeCrest = record["attackeeCrest"].ToInt();
    message->configSwitchStatesBitVector = record["configSwitchStatesBitVector"].ToInt();
    message->damage = record["damage"].ToInt();
    message->stars = record["stars"].ToInt();
    return message;
}

ChatMessagePtr ReadChallenge(const JsonValue& record) {
    auto message = std::make_shared<ChallengeMessage>();
    // Must be read before the layout, whose upper limit depends on it.
    message->isWorldWar = record["isWorldWarLayout"].ToBool();
    // The index counts from 0, so with 3 layouts a 7 becomes 2, and a negative number becomes 0.
    message->baseLayout =
        std::clamp(record["layoutIndex"].ToInt(), 0,
                   (message->isWorldWar ? GlobalVars::numWorldWarLayouts : GlobalVars::numLayouts) - 1);
    message->version = record["replayVersion"].ToText("99999");
    message->challengeEndTimeSec = record["challengeEndTimeSec"].ToDouble();
    message->attackOccurred = record["attackOccurred"].ToBool();
    // The summary is JSON inside a text field and needs a second parsing. If the field holds no
    // text, the results stay empty.
    if (const std::string* summary = record["attackSummary"].AsText())
        message->results.push_back(ChallengeResultData::FromServer(Util::JsonDeserialize(*summary)));
    return message;
}

// The texts of what has happened in the alliance; {0} is a member.
const char* TextOfEvent(Type type) {
    switch (type) {
        case Type::JOIN_MESSAGE:
            return "chat_joined";
        case Type::LEFT_MESSAGE:
            return "chat_left";
        case Type::KICKED_MESSAGE:
            return "chat_kicked";
        case Type::PROMOTE_MESSAGE:
            return "chat_promote";
        case Type::DEMOTE_MESSAGE:
            return "chat_demote";
        case Type::JOIN_ACCEPTED:
            return "chat_accept_request";
        default:
            return nullptr;
    }
}

ChatMessagePtr ReadOfType(Type type, const JsonValue& record) {
    switch (type) {
        case Type::TROOP_REQUEST:
            return ReadTroopRequest(record);
        case Type::REPLAY:
            return ReadReplay(record);
        case Type::CHALLENGE_BASE_ENTRY:
            return ReadChallenge(record);
        // These give null, which makes Read leave the record out. Requests for help are created
        // from the alliance's request data instead.
        case Type::SPEED_UP_REQUEST:
        case Type::GIFT_MESSAGE:
        case Type::UNKNOWN:
            return nullptr;
        // Typed lines, join requests and the events of the alliance need no fields beyond the
        // common ones.
        default:
            return std::make_shared<ChatMessage>();
    }
}

}  // namespace

ChallengeResultData ChallengeResultData::FromServer(const JsonValue& record) {
    // The fields must stay in the order of their declaration, as designated initializers require.
    return {.attackerId = record["userId"].ToInt(-1),
            .stars = record["stars"].ToInt(),
            .damage = record["damage"].ToInt(),
            .userName = record["userName"].ToText(),
            .battleDuration = record["battleDurationSec"].ToDouble()};
}

ChatMessagePtr ChatMessages::Read(const JsonValue& record) {
    // A name that isn't known becomes UNKNOWN, for which ReadOfType returns null.
    const Type type = ParseChatType(record["messageType"].ToText()).value_or(Type::UNKNOWN);
    // Checked before anything is built, because the id is made of these two values and the list is
    // sorted by the time.
    if (record["user"].ToInt(-1) == -1 || record["time"].ToDouble() <= 0) {
        DBG::Log("A chat message without sender or time is left out", DBG::WARN, DBG::Server);
        return nullptr;
    }
    const ChatMessagePtr message = ReadOfType(type, record);
    if (!message) {
        DBG::Log("Converting message that does not have an acceptable type", DBG::WARN, DBG::Server);
        return nullptr;
    }
    // A plain ChatMessage starts as STANDARD, so without this line a join message would pass for a
    // typed one.
    message->type = type;
    message->userId = record["user"].ToInt();
    message->time = record["time"].ToDouble();
    // Built from the same time text that Write sends. Sender 42 and a time with the text T give
    // 42T, both for the player's own copy and for the one that comes back, which is how ChatMgr
    // tells that they are one message.
    message->id = std::to_string(message->userId) + ToChatTimeText(message->time);
    message->allianceId = record["channelId"].ToInt(-1);
    message->username = record["username"].ToText();
    const char* event = TextOfEvent(type);
    // For an event, the message field holds the member's name and goes into the sentence without
    // decoding.
    message->text =
        event ? MiscMessageMgr::GetWithLoc(event, record["message"].ToText()) : TypedText(record["message"]);
    return message;
}

std::string ChatMessages::EncodeText(const std::string& text) {
    return GlobalVars::BASE_64_ENCODE_CHAT ? Util::Base64Encode(text) : Util::TotallyEscape(text);
}

std::vector<std::pair<const char*, std::string>> ChatMessages::Write(const ChatMessage& message) {
    std::vector<std::pair<const char*, std::string>> fields = {{"message", EncodeText(message.text)},
                                                               {"messageType", std::string(ToText(message.type))},
                                                               {"time", ToChatTimeText(message.time)},
                                                               {"userId", std::to_string(message.userId)},
                                                               {"username", message.username},
                                                               {"language", "ENGLISH"},
                                                               {"channelId", std::to_string(message.allianceId)}};
    // Numbers become text, and texts are taken as they are. The choice must be made at compile
    // time, since to_string doesn't accept a string.
    const auto add = [&fields](const char* name, const auto& value) {
        if constexpr (std::is_integral_v<std::decay_t<decltype(value)>>)
            fields.emplace_back(name, std::to_string(value));
        else
            fields.emplace_back(name, value);
    };
    // The class of the object decides here, not its type field.
    if (const auto* request = dynamic_cast<const TroopRequestMessage*>(&message)) {
        add("capacity", request->capacity);
        add("entity", 0);
        add("requesterAge", request->userAge);
        add("requesterLevel", request->userLevel);
    } else if (const auto* replay = dynamic_cast<const ReplayMessage*>(&message)) {
        // The counterpart of ReadReplay: capacity and entity hold the numbers of the players.
        add("capacity", replay->attackee.id);
        add("entity", replay->attacker.id);
        add("url", replay->replayUrl);
        add("ver", replay->version);
        add("stars", replay->stars);
        add("damage", replay->damage);
        add("attacker", replay->attacker.name);
        add("attackee", replay->attackee.name);
        add("attackerAlliance", replay->attackerAlliance);
        add("attackeeAlliance", replay->attackeeAlliance);
        add("attackerCrest", replay->attackerCrest);
        add("attackeeCrest", replay->attackeeCrest);
        add("configSwitchStatesBitVector", replay->configSwitchStatesBitVector);
    } else {
        // Other kinds send both fields as 0. The layout and results of a challenge aren't written.
        add("capacity", 0);
        add("entity", 0);
    }
    return fields;
}

}  // namespace game
