/*
 * Notes how often the player has changed nation and the discount on it, and from two sets of such
 * notes expects one payment for each change between them.
 */
#include "app/Main.h"
#include "client/books/BookRows.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "player/PlayerModel.h"

namespace client {
namespace {

using game::TagEnum;

constexpr const char *CHANGES = "nationChanges", *DISCOUNT = "nationDiscount";

void NoteNation(BookNotes& notes) {
    notes[CHANGES] = game::Main::pm()->GetTotalStat(TagEnum::STAT_NATION_CHANGE_COUNT);
    notes[DISCOUNT] = game::Main::pm()->GetTotalStat(TagEnum::TECH_LEADER_NATION_CHANGE_DISCOUNT);
}

// A revolution costs crowns; each costs more than the one before it.
void AccountForNation(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (int change = static_cast<int>(before.Get(CHANGES)); change < now.Get(CHANGES); ++change) {
        const double price = game::GlobalVars::GetNationChangeCostAmount(change) * (100 - before.Get(DISCOUNT)) / 100;
        // The range of one leaves room for a dropped fraction: a cost of 55 at a discount of 10
        // gives 49.5, so a payment of 49 fits.
        ledger.Expect(game::GlobalVars::NATION_CHANGE_COST_TYPE, -price, -price + 1);
    }
}

const BookRows NATION_ROWS = {{NoteNation, AccountForNation}};

}  // namespace
}  // namespace client
