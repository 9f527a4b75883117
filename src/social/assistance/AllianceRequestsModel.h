#pragma once

#include <memory>
#include <string>
#include <vector>

#include "social/assistance/AllianceRequest.h"

namespace game {

class PlayerModel;
struct ChatMessage;

// The open requests of the player's alliance, as the last sync brought them. Each that can still be answered has a line
// in the alliance's chat.
class AllianceRequestsModel {
  public:
    using Request = std::shared_ptr<AllianceRequest>;

    explicit AllianceRequestsModel(PlayerModel& player) : m_pm(player) {}
    AllianceRequestsModel(const AllianceRequestsModel&) = delete;

    void SyncRequests(const std::vector<Request>& syncedRequests);
    void LoadData(const JsonValue& records) { SyncRequests(AllianceRequest::GetManyFromServer(records)); }
    void DoInitialSync();  // the home city stands: help that has come meanwhile can be applied
    void Clear();

    void AddRequest(const Request& request, bool isDuringSync);
    void UpdateRequest(const AllianceRequest& updatedRequest);
    void RemoveRequest(const Request& request);

    // Expired requests are never found.
    Request GetRequest(const std::string& id) const;
    std::vector<Request> GetRequestsForCurrentUser() const;
    std::vector<std::shared_ptr<AllianceSpeedupRequest>> GetSpeedupRequestsForCurrentUser() const;
    std::vector<Request> GetAliveRequests() const;     // that can still be answered
    bool CurrentUserHasUnappliedFulfillments() const;  // on expired ones too

    // Tells the requester, once, who has helped. Returns whether it did.
    static bool TryShowFulfillmentAppliedMessage(int32_t requestUserId, AllianceRequestFulfillment& fulfillment);

    // --- the chat's lines
    std::vector<std::shared_ptr<ChatMessage>> GetRequestMessages() const;
    void RemoveRequestMessage(const AllianceRequest& request) const;

  private:
    void MergeFulfillments(AllianceRequest& localRequest, const AllianceRequest& updatedRequest) const;
    Request Find(const std::string& id) const;  // expired ones too

    PlayerModel& m_pm;
    std::vector<Request> m_requests;  // in the order in which they came
};

}  // namespace game
