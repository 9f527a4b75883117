/*
 * Turns a war's stored rows into the JSON that clients read. DescribeWar loads the war, its bases
 * and its attacks once into a WarView, and the helpers take that view by reference, each filling
 * in one layer: the war, its two sides, the bases of a side, then the battles, loot and donations
 * of a base. An alliance that is searching or has no war gets only a state and perhaps its
 * searchers. Scores, bonuses and the winner aren't looked up but computed from the bases and
 * attacks on each call.
 */
#include "features/war/WarDescription.h"

#include <algorithm>

#include "core/io/UtilEncoding.h"
#include "features/attacks/AttackHistory.h"
#include "features/progression/Coalitions.h"
#include "features/war/WarCities.h"
#include "features/war/WarDonations.h"
#include "features/war/WarRewards.h"
#include "features/war/WarSearch.h"
#include "features/war/WarSpies.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

// In bytes, 65536. A text of exactly that size still goes out plain, since only longer ones are
// packed.
constexpr size_t LONGEST_PLAIN_WAR = 64u << 10;

// Whatever isn't planning, battle or grace reads as complete, so a new phase would look like a
// finished war until it gets its own case.
std::string NameOf(WarPhase phase) {
    switch (phase) {
        case WarPhase::Planning:
            return "WAR_STATE_PLANNING";
        case WarPhase::Battle:
            return "WAR_STATE_AT_WAR";
        case WarPhase::Grace:
            return "WAR_STATE_GRACE_PERIOD";
        default:
            return "WAR_STATE_COMPLETE";
    }
}

// One snapshot for the whole description. The phase is worked out once, so the parts can't
// disagree when the clock passes a boundary meanwhile. The call is held by reference, so a view
// mustn't outlive it.
struct WarView {
    Call& call;
    const War war;
    const WarPhase phase;
    const int readerSide;
    const std::vector<WarBase> bases;
    const std::vector<WarAttack> attacks;

    // Gives a text, not a map: the record is turned into text under "ahd", and the map around it
    // is turned into text again. An attack whose battle is -1 gets no replay keys.
    std::string DescribeAttack(const WarAttack& attack) const {
        JsonValue data = JsonValue::MakeMap({{"ahd", ToJson(attack.record)}});
        if (attack.battle != -1) {
            data.Set("replay_url", ReplayAddress(call, attack.battle));
            data.Set("replay_version", attack.record["replayDataVersion"]);
        }
        return ToJson(data);
    }
};

// On battle day more can join, and those that the base had at its start stay.
JsonValue CoalitionsOf(const WarView& view, const WarBase& base) {
    // What was stored with the base comes first, and an absent or malformed entry counts as an
    // empty map, so that Set below has something to work on.
    JsonValue coalitions = base.data["active_coalitions"];
    if (!coalitions.IsMap()) coalitions = JsonValue::MakeMap();
    // Settling a war removes the participants' coalitions, so after the end the player's current
    // ones say nothing about this war.
    if (view.phase == WarPhase::Over) return coalitions;
    const JsonValue added = ReadCoalitionsOf(view.call.database, base.player);
    for (const auto& [name, level] : added.Entries()) coalitions.Set(name, level);
    return coalitions;
}

// An attack still being fought counts as used but has no history yet: with two attacks of which
// one is open, total_attack_count is 2 and attack_histories has one entry. Defenses count only
// once they are over, and one is successful if the attacker got no star.
void AddBattles(const WarView& view, const WarBase& base, JsonValue& record) {
    JsonValue own = JsonValue::MakeList();
    int32_t used = 0, suffered = 0, withstood = 0;
    for (const WarAttack& attack : view.attacks) {
        if (attack.attacker == base.player) {
            ++used;
            if (attack.IsOver()) own.Append(view.DescribeAttack(attack));
        }
        if (attack.defender != base.player || !attack.IsOver()) continue;
        ++suffered;
        if (attack.Stars() < 1) ++withstood;
    }
    const WarAttack* best = FindBestAttackOn(view.attacks, base.player);
    // The key is set even if nobody has attacked the base; its value is then null.
    record.Set("best_attack_history", best ? JsonValue(view.DescribeAttack(*best)) : JsonValue());
    record.Set("attack_histories", std::move(own));
    record.Set("total_attack_count", used);
    record.Set("total_defenses", suffered);
    record.Set("successful_defenses", withstood);
}

// What is left in a base is shown to everyone, but what a player has earned and the loot bonuses
// appear only in the reader's own record.
void AddLoot(const WarView& view, const WarBase& base, JsonValue& record) {
    const JsonValue taken = SumOfLoot(view.attacks, base.player);
    for (const auto& [resource, left, earned] :
         {std::tuple("GOLD", "goldAvailable", "totalGoldEarned"),
          std::tuple("FOOD", "foodAvailable", "totalFoodEarned"), std::tuple("OIL", "oilAvailable", "totalOilEarned"),
          std::tuple("RUBIES", "rubiesAvailable", "totalRubiesEarned")}) {
        record.Set(left, base.loot[resource].ToLong());
        if (base.player == view.call.player) record.Set(earned, taken[resource]);
    }
    if (base.player != view.call.player) return;
    const JsonValue bonuses = ListLootBonuses(view.call, base.player);
    for (const auto& [key, percentage] : bonuses.Entries()) record.Set(key, percentage);
}

// Starts from the data stored with the base and sets the rest over it, so a computed value
// replaces a stored one of the same name.
JsonValue DescribeBase(const WarView& view, const WarBase& base) {
    JsonValue record = base.data;
    record.Set("position", base.position);
    record.Set("donation_message64", game::Util::Base64Encode(base.message));
    record.Set("successfulAttackXPAwarded", base.isBeaten);
    record.Set("totalXPEarned", base.xp);
    record.Set("active_coalitions", CoalitionsOf(view, base));
    AddBattles(view, base, record);
    AddLoot(view, base, record);
    AddDonations(view.call.database, base, record);
    // Spy reports concern enemies only, so bases of the reader's own side get none.
    if (base.side != view.readerSide) AddSpyReport(view.call.database, base, record);
    return record;
}

// Sides are 0 and 1 in the code but 1 and 2 in the keys: side 0 gives "alliance1XPEarned" and
// "alliance_1_war_data".
void AddSide(const WarView& view, int side, JsonValue& data) {
    const std::string number = std::to_string(side + 1), prefix = "alliance" + number;
    const WarScore score = ScoreOf(view.bases, view.attacks, side);
    const WarBonuses bonuses = BonusesOf(view.bases, score, side);
    data.Set(prefix + "AvgDmg", score.damage);
    data.Set(prefix + "TotalAttackTime", score.seconds);
    data.Set(prefix + "XP40PercentStarsBonusAwarded", bonuses.hasFortyPercent);
    data.Set(prefix + "XP60PercentStarsBonusAwarded", bonuses.hasSixtyPercent);
    data.Set(prefix + "XPEarned", bonuses.xp);
    const JsonValue kept = ReadSideData(view.call.database, view.war, side);  // with the final experience
    // Must follow the computed values. SettleWar stores an XPEarned that includes the experience
    // for winning, and it has to replace the one set above.
    for (const auto& [name, value] : kept.Entries()) data.Set(prefix + name, value);
    JsonValue participants = JsonValue::MakeList();
    for (const WarBase& base : view.bases)
        if (base.side == side) participants.Append(DescribeBase(view, base));
    data.Set("alliance_" + number + "_war_data", std::move(participants));
}

// The winner is computed during the war too, so until the end it names the side that leads, or -1
// while both are level. Times are kept in seconds and sent in milliseconds.
JsonValue DescribeFoughtWar(const WarView& view) {
    const std::array scores{ScoreOf(view.bases, view.attacks, 0), ScoreOf(view.bases, view.attacks, 1)};
    JsonValue data = JsonValue::MakeMap({{"warState", NameOf(view.phase)},
                                         {"warId", view.war.id},
                                         {"currentDataFrame", 0},
                                         {"mapId", view.war.map},
                                         {"warStartTimeMS", view.war.battleStart * 1000},
                                         {"warEndTimeMS", view.war.end * 1000},
                                         {"winnerAllianceId", WinnerOf(view.war, scores)},
                                         {"bonusXPActive", false}});
    for (const int side : {0, 1}) AddSide(view, side, data);
    return data;
}

}  // namespace

// A search goes before a war: an alliance with searchers is reported as looking for an opponent
// even if FindWarOf would find a war for it.
std::string WarStateOf(Call& call, int64_t alliance) {
    if (!ReadSearchers(call.database, alliance).IsNull()) return "WAR_STATE_LOOKING_FOR_OPPONENT";
    const War war = FindWarOf(call.database, alliance);
    return war ? NameOf(war.PhaseAt(call.Seconds())) : "WAR_STATE_NONE";
}

JsonValue DescribeWar(Call& call, int64_t alliance) {
    const War war = FindWarOf(call.database, alliance);
    JsonValue searchers = ReadSearchers(call.database, alliance);
    if (!war || !searchers.IsNull()) {
        JsonValue data = JsonValue::MakeMap({{"warState", WarStateOf(call, alliance)}});
        if (!searchers.IsNull()) data.Set("good_guys", std::move(searchers));
        return data;
    }
    JsonValue data = DescribeFoughtWar({call, war, war.PhaseAt(call.Seconds()), war.SideOf(alliance),
                                        ReadBases(call.database, war), ReadAttacks(call.database, war)});
    // The text is made first because only its length tells whether to pack it. Readers therefore
    // get either a map or a Base64 text.
    const std::string text = ToJson(data);
    return text.size() > LONGEST_PLAIN_WAR ? JsonValue(game::ContentType::PackAsBase64(text)) : data;
}

}  // namespace gameserver
