#include <algorithm>

#include "app/Main.h"
#include "client/books/BookRows.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/SaleConfig.h"
#include "liveops/store/PurchaseMgr.h"
#include "liveops/store/VipPurchase.h"
#include "player/PlayerModel.h"
#include "world/entity/EntityConfig.h"
#include "world/market/MarketItemConfig.h"

// Crowns that the server owes the player, the store's packages of crowns, which always bring VIP points, and what the
// VIP store has sold.
namespace client {
namespace {

using game::TagEnum;

void NoteStore(BookNotes& notes) {
    const game::PlayerModel& player = *game::Main::pm();
    notes["serverCrowns"] = player.ServerCrowns();
    notes["vipPoints"] = player.sm.vipData.GetPoints();
    for (const game::VipData::Offer& offer : player.sm.vipData.GetOffers())
        notes["vipOffer:" + offer.package->packageHash] = offer.GetRemaining();
}

// The most crowns that any package brings for each of its VIP points.
double BestCrownsPerPoint() {
    double best = 0;
    for (const auto& item : game::Main::gameConfig().marketItems) {
        const game::EntityConfig* package = game::EntityConfig::Get(item->tag);
        if (!package || package->GetStoreId() < 0) continue;
        const int32_t points = game::PurchaseMgr::GetItemDescription(package->GetStoreId()).vipPoints;
        if (points > 0) best = std::max(best, package->GetResourceAmount() / double(points));
    }
    return best;
}

void AccountForStore(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const auto gained = [&](const char* note) { return now.Get(note) - before.Get(note); };
    ledger.Expect(TagEnum::GEMS, gained("serverCrowns"));
    if (gained("vipPoints") > 0) ledger.Expect(TagEnum::GEMS, 0, gained("vipPoints") * BestCrownsPerPoint());
    for (const game::VipData::Offer& offer : game::Main::pm()->sm.vipData.GetOffers())
        if (const double sold = -gained(("vipOffer:" + offer.package->packageHash).c_str()); sold > 0)
            ledger.Expect(offer.package->resourceType, -sold * offer.package->costAmount);
}

// A sync may bring the VIP points of a package before its crowns are handed out.
bool IsBuying() {
    return game::IsBuyingFromVipStore() || game::PurchaseMgr::IsInPurchase();
}

const BookRows STORE_BOOKS = {{NoteStore, AccountForStore, nullptr, IsBuying}};

}  // namespace
}  // namespace client
