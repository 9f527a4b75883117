/*
 * Turns a player's saves into progress in live events, pays the rewards, sells the event pass,
 * ranks the players and adds the event to the sync reply. A handler finds its round by time or by
 * id, builds an EventProgress for it and, if it has changed the data, calls Save. Rewards go
 * through FindRewardItems and PayItems, whether the player claims them or PayOpenRewards pays them
 * after the round. NoteSilence and TimeOfProgress share one record, which dates progress that
 * arrives late, so NoteSilence has to run while ReadLastSync still gives the previous sync.
 */
#include "features/events/Events.h"

#include <algorithm>

#include "config/tags/Tag.h"
#include "features/Batch.h"
#include "features/Loot.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/events/EventProgress.h"
#include "features/offers/OfferSchedule.h"
#include "features/store/Store.h"
#include "liveops/events/EventConfig.h"
#include "liveops/events/EventLeaderboardConfig.h"
#include "liveops/events/EventRewardConfig.h"
#include "liveops/events/EventStageConfig.h"

namespace gameserver {
namespace {

using game::EventEarnedReward;
using game::EventRewardSource;

// --- progress

constexpr const char* SILENCE = "silence";   // the last one, "from" one sync "to" the next
constexpr int64_t LONGEST_SILENCE = 60'000;  // milliseconds: a running game syncs twice a minute

// What a game has saved after it was cut off comes later, maybe after the event, and counts for the time when the
// player was last there: before the present silence, or the last one if a sync has ended it and so overtaken the saves.
int64_t TimeOfProgress(Call& call) {
    // Asks the round that runs at the given time, not the present one, whether progress still
    // counts in it.
    const auto counts = [](int64_t time) { return EventRound::At(time).CountsAt(time); };
    const int64_t last = ReadLastSync(call);
    // The silence is still going on. With the last sync 90,000 ms ago, the progress is dated back
    // to that sync, provided that its round took progress then; otherwise it gets the present
    // time.
    if (call.now - last > LONGEST_SILENCE) return counts(last) ? last : call.now;
    // A sync has already ended the silence. The record applies only while its "to" is the last
    // sync; after one more sync the two differ, and progress gets the present time again.
    const JsonValue silence = ReadRecord(call.database, call.player, SILENCE, "");
    const int64_t before = silence["to"].ToLong() == last ? silence["from"].ToLong() : call.now;
    // Goes back only if the present time doesn't count. While an event takes progress now, late
    // saves go to that event.
    return !counts(call.now) && counts(before) ? before : call.now;
}

// Counts for the event by how much the player's new record exceeds the stored one.
void CountForEvent(Call& call, const JsonValue& saved) {
    const int64_t time = TimeOfProgress(call);
    const EventRound round = EventRound::At(time);
    // The round belongs to the corrected time, so it may be an earlier one than the round at
    // call.now.
    if (!round.CountsAt(time) || !TakesPartInEvents(call, call.player)) return;
    // The stored model must still be the old one here. Had the new save replaced it already, no
    // total would have grown and nothing would count.
    auto rows = call.database.Query(
        "SELECT json_extract(data, '$.lifetimeQuestStats') FROM blobs WHERE player = ? AND type = 'model' AND "
        "json_valid(data)",
        call.player);
    // Without a valid stored model there is nothing to compare with. Counting from zero would
    // credit the event with all that the player has ever done.
    if (!rows.Next()) return;
    const JsonValue before = FromJson(rows.Text(0));
    std::vector<std::pair<game::TagEnum, int32_t>> growth;
    for (const auto& [name, total] : saved["lifetimeQuestStats"].Entries()) {
        // The saves hold lifetime totals, so 120 stored and 150 saved make 30. A total that shrank
        // or stayed the same is left out, as is a name that gives no tag. The amount is capped
        // below, since a larger one wouldn't fit into 32 bits.
        const int64_t more = total.ToLong() - before[name].ToLong();
        const game::TagEnum stat = more > 0 ? game::Tag::GetTagFromString(name, true) : game::TagEnum::NULL_TAG;
        if (stat != game::TagEnum::NULL_TAG)
            growth.emplace_back(stat, static_cast<int32_t>(std::min<int64_t>(more, INT32_MAX)));
    }
    // Most of the work is spared for a save that has changed no known total: no progress is built
    // or saved for it.
    if (growth.empty()) return;
    EventProgress progress(call, call.player, round, time);
    for (const auto& [stat, amount] : growth) progress.Data().UpdateEventProgress(stat, amount);
    progress.Save();
}

const SavedModelListeners EVENT_SAVE_LISTENERS = {CountForEvent};

// --- rewards

void PayItems(Call& call, EventProgress& progress, const std::vector<game::SaleItem>& items) {
    // Points for the VIP level and for the reward track are amounts of their own; the rest is
    // gathered and granted as one loot list. Reward points change only the progress in memory, so
    // the caller has to save it afterwards. They may also append to EarnedRewards, so a caller
    // mustn't hold iterators into that list during this call.
    JsonValue loot = JsonValue::MakeList();
    for (const game::SaleItem& item : items) {
        if (item.key == "vip_points")
            AddAmount(call.database, call.player, "vipPoints", item.amount);
        else if (item.key == "quest_event_reward_points")
            progress.Data().AddRewardPoints(item.amount);
        else
            loot.Append(JsonValue::MakeMap({{"tag", item.key}, {"quantity", item.amount}, {"level", item.level}}));
    }
    GrantLoot(call, loot);
}

// Null: the player may not have it.
const std::vector<game::SaleItem>* FindRewardItems(EventProgress& progress, const EventEarnedReward& reward) {
    // Relies on the order of the enum: the leaderboard sources come last, from GLOBAL_LEADERBOARD
    // on. For them RewardSourceId names a bracket, for a stage the stage, and otherwise a step of
    // the track. The result points into the configuration of the progress and isn't a copy.
    if (reward.Source >= EventRewardSource::GLOBAL_LEADERBOARD) {
        const auto& brackets = progress.Config().leaderboardConfig->GetBrackets(reward.Source);
        const auto bracket = brackets.find(reward.RewardSourceId);
        return bracket != brackets.end() ? &bracket->second : nullptr;
    }
    if (reward.Source == EventRewardSource::STAGE) {
        const game::EventStageConfig* stage = progress.Config().GetStageConfig(reward.RewardSourceId);
        return stage ? &stage->rewards : nullptr;
    }
    const game::EventRewardConfig* step = progress.Config().FindTrackReward(reward.RewardSourceId);
    // A step may ask for tokens, such as the one that GivePass adds. A reached step without its
    // token stays earned but unpaid, and can be paid once the token is there.
    const bool isReleased = step && game::Extensions::AreEventRequirementsMet(*step, progress.Data().RequirementTokens);
    return isReleased ? &step->rewards : nullptr;
}

// Pays what was earned in a round that is over, and tells the player. False: there was nothing.
bool PayOpenRewards(Call& call, const EventRound& round) {
    // Doesn't check that the round is over; both callers do so before. The board rewards have to
    // be added first, or the loop wouldn't see them.
    EventProgress progress(call, call.player, round);
    progress.EarnBoardRewards();
    bool hasPaid = false;
    auto& rewards = progress.Data().EarnedRewards;
    for (size_t i = 0; i < rewards.size(); ++i) {  // points may earn more
        // Copies the pointer, because PayItems may make the list grow and move its elements. The
        // loop goes by index and reads the size anew for the same reason, so rewards earned on the
        // way are paid too.
        const auto reward = rewards[i];
        const auto* items = reward->IsClaimed ? nullptr : FindRewardItems(progress, *reward);
        if (!items) continue;
        PayItems(call, progress, *items);
        reward->IsClaimed = hasPaid = true;
    }
    // Covers an empty list as well as one where all is claimed or locked. GivePass then gives
    // other goods instead, and no letter is sent.
    if (!hasPaid) return false;
    progress.Save();
    SendMail(call, call.player, Rules()["liveEvents"]["unclaimedMail"]);
    return true;
}

Reply ClaimEventReward(Call& call) {
    EventRewardSource source{};
    // Board rewards are refused here, as they have a route of their own that also checks the time.
    if (!FromText(call.body["source"].ToText(), source) ||
        (source != EventRewardSource::REWARD_TRACK && source != EventRewardSource::STAGE))
        return Reply::Decline("no such source");
    const EventRound round = EventRound::At(call.now);
    EventProgress progress(call, call.player, round);
    // A missing index becomes -1 and so doesn't pass for the first reward, 0.
    const auto reward = progress.Data().GetEarnedReward(source, call.body["index"].ToInt(-1));
    if (!reward) return Reply::Decline("not earned");
    if (reward->IsClaimed) return Reply::Decline("already claimed");
    const auto* items = FindRewardItems(progress, *reward);
    if (!items) return Reply::Decline("only with the event pass");
    // Marked before paying, and saved together with any points that PayItems adds. A second claim
    // of the same reward then ends at the check above.
    reward->IsClaimed = true;
    PayItems(call, progress, *items);
    progress.Save();
    return {};
}

Reply ClaimBoardRewards(Call& call) {
    const EventRound round = EventRound::At(call.now);
    // The round is the one at call.now, so board rewards can be claimed from its claim time until
    // the next round begins. After that PayUnclaimedEventRewards takes over.
    if (call.now < round.claim) return Reply::Decline("not yet");
    EventProgress progress(call, call.player, round);
    progress.EarnBoardRewards();
    bool hasPaid = false;
    // Goes through a copy of the list, so it can grow meanwhile. The copy holds the same pointers,
    // so marking a reward marks it in the progress as well. Track rewards that the points bring
    // are left for the player to claim.
    for (const auto& reward : std::vector(progress.Data().EarnedRewards)) {  // points may earn more
        if (reward->Source < EventRewardSource::GLOBAL_LEADERBOARD || reward->IsClaimed) continue;
        if (const auto* items = FindRewardItems(progress, *reward)) PayItems(call, progress, *items);
        reward->IsClaimed = hasPaid = true;
    }
    if (!hasPaid) return Reply::Decline("nothing to claim");
    progress.Save();
    return {};
}

// --- the pass, which is good for the event that its purchase names

bool HasPass(Call& call, const EventRound& round) {
    return EventProgress(call, call.player, round)
        .Data()
        .RequirementTokens.contains(game::EventRequirement::EVENT_PASS);
}

std::optional<Product> FindPass(Call& call, const std::string& product, const std::string& token) {
    const EventRound round = EventRound::At(call.now);
    const JsonValue& pass = (*round.event)["pass"];
    // A purchase has to name the running round and is refused if the player has its pass already.
    // A question for the price has no token and passes both checks.
    const bool isAsked = token.empty();  // the client asks for the price
    if (product != pass["product"].ToText() || (!isAsked && token != round.id)) return std::nullopt;
    if (!TakesPartInEvents(call, call.player) || (!isAsked && HasPass(call, round))) return std::nullopt;
    return Product{.title = Translate(call.database, call.player, pass)["title"].ToText(),
                   .cents = pass["priceInCents"].ToLong(),
                   .vipPoints = pass["vipPoints"].ToLong()};
}

// An event may end between the payment and its verification. Then the pass pays the rewards that the player has
// reached, or crowns if there are none.
void GivePass(Call& call, const std::string&, const std::string& token) {
    // The token is the round's id, as FindPass required. Nothing is found if the rules have
    // changed since the payment; then only the late goods remain.
    const std::optional<EventRound> round = EventRound::Find(token);
    if (round) {
        // Saved and closed before PayOpenRewards builds a progress of its own, which must find the
        // token to release the steps that need the pass.
        EventProgress progress(call, call.player, *round);
        progress.Data().AddRequirementToken(game::EventRequirement::EVENT_PASS);
        progress.Save();
    }
    const bool isOver = token != EventRound::At(call.now).id;
    if (isOver && (!round || !PayOpenRewards(call, *round))) PayGoods(call, Rules()["liveEvents"]["latePass"]);
}

const ProductSources EVENT_PRODUCTS = {{"event pass", FindPass, GivePass, true}};

// --- leaderboards

constexpr const char* RANKED_PLAYERS =
    "SELECT players.id, players.name, xp, model.data ->> '$.attribs.AGE', own.data ->> '$.nation' FROM event_progress "
    "JOIN players ON players.id = event_progress.player "
    "LEFT JOIN blobs AS model ON model.player = players.id AND model.type = 'model' AND json_valid(model.data) "
    "LEFT JOIN blobs AS own ON own.player = players.id AND own.type = 'leaderboard' AND json_valid(own.data) "
    "WHERE round = ?1 AND team <> '' AND (?2 = '' OR team = ?2) AND (?3 = -1 OR players.id = ?3) "
    "ORDER BY xp DESC, xp_time, players.id LIMIT ?4";

void AddRanked(Call& call, JsonValue& list, const EventRound& round, const std::string& group, int64_t player,
               int64_t count, int64_t firstRank) {
    // An empty group or a player of -1 switches that filter off. Ranks are counted up from
    // firstRank in the order of the query, so the caller must give the true rank of the first row.
    // Equal XP is ordered by the earlier xp_time, then by the id, which keeps the order the same
    // between calls.
    auto rows = call.database.Query(RANKED_PLAYERS, round.id, group, player, count);
    while (rows.Next())
        list.Append(JsonValue::MakeMap(
            {{"userID", rows.Number(0)},
             {"eventXP", rows.Number(2)},
             {"rank", firstRank++},
             {"gameData", JsonValue::MakeMap({{"name", rows.Text(1)},
                                              {"level", std::max<int64_t>(1, rows.Number(3))},
                                              {"nation", rows.IsNull(4) ? "DEFAULT" : rows.Text(4)}})}}));
}

// The best, and the player's own row last unless it is among them.
Reply GetGlobalBoard(Call& call) {
    const EventRound round = EventRound::At(call.now);
    EventProgress progress(call, call.player, round);
    const int64_t shown = progress.Config().leaderboardConfig->globalNumToDisplay, rank = progress.GlobalRank();
    JsonValue list = JsonValue::MakeList();
    AddRanked(call, list, round, "", -1, shown, 1);
    // With 100 shown and the player at rank 173, the list has 101 rows, and the last says 173.
    if (rank > shown) AddRanked(call, list, round, "", call.player, 1, rank);
    return {.data = JsonValue::MakeMap({{"leaderboard", std::move(list)}})};
}

Reply GetGroupBoard(Call& call) {
    const EventRound round = EventRound::At(call.now);
    EventProgress progress(call, call.player, round);
    const std::string& group = progress.Data().LeaderboardGroup;
    // Players see only the group they are in. The test for an empty one comes first, because an
    // empty group would lift the filter in AddRanked.
    if (group.empty() || group != call.parts.at(0)) return Reply::Decline("not in that group");
    JsonValue list = JsonValue::MakeList();
    AddRanked(call, list, round, group, -1, progress.Config().leaderboardConfig->groupSize, 1);
    return {.data = JsonValue::MakeMap({{"leaderboard", std::move(list)}})};
}

// --- the sync reply

void AddEventToSync(Call& call, int64_t player, const JsonValue& request, JsonValue& data) {
    const std::string known = request["eventHash"].ToText("0");
    // Written only when it differs, and before the definition is fetched, whose texts depend on
    // the language.
    if (const std::string* language = request["language"].AsText();
        language && ReadRecord(call.database, player, "language", "").ToText() != *language)
        SetRecord(call.database, player, "language", "", *language);
    if (!TakesPartInEvents(call, player)) {
        // An empty event makes the client drop the one it has. "0" means that it has none, so
        // there is nothing to tell.
        if (known != "0") data.Set("event", JsonValue());
        return;
    }
    const EventRound round = EventRound::At(call.now);
    EventProgress progress(call, player, round);
    progress.EarnBoardRewards();
    const EventDefinition& definition = progress.Definition();
    // The definition goes out only for a new round or when its hash has changed, for instance with
    // the language. The player's own progress goes out each time.
    if (known != round.id || request["eventAgeHash"].ToText() != definition.hash) data.Set("event", definition.text);
    data.Set("userQuestEventData", ToJson(progress.Data().GetSaveObject()));
}

const SyncParts EVENT_SYNC_PARTS = {AddEventToSync};
const RouteTable EVENT_ROUTES = {
    {"POST", "event/quest/{player}/claim", ClaimEventReward, Effect::Deferrable},
    {"GET", "event/quest/leaderboard/{player}", GetGlobalBoard},
    {"GET", "event/quest/leaderboard/group/{}", GetGroupBoard},
    {"POST", "event/quest/leaderboard/{player}/claim", ClaimBoardRewards, Effect::Deferrable},
};

}  // namespace

void PayUnclaimedEventRewards(Call& call) {
    constexpr const char* SETTLED = "event up to which all is paid";
    const EventRound current = EventRound::At(call.now);
    // Does the search once per round and player. The mark is set even if nothing turns out to be
    // open.
    if (ReadRecord(call.database, call.player, SETTLED, "").ToText() == current.id) return;
    SetRecord(call.database, call.player, SETTLED, "", current.id);
    std::optional<EventRound> last;
    // Finds the latest round that is over among those the player has progress in. Rounds that the
    // rules no longer know are passed over, and the running one fails the test of its end.
    auto rows = call.database.Query("SELECT round FROM event_progress WHERE player = ?", call.player);
    while (rows.Next())
        if (auto round = EventRound::Find(rows.Text(0)); round && round->end < call.now)
            if (!last || round->start > last->start) last = std::move(round);
    if (last) PayOpenRewards(call, *last);
}

void NoteSilence(Call& call) {
    // Example: syncs at 0 and 300,000 ms leave a record from 0 to 300,000. For a save at 305,000
    // TimeOfProgress can go back to 0; after the next sync at 330,000 the record no longer
    // applies. Shorter gaps write nothing.
    const int64_t last = ReadLastSync(call);
    if (call.now - last > LONGEST_SILENCE)
        SetRecord(call.database, call.player, SILENCE, "", JsonValue::MakeMap({{"from", last}, {"to", call.now}}));
}

void ReportEventProgress(Call& call, game::TagEnum stat, int32_t amount) {
    // Dated and checked like progress from saves, but the amount is added as it is, with no stored
    // total to compare.
    const int64_t time = TimeOfProgress(call);
    const EventRound round = EventRound::At(time);
    if (!round.CountsAt(time) || !TakesPartInEvents(call, call.player)) return;
    EventProgress progress(call, call.player, round, time);
    progress.Data().UpdateEventProgress(stat, amount);
    progress.Save();
}

}  // namespace gameserver
