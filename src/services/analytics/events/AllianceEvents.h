/*
 * Declares the events for alliance membership and for donated troops. The public methods of
 * AllianceUserEvent mostly just choose an action word and pass it to one of two private helpers:
 * CurrentPlayerCall for what the player does, AlternatePlayerCall for what is done to another
 * member.
 */
#pragma once

#include <cstdint>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

class TroopModel;

// Membership, ranks and donated troops.
class AllianceUserEvent : public AnalyticsEventOf<"om_alliance_user"> {
  public:
    void Join(int32_t allianceId) { CurrentPlayerCall("join", allianceId); }
    void Leave(int32_t allianceId) { CurrentPlayerCall("leave", allianceId); }
    // Both ids are plain int32_t, so the compiler won't notice a swap: the alliance comes first,
    // then the member concerned. The same holds for Demote and Kick.
    void Promote(int32_t allianceId, int32_t playerId) { AlternatePlayerCall("promoted", allianceId, playerId); }
    void Demote(int32_t allianceId, int32_t playerId) { AlternatePlayerCall("demoted", allianceId, playerId); }
    void Kick(int32_t allianceId, int32_t playerId) { AlternatePlayerCall("kicked_out", allianceId, playerId); }
    void RequestTroops(int32_t allianceId, int32_t donationCapacity);
    void DonateTroops(int32_t allianceId) { CurrentPlayerCall("donate_troops", allianceId); }
    void DonateWarTroops(int32_t allianceId) { CurrentPlayerCall("donate_troops_war", allianceId); }
    void DonateWarTroopSpell(int32_t allianceId) { CurrentPlayerCall("donate_troop_spell_war", allianceId); }

  private:
    void CurrentPlayerCall(std::string_view action, int32_t allianceId);
    void AlternatePlayerCall(std::string_view action, int32_t allianceId, int32_t playerId);
};

class DonationEvent : public AnalyticsEventOf<"om_donation"> {
  public:
    void ReceivedTroopDonation(const TroopModel& troop);
};

}  // namespace game
