#include <algorithm>
#include <string>

#include "app/Main.h"
#include "app/simulation/MainHome.h"
#include "battle/replay/AttackHistoryData.h"
#include "client/books/BookRows.h"
#include "config/tags/Tag.h"

// What others have looted while the player was away, and what a defence brings.
namespace client {
namespace {

using game::TagEnum;

constexpr TagEnum LOOT[] = {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL};

// TradeBooks.cpp uses the notes about trade goods.
void NoteRaids(BookNotes& notes) {
    for (const auto& raid : game::Main::getPlayerDefenseHistory()) {
        ++notes["raids"];
        const int32_t stolen[] = {raid->goldStolen, raid->foodStolen, raid->oilStolen};
        for (size_t i = 0; i < std::size(LOOT); ++i) {
            notes["stolen_" + ToText(LOOT[i])] += stolen[i];
            if (raid->redeemed) notes["refunded_" + ToText(LOOT[i])] += stolen[i];  // the refund is at most this
        }
        for (const auto& [good, amount] : raid->tradeGoodsStolen) notes["stolen_" + ToText(good)] += amount;
        if (raid->redeemed) notes["defenceCrowns"] += raid->defenseReward;
    }
}

// Loot also comes out of farms and roads, so the storages lose at most that.
void AccountForRaids(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const auto added = [&](const std::string& note) { return std::max(0.0, now.Get(note) - before.Get(note)); };
    for (const TagEnum resource : LOOT)
        ledger.Expect(resource, -added("stolen_" + ToText(resource)), added("refunded_" + ToText(resource)));
    ledger.Expect(TagEnum::GEMS, 0, added("defenceCrowns"));
}

const BookRows RAID_ROWS = {{NoteRaids, AccountForRaids}};

}  // namespace
}  // namespace client
