/*
 * Lets alliance members pay for points that raise their alliance's laws, and checks each
 * contribution against the server's own rules, prices and random rolls. Contribute loads the
 * player's day, has FindFault compare the client's claims with it, and then either stores the
 * points or records a refund. Only progress is stored; levels, bonuses and whether a law is open
 * are worked out from it each time. The day's seed and count drive both the price and the roll, so
 * ReadLawDay has to run before a contribution is checked or stored. Sync data carries the laws,
 * the day and refunds still owed to the client.
 */
#include "features/alliances/Laws.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <pugixml.hpp>
#include <random>

#include "config/bxml/BXmlDocument.h"
#include "config/tags/Tag.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilEncoding.h"
#include "core/random/IndexableRandom.h"
#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/accounts/Accounts.h"
#include "features/alliances/Alliances.h"

namespace gameserver {
namespace {

using game::AllianceLaw;
using game::AllianceLawConfig;
using game::ResourceEnum;
using game::TagEnum;

// What a player has contributed is kept by alliance and day, for the daily report.
const Schema LAWS_SCHEMA = {R"(
CREATE TABLE IF NOT EXISTS alliance_laws (
    alliance INTEGER NOT NULL, law TEXT NOT NULL, progress INTEGER NOT NULL, PRIMARY KEY (alliance, law)) WITHOUT ROWID;
CREATE TABLE IF NOT EXISTS alliance_highlights (alliance INTEGER PRIMARY KEY, law TEXT NOT NULL);
CREATE TABLE IF NOT EXISTS law_days (
    player INTEGER PRIMARY KEY, day INTEGER NOT NULL, seed INTEGER NOT NULL, count INTEGER NOT NULL,
    points INTEGER NOT NULL);
CREATE TABLE IF NOT EXISTS law_points (
    alliance INTEGER NOT NULL, day INTEGER NOT NULL, player INTEGER NOT NULL, points INTEGER NOT NULL,
    PRIMARY KEY (alliance, day, player)) WITHOUT ROWID;
)"};

// REFUND is the kind under which OweRefund files its records and by which AddLawsToSync and
// SettleRefund find them, so the three must agree.
constexpr const char *REFUND = "refusedPayment", *PARLIAMENT = "parliament", *STADIUM = "wonder_olympic_stadium";

// What technologies and wonders may add to the player's terms; only the client knows how much they do.
constexpr int32_t MOST_COST_REDUCTION = 50;  // percent
// CanRoll tries every pair of bonuses from 0 to this number, which makes up to 121 picks for one
// multiplier.
constexpr int32_t MOST_CHANCE_BONUS = 10;
constexpr int64_t MOST_FIRST_MULTIPLIER = 20;

// --- an alliance's laws

int64_t ReadProgress(Database& database, int64_t alliance, AllianceLaw law) {
    auto rows =
        database.Query("SELECT progress FROM alliance_laws WHERE alliance = ? AND law = ?", alliance, ToText(law));
    return rows.Next() ? rows.Number(0) : 0;
}

// A law without a configuration is closed, and one without prerequisites is open from the start.
bool IsOpen(Database& database, int64_t alliance, AllianceLaw law) {
    const AllianceLawConfig& config = LawRules().GetLawConfig(law);
    return !config.IsNull() && std::ranges::all_of(config.Prerequisites, [&](const auto& needed) {
        return LawLevelOf(database, alliance, needed.LawId) >= needed.Level;
    });
}

// --- a player's day

struct LawDay {
    // The count is that of the contributions already made today, and so also the index of the next
    // roll.
    int64_t day = 0, seed = 0, count = 0, points = 0;
};

// A player has one row, which is replaced on the first read of a new day with a fresh seed and
// zero counts. Reading may therefore write.
LawDay ReadLawDay(Call& call, int64_t player) {
    const int64_t today = call.Seconds() / DAY_SECONDS;
    auto rows = call.database.Query("SELECT day, seed, count, points FROM law_days WHERE player = ?", player);
    if (rows.Next() && rows.Number(0) == today) return {today, rows.Number(1), rows.Number(2), rows.Number(3)};
    const auto seed = static_cast<int32_t>(DrawShare() * INT32_MAX);
    call.database.Run("INSERT OR REPLACE INTO law_days VALUES (?, ?, ?, 0, 0)", player, today, seed);
    return {today, seed};
}

std::string DescribeLawDay(const LawDay& day) {
    return ToJson(JsonValue::MakeMap(
        {{"seed", day.seed}, {"numberOfContributions", day.count}, {"contributionAmount", day.points}}));
}

// Expects that ReadLawDay has made today's row, because the count is raised by a plain UPDATE that
// would otherwise change nothing.
void StoreContribution(Call& call, int64_t alliance, AllianceLaw law, const LawDay& day, int64_t points) {
    Database& database = call.database;
    database.Run(
        "INSERT INTO alliance_laws VALUES (?, ?, ?) ON CONFLICT DO UPDATE SET progress = progress + excluded.progress",
        alliance, ToText(law), points);
    database.Run("UPDATE law_days SET count = count + 1, points = points + ? WHERE player = ?", points, call.player);
    database.Run(
        "INSERT INTO law_points VALUES (?, ?, ?, ?) ON CONFLICT DO UPDATE SET points = points + excluded.points",
        alliance, day.day, call.player, points);
    // Yesterday's points must stay for AddLawReport. On day 100, the rows of day 98 and before go,
    // for all alliances.
    database.Run("DELETE FROM law_points WHERE day < ?", day.day - 1);
}

// --- the check of a contribution. Laws may have reached a new level since the client worked out its terms.

int64_t ParliamentLevelOf(Call& call) {
    // The level is read from the last component of the stored object. The json_valid test keeps
    // out rows that json_extract would fail on.
    auto rows = call.database.Query(
        "SELECT max(json_extract(data, '$.components[#-1].data.statsHelper.level')) FROM objects WHERE player = ? AND "
        "json_valid(data) AND json_extract(data, '$.entityId') = ?",
        call.player, PARLIAMENT);
    return rows.Next() ? rows.Number(0) : 0;
}

// The cost depends on the player's age, the law and the day's count, and GetResearchCost also
// names the resource that must be used.
bool IsPriceRight(Call& call, int64_t alliance, AllianceLaw law, const LawDay& day, const JsonValue& spend) {
    ResourceEnum resource{};
    const int64_t cost =
        LawRules().GetResearchCost(ReadAge(call, call.player), static_cast<int32_t>(day.count), law, resource);
    if (cost < 1 || spend["resource"].ToText() != ToText(resource)) return false;
    const int64_t paid = spend["resourceAmount"].ToLong();
    if (resource == ResourceEnum::GEMS) return paid == cost;
    // The client's exact reduction isn't known, so a range is accepted. With a cost of 1000 and 10
    // percent from laws, the reduction is at most 60, and 400 to 1000 will do. The cap of 100
    // keeps the lower bound from falling below zero.
    const int64_t reduction =
        std::min(100, BonusOfLaws(call.database, alliance, TagEnum::legal_cost_reduction) + MOST_COST_REDUCTION);
    return paid <= cost && paid >= cost * (100 - reduction) / 100;
}

// Which multipliers the day's next roll can give.
bool CanRoll(Call& call, int64_t alliance, const LawDay& day, int32_t parliamentLevel, int64_t multiplier) {
    const game::ContributionMultiplierParliamentLevel* table = LawRules().GetMultiplierLevel(parliamentLevel);
    // A sum of zero would also make the modulo below a division by zero.
    if (!table || table->SumWeights == 0) return false;
    // On the day's first contribution, an owner of the stadium may claim any multiplier in this
    // range, whatever the roll.
    if (day.count == 0 && multiplier >= 1 && multiplier <= MOST_FIRST_MULTIPLIER && OwnsKind(call, STADIUM))
        return true;
    // The same seed and index give the same number again, so the roll can be repeated here without
    // storing it.
    game::IndexableRandom random(static_cast<int32_t>(day.seed));
    const uint32_t roll = random[static_cast<int32_t>(day.count)] % table->SumWeights;
    // The two chance bonuses are known only to the client, so the claim passes if some pair of
    // them explains it.
    for (int32_t fourth = 0; fourth <= MOST_CHANCE_BONUS; ++fourth) {
        for (int32_t fifth = 0; fifth <= MOST_CHANCE_BONUS; ++fifth) {
            int32_t index = 0;
            const auto modifiers = game::ContributionMultiplierParliamentLevel::GetModifiers(fourth, fifth);
            const int64_t rolled = table->Pick(roll, modifiers, index);
            const TagEnum replacement = table->GetReplacement(static_cast<size_t>(index));
            const int64_t replaced =
                replacement == TagEnum::NULL_TAG ? 0 : BonusOfLaws(call.database, alliance, replacement);
            // A law bonus may replace the rolled multiplier with a higher one, and the client may
            // have known a lower bonus. If 2 is rolled and the bonus is 5, anything from 2 to 5
            // passes; without a replacement only 2 does.
            if (multiplier >= rolled && multiplier <= std::max(rolled, replaced)) return true;
        }
    }
    return false;
}

// Returns an empty text if the contribution is good. The order matters: IsOpen rejects laws
// without a configuration before the next check uses it.
std::string FindFault(Call& call, int64_t alliance, AllianceLaw law, const LawDay& day, const JsonValue& data) {
    if (alliance == -1 || alliance != data["allianceId"].ToLong(-1)) return "not in that alliance";
    if (!IsOpen(call.database, alliance, law)) return "the law isn't open";
    if (LawRules().GetLawConfig(law).GetPointsUntilNextLevel(ReadProgress(call.database, alliance, law)) < 1)
        return "the law is complete";
    // Storing a contribution raises the count, so the same one sent again no longer matches. A
    // missing count reads as -1 and can't pass for the day's first.
    if (data["multiplierSeed"].ToLong() != day.seed || data["numContributions"].ToLong(-1) != day.count)
        return "not the player's next contribution";
    if (!IsPriceRight(call, alliance, law, day, data["spend"])) return "not the price";
    const bool isCrowns = data["spend"]["resource"].ToText() == "GEMS";
    const int64_t points = data["pointsContributed"].ToLong();
    const int32_t mostBonus =
        isCrowns ? BonusOfLaws(call.database, alliance, TagEnum::increase_legal_contribution_crown) : 0;
    // The client may have rolled with a lower level than the building has by now, but it can't
    // claim a higher one.
    const int64_t level = std::min(data["parliamentLevel"].ToLong(), ParliamentLevelOf(call));
    // The points are the multiplier plus a bonus that only crowns get. For 7 points and a bonus of
    // up to 2, the multipliers 7, 6 and 5 are tried.
    for (int32_t bonus = 0; bonus <= mostBonus; ++bonus)
        if (CanRoll(call, alliance, day, static_cast<int32_t>(level), points - bonus)) return {};
    return "not what the roll gives";
}

Reply Contribute(Call& call, const Action& action) {
    if (action.verb != "contribute") return Reply::Decline("unknown action");
    const AllianceLaw law = game::RVGUtil::ParseEnumDefault(action.data["law"].ToText(), AllianceLaw::NONE);
    const int64_t alliance = MembershipOf(call.database, call.player).alliance;
    const int64_t points = action.data["pointsContributed"].ToLong();
    const LawDay day = ReadLawDay(call, call.player);
    const std::string fault = FindFault(call, alliance, law, day, action.data);
    if (fault.empty()) StoreContribution(call, alliance, law, day, points);

    // Laws and day are read again after the storing, so the client gets the new progress and
    // count. After a fault it gets the state that it should have worked from.
    Reply reply{.data = JsonValue::MakeMap({{"laws", ListLaws(call.database, alliance)},
                                            {"contributions", DescribeLawDay(ReadLawDay(call, call.player))}}),
                .error = fault};
    if (fault.empty()) return reply;
    // The client has already worked with the payment as spent, so a refused one is owed back. The
    // fields set below go only into this reply; the stored record was written without them.
    JsonValue failed = OweRefund(call, "alliance_research", ToText(law), points, action.data["spend"]);
    failed.Set("seed", action.data["multiplierSeed"]);
    failed.Set("amount", points);
    failed.Set("law", ToText(law));
    reply.data.Set("failedContributions", ToJson(JsonValue::MakeList({std::move(failed)})));
    return reply;
}

// --- requests

Reply GetLaws(Call& call) {
    return {.data = JsonValue::MakeMap({{"laws", ListLaws(call.database, call.Part(0))}})};
}

Reply HighlightLaw(Call& call) {
    if (auto refusal = RefuseStranger(call, AllianceRank::COLEADER)) return *refusal;
    // NONE is the one value that passes without an open law. A name that can't be parsed must
    // therefore become something else, so that IsOpen judges it.
    const AllianceLaw law = game::RVGUtil::ParseEnumDefault(call.parts.at(1), AllianceLaw::MAX_VALUE);
    if (law != AllianceLaw::NONE && !IsOpen(call.database, call.Part(0), law)) return Reply::Decline("no such law");
    call.database.Run("INSERT OR REPLACE INTO alliance_highlights VALUES (?, ?)", call.Part(0),
                      law == AllianceLaw::NONE ? std::string_view() : ToText(law));
    return {};
}

void AddLawsToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    JsonValue refunds = JsonValue::MakeList();
    // Refunds come before the test of membership, so a player who has left the alliance still gets
    // them. They are sent with each sync until SettleRefund deletes them.
    auto owed = call.database.Query("SELECT data FROM records WHERE player = ? AND kind = ?", player, REFUND);
    while (owed.Next()) refunds.Append(FromJson(owed.Text(0)));
    if (refunds.Count() > 0) data.Set("refusedPayments", std::move(refunds));

    const Membership membership = MembershipOf(call.database, player);
    if (!membership.IsIn()) return;
    auto rows = call.database.Query("SELECT law FROM alliance_highlights WHERE alliance = ?", membership.alliance);
    data.Set("allianceLawData", ToJson(JsonValue::MakeMap({{"laws", ListLaws(call.database, membership.alliance)},
                                                           {"highlighted", rows.Next() ? rows.Text(0) : ""}})));
    data.Set("contributions", DescribeLawDay(ReadLawDay(call, player)));
}

const SyncParts LAW_SYNC_PARTS = {AddLawsToSync};
const ActionTable LAW_ACTIONS = {{"allianceResearch", Contribute}};
const RouteTable LAW_ROUTES = {
    {"GET", "alliance/{}/laws", GetLaws},
    {"POST", "alliance/{}/{}/highlight", HighlightLaw, Effect::Deferrable},
};

}  // namespace

// Closed laws are left out, and an open one without any points is listed with progress 0.
JsonValue ListLaws(Database& database, int64_t alliance) {
    JsonValue laws = JsonValue::MakeList();
    for (const AllianceLaw law : LawRules().GetActiveLaws())
        if (IsOpen(database, alliance, law))
            laws.Append(JsonValue::MakeMap({{"id", ToText(law)}, {"progress", ReadProgress(database, alliance, law)}}));
    return laws;
}

// The rules are parsed once, on first use. Both XML texts go under one root element, so that a
// single document holds the laws and their constants.
const game::AllianceLawDataConfig& LawRules() {
    static const game::AllianceLawDataConfig s_rules = [] {
        pugi::xml_document source;
        pugi::xml_node root = source.append_child("laws");
        for (const std::string_view part : {LawsXml(), LawConstantsXml()}) root.append_buffer(part.data(), part.size());
        game::BXmlDocument document;
        document.Load(source);
        return game::AllianceLawDataConfig::GetByXml(document.Root().FindChild("allianceLaws"),
                                                     document.Root().FindChild("allianceLawConstants"), {});
    }();
    return s_rules;
}

// Since the level follows from the total points, a contribution that crosses a threshold takes
// effect with the next read.
int32_t LawLevelOf(Database& database, int64_t alliance, AllianceLaw law) {
    return LawRules().GetLawConfig(law).GetLevelBasedOnTotalPoints(ReadProgress(database, alliance, law));
}

// Adds up what every active law gives for the stat at its present level, reading the progress of
// each from the database on every call.
int32_t BonusOfLaws(Database& database, int64_t alliance, TagEnum stat) {
    int32_t sum = 0;
    for (const AllianceLaw law : LawRules().GetActiveLaws())
        sum += LawRules().GetLawBonusAtLevel(law, stat, LawLevelOf(database, alliance, law));
    return sum;
}

void AddLawReport(Call& call, JsonValue& data) {
    const Membership membership = MembershipOf(call.database, call.player);
    if (!membership.IsIn()) return;
    JsonValue members = JsonValue::MakeList();
    // The day is tested in the join and not in WHERE, so members who gave nothing yesterday are
    // still listed, with 0. Points given to a former alliance don't count, because the alliance
    // has to match too.
    auto rows = call.database.Query(
        "SELECT id, name, rank, ifnull(points, 0) FROM players JOIN alliance_standing ON alliance_standing.player = id "
        "LEFT JOIN law_points ON law_points.player = id AND law_points.alliance = players.alliance AND day = ? "
        "WHERE players.alliance = ? ORDER BY 4 DESC, rank DESC, joined, id",
        call.Seconds() / DAY_SECONDS - 1, membership.alliance);
    while (rows.Next())
        members.Append(JsonValue::MakeMap({{"userID", rows.Number(0)},
                                           {"name", game::Util::Base64Encode(rows.Text(1))},
                                           {"rank", ToText(AllianceRank{static_cast<int32_t>(rows.Number(2))})},
                                           {"score", rows.Number(3)}}));
    data.Set("dailyReport", ToJson(JsonValue::MakeMap({{"dailyReport", std::move(members)}})));
}

// The new token is both the record's key and its id field, so the client can name the refund when
// it settles it.
JsonValue OweRefund(Call& call, std::string_view kind, std::string_view object, int64_t points,
                    const JsonValue& spend) {
    const std::string id = NewToken();
    const JsonValue record =
        JsonValue::MakeMap({{"id", id}, {"kind", kind}, {"object", object}, {"points", points}, {"spend", spend}});
    AddRecord(call.database, call.player, REFUND, id, record);
    return record;
}

// Besides a positive amount, the mere presence of either other key makes it a payment, whatever
// its value.
bool IsPayment(const JsonValue& spend) {
    return spend["resourceAmount"].ToLong() > 0 || spend.Has("also") || spend.Has("given");
}

// Deletes only the caller's own record. An id that is unknown or already settled gets the same
// reply, so the request can be repeated.
Reply SettleRefund(Call& call, const std::string& id) {
    call.database.Run("DELETE FROM records WHERE player = ? AND kind = ? AND key = ?", call.player, REFUND, id);
    return {};
}

}  // namespace gameserver
