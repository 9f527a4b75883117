#pragma once

#include <functional>
#include <memory>
#include <string>
#include <vector>

namespace game {

class AttackHistoryData;
struct ChatMessage;
struct TroopRequestMessage;

// Keeps the alliance's chat in step with the chat service, and takes in the troops that come through it. The messages
// are in one list, the oldest first; a message of the player's own stands there at once, and is removed if the service
// refuses it.
namespace ChatMgr {

using ChatMessagePtr = std::shared_ptr<ChatMessage>;

// --- life. Leaving the alliance ends the updates; the application starts them again for the next alliance.
void StartChatUpdates();
void EndChatUpdates();
void Reset();              // for another account
bool IsChatConnected();    // the service answers
bool HasGottenMessages();  // since it was started; before that, totals may be old

// --- the messages
const std::vector<ChatMessagePtr>& GetChatMessages();
ChatMessagePtr FindMessage(const std::string& id);
void AddChatMessage(ChatMessagePtr message);
void RemoveChatMessage(const std::string& id);
void RemoveEndedRequests();  // requests for help with a job that have expired or are complete
// For the chat's window: told when messages come and go, when one of them has changed, and of the connection.
inline std::function<void()> OnMessagesChanged, OnStatusChanged;
inline std::function<void(const ChatMessage&)> OnMessageChanged;

// --- those that the player hasn't seen
void HideUnseenNotification();
void MarkAllSeen();

// --- sending
void SendText(const std::string& text);
void SendOutTroopRequest(const std::string& text);
void SendOutReplayMessage(const std::string& text, const AttackHistoryData& attack);
void SendOutChallengeMessage(const std::string& text, int layout, bool isWorldWar,
                             std::function<void(bool)> OnComplete);
ChatMessagePtr FindOwnChallenge();

}  // namespace ChatMgr
}  // namespace game
