#pragma once

#include <cstdint>
#include <functional>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/io/JsonValue.h"
#include "server/ServerHVMREST.h"

namespace game {

struct ChallengeMessage;
struct ChatMessage;
class AttackHistoryData;

// What is new in the chat.
struct AllNewMessages {
    struct Total {
        int32_t open = 0, troopsOfMine = 0;
    };
    std::vector<std::shared_ptr<ChatMessage>> messages;
    std::vector<JsonValue> myFulfillments;            // troops for the player
    std::map<std::string, Total> fulfillmentUpdates;  // of requests for troops, by the message's id
    std::vector<std::string> fulfillmentDeletions;    // ids of messages that are gone

    static AllNewMessages FromServer(const JsonValue& reply);
    bool HasContent() const;
};

// The result of sending a message. Lost means that no answer came, though the message may have arrived; the service
// recognises it when it is sent again.
enum class ChatDelivery : uint8_t { Done, Refused, Lost };

// The chat service has a login of its own (docs/protocol/chat.md). Every completion is called once, also when nothing
// could be sent.
namespace ServerHVMREST {

// Signs in with a new password, and gives the last messages; null: that failed.
void InitChat(std::function<void(const std::vector<std::shared_ptr<ChatMessage>>* messages)> OnComplete);
bool IsChatInit();
void CloseChat();
bool IsChatSending();  // messages, not fetches

void GetMessages(std::function<void(const AllNewMessages* news)> OnComplete);
using DeliveryAction = std::function<void(ChatDelivery)>;
void SaveMessage(const ChatMessage& message, DeliveryAction OnComplete);
void BumpMessage(const ChatMessage& before, const ChatMessage& now, DeliveryAction OnComplete);
void DeleteMessage(const ChatMessage& message, DeliveryAction OnComplete = {});

// --- friendly challenges
void CreateChallengeBaseRequest(const std::string& text, int32_t layout, bool isWorldWar, SuccessAction OnComplete);
// Null: a failure.
void GetFriendlyBattleResults(int32_t challengerId, int32_t allianceId,
                              std::function<void(const std::vector<std::shared_ptr<AttackHistoryData>>*)> OnComplete);

}  // namespace ServerHVMREST
}  // namespace game
