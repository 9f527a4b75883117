/*
 * Builds the player's own chat messages and works out what troop requests, replays and challenges
 * in the chat show and allow. The Make methods pass a new message through SignMessage, which fills
 * in the sender, time, id and text, and then add what their type needs. Troop counts join what the
 * server has confirmed with the player's pending donations. Methods that change a message end with
 * UpdateUI, which tells the chat's listener.
 */
#include "social/chat/ChatMessages.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ReplaySettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/ChatTime.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

// The position is the value of ChatMessage::Type, in both directions. A name put in at the wrong
// place would change the type of those after it.
constexpr std::string_view CHAT_TYPE_NAMES[] = {"STANDARD",
                                                "TROOP_REQUEST",
                                                "REPLAY",
                                                "SPEED_UP_REQUEST",
                                                "JOIN_REQUEST",
                                                "JOIN_MESSAGE",
                                                "LEFT_MESSAGE",
                                                "KICKED_MESSAGE",
                                                "PROMOTE_MESSAGE",
                                                "DEMOTE_MESSAGE",
                                                "JOIN_ACCEPTED",
                                                "GIFT_MESSAGE",
                                                "CHALLENGE_BASE_ENTRY"};

// Two messages of one moment need different times, or they would be the same message.
double NextMessageTime() {
    constexpr double STEP = 0.001;
    static double s_last = 0;
    const double now = Main::getTime();
    // Calls at 100.000, 100.000 and 100.001 give 100.000, 100.001 and 100.002. A clock that has
    // gone back by more than a second is believed, or the times would creep on from the old one in
    // tiny steps.
    s_last = now > s_last || now < s_last - 1 ? now : s_last + STEP;
    return s_last;
}

template <class Message>
std::shared_ptr<Message> SignMessage(std::shared_ptr<Message> message, ChatMessage::Type type, std::string text) {
    const PlayerModel& player = *Main::pm();
    message->type = type;
    // Must be set before SetTimeToNow, which builds the message's id from it.
    message->userId = player.id();
    ChatMessages::SetTimeToNow(*message);
    message->allianceId = player.GetClanId2();
    message->username = player.GetLeagueIcon() + ' ' + player.GetPlayerName();
    message->text = std::move(text);
    return message;
}

int32_t PendingFor(const SmallerDictionary<int32_t, int32_t>& counts, int32_t userId) {
    const int32_t* count = counts.Find(userId);
    return count ? *count : 0;
}

}  // namespace

std::string_view ToText(ChatMessage::Type type) {
    const auto index = static_cast<size_t>(type);
    // A negative value becomes a huge index through the cast, so this one check covers both ends.
    // ParseChatType doesn't accept "UNKNOWN", as the table has no such name.
    return index < std::size(CHAT_TYPE_NAMES) ? CHAT_TYPE_NAMES[index] : "UNKNOWN";
}

std::optional<ChatMessage::Type> ParseChatType(std::string_view name) {
    const auto found = std::ranges::find(CHAT_TYPE_NAMES, name);
    // An unknown name gives no type, so the caller has to decide what to do with such a message.
    if (found == std::end(CHAT_TYPE_NAMES)) return std::nullopt;
    return static_cast<ChatMessage::Type>(found - std::begin(CHAT_TYPE_NAMES));
}

bool ChatMessage::IsOwn() const {
    return Main::pm() && userId == Main::pm()->id();
}

void ChatMessage::UpdateUI() const {
    // The chat may have no listener, and then nothing happens.
    if (ChatMgr::OnMessageChanged) ChatMgr::OnMessageChanged(*this);
}

std::string ChatMessage::TimeText() const {
    constexpr double NEW_SECONDS = 60;
    const double elapsed = Main::getTime() - time;
    // Exactly 60 seconds still count as new, and so does a time slightly ahead of this clock.
    if (elapsed <= NEW_SECONDS) return MiscMessageMgr::GetWithLoc("chat_new_timestamp");
    return MiscMessageMgr::GetWithLoc("attack_history_time", UIMarkup::GetTimeStringSansSeconds(elapsed));
}

// --- troops

void TroopRequestMessage::ProcessFulfillments(int32_t open, int32_t troopsOfMine) {
    // The first argument is the room that is left: with a capacity of 30 and 12 open, 18 are
    // donated. More open than the capacity gives 0. The capacity must not be negative, since clamp
    // needs its upper bound at or above the lower.
    m_donated = std::clamp(capacity - open, 0, capacity);
    m_troopsOfMine = troopsOfMine;
    UpdateUI();
}

// Adds the donations that are still pending for this user: 18 confirmed and 4 pending show as 22.
int32_t TroopRequestMessage::GetShownDonations() const {
    const PlayerStatusModel* status = Main::psm();
    return m_donated + (status ? PendingFor(status->pendingTroopDonationsByUserAsPop, userId) : 0);
}

int32_t TroopRequestMessage::GetShownTroopsOfMine() const {
    const PlayerStatusModel* status = Main::psm();
    return m_troopsOfMine + (status ? PendingFor(status->pendingTroopDonationsByUser, userId) : 0);
}

bool TroopRequestMessage::CanDonateTo() const {
    // Tests the shown counts, not the confirmed ones, so that several quick donations can't pass
    // the limits before the confirmed numbers catch up.
    return !IsOwn() && GetShownDonations() < capacity && GetShownTroopsOfMine() < GlobalVars::MAX_TROOP_DONATIONS;
}

bool ReplayMessage::ReplayAvailable() const {
    // Both must hold: the same replay data version, and config switches like those that MakeReplay
    // stored with the message.
    return version == std::to_string(GlobalVars::ReplayDataVersion) &&
           GlobalVars::CanPlayReplayBasedOnConfigSwitches(configSwitchStatesBitVector);
}

// --- challenges

double ChallengeMessage::GetTimeRemaining() const {
    constexpr double DAY_SECONDS = 86400;
    // An end time below 1 means that none is set. It is then filled in once, a day after the
    // message: time 1000 ends at 87400. The result is negative when the challenge is over.
    if (challengeEndTimeSec < 1) challengeEndTimeSec = time + DAY_SECONDS;
    return challengeEndTimeSec - Main::getTime();
}

const ChallengeResultData* ChallengeMessage::GetMyResult() const {
    // AddResult keeps one result for an attacker, so the first match is enough. The pointer goes
    // into results and must not be kept across a call of AddResult.
    const auto found = std::ranges::find(results, Main::pm()->id(), &ChallengeResultData::attackerId);
    return found == results.end() ? nullptr : &*found;
}

void ChallengeMessage::AddResult(ChallengeResultData result) {
    // A newer result of the same attacker replaces the old one, and moves to the end.
    std::erase_if(results, [&result](const auto& known) { return known.attackerId == result.attackerId; });
    results.push_back(std::move(result));
    attackOccurred = true;
    UpdateUI();
}

ChallengeMessage::State ChallengeMessage::GetState() const {
    if (version != std::to_string(GlobalVars::ReplayDataVersion)) return State::WrongVersion;
    // Comes before the player's own mark, so that Updating is shown only while the attack is
    // marked but HasAttacked is still false.
    if (HasAttacked()) return State::HasAttacked;
    return Main::pm()->HasAttackedChallenge(id) ? State::Updating : State::HasNotAttacked;
}

void ChallengeMessage::Release() {
    isUpdating = false;
    // Without this, GetState would go on returning Updating for a challenge that has no result
    // from the player.
    if (PlayerModel* player = Main::pm()) player->ClearChallengeAttacked(id);
    UpdateUI();
}

// --- the player's own

void ChatMessages::SetTimeToNow(ChatMessage& message) {
    // The time comes first, because the id is the user's id followed by the text of that time.
    message.time = NextMessageTime();
    message.id = std::to_string(message.userId) + ToChatTimeText(message.time);
}

ChatMessagePtr ChatMessages::MakeStandard(std::string text) {
    return SignMessage(std::make_shared<ChatMessage>(), ChatMessage::Type::STANDARD, std::move(text));
}

std::shared_ptr<TroopRequestMessage> ChatMessages::MakeTroopRequest(std::string text, int32_t capacity) {
    auto message =
        SignMessage(std::make_shared<TroopRequestMessage>(), ChatMessage::Type::TROOP_REQUEST, std::move(text));
    message->capacity = capacity;
    message->userAge = Main::pm()->GetAge();
    message->userLevel = Main::pm()->GetLevel();
    return message;
}

std::shared_ptr<ReplayMessage> ChatMessages::MakeReplay(std::string text, const AttackHistoryData& attack,
                                                        std::string version) {
    auto message = SignMessage(std::make_shared<ReplayMessage>(), ChatMessage::Type::REPLAY, std::move(text));
    message->replayUrl = attack.replayUrl.value_or("");
    message->version = std::move(version);
    message->attacker = attack.attacker;
    message->attackee = attack.attackee;
    message->attackerAlliance = attack.attackerAllianceName;
    message->attackeeAlliance = attack.attackeeAllianceName;
    message->attackerCrest = attack.attackerAllianceCrest;
    message->attackeeCrest = attack.attackeeAllianceCrest;
    message->damage = attack.damage;
    // A negative number of stars is shown as none.
    message->stars = std::max(attack.starsWon, 0);
    // Stores the switches as they are now, for ReplayAvailable to check when somebody wants to
    // watch.
    message->configSwitchStatesBitVector = GlobalVars::GenerateReplayConfigSwitchDependencyFlags();
    return message;
}

}  // namespace game
