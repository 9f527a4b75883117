#include <algorithm>

#include "app/Main.h"
#include "client/books/BookRows.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "social/alliance/AllianceModel.h"
#include "social/alliance/DailyAllianceConfig.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/leagues/LeagueConfig.h"
#include "world/rules/UtilCosts.h"

// Gifts of the player's league, and contributions to the alliance's laws.
namespace client {
namespace {

using game::TagEnum;

void NoteLeagueBoat(BookNotes& notes) {
    const game::PlayerModel& player = *game::Main::pm();
    notes["lastBoat"] = player.GetLeagueBoatLastSpawnTime();
    const game::LeagueConfig* league = game::LeagueConfig::Get(player.GetLeague().id);
    const game::LeagueDivisionConfig* division = league ? league->GetDivision(player.GetLeague().division) : nullptr;
    if (!division) return;
    for (const game::LeagueRewardConfig& reward : division->rewards) notes[ToText(reward.rewardKey)] = reward.max;
}

// One of them; the storages may have less room. The boat may have come when the player was in a better division.
void AccountForLeagueBoat(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    if (before.Get("lastBoat") == now.Get("lastBoat")) return;
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL, TagEnum::GEMS})
        ledger.Expect(resource, 0, 2 * before.Get(ToText(resource)));
}

void NoteContributions(BookNotes& notes) {
    const game::PlayerModel& player = *game::Main::pm();
    const int32_t count = player.am.PlayerData.ResearchNumContributions();
    notes["count"] = count;
    game::ResourceEnum resource{};
    notes["price"] = game::AllianceLawDataConfig::Current().GetResearchCost(
        player.GetAge(), count, game::AllianceLaw::SPEEDUPS_BUILDING, resource);
}

// Each law has a resource of its own, and technologies may lower the price. After the last one for a resource, the next
// costs a few crowns.
void AccountForContributions(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    if (before.Get("count") >= now.Get("count")) return;
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL, TagEnum::GEMS})
        ledger.Expect(resource, -std::max(before.Get("price"), now.Get("price")), 0);
}

void NoteFirstAlliance(BookNotes& notes) {
    const auto& invitations = game::Main::gameConfig().dailyAlliance;
    const bool isFirst = game::Main::player() && game::Main::player()->DailyAllianceModel().HasInviteBonusReward();
    notes["firstAllianceCrowns"] = invitations && isFirst ? invitations->reward : 0;
}

// The first alliance that a player ever joins brings crowns with the next word from the server.
void AccountForFirstAlliance(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const double crowns = before.Get("firstAllianceCrowns") - now.Get("firstAllianceCrowns");
    if (crowns > 0) ledger.Expect(TagEnum::GEMS, 0, crowns);
}

void NoteFounding(BookNotes& notes) {
    notes["foundsAlliance"] = game::GlobalVars::createdAlliance;
}

// While another payment holds up the look. A restart forgets that the player was founding an alliance.
void NoteUnseenFounding(BookNotes& last) {
    if (game::GlobalVars::createdAlliance) last["foundedUnseen"] = 1;
}

void AccountForFounding(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const double change = now.Get("foundsAlliance") - before.Get("foundsAlliance");
    if (change == 0 && before.Get("foundedUnseen") > 0)
        ledger.Expect(TagEnum::GOLD, -game::GlobalVars::CreateAllianceCost, 0);
    if (change > 0) ledger.Expect(TagEnum::GOLD, -game::GlobalVars::CreateAllianceCost);
    if (change < 0) ledger.Expect(TagEnum::GOLD, 0, game::GlobalVars::CreateAllianceCost);  // if the server refuses
}

// After asking for troops, the player may pay to ask again before the waiting time is over.
void NoteTroopRequest(BookNotes& notes) {
    const double wait = game::Main::pm()->GetTroopRequestTimeRemaining();
    notes["troopRequestWait"] = std::max(wait, 0.0);
    if (wait <= 0) return;
    const auto [resource, amount] = game::Util::GetTroopRequestBumpCost(wait);
    notes["troopRequestPrice" + ToText(resource)] = amount;
}

void AccountForTroopRequest(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    if (before.Get("troopRequestWait") >= now.Get("troopRequestWait")) return;
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::GEMS})
        ledger.Expect(resource, -before.Get("troopRequestPrice" + ToText(resource)), 0);
}

const BookRows SOCIAL_BOOK_ROWS = {
    {NoteTroopRequest, AccountForTroopRequest},   {NoteFounding, AccountForFounding, NoteUnseenFounding},
    {NoteFirstAlliance, AccountForFirstAlliance}, {NoteLeagueBoat, AccountForLeagueBoat},
    {NoteContributions, AccountForContributions},
};

}  // namespace
}  // namespace client
