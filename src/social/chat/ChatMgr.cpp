/*
 * Signs in to the chat service, polls it at a fixed heartbeat and merges the answers into the
 * state behind Chat(), which the functions here share. StartChatUpdates comes first: SignIn fills
 * the list through OnSignedIn, after which Poll sends what is unsent, fetches news or signs in
 * anew. News goes through the waiting list, and Apply works it in only while CanUseChat allows it.
 * Outgoing messages pass through SendNow or Bump, which show and store them before they are sent,
 * and AfterSending then settles them by the result of the delivery. Challenges take another way,
 * through a request to the game server.
 */
#include "social/chat/ChatMgr.h"

#include <algorithm>
#include <set>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/army/TroopConfig.h"
#include "battle/replay/AttackHistoryData.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "battle/rules/UtilTroopKinds.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/ReplaySettings.h"
#include "config/settings/ServerSettings.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerAlliances.h"
#include "server/requests/ServerChat.h"
#include "services/analytics/events/AllianceEvents.h"
#include "social/alliance/AllianceModel.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatOutbox.h"
#include "social/war/windows/WorldWarReportController.h"
#include "ui/hud/LAYPWinController.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"

namespace game {
namespace {

using ChatMgr::ChatMessagePtr;

// A message can be in messages and in unsent at the same time, as one shared object.
// EndChatUpdates leaves unsent and takenDonations as they are; only Reset clears them.
struct ChatState {
    std::vector<ChatMessagePtr> messages;
    std::vector<ChatMessagePtr> unsent;    // for which the service couldn't be reached
    std::vector<ChatMessagePtr> replaced;  // requests that come back if the newer one is refused
    std::vector<AllNewMessages> waiting;   // that came while the player was away from home
    std::set<int32_t> takenDonations;      // ids; the server repeats a donation until it has the save with the troop
    engine::TaskHandle polling;
    double lastAnswerTime = 0;  // or that of the last sign-in
    bool isConnected = false, isSigningIn = false, isFetching = false, hasGottenMessages = false;
};

// The state is created on first use and never destroyed, so a late callback still finds it while
// the program's other statics are being torn down.
ChatState& Chat() {
    static auto* state = new ChatState;
    return *state;
}

// The test for the player model comes first because the alliance is asked through it. Poll does
// nothing while this is false, and ApplyWaiting leaves the news where it is.
bool CanUseChat() {
    return Main::pm() && Main::pm()->IsInAlliance() && !GlobalVars::isResetting() && !GlobalVars::isWakingUp &&
           GlobalVars::isWorldFinishedPopulating && Main::IsAtPeacefulHome();
}

void TellOfMessages() {
    if (ChatMgr::OnMessagesChanged) ChatMgr::OnMessagesChanged();
}

void SetConnected(bool isConnected) {
    // exchange returns the former value, so the windows are told of changes only and not after
    // each answer.
    if (std::exchange(Chat().isConnected, isConnected) == isConnected) return;
    if (ChatMgr::OnStatusChanged) ChatMgr::OnStatusChanged();
    if (WinMgr::IsActive(WindowId::attackHistoryWin)) WinMgr::attackHistoryWin()->HandleChatStatusChange();
    if (WinMgr::IsActive(WindowId::worldWarReport)) WinMgr::worldWarReport()->HandleChatStatusChange();
}

// A failure leaves lastAnswerTime alone, so Poll measures the silence from the last success or
// sign-in.
void NoteAnswer(bool hasAnswered) {
    SetConnected(hasAnswered);
    if (hasAnswered) Chat().lastAnswerTime = Main::getTime();
}

// --- the list

bool IsShown(const ChatMessage& message) {
    if (message.type == ChatMessage::Type::REPLAY) return GlobalVars::shareReplaysEnabled;
    return message.type != ChatMessage::Type::CHALLENGE_BASE_ENTRY || GlobalVars::FriendlyBattlesEnabled;
}

void Forget(int32_t userId, ChatMessage::Type type) {
    std::erase_if(Chat().messages,
                  [&](const ChatMessagePtr& known) { return known->userId == userId && known->type == type; });
}

// New messages are appended in the order of the service, so that one that arrives late is noticed too. All others are
// sorted in by time.
enum class Order : uint8_t { AsTold, ByTime };

// A member has one request and one challenge at a time. Returns whether the message is new to the player.
bool AddNewMessage(const ChatMessagePtr& message, Order order) {
    // One message is added per call, so erasing a single one at 501 is enough to hold the limit.
    // The front is the oldest only as long as the list is in order of time.
    constexpr size_t MOST_MESSAGES = 500;
    using enum ChatMessage::Type;
    if (!IsShown(*message)) return false;
    std::vector<ChatMessagePtr>& messages = Chat().messages;
    // The id is made of sender and time, so the player's own message is recognised when the
    // service sends it back, and so is one that is sent a second time.
    const auto known = std::ranges::find(messages, message->id, &ChatMessage::id);
    if (known != messages.end()) {
        // The service sends a challenge again after each attack on it.
        if (message->type == CHALLENGE_BASE_ENTRY) *known = message;
        // A challenge that was swapped for its newer record also counts as known, so it doesn't
        // raise the number of unseen messages again.
        return false;
    }
    // This must happen before the insertion, or the new message would be removed along with the
    // old one.
    if (message->type == CHALLENGE_BASE_ENTRY || message->type == TROOP_REQUEST) Forget(message->userId, message->type);
    if (message->type == LEFT_MESSAGE) Forget(message->userId, CHALLENGE_BASE_ENTRY);
    // The search runs from the back and stops at the last message that is strictly earlier. With
    // times 10, 20 and 30, a message of 25 stops at 20 and goes in before 30. One of 20 stops at
    // 10 and stands before the other 20. If none is earlier, it becomes the first.
    const auto isEarlier = [&](const ChatMessagePtr& other) { return other->time < message->time; };
    messages.insert(
        order == Order::AsTold ? messages.end() : std::find_if(messages.rbegin(), messages.rend(), isEarlier).base(),
        message);
    if (messages.size() > MOST_MESSAGES) messages.erase(messages.begin());
    return true;
}

void CountUnseen(const std::vector<ChatMessagePtr>& messages) {
    // With the chat's window open, nothing is counted as unseen.
    if (WinMgr::IsActive(WindowId::chatWin)) return;
    const double seen = Main::pm()->GetLastMessageSeenTime();
    for (const ChatMessagePtr& message : messages)
        if (message->time > seen && !message->IsOwn()) WinMgr::IncrementUnseenClanMessageCount();
}

// --- troops that members have given

TroopModel ReadDonatedTroop(const JsonValue& record) {
    const TagEnum kind = Tag::GetTagFromString(record["troopType"].ToText());
    TroopModel troop(kind, record["level"].ToInt(), Tag::GetTagFromString(record["nation"].ToText()),
                     record["numTroops"].ToInt(), Util::CanHaveTechPopReduction(kind) ? record["numDiff"].ToInt() : 0);
    troop.donorId = record["donorId"].ToInt();
    return troop;
}

// The server offers a donation again if there is no room for it now, and until it gets the save that has the troop.
void TakeIn(const JsonValue& record) {
    PlayerModel& player = *Main::pm();
    const TroopModel troop = ReadDonatedTroop(record);
    const int32_t id = record["id"].ToInt(-1);
    const int64_t held = player.GetDonatedHousing();
    // A donation that is left here isn't confirmed to the server, so it is offered again. The cap
    // only matters if something is held already: with a cap of 40 and 35 held, 10 more are left
    // for later, but with nothing held a donation is taken whatever its size.
    if (Chat().takenDonations.contains(id) || (held > 0 && held + troop.numTroops > player.GetDonationCap())) return;
    const size_t before = player.GetDonatedTroops2().size();
    player.AddDonatedTroop2(troop);
    // The id is noted in the same step as the troop is added, so a repeated offer can't add it
    // twice.
    Chat().takenDonations.insert(id);
    ServerHVMREST::TakeTroop(id);
    // The player is told only if the list of donated troops has grown.
    if (player.GetDonatedTroops2().size() == before) return;
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc(
        "trooprequest_donate", engine::EscapeMarkup(Util::RetrieveUserGeneratedData(record, "name64", "name")),
        TroopConfig::GetDisplayName(troop.troopType, troop.nation, troop.level)));
}

// The order matters. Messages are added before the totals are applied, so a request and its total
// can come in the same news. Deletions come in between, so no total is spent on a request that is
// gone.
void Apply(const AllNewMessages& news) {
    for (const JsonValue& troop : news.myFulfillments) TakeIn(troop);
    if (!news.myFulfillments.empty()) ServerHVMREST::FlushAllBatches();
    std::vector<ChatMessagePtr> unseen;
    for (const ChatMessagePtr& message : news.messages)
        if (AddNewMessage(message, Order::AsTold)) unseen.push_back(message);
    // A deleted request must leave replaced too, or the refusal of a newer one would bring it
    // back.
    for (const std::string& id : news.fulfillmentDeletions)
        for (auto* messages : {&Chat().messages, &Chat().replaced})
            std::erase_if(*messages, [&id](const ChatMessagePtr& known) { return known->id == id; });
    for (const ChatMessagePtr& message : Chat().messages) {
        const auto total = news.fulfillmentUpdates.find(message->id);
        auto* request = dynamic_cast<TroopRequestMessage*>(message.get());
        if (request && total != news.fulfillmentUpdates.end())
            request->ProcessFulfillments(total->second.open, total->second.troopsOfMine);
    }
    CountUnseen(unseen);
    // The window is told even if no message was new, because a challenge may have been swapped for
    // its newer record.
    if (!news.messages.empty() || !news.fulfillmentDeletions.empty()) TellOfMessages();
}

void ApplyWaiting() {
    if (!CanUseChat() || GlobalVars::inMapEditorMode) return;  // the city isn't saved there
    // The list is emptied before the first news is applied, so none is applied twice if this is
    // called again meanwhile.
    for (const AllNewMessages& news : std::exchange(Chat().waiting, {})) Apply(news);
}

// --- the service

void SendNow(const ChatMessagePtr& message, const ChatMessagePtr& replaced = {});

void SendUnsent() {
    // The loop runs over the old list while Chat().unsent is already empty, so a message that is
    // lost again lands there for the next round and not in this loop. No replaced request is
    // passed along, since AfterSending forgot it at the first loss.
    for (const ChatMessagePtr& message : std::exchange(Chat().unsent, {})) SendNow(message);
}

void FetchNews() {
    // Poll starts no second fetch while this is set.
    Chat().isFetching = true;
    ServerHVMREST::GetMessages([](const AllNewMessages* news) {
        Chat().isFetching = false;
        NoteAnswer(news != nullptr);
        if (!news) return;
        Chat().hasGottenMessages = true;
        if (!news->HasContent()) return;
        // News is queued even if it can be applied at once. That keeps it behind older news that
        // is still waiting, and preserves it if the player is away.
        Chat().waiting.push_back(*news);
        ApplyWaiting();
    });
}

// Null means that the sign-in failed. The old list then stays, and Poll tries again once the
// silence has lasted long enough.
void OnSignedIn(const std::vector<ChatMessagePtr>* messages) {
    Chat().isSigningIn = false;
    NoteAnswer(messages != nullptr);
    if (!messages || !Main::pm()) return;
    Chat().messages.clear();
    for (const ChatMessagePtr& message : *messages) AddNewMessage(message, Order::AsTold);
    if (GlobalVars::EnableAllianceRequests)
        for (const ChatMessagePtr& request : Main::pm()->am.RequestData.GetRequestMessages())
            AddNewMessage(request, Order::AsTold);
    // Requests for help were appended behind the service's messages, so the whole list is sorted
    // once. Insertion by time and the removal of the oldest both rely on this order.
    std::ranges::stable_sort(Chat().messages, {}, &ChatMessage::time);
    // This needs the filled list, since ChatOutbox::Read looks there for messages that have
    // arrived after all. It may overwrite unsent because messages are stored on the device before
    // they are sent.
    Chat().unsent = ChatOutbox::Read();
    SendUnsent();
    // The count is reset first, or each new connection would count the same messages again.
    ChatMgr::HideUnseenNotification();
    CountUnseen(*messages);
    TellOfMessages();
    FetchNews();  // how far the requests have come
}

void SignIn() {
    Chat().isSigningIn = true;
    Chat().hasGottenMessages = false;
    // The patience starts anew here, so after a failed sign-in the next one waits for the full
    // time instead of following at the next heartbeat.
    Chat().lastAnswerTime = Main::getTime();
    ServerHVMREST::InitChat(&OnSignedIn);
}

// How long a request is retried.
double PatienceSeconds() {
    // With a heartbeat of 10, a retry time of 20 and a message retry of 3, for example, this gives
    // 10 + 20 + 15 - 5 = 40 seconds.
    return GlobalVars::CHAT_HEARTBEAT + GlobalVars::REQUEST_RETRY_TIME + 5.0 * GlobalVars::CHAT_MESSAGE_RETRY - 5;
}

engine::Task Poll() {
    // The wait is in the loop's step, so each continue below still waits for a heartbeat before
    // the next round.
    for (;; co_await engine::Seconds(GlobalVars::CHAT_HEARTBEAT)) {
        if (!CanUseChat() || !ServerHVMREST::IsChatInit() || Chat().isSigningIn) continue;
        ApplyWaiting();
        const bool isSilent = Main::getTime() - Chat().lastAnswerTime > PatienceSeconds();
        if (isSilent) SetConnected(false);
        if (Chat().isConnected) SendUnsent();
        if (Chat().isFetching) continue;
        // After a failed fetch the chat is disconnected but not yet silent. Neither branch runs
        // then, and nothing is sent from unsent until the patience is used up and SignIn starts
        // over.
        if (Chat().isConnected)
            FetchNews();
        else if (isSilent && !ServerHVMREST::IsChatSending())
            SignIn();
    }
}

// A message that couldn't be delivered is sent again with the next connection; one that is refused is taken back.
ServerHVMREST::DeliveryAction AfterSending(ChatMessagePtr message, ChatMessagePtr replaced) {
    // The older request is noted before the answer comes, so that news arriving in between can
    // still delete it.
    if (replaced) Chat().replaced.push_back(replaced);
    return [message = std::move(message), replaced = std::move(replaced)](ChatDelivery delivery) {
        // False if there was no older request, if the service has deleted it since, or if the
        // updates were ended. It must not come back in these cases.
        const bool isStillOpen = std::erase(Chat().replaced, replaced) > 0;
        // The entry in the outbox stays, so the message outlasts a restart of the game too.
        if (delivery == ChatDelivery::Lost) return Chat().unsent.push_back(message);
        ChatOutbox::Drop(message->id);
        if (delivery == ChatDelivery::Done) return;
        ChatMgr::RemoveChatMessage(message->id);
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("chat_not_sent"));
        if (Main::pm() && message->type == ChatMessage::Type::TROOP_REQUEST)
            Main::pm()->SetLastTroopRequestTime(0);  // the next one is free: this one may have been paid for
        if (isStillOpen) ChatMgr::AddChatMessage(replaced);
    };
}

// Shows the message at once.
void SendNow(const ChatMessagePtr& message, const ChatMessagePtr& replaced) {
    // For a message from unsent that is still in the list, this changes nothing, as its id is
    // known. Storing comes before sending, so that there is no moment in which only the running
    // game has the message.
    ChatMgr::AddChatMessage(message);
    ChatOutbox::Keep(*message);
    ServerHVMREST::SaveMessage(*message, AfterSending(message, replaced));
}

std::shared_ptr<TroopRequestMessage> FindOwnTroopRequest() {
    for (const ChatMessagePtr& message : Chat().messages)
        if (message->IsOwn())
            if (auto request = std::dynamic_pointer_cast<TroopRequestMessage>(message)) return request;
    return nullptr;
}

// Posts the request again as a new message that keeps its donations.
void Bump(const std::shared_ptr<TroopRequestMessage>& before, const std::string& text) {
    // With a capacity of 30 and 12 donated, 18 are open. The list shows a request for 30 with 18
    // open, while the copy for the outbox and for later attempts asks for 18.
    const int32_t open = before->capacity - before->GetNumTroopsDonated();
    const auto now = ChatMessages::MakeTroopRequest(text, before->capacity);
    now->ProcessFulfillments(open, 0);
    // Adding the new request removes the old one from the list; AfterSending holds on to the old
    // one in case of a refusal.
    ChatMgr::AddChatMessage(now);
    // For the service it is a new request, for the remaining room only.
    const auto anew = std::make_shared<TroopRequestMessage>(*now);
    anew->capacity = open;
    ChatOutbox::Keep(*anew);
    ServerHVMREST::BumpMessage(*before, *now, AfterSending(anew, before));
}

}  // namespace

// --- life

void ChatMgr::StartChatUpdates() {
    if (!Main::pm() || !Main::pm()->IsInAlliance() || !Main::GetInstance()) return;
    // Stops the earlier polling, so that a second start doesn't leave two of them running.
    EndChatUpdates();
    DBG::Log("Starting chat updates", DBG::INFO, DBG::Player);
    // This sets isSigningIn before Poll runs for the first time, so that Poll keeps still until
    // the sign-in is answered.
    SignIn();
    Chat().polling = Main::GetInstance()->StartTask(Poll());
}

void ChatMgr::EndChatUpdates() {
    DBG::Log("Ending current chat updates if exists", DBG::INFO, DBG::Player);
    Chat().polling.Stop();
    ServerHVMREST::CloseChat();
    Chat().isSigningIn = Chat().isFetching = Chat().hasGottenMessages = false;
    Chat().messages.clear();
    Chat().replaced.clear();
    Chat().waiting.clear();  // the server sends the troops in it again
    SetConnected(false);
    TellOfMessages();
}

// The ids of donations and the unsent messages belong to one account, so they go here, though they
// outlast a mere change of alliance. The outbox on the device is left alone, since its reader
// sorts out other players' entries.
void ChatMgr::Reset() {
    Chat().isSigningIn = Chat().isFetching = Chat().hasGottenMessages = false;
    Chat().waiting.clear();
    Chat().unsent.clear();
    Chat().replaced.clear();
    Chat().takenDonations.clear();
}

bool ChatMgr::IsChatConnected() {
    return Chat().isConnected;
}

bool ChatMgr::HasGottenMessages() {
    return Chat().hasGottenMessages;
}

// --- the messages

const std::vector<ChatMessagePtr>& ChatMgr::GetChatMessages() {
    // This is the live list. Adding or removing a message while going through it makes the
    // iterators invalid.
    return Chat().messages;
}

ChatMessagePtr ChatMgr::FindMessage(const std::string& id) {
    const auto found = std::ranges::find(Chat().messages, id, &ChatMessage::id);
    return found == Chat().messages.end() ? nullptr : *found;
}

void ChatMgr::AddChatMessage(ChatMessagePtr message) {
    AddNewMessage(message, Order::ByTime);
    TellOfMessages();
}

void ChatMgr::RemoveChatMessage(const std::string& id) {
    if (std::erase_if(Chat().messages, [&id](const ChatMessagePtr& known) { return known->id == id; }) > 0)
        TellOfMessages();
}

void ChatMgr::RemoveEndedRequests() {
    const auto hasEnded = [](const ChatMessagePtr& message) {
        const auto* request = dynamic_cast<const SpeedUpRequestMessage*>(message.get());
        // isAlive may be unset, and calling an empty function would throw. Such a request stays in
        // the list.
        return request && request->isAlive && !request->isAlive();
    };
    if (std::erase_if(Chat().messages, hasEnded) > 0) TellOfMessages();
}

ChatMessagePtr ChatMgr::FindOwnChallenge() {
    for (const ChatMessagePtr& message : Chat().messages)
        if (message->type == ChatMessage::Type::CHALLENGE_BASE_ENTRY && message->IsOwn()) return message;
    return nullptr;
}

void ChatMgr::HideUnseenNotification() {
    if (LAYPWinController* buttons = WinMgr::laypWin(Load::Never)) buttons->HideAndResetUnseenClanChatNotifcation();
}

void ChatMgr::MarkAllSeen() {
    double newest = 0;
    for (const ChatMessagePtr& message : Chat().messages)
        if (!message->IsOwn()) newest = std::max(newest, message->time);
    // Without anything newer, the save is spared.
    if (newest <= Main::pm()->GetLastMessageSeenTime()) return;
    // CountUnseen counts only what is later than this time. With the newest at 100, a message up
    // to 100.01 still passes as seen.
    Main::pm()->SetLastMessageSeenTime(newest + 0.01);
    Main::SavePlayerModel();
}

// --- sending

void ChatMgr::SendText(const std::string& text) {
    SendNow(ChatMessages::MakeStandard(text));
    // Each of these events advances by one for any text, without waiting for the delivery.
    for (const char* event :
         {"event_alliance_chat_hi", "event_alliance_chat_thanksgiving", "event_alliance_chat_holidays"})
        Main::pm()->UpdateEventProgress(Tag::GetTagFromString(event, true), 1);
}

void ChatMgr::SendOutTroopRequest(const std::string& text) {
    ApplyWaiting();  // the last request may have been filled
    PlayerModel& player = *Main::pm();
    // At least 1 is asked for, even if the camp is full: a cap of 40 with 40 held gives 1.
    const auto room = static_cast<int32_t>(std::max<int64_t>(player.GetDonationCap() - player.GetDonatedHousing(), 1));
    const auto previous = FindOwnTroopRequest();
    // If the open part of the last request is just the room there is now, it is posted again with
    // its donations. With 30 asked for and 12 given, that is a room of 18. Any other room makes a
    // new request, which replaces the old one.
    if (previous && previous->capacity - previous->GetNumTroopsDonated() == room) {
        Bump(previous, text);
    } else {
        SendNow(ChatMessages::MakeTroopRequest(text, room), previous);
        Analytics::GetEvent<AllianceUserEvent>().RequestTroops(player.GetClanId2(), room);
    }
    player.SetDonateMessage(text);
    player.SetLastTroopRequestTime(Main::getTime());
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("action_requested_troops"));
}

void ChatMgr::SendOutReplayMessage(const std::string& text, const AttackHistoryData& attack) {
    SendNow(ChatMessages::MakeReplay(text, attack, std::to_string(GlobalVars::ReplayDataVersion)));
}

// The game server posts it, with the layout as it stands now.
void ChatMgr::SendOutChallengeMessage(const std::string& text, int layout, bool isWorldWar,
                                      std::function<void(bool)> OnComplete) {
    // Nothing is put in the list or the outbox here, so the result is known only through
    // OnComplete.
    Main::pm()->SetChallengeString(text);
    ServerHVMREST::CreateChallengeBaseRequest(text, layout, isWorldWar, std::move(OnComplete));
}

}  // namespace game
