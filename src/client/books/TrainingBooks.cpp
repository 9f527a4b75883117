#include <algorithm>

#include "battle/training/TrainingQueue.h"
#include "battle/training/UtilTraining.h"
#include "client/books/BookRows.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// Each troop and tactic that is queued has been paid for, and each one taken out of a queue has been refunded.
namespace client {
namespace {

using game::TagEnum;
using game::TrainingQueue;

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
            notes["queued_" + ToText(kind)] = game::Util::GetQueuedCount(kind);
            notes["owned_" + ToText(kind)] = game::Util::GetOwnedCount(kind);
        }
    });
}

// Units that came without having been queued may be gifts or retrained ones; a general's price depends on the others.
void AccountForKind(const TrainingQueue& queue, TagEnum kind, double queued, double owned, BookLedger& ledger) {
    const auto [resource, price] = queue.PriceOf(kind);
    const double bought = queued + std::max(owned, 0.0);
    if (bought == 0) return;
    if (queue.Entity().HasTag(TagEnum::castle))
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
            const double owned = change("owned_" + ToText(kind));
            if (gained.emplace(kind, owned > 0).second)
                AccountForKind(queue, kind, change("queued_" + ToText(kind)), owned, ledger);
            hasDelivered |= gained[kind];
        }
        if (hasDelivered && before.Get(name) > 0 && queue.GetEntries().empty()) ledger.ExpectFinished(before.Get(name));
    });
}

const BookRows TRAINING_ROWS = {{NoteTraining, AccountForTraining}};

}  // namespace
}  // namespace client
