/*
 * Expects the price in gems of each store treaty bought between two notes. A purchase shows itself
 * by a new start of that treaty's cooldown.
 */
#include "app/Main.h"
#include "client/books/BookRows.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "progression/wonders/PeaceTreatyConfig.h"

namespace client {
namespace {

using game::TagEnum;

constexpr TagEnum STORE_TREATIES[] = {TagEnum::treaty_store_small, TagEnum::treaty_store_medium,
                                      TagEnum::treaty_store_large};

void NoteTreaties(BookNotes& notes) {
    for (const TagEnum treaty : STORE_TREATIES)
        notes[ToText(treaty)] =
            game::Main::pm()->GetTotalStat(game::Tag::FindByParts({ToText(treaty), "_cooldown_start"}));
}

void AccountForTreaties(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const TagEnum treaty : STORE_TREATIES) {
        const game::PeaceTreatyConfig* config = game::PeaceTreatyConfig::Get(treaty);
        // Any difference counts as one purchase, whichever way the number moved. A treaty without
        // a config has no known price and is left out.
        if (config && now.Get(ToText(treaty)) != before.Get(ToText(treaty)))
            ledger.Expect(TagEnum::GEMS, -config->costAmount);
    }
}

const BookRows TREATY_ROWS = {{NoteTreaties, AccountForTreaties}};

}  // namespace
}  // namespace client
