/*
 * Keeps the alliance's help requests and matches them with the server's lists and with the chat,
 * where an open request appears as a line. SyncRequests compares a full list with the local one,
 * adds, merges or removes, and then starts an application if the player's own requests hold
 * unapplied help. AddRequest and UpdateRequest take in single answers. Chat lines share ownership
 * of their request object, so merges change that object in place and then refresh the line.
 */
#include "social/assistance/AllianceRequestsModel.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Markup.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceEvents.h"
#include "social/alliance/AllianceModel.h"
#include "social/assistance/AllianceRequestAssistUtility.h"
#include "social/assistance/AllianceRequestFulfillmentApplier.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "social/chat/ChatMessages.h"
#include "social/chat/ChatMgr.h"
#include "ui/popups/GlobalMessage.h"

namespace game {
namespace {

constexpr double REQUEST_SECONDS = AllianceSpeedupRequestUtility::REQUEST_DURATION_HOURS * 3600.0;

ChatMessagePtr ToMessage(const AllianceRequestsModel::Request& request) {
    const auto speedup = std::dynamic_pointer_cast<AllianceSpeedupRequest>(request);
    // Requests that are no speedups have no chat line; callers must check for null.
    if (!speedup) return nullptr;
    auto message = std::make_shared<SpeedUpRequestMessage>();
    message->id = speedup->Id;
    message->userId = speedup->UserId;
    message->allianceId = Main::pm()->GetClanId2();
    // The time of creation isn't in the request, so it is reckoned back from the expiry. If
    // requests lasted 2 hours, one that expires at 10000 would be dated 10000 - 7200 = 2800.
    message->time = speedup->ExpirationTime - REQUEST_SECONDS;
    message->text = speedup->Message.Message;
    message->username = speedup->Message.Username;
    // An unknown age or level is -1 in the request and becomes 0 here.
    message->userAge = std::max(0, speedup->Message.UserAge);
    message->userLevel = std::max(0, speedup->Message.UserLevel);
    message->capacity = speedup->GetCapacity();
    // The functions read the shared request when they are called, so the line shows merged helps
    // without being built anew.
    message->assists = [speedup] { return static_cast<int32_t>(speedup->Fulfillments.size()); };
    message->isAlive = [speedup] { return !speedup->IsExpired() && !speedup->IsFulfilledToMax(); };
    message->hasAssisted = [speedup] {
        return AllianceRequestAssistUtility::HasAlreadyAssisted(*speedup, Main::GetUserId());
    };
    message->assist = [speedup] { AllianceRequestAssistUtility::TryAssistSpeedupRequest(speedup, false); };
    return message;
}

}  // namespace

AllianceRequestsModel::Request AllianceRequestsModel::Find(const std::string& id) const {
    // Finds expired requests too, unlike GetRequest.
    const auto found = std::ranges::find(m_requests, id, &AllianceRequest::Id);
    return found != m_requests.end() ? *found : nullptr;
}

// --- the sync

void AllianceRequestsModel::SyncRequests(const std::vector<Request>& syncedRequests) {
    // A copy, because the loops below change m_requests. With A and B stored and B and C synced, B
    // is merged if it differs and struck off, C is added, and A is left over and removed.
    std::vector<Request> unmatched = m_requests;
    for (const Request& synced : syncedRequests) {
        const auto local = std::ranges::find(unmatched, synced->Id, &AllianceRequest::Id);
        if (local == unmatched.end()) {
            AddRequest(synced, true);
            continue;
        }
        // Equal lists are left alone, which saves the chat line a needless refresh.
        if (!(*local)->FulfillmentsEqual(*synced)) MergeFulfillments(**local, *synced);
        unmatched.erase(local);
    }
    for (const Request& gone : unmatched) RemoveRequest(gone);
    // An application already under way is not doubled, and without unapplied help the server isn't
    // asked at all.
    if (!AllianceRequestFulfillmentApplier::ApplicationInFlight() && CurrentUserHasUnappliedFulfillments())
        AllianceRequestFulfillmentApplier::ApplyForCurrentUser({});
}

void AllianceRequestsModel::DoInitialSync() {
    if (!GlobalVars::EnableAllianceRequests || !m_pm.IsInAlliance()) return;
    // Asks the server without looking for unapplied help first, as SyncRequests would.
    AllianceRequestFulfillmentApplier::ApplyForCurrentUser({});
}

void AllianceRequestsModel::Clear() {
    if (m_requests.empty()) return;
    // The chat lines go first, since their ids come from the requests in the list.
    for (const Request& request : m_requests) RemoveRequestMessage(*request);
    m_requests.clear();
}

// --- single requests

void AllianceRequestsModel::AddRequest(const Request& request, bool isDuringSync) {
    if (request->IsExpired()) return;
    const bool isOwn = request->UserId == m_pm.id();
    if (isOwn && isDuringSync) {
        // Help may have been applied without the player having been told, for instance in an
        // earlier session. The message is caught up on here, and shown only for help that is
        // applied and not yet seen.
        for (AllianceRequestFulfillment& help : request->Fulfillments)
            TryShowFulfillmentAppliedMessage(request->UserId, help);
    } else if (isOwn) {
        // The sync may have been faster than the answer to the request itself.
        if (const Request local = Find(request->Id)) {
            // The stored object stays and takes over the helps, since the chat line refers to it;
            // the new object is dropped.
            if (!local->FulfillmentsEqual(*request)) MergeFulfillments(*local, *request);
            return;
        }
        if (const auto* speedup = dynamic_cast<const AllianceSpeedupRequest*>(request.get()))
            m_pm.am.PlayerData.StartRequestCooldown(
                speedup->SpeedupType,
                AllianceSpeedupRequestUtility::GetRequestCooldownDurationSeconds(speedup->SpeedupType));
    }
    // A full request is stored as well, without a chat line: its help may still have to be
    // applied, and the next sync has to find it.
    m_requests.push_back(request);
    if (const ChatMessagePtr line = request->IsFulfilledToMax() ? nullptr : ToMessage(request))
        ChatMgr::AddChatMessage(line);
    if (isOwn) AllianceEvents::RequestCreated(AllianceEvents::RequestType::SPEEDUP_REQUEST);
}

void AllianceRequestsModel::UpdateRequest(const AllianceRequest& updatedRequest) {
    // An expired request counts as missing here, so an answer that comes too late changes nothing.
    if (const Request local = GetRequest(updatedRequest.Id)) return MergeFulfillments(*local, updatedRequest);
    DBG::Log("[AllianceRequestsModel] Attempted to update a local request that does not exist. Returning early.");
}

// Helpers keep the names that are stored locally. What the player has already been shown stays marked as seen, even if
// the server doesn't know of it yet. What has been applied only the server knows: help may have come while an answer
// was on its way.
void AllianceRequestsModel::MergeFulfillments(AllianceRequest& localRequest,
                                              const AllianceRequest& updatedRequest) const {
    // The updated list decides who is in it. If helper 7 is stored as seen and the update holds 7
    // as unseen and 9, the result is 7 still seen and 9 unseen; a stored helper that the update
    // lacks is dropped.
    std::vector<AllianceRequestFulfillment> merged;
    for (const AllianceRequestFulfillment& updated : updatedRequest.Fulfillments) {
        const auto known =
            std::ranges::find(localRequest.Fulfillments, updated.UserId, &AllianceRequestFulfillment::UserId);
        merged.push_back(updated);
        if (known == localRequest.Fulfillments.end()) continue;
        merged.back().Username = known->Username;
        merged.back().ApplicationSeen |= known->ApplicationSeen;
    }
    localRequest.Fulfillments = std::move(merged);
    // Comes after the new list is in place, because the line reads the number of helps from the
    // request. A full or removed request may have no line.
    if (const ChatMessagePtr line = ChatMgr::FindMessage(localRequest.Id)) line->UpdateUI();
}

void AllianceRequestsModel::RemoveRequest(const Request& request) {
    const Request kept = request;  // the argument may lie in the list
    // Compares pointers, not ids, so exactly this object is removed.
    std::erase(m_requests, kept);
    RemoveRequestMessage(*kept);
}

void AllianceRequestsModel::RemoveRequestMessage(const AllianceRequest& request) const {
    ChatMgr::RemoveChatMessage(request.Id);
}

// --- questions

AllianceRequestsModel::Request AllianceRequestsModel::GetRequest(const std::string& id) const {
    const auto found = std::ranges::find_if(
        m_requests, [&id](const Request& request) { return request->Id == id && !request->IsExpired(); });
    return found != m_requests.end() ? *found : nullptr;
}

std::vector<AllianceRequestsModel::Request> AllianceRequestsModel::GetRequestsForCurrentUser() const {
    std::vector<Request> own;
    std::ranges::copy_if(m_requests, std::back_inserter(own), [this](const Request& request) {
        return request->UserId == m_pm.id() && !request->IsExpired();
    });
    return own;
}

std::vector<std::shared_ptr<AllianceSpeedupRequest>> AllianceRequestsModel::GetSpeedupRequestsForCurrentUser() const {
    std::vector<std::shared_ptr<AllianceSpeedupRequest>> own;
    for (const Request& request : GetRequestsForCurrentUser())
        if (auto speedup = std::dynamic_pointer_cast<AllianceSpeedupRequest>(request))
            own.push_back(std::move(speedup));
    return own;
}

std::vector<AllianceRequestsModel::Request> AllianceRequestsModel::GetAliveRequests() const {
    std::vector<Request> alive;
    // Own requests are included; expired and full ones are left out.
    std::ranges::copy_if(m_requests, std::back_inserter(alive),
                         [](const Request& request) { return !request->IsExpired() && !request->IsFulfilledToMax(); });
    return alive;
}

std::vector<ChatMessagePtr> AllianceRequestsModel::GetRequestMessages() const {
    std::vector<ChatMessagePtr> messages;
    // Builds new message objects on each call, tied to the same stored requests.
    for (const Request& request : GetAliveRequests())
        if (ChatMessagePtr message = ToMessage(request)) messages.push_back(std::move(message));
    return messages;
}

bool AllianceRequestsModel::CurrentUserHasUnappliedFulfillments() const {
    return std::ranges::any_of(m_requests, [this](const Request& request) {
        // A request without any help counts as fully applied, since all_of is true for an empty
        // list.
        return request->UserId == m_pm.id() &&
               !std::ranges::all_of(request->Fulfillments, &AllianceRequestFulfillment::HasBeenApplied);
    });
}

bool AllianceRequestsModel::TryShowFulfillmentAppliedMessage(int32_t requestUserId,
                                                             AllianceRequestFulfillment& fulfillment) {
    const PlayerModel* player = Main::pm();
    // Says nothing for other players' requests, nor for help not yet applied or already shown. The
    // flag set below makes the message appear once per help, and merges preserve it.
    if (!player || requestUserId != player->id() || !fulfillment.HasBeenApplied || fulfillment.ApplicationSeen)
        return false;
    // The helper's name is another player's text, so its markup is escaped before it goes into the
    // banner.
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("alliance_speedup_request_fulfillment_applied",
                                                  engine::EscapeMarkup(fulfillment.Username)));
    fulfillment.ApplicationSeen = true;
    return true;
}

}  // namespace game
