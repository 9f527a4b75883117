#pragma once

#include <cstdint>
#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "server/ServerHVMREST.h"

namespace game {

struct Alliance;
struct Clan2;

// Search criteria. Those that aren't set are ignored.
struct GetAlliancesListHVMParameters {
    std::string search, language;  // the language's own name
    std::optional<bool> clean;
    int32_t maxMemberCount = 0, minRatingRequirement = 0, minGloryRequirement = 0;
};

// Alliances. A refusal shows its reason as a banner.
namespace ServerHVMREST {

using AlliancesAction = std::function<void(const std::vector<Clan2>* alliances)>;  // null: a failure
using AllianceAction = std::function<void(const Alliance* alliance)>;              // null: a failure

void GetAlliancesList(const GetAlliancesListHVMParameters& wanted, AlliancesAction OnComplete);
void GetOpenAlliancesList(const GetAlliancesListHVMParameters& wanted, AlliancesAction OnComplete);
void GetAllianceMembers(int32_t allianceId, AllianceAction OnComplete);

// Sent in the same batch as the save that pays for it. If the server refuses, it owes the "spend" (RefusedPayments.h).
void SaveNewAlliance(const Clan2& alliance, const JsonValue& spend,
                     std::function<void(const Clan2* founded)> OnComplete);
void UpdateAlliance(const Clan2& alliance, std::function<void(const Clan2* changed)> OnComplete);

// A private alliance gets the message, and decides later.
void JoinAlliance(int32_t allianceId, const std::string& message,
                  std::function<void(bool success, int32_t status)> OnComplete);
void AcceptAllianceRequest(int32_t allianceId, int32_t playerId, SuccessAction OnComplete = {});
void RejectAllianceRequest(int32_t allianceId, int32_t playerId, SuccessAction OnComplete = {});
void LeaveAlliance(int32_t allianceId, int32_t playerId, SuccessAction OnComplete);

void PromoteAllianceMember(int32_t allianceId, int32_t memberId, SuccessAction OnComplete);
void DemoteAllianceMember(int32_t allianceId, int32_t memberId, SuccessAction OnComplete);
void KickAllianceMember(int32_t allianceId, int32_t memberId, SuccessAction OnComplete);
void AllianceSendMail(int32_t allianceId, const std::string& subject, const std::string& message,
                      const std::string& imageId, SuccessAction OnComplete);
void SetWorldWarCombatantPreference(int32_t allianceId, int32_t memberId, bool takesPart, SuccessAction OnComplete);

struct TroopDonation {
    int32_t donorId = -1;
    std::string donorName, nation, troopType;
    int32_t level = 0, numTroops = 0, numDiff = 0;
    int32_t requesterId = -1;
    std::string requestTime;
    int32_t allianceId = -1;  // of the donor
};
// Only promises the troop. The save that removes it from the donor's camp completes the donation.
void TroopRequestFulfillmentSave2(const TroopDonation& donation, DataAction OnComplete);
void GiveTroop(int32_t donationId, SuccessAction OnComplete);
void TakeTroop(int32_t donationId);  // with the save in which it enters the city

}  // namespace ServerHVMREST
}  // namespace game
