#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "server/PlayerID.h"

namespace game {

class AttackHistoryData;
class JsonValue;

// A line of the alliance's chat. What a row shows of each kind is in windows/ChatSlotController.cpp.
struct ChatMessage {
    // Sent by name, not by number.
    enum class Type : int32_t {
        STANDARD,
        TROOP_REQUEST,
        REPLAY,
        SPEED_UP_REQUEST,
        JOIN_REQUEST,
        JOIN_MESSAGE,
        LEFT_MESSAGE,
        KICKED_MESSAGE,
        PROMOTE_MESSAGE,
        DEMOTE_MESSAGE,
        JOIN_ACCEPTED,
        GIFT_MESSAGE,
        CHALLENGE_BASE_ENTRY,
        UNKNOWN
    };

    std::string id;  // the sender's number and the text of the time
    Type type = Type::STANDARD;
    int32_t allianceId = -1, userId = -1;
    double time = 0;       // seconds
    std::string username;  // perhaps with a league's symbol before it
    std::string text;
    int32_t userAge = 0, userLevel = 0;  // of who asks for something; 0: not told

    virtual ~ChatMessage() = default;
    bool IsOwn() const;
    void UpdateUI() const;  // if a row shows it
    std::string TimeText() const;
};
using ChatMessagePtr = std::shared_ptr<ChatMessage>;

std::string_view ToText(ChatMessage::Type type);
std::optional<ChatMessage::Type> ParseChatType(std::string_view name);

struct TroopRequestMessage final : ChatMessage {
    int32_t capacity = 0;           // the room that is asked for
    bool IsActiveDonation = false;  // the window that donates troops is open for it

    void ProcessFulfillments(int32_t open, int32_t troopsOfMine);  // the room that is still open
    int32_t GetNumTroopsDonated() const { return m_donated; }      // as room
    int32_t GetNumTroopsDonatedByMe() const { return m_troopsOfMine; }
    // Includes donations that the server hasn't confirmed yet.
    int32_t GetShownDonations() const;
    int32_t GetShownTroopsOfMine() const;
    bool CanDonateTo() const;

  private:
    int32_t m_donated = 0, m_troopsOfMine = 0;
};

// A battle to watch.
struct ReplayMessage final : ChatMessage {
    std::string replayUrl, version;
    PlayerID attacker, attackee;
    std::string attackerAlliance, attackeeAlliance;
    int32_t attackerCrest = 0, attackeeCrest = 0;
    int32_t configSwitchStatesBitVector = 0, stars = 0, damage = 0;

    bool ReplayAvailable() const;
};

// A call for help with a job. It is created by AllianceRequestsModel, which also knows its progress.
struct SpeedUpRequestMessage final : ChatMessage {
    int32_t capacity = 0;  // how many may help
    std::function<int32_t()> assists;
    std::function<bool()> hasAssisted, isAlive;
    std::function<void()> assist;

    SpeedUpRequestMessage() { type = Type::SPEED_UP_REQUEST; }
};

struct ChallengeResultData {
    int32_t attackerId = -1, stars = 0, damage = 0;
    std::string userName;
    double battleDuration = 0;

    static ChallengeResultData FromServer(const JsonValue& record);
};

// Invites the members to attack one of the challenger's layouts, for fun.
struct ChallengeMessage final : ChatMessage {
    int32_t baseLayout = 0;  // among the home layouts, or those for war
    bool isWorldWar = false, attackOccurred = false;
    std::string version;                       // of the challenger's replays
    std::vector<ChallengeResultData> results;  // what is known: at most one for each player
    mutable double challengeEndTimeSec = 0;    // 0: a day after the message
    bool isUpdating = false;                   // the player attacks, or the result is on its way

    ChallengeMessage() { type = Type::CHALLENGE_BASE_ENTRY; }
    double GetTimeRemaining() const;
    const ChallengeResultData* GetMyResult() const;
    bool HasAttacked() const { return GetMyResult() != nullptr; }
    void AddResult(ChallengeResultData result);

    enum class State : uint8_t { WrongVersion, HasAttacked, Updating, HasNotAttacked };
    State GetState() const;
    // Clears isUpdating after a battle that has ended or never began.
    void Release();
};

// The player's own messages.
namespace ChatMessages {

ChatMessagePtr MakeStandard(std::string text);
std::shared_ptr<TroopRequestMessage> MakeTroopRequest(std::string text, int32_t capacity);
std::shared_ptr<ReplayMessage> MakeReplay(std::string text, const AttackHistoryData& attack, std::string version);
void SetTimeToNow(ChatMessage& message);  // and derives the id from it

// A record of the chat service. Null for kinds that aren't shown, and for damaged ones, which are logged.
ChatMessagePtr Read(const JsonValue& record);
std::string EncodeText(const std::string& text);
// The fields of a message to send.
std::vector<std::pair<const char*, std::string>> Write(const ChatMessage& message);

}  // namespace ChatMessages
}  // namespace game
