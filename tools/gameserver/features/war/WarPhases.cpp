/*
 * Brings wars up to date with the clock whenever AdvanceWars is called; there is no timer, and
 * what is due follows from the current time and the stored rows. Searches and pairings come first,
 * then each unsettled war whose battle day has begun. For such a war the cities are frozen, the
 * rivals' overdue attacks are made up for and, once it is over, open battles are ended and the
 * result is settled. That order matters, because settling counts the attacks stored by then.
 */
#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <set>

#include "Log.h"
#include "core/text/Utf8.h"
#include "features/Stock.h"
#include "features/alliances/Alliances.h"
#include "features/attacks/AttackHistory.h"
#include "features/attacks/AttackRecord.h"
#include "features/attacks/Rivals.h"
#include "features/war/War.h"
#include "features/war/WarCities.h"
#include "features/war/WarRewards.h"
#include "features/war/WarRules.h"
#include "features/war/WarSearch.h"
#include "player/client/PlayerLevels.h"

// What becomes due in a war: the cities freeze, rivals attack, and the result is settled.
namespace gameserver {
namespace {

// --- rivals fight at fixed times, with luck that follows from the war, so that a restart changes nothing

class Luck {
  public:
    // War 2, player 5 and attack 1 give 2,000,006 + 5,045 + 1 = 2,005,052. The same three numbers
    // give the same sequence of draws, so adding, dropping or reordering a draw changes how
    // attacks still to come turn out.
    Luck(int64_t war, int64_t player, int64_t attack)
        : m_state(static_cast<uint64_t>(war * 1'000'003 + player * 1009 + attack)) {}
    double Draw() {  // from 0 on, below 1
        m_state += 0x9e3779b97f4a7c15;
        uint64_t value = m_state;
        value = (value ^ (value >> 30)) * 0xbf58476d1ce4e5b9;
        value = (value ^ (value >> 27)) * 0x94d049bb133111eb;
        // Keeps the upper 53 bits, as many as a double holds exactly. The largest result is (2^53
        // - 1) / 2^53, so nothing is rounded up to 1.
        return static_cast<double>((value ^ (value >> 31)) >> 11) / static_cast<double>(uint64_t{1} << 53);
    }

  private:
    uint64_t m_state;
};

// The attacks grow while the rivals fight, so that each choice of a target sees the attacks made
// just before. The war is held by reference and must outlive the field.
struct WarField {
    const War& war;
    std::vector<WarBase> bases;
    std::vector<WarAttack> attacks;

    int64_t CountAttacksOf(int64_t player) const { return std::ranges::count(attacks, player, &WarAttack::attacker); }
};

// The enemy nearest in strength whom this one hasn't attacked, those without stars first.
const WarBase* ChooseTarget(const WarField& field, const WarBase& rival) {
    const WarBase* best = nullptr;
    // Pairs compare by stars first, then by the gap in levels: an enemy without stars and 12
    // levels away goes before one with 1 star and 1 level away.
    const auto worth = [&](const WarBase& base) {
        const WarAttack* attack = FindBestAttackOn(field.attacks, base.player);
        return std::pair(attack ? attack->Stars() : 0,
                         std::abs(rival.data["offensive_level"].ToLong() - base.data["defensive_level"].ToLong()));
    };
    for (const WarBase& base : field.bases) {
        const bool isDone = std::ranges::any_of(field.attacks, [&](const WarAttack& attack) {
            return attack.attacker == rival.player && attack.defender == base.player;
        });
        // The strict comparison keeps the earlier base on a tie, which makes the choice repeatable
        // for the same order of bases. If every enemy has been attacked by this rival, the result
        // stays null.
        if (base.side != rival.side && !isDone && (!best || worth(base) < worth(*best))) best = &base;
    }
    return best;
}

JsonValue FightForRival(const WarBase& rival, const WarBase& target, int64_t time, Luck& luck) {
    constexpr int32_t MOST_STARS = 5;
    const int64_t lead = rival.data["offensive_level"].ToLong() - target.data["defensive_level"].ToLong();
    // The chance of each further star, from 0.05 to 0.85. A lead of 10 levels gives 0.65, and
    // since the first failed draw ends the count, all five stars then come with a chance of about
    // 0.12.
    const double strength = 0.45 + static_cast<double>(std::clamp<int64_t>(lead, -20, 20)) / 50;
    int32_t stars = 0;
    while (stars < MOST_STARS && luck.Draw() < strength) ++stars;
    // Three stars give from 45 to just below 65 percent, none from 0 to below 20. Five stars are
    // always 100 and use no draw here.
    const double damage = stars == MOST_STARS ? 100 : 15.0 * stars + 20 * luck.Draw();
    JsonValue record = AttackRecord::Begin(JsonValue::MakeMap());
    AttackRecord::TakeResult(record,
                             JsonValue::MakeMap({{"stars", stars},
                                                 {"damage", static_cast<int32_t>(damage)},
                                                 {"attackLength", 60.0 + static_cast<int32_t>(120 * luck.Draw())}}));
    for (const auto& [side, base] : {std::pair("attacker", &rival), std::pair("attackee", &target)}) {
        record.Set(std::string(side) + "Id", base->player);
        record.Set(std::string(side) + "Name", base->data["clan_member_name"]);
        // The entry called "level" is used as total experience, from which the level shown is
        // worked out.
        record.Set(std::string(side) + "Level", game::PlayerLevels::GetLevelForTotalXP(base->data["level"].ToDouble()));
    }
    record.Set("defenderNation", target.data["nation"]);
    record.Set("attackTime", time);
    record.Set("isWorldWar", true);
    return record;
}

// Each spreads the attacks over the day.
void LetRivalsAttack(Call& call, const War& war) {
    WarField field{war, ReadBases(call.database, war), ReadAttacks(call.database, war)};
    const int64_t count = WarRules::Get().settings.PlayerAttackCount;
    for (const WarBase& rival : field.bases) {
        if (!IsRival(call.database, rival.player)) continue;
        // Starts after the attacks already stored, so a later call goes on with the next number
        // and repeats none.
        for (int64_t attack = field.CountAttacksOf(rival.player); attack < count; ++attack) {
            Luck luck(war.id, rival.player, attack);
            // Each attack has its own equal part of the day. With two attacks in 80,000 seconds,
            // the second lies in the latter half; a draw of 0.5 puts it at (1 + 0.5) / 2 = 0.75,
            // or 60,000 seconds after the start.
            const double share = (static_cast<double>(attack) + luck.Draw()) / static_cast<double>(count);
            const int64_t time =
                war.battleStart + static_cast<int64_t>(share * static_cast<double>(war.lastAttack - war.battleStart));
            const WarBase* target = time > call.Seconds() ? nullptr : ChooseTarget(field, rival);
            // An attack that isn't due ends the loop, because those after it are later still. The
            // same goes for a rival without a target left.
            if (!target) break;
            call.database.Run("INSERT INTO war_attacks (war, attacker, defender, since) VALUES (?, ?, ?, ?)", war.id,
                              rival.player, target->player, time);
            const int64_t id = call.database.LastId();
            // Adding to the attacks may move them in memory, but the target and the rival point
            // into the bases, which don't change.
            field.attacks.push_back({.id = id, .attacker = rival.player, .defender = target->player, .since = time});
            field.attacks.back().record = FightForRival(rival, *target, time, luck);
            FinishWarAttack(call, war, field.attacks.back());
        }
    }
}

// Battles whose clients have gone count as far as the server has heard of them.
void EndOpenBattles(Call& call, const War& war) {
    // Has to run before SettleWar, which reads the attacks again and so sees the results of the
    // battles ended here. An attack without a battle has nothing to cut off.
    for (const WarAttack& attack : ReadAttacks(call.database, war))
        if (!attack.IsOver() && attack.battle != -1) SettleBattleCutOff(call, attack.battle);
}

void AdvanceWar(Call& call, int64_t id) {
    const War war = ReadWar(call.database, id);
    if (!war.isFrozen) FreezeCities(call, war);
    LetRivalsAttack(call, war);
    if (war.PhaseAt(call.Seconds()) != WarPhase::Over) return;
    EndOpenBattles(call, war);
    SettleWar(call, war);
}

}  // namespace

// Every player's login and sync come here, so a war that fails mustn't stop them or the other wars.
void AdvanceWars(Call& call) {
    // A failing war stays unsettled and is tried again on each call, so its error is logged only
    // the first time while the server runs.
    static std::set<int64_t> s_reported;
    SearchForRivals(call);
    PairSearches(call);
    std::vector<int64_t> running;
    auto rows = call.database.Query("SELECT id FROM wars WHERE NOT settled AND battle_start <= ?", call.Seconds());
    while (rows.Next()) running.push_back(rows.Number(0));
    // The ids were collected beforehand, so no query is still stepping over the wars while
    // AdvanceWar changes them.
    for (const int64_t id : running) {
        const std::string error = call.database.Try([&] { AdvanceWar(call, id); });
        if (!error.empty() && s_reported.insert(id).second) Log(fmt::format("War {} can't go on: {}", id, error));
    }
}

}  // namespace gameserver
