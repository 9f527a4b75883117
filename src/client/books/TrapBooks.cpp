#include "battle/defences/TrapHelper.h"
#include "client/books/BookRows.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace client {
namespace {

void NoteSprungTraps(BookNotes& notes) {
    for (const auto& trap : game::TagQuery::All(game::TagEnum::trap))
        if (trap && trap->IsTrapSpent()) notes["rearming"] += trap->GetRearmCost();
}

// A blessing rearms for nothing.
void AccountForRearming(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const double rearmed = before.Get("rearming") - now.Get("rearming");
    if (rearmed > 0) ledger.Expect(game::TrapHelper::GetRearmKey(), -rearmed, 0);
}

const BookRows TRAP_ROWS = {{NoteSprungTraps, AccountForRearming}};

}  // namespace
}  // namespace client
