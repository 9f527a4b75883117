/*
 * Reports on the player's alliance, donated troops, wars and league. The alliance and war events
 * are finished by the method that fills them, and those about another player name that player
 * first. The league event works differently: it remembers the league it saw last and takes a step
 * when a later look finds another one.
 */
#include "app/Main.h"
#include "battle/army/TroopModel.h"
#include "player/PlayerModel.h"
#include "services/analytics/events/AllianceEvents.h"
#include "services/analytics/events/LeagueEvents.h"
#include "services/analytics/events/WarEvents.h"
#include "social/leagues/LeagueObj.h"

namespace game {

namespace {

// Empty without an alliance.
AnalyticsValue OwnAlliance() {
    // The value can hold text or a number, so a missing player or alliance gives "" instead of a
    // made-up id.
    if (!Main::pm() || !Main::pm()->IsInAlliance()) return "";
    return Main::pm()->GetClanId2();
}

}  // namespace

void AllianceUserEvent::CurrentPlayerCall(std::string_view action, int32_t allianceId) {
    Finish({{"action", action}, {"alliance_id", allianceId}});
}

void AllianceUserEvent::AlternatePlayerCall(std::string_view action, int32_t allianceId, int32_t playerId) {
    // The other player must be named before the call is finished.
    Call.SetAlternatePlayer(playerId);
    FinishWithoutPlayer({{"action", action}, {"alliance_id", allianceId}});
}

void AllianceUserEvent::RequestTroops(int32_t allianceId, int32_t donationCapacity) {
    Call.Set("quantity", donationCapacity);
    CurrentPlayerCall("request_troops", allianceId);
}

void DonationEvent::ReceivedTroopDonation(const TroopModel& troop) {
    FinishWithoutPlayer({{"from", troop.donorId},
                         {"name", troop.troopType},
                         {"level", troop.level},
                         {"quantity", "1"},
                         {"type", "donated_troop"},
                         {"battle_type", "pvp"}});
}

void WarEvent::StartWar() {
    FinishWithoutPlayer({{"alliance_id", OwnAlliance()}});
}

void WarUserEvent::LeaderOptIn(int32_t playerId) {
    Call.SetAlternatePlayer(playerId);
    Finish({{"action", "leader_opt_in"}, {"alliance_id", OwnAlliance()}});
}

void WarUserEvent::PlayerOptIn() {
    Finish({{"action", "player_opt_in"}, {"alliance_id", OwnAlliance()}});
}

void WarUserEvent::PlayerOptOut() {
    Finish({{"action", "player_opt_out"}, {"alliance_id", OwnAlliance()}});
}

void LeagueEvent::Update() {
    if (!Main::pm()) return;
    const LeagueObj& league = Main::pm()->GetLeague();
    // exchange returns the old flag, so this is true only once. The first league seen is just the
    // starting point for later comparisons and isn't reported.
    const bool isFirst = !std::exchange(HasInitialData, true);
    // Both pairs are copies, so SetPrevious can overwrite the members before the two are compared.
    const auto now = std::pair(league.id, league.division), before = std::pair(PreviousID, PreviousDivision);
    SetPrevious(league);
    if (isFirst || now == before) return;
    SetLeagueInfo(league);
    const bool isNew = before == std::pair(-1, -1);
    // Pairs compare by id first, then by division: (3, 2) to (3, 1) is "demoted", (3, 2) to (4, 1)
    // is "promoted", and (-1, -1) to (2, 1) is "join". The reward is blanked because the event
    // stays open and could still hold that of an earlier claim.
    Step({{"action", before > now ? "demoted"
                     : isNew      ? "join"
                                  : "promoted"},
          {"reward_type", ""},
          {"reward_amount", ""}});
}

void LeagueEvent::ClaimReward(TagEnum reward, int32_t amount) {
    if (!Main::pm()) return;
    // The remembered league is left alone, so the next Update still notices a change that came
    // before this claim.
    SetLeagueInfo(Main::pm()->GetLeague());
    Step({{"action", "claim_reward"}, {"reward_type", reward}, {"reward_amount", amount}});
}

void LeagueEvent::SetPrevious(const LeagueObj& league) {
    PreviousID = league.id;
    PreviousDivision = league.division;
}

void LeagueEvent::SetLeagueInfo(const LeagueObj& league) {
    Call.Set({{"league_id", league.id}, {"league_division", league.division}});
}

}  // namespace game
