/*
 * Adds up what rearming the spent traps would cost and takes a fall of that sum as the price paid.
 */
#include "battle/defences/TrapHelper.h"
#include "client/books/BookRows.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace client {
namespace {

void NoteSprungTraps(BookNotes& notes) {
    for (const auto& trap : game::TagQuery::All(game::TagEnum::trap))
        if (trap && trap->IsTrapSpent()) notes["rearming"] += trap->GetRearmCost();
    notes["rearms-blessed"] = game::TagQuery::All(game::TagEnum::rearm).Count();
}

void AccountForRearming(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    // With 500 noted before and 200 now, 300 have been spent on rearming.
    const double rearmed = before.Get("rearming") - now.Get("rearming");
    // The blessing may have come or gone between the two notes, so having it at either end is
    // enough to allow a free rearming.
    const bool mayBeFree = before.Get("rearms-blessed") + now.Get("rearms-blessed") > 0;
    if (rearmed > 0) ledger.Expect(game::TrapHelper::GetRearmKey(), -rearmed, mayBeFree ? 0 : -rearmed);
}

const BookRows TRAP_ROWS = {{NoteSprungTraps, AccountForRearming}};

}  // namespace
}  // namespace client
