#include <string>

#include "app/Main.h"
#include "client/books/BookRows.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SalePurchase.h"
#include "player/PlayerModel.h"

// What sales have sold for crowns. The goods come with the server's answer.
namespace client {
namespace {

using game::TagEnum;

const std::string LEFT = "saleLeft:", PRICE = "salePrice:";

// There is a note for each package: when one is sold out, the sale goes on with the next.
void NoteSales(BookNotes& notes) {
    const game::GameConfig& config = game::Main::gameConfig();
    for (const auto* sales : {&config.saleConfigs, &config.conditionalSaleConfigs}) {
        for (const auto& [hash, sale] : *sales) {
            if (sale->GetResourceType() != TagEnum::GEMS) continue;
            const std::string package = hash + ":" + std::to_string(sale->curSaleIdx);
            notes[LEFT + package] = game::Main::pm()->GetSaleRemainingAmount(hash);
            notes[PRICE + package] = sale->GetCostAmount();
        }
    }
}

// A package that is gone was bought, or its sale is over.
void AccountForSales(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (auto note = before.numbers.lower_bound(LEFT); note != before.numbers.end(); ++note) {
        const auto& [name, left] = *note;
        if (!name.starts_with(LEFT)) break;
        const double price = before.Get(PRICE + name.substr(LEFT.size()));
        if (!now.numbers.contains(name))
            ledger.Expect(TagEnum::GEMS, -price, 0);
        else if (const double sold = left - now.Get(name); sold > 0)
            ledger.Expect(TagEnum::GEMS, -sold * price);
    }
}

const BookRows SALE_BOOKS = {{NoteSales, AccountForSales, nullptr, game::SalePurchase::IsPayingCrowns}};

}  // namespace
}  // namespace client
