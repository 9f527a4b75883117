/*
 * Works out how training, retraining and resting generals should change the player's resources
 * between two moments. Each row pairs a function that writes named numbers into BookNotes with one
 * that compares the notes of before and now and tells the ledger which range of change, or which
 * finished span of time, to expect. The two halves meet only in the text of the note names, so a
 * name has to change in both. The accounting counts on a note that was not written reading as 0.
 */
#include <algorithm>

#include "battle/army/TroopMgr.h"
#include "battle/training/Retrain.h"
#include "battle/training/TrainingQueue.h"
#include "battle/training/UtilGenerals.h"
#include "battle/training/UtilTraining.h"
#include "client/books/BookRows.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Each troop and tactic that is queued has been paid for, and each one taken out of a queue has been refunded.
namespace client {
namespace {

using game::TagEnum;
using game::TrainingQueue;

// The name holds the building's unique id, so that noting and accounting find the same queue's
// time under it. A building without a queue is passed over.
template <class Visit>
void ForEachTrainingQueue(const Visit& visit) {
    for (const TagEnum tag : {TagEnum::troop_factory, TagEnum::spell_factory})
        for (const auto& building : game::TagQuery::All(tag))
            if (const TrainingQueue* queue = TrainingQueue::Of(building.Get()))
                visit(*queue, "queue_" + std::to_string(building->uniqueId()));
}

void NoteTraining(BookNotes& notes) {
    ForEachTrainingQueue([&notes](const TrainingQueue& queue, const std::string& name) {
        notes[name] = queue.GetRemainingTimeInQueuesTilCapacity();
        for (const TagEnum kind : queue.GetKinds()) {
            // The counts are asked by kind and not by queue, so they are assigned, not added: two
            // buildings that train the same kind would otherwise count it twice.
            notes["queued_" + ToText(kind)] = game::Util::GetQueuedCount(kind);
            notes["owned_" + ToText(kind)] = game::Util::GetOwnedCount(kind);
            if (queue.CountOf(kind) > 0) notes["refund_" + ToText(kind)] = queue.RefundOf(kind).Amount;
        }
    });
    // Added up, since one kind may be among the losses of several groups.
    for (const game::Retrain::Group group : game::Retrain::ALL_GROUPS)
        for (const auto& [kind, count] : game::Retrain::GetLost(group)) notes["lost_" + ToText(kind)] += count;
}

void NoteAbsence(BookNotes& last) {
    last["wasAway"] = 1;
}

// Units that came without having been queued may be gifts or retrained ones; a general's price depends on the others.
void AccountForKind(const TrainingQueue& queue, TagEnum kind, double queued, double owned, const BookNotes& before,
                    BookLedger& ledger) {
    const auto [resource, price] = queue.PriceOf(kind);
    // A finished unit moves from queued to owned and cancels out: two finished out of five give -2
    // + 2 = 0. A fall in owned units is cut to 0, so that losing them does not look like taking
    // them out of a queue.
    const double bought = queued + std::max(owned, 0.0), refund = before.Get("refund_" + ToText(kind));
    const bool wasAway = before.Get("wasAway") > 0;
    if (bought == 0) return;
    // Spending is negative. Three units taken out at a noted refund of 10 give 30 to 33, as
    // rounding hides less than 1 per unit. In the last case, at a price of 10, one more queued and
    // three more owned give -40 to -10: only the queued one has surely been paid for.
    if (bought < 0 && refund != price)  // it was queued at another price; the average is rounded down
        ledger.Expect(resource, wasAway ? 0 : -refund * bought, -(refund + 1) * bought);
    else if (bought < 0 && wasAway)  // a battle may have cost as many as were trained meanwhile
        ledger.Expect(resource, 0, -price * bought);
    else if (queue.Entity().HasTag(TagEnum::castle))
        ledger.Expect(resource, -2.0 * price * std::max(bought, 0.0), 0);
    else
        ledger.Expect(resource, -price * bought, -price * std::min(bought, std::max(queued, 0.0)));
}

void AccountForTraining(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    std::map<TagEnum, bool> gained;
    ForEachTrainingQueue([&](const TrainingQueue& queue, const std::string& name) {
        const auto change = [&](const std::string& note) { return now.Get(note) - before.Get(note); };
        bool hasDelivered = false;
        for (const TagEnum kind : queue.GetKinds()) {
            // A unit may have been given to an ally while another one was finished.
            const double owned = change("owned_" + ToText(kind)) + std::max(change("lost_" + ToText(kind)), 0.0);
            // Several queues can list the same kind. The first one accounts for it, and the others
            // only look up in the map whether it was delivered.
            if (gained.emplace(kind, owned > 0).second)
                AccountForKind(queue, kind, change("queued_" + ToText(kind)), owned, before, ledger);
            hasDelivered |= gained[kind];
        }
        // The noted time covers the whole queue, so it counts as finished only once nothing is
        // left in it.
        if (hasDelivered && before.Get(name) > 0 && queue.GetEntries().empty()) ledger.ExpectFinished(before.Get(name));
    });
}

// A retrain takes at most its instant price. Crowns may replace missing resources, which the row above expects in full.
constexpr TagEnum RETRAIN_RESOURCES[] = {TagEnum::FOOD, TagEnum::GOLD, TagEnum::OIL};

std::string RetrainNote(game::Retrain::Group group, const std::string& what) {
    return "retrain_" + std::to_string(static_cast<int>(group)) + "_" + what;
}

void NoteRetraining(BookNotes& notes) {
    for (const game::Retrain::Group group : game::Retrain::ALL_GROUPS) {
        // A group with nothing to bring back gets no notes, which is how the accounting sees that
        // it has been dealt with.
        if (game::Retrain::GetReturning(group).Count() == 0) continue;
        const game::Retrain::Quote quote = game::Retrain::GetQuote({{group}});
        notes[RetrainNote(group, "lost")] = 1;
        notes[RetrainNote(group, "crowns")] = quote.crowns;
        for (const auto& [stat, need] : quote.needs) notes[RetrainNote(group, ToText(stat))] = need;
    }
}

void AccountForRetraining(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const game::Retrain::Group group : game::Retrain::ALL_GROUPS) {
        // Goes on only when the mark was there before and is gone now; fresh losses cost nothing
        // yet.
        if (before.Get(RetrainNote(group, "lost")) <= now.Get(RetrainNote(group, "lost"))) continue;
        ledger.Expect(TagEnum::GEMS, -before.Get(RetrainNote(group, "crowns")), 0);
        for (const TagEnum resource : RETRAIN_RESOURCES) {
            const double need = before.Get(RetrainNote(group, ToText(resource)));
            ledger.Expect(resource, -need, need);
        }
    }
}

void NoteGeneralsRest(BookNotes& notes) {
    for (const TagEnum general : game::TroopMgr::GetGenerals())
        notes["rest_" + ToText(general)] = game::Util::GetGeneralBuyoutCost(general);
}

void AccountForGeneralsRest(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    // A rest can also end by itself, so the cost lies between nothing and the noted price.
    for (const TagEnum general : game::TroopMgr::GetGenerals())
        if (const std::string note = "rest_" + ToText(general); before.Get(note) > 0 && now.Get(note) == 0)
            ledger.Expect(TagEnum::GEMS, -before.Get(note), 0);
}

const BookRows TRAINING_ROWS = {{NoteTraining, AccountForTraining, NoteAbsence},
                                {NoteRetraining, AccountForRetraining},
                                {NoteGeneralsRest, AccountForGeneralsRest}};

}  // namespace
}  // namespace client
