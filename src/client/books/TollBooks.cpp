#include "app/Main.h"
#include "client/books/BookRows.h"
#include "world/roads/TollMgr.h"

namespace client {
namespace {

void NoteToll(BookNotes& notes) {
    notes["toll"] = game::TollMgr::GetResourceAvailable();
    notes["toll_rate"] = game::TollMgr::GetAllTollRate() / 3600.0;
    notes["toll_time"] = game::Main::getTime();
}

// The toll also drops when the roads begin an upgrade. Then only the gold that finds room arrives.
void AccountForToll(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const double taken = before.Get("toll") - now.Get("toll");
    const double accrued = before.Get("toll_rate") * (now.Get("toll_time") - before.Get("toll_time") + 1) + 1;
    if (taken > 0) ledger.Expect(game::TagEnum::GOLD, 0, taken + accrued);
}

const BookRows TOLL_ROWS = {{NoteToll, AccountForToll}};

}  // namespace
}  // namespace client
