/*
 * Balances the stock of trade goods against what used them up, and accounts for the merchant, for
 * fills and boosts of buildings and for crates. ListTradeOffers gathers what goods can buy,
 * NoteGoods counts the outputs owned, and AccountForGoods turns a rise in those counts back into
 * the goods that were due. Goods that were due but did not leave the stock must have been paid for
 * in crowns. Thefts are read from "stolen_" notes that the raid rows write, so both sides must
 * spell those names alike.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/MainContext.h"
#include "battle/army/TroopConfig.h"
#include "battle/training/UtilTraining.h"
#include "client/books/BookRows.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "liveops/merchant/MerchantTrade.h"
#include "liveops/merchant/TravelingMerchantConfig.h"
#include "player/PlayerModel.h"
#include "progression/collections/Collectible.h"
#include "world/boosts/ActivationHelper.h"
#include "world/boosts/PowerPlantHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/land/GoodyCampHelper.h"
#include "world/land/GoodyHutHelper.h"
#include "world/rules/UtilItemKinds.h"
#include "world/trade/RecipeConfig.h"
#include "world/trade/ShipmentHelper.h"
#include "world/trade/TradeHelper.h"
#include "world/trade/UtilRecipes.h"

// Each blessing, mercenary army and shipment has been paid for with its trade goods, and goods that were missing with
// crowns. Fills and boosts of buildings cost their resource.
namespace client {
namespace {

using game::TagEnum;
using game::TagQuery;

// One thing that goods buy.
struct TradeOffer {
    TagEnum output;
    // A recipe that yields 3 at once has 3 here, so a rise of 6 in the output means two prices.
    int32_t units;  // of the output, for one price
    std::vector<std::pair<TagEnum, int32_t>> price;
};

// Offers are kept by output, and emplace keeps the first one found, so several buildings with the
// same recipe don't charge twice.
std::map<TagEnum, TradeOffer> ListTradeOffers() {
    std::map<TagEnum, TradeOffer> offers;
    for (const auto& building : TagQuery::All(TagEnum::building)) {
        if (const auto* trade = building->Get<game::TradeHelper>()) {
            for (const game::RecipeConfig& recipe : trade->GetRecipes()) {
                if (recipe.outputs.empty()) continue;
                // At least 1, because AccountForGoods divides by it.
                TradeOffer offer{recipe.Output(), std::max(1, recipe.outputs.front().GetAmount())};
                for (const game::DeltaConfig& input :
                     recipe.GetInputs(game::Util::GetPricingLevel(recipe, *game::Main::pm())))
                    offer.price.emplace_back(input.tag, input.GetAmount());
                offers.emplace(offer.output, offer);
            }
        }
        if (const game::ShipmentHelperConfig* config = building->c->shipmentHelperConfig.Get())
            for (const game::Shipment& shipment : config->shipments)
                offers.emplace(shipment.reward.first, TradeOffer{shipment.reward.first, 1, {shipment.cost}});
    }
    return offers;
}

// Reads the camp's saved list, in which each entry is one mercenary: the same name twice counts as
// two.
int32_t CountUndelivered(TagEnum mercenary) {
    const auto camp = TagQuery::FirstOfKind(TagEnum::mercenary_camp);
    auto* trade = camp ? camp->Get<game::TradeHelper>() : nullptr;
    if (!trade) return 0;
    const game::JsonValue save = trade->GetSaveObject();
    int32_t count = 0;
    for (const game::JsonValue& name : save["m_mercenaries"].Items()) count += name.ToText() == ToText(mercenary);
    return count;
}

// Mercenaries count from the moment when they are bought; a placed thing, from the moment when it has an id.
int32_t CountOutput(TagEnum kind) {
    // The sum stays the same when a mercenary moves from the camp to the owned ones, so a delivery
    // is not taken for a purchase.
    if (game::TroopConfig::IsMercenary(kind)) return CountUndelivered(kind) + game::Util::GetOwnedCount(kind);
    if (game::Util::IsCoalition(kind)) {
        const auto embassy = TagQuery::FirstOfKind(TagEnum::embassy);
        return embassy && embassy->HasCoalition(kind);
    }
    int32_t count = 0;
    const auto add = [&](const auto& entities) {
        for (const auto& entity : entities) count += entity && entity->entityId == kind && entity->uniqueId() >= 0;
    };
    add(game::Main::Context().entitiesInSimulation);
    add(game::Main::Context().entitiesToAddQueue);
    return count;
}

// --- the traveling merchant

std::string NoteOfMerchant(const game::TravelingMerchantSaleItem& trade) {
    // The hash keeps visits apart: slot 2 of a visit with another hash gets another name.
    return "merchant:" + game::GlobalVars::TravelingMerchantHash + ":" + std::to_string(trade.slotId);
}

void NoteMerchant(BookNotes& notes) {
    if (const auto& visit = game::Main::gameConfig().travelingMerchantConfig)
        for (const auto& trade : visit->saleItems) notes[NoteOfMerchant(*trade)] = trade->numPurchased;
}

// How much of a kind the merchant has given since then. What the player paid counts as negative.
double ExchangedWithMerchant(TagEnum kind, const BookNotes& before) {
    double change = 0;
    if (const auto& visit = game::Main::gameConfig().travelingMerchantConfig)
        for (const auto& trade : visit->saleItems) {
            if (!before.numbers.contains(NoteOfMerchant(*trade))) continue;  // another visit
            // Two purchases that give 50 oil for 10 gold each make 100 for oil and -20 for gold.
            const double count = trade->numPurchased - before.Get(NoteOfMerchant(*trade));
            if (trade->tag == kind) change += count * trade->amount;
            if (trade->costKey == kind) change -= count * trade->costAmount;
        }
    return change;
}

// Full storages take less.
void AccountForMerchant(const BookNotes& before, const BookNotes&, BookLedger& ledger) {
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL}) {
        const double change = ExchangedWithMerchant(resource, before);
        // A gain of 300 becomes the range 0 to 300, while a loss of 300 must be met exactly.
        ledger.Expect(resource, std::min(change, 0.0), change);
    }
}

// --- trade goods

// Notes wild mercenaries who are being persuaded to join, which costs nothing.
void NoteRecruits(BookNotes& notes) {
    for (const auto& camp : TagQuery::All(TagEnum::merc_camp))
        if (const auto* wild = camp ? camp->Get<game::GoodyCampHelper>() : nullptr; wild && wild->IsCollecting())
            for (const game::DeltaConfig& reward : camp->c->goodyCampHelperConfig->rewards)
                notes["joining_" + ToText(reward.tag)] += reward.GetAmount();
}

void NoteGoods(BookNotes& notes) {
    NoteRecruits(notes);
    for (const TagEnum good : game::GlobalVars::tradeGoodTypes)
        notes[ToText(good)] = game::Main::pm()->GetTotalStat(good);
    for (const auto& [output, offer] : ListTradeOffers()) notes["traded_" + ToText(output)] = CountOutput(output);
}

// Gives 0 without such a package, and then the crown value of the goods is the limit in
// AccountForGoods.
int32_t PriceOfGoodsPackage() {
    const game::EntityConfig* package = game::EntityConfig::Get(game::Tag::GetTagFromString("purchased_trade_good"));
    return package ? package->GetMarketCostAmount() : 0;
}

void AccountForGoods(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const auto change = [&](const std::string& note) { return now.Get(note) - before.Get(note); };
    std::map<TagEnum, double> due;
    // Goods that left in other ways: 2 stolen and 3 given to the merchant make 5 due, while goods
    // got from the merchant lower it.
    for (const TagEnum good : game::GlobalVars::tradeGoodTypes)
        due[good] = std::max(0.0, change("stolen_" + ToText(good))) - ExchangedWithMerchant(good, before);
    for (const auto& [output, offer] : ListTradeOffers()) {
        // Recruits who are no longer joining are taken off the rise, since they may now be owned
        // without a price.
        const double joined = std::max(0.0, -change("joining_" + ToText(output)));
        // Only whole prices count: a rise of 5 at 2 units each is taken as 2 purchases.
        const double bought = std::floor(std::max(0.0, change("traded_" + ToText(output)) - joined) / offer.units);
        for (const auto& [good, amount] : offer.price) due[good] += bought * amount;
    }
    for (const TagEnum good : game::GlobalVars::tradeGoodTypes) {
        // What came in from elsewhere. If the stock falls by 6 while 8 were due, 2 were missing
        // and had to be bought; if only 5 were due, the result is -1 and the ledger gets an
        // objection.
        const double gained = change(ToText(good)) + due[good];
        const double crowns = gained * game::Collectible::GetCrownValue(good);
        if (gained < 0) ledger.Object(fmt::format("{} of {} are gone for nothing", -gained, ToText(good)));
        if (gained <= 0) continue;
        // Missing goods must be paid for in full, but a stock that merely grew may have cost
        // nothing, so there the crowns are only a limit.
        if (due[good] > 0)
            ledger.Expect(TagEnum::GEMS, -crowns);
        else  // found, or bought ahead, or from the market's package
            ledger.Expect(TagEnum::GEMS, -std::max(crowns, gained * PriceOfGoodsPackage()), 0);
    }
}

// Each level comes filled, so it has an entry of its own.
std::string PowerNote(const game::EntityController& building) {
    return fmt::format("power_{}_{}", building.uniqueId(), building.GetLevel());
}

// One number serves both kinds, and a rise in it is what was paid. A fill from 20 to 50 costs 30,
// and a boost that begins goes from 0 to its full cost.
void NotePowers(BookNotes& notes) {
    for (const auto& building : TagQuery::All(TagEnum::building)) {
        if (building->GetLevel() < 1) continue;
        const std::string name = PowerNote(*building);
        if (const auto* fill = building->Get<game::ActivationHelper>()) notes[name] = fill->GetFillLevel();
        if (const auto* plant = building->Get<game::PowerPlantHelper>())
            notes[name] = plant->IsBoosted() ? building->GetStats().Get(TagEnum::oil_boost_cost) : 0;
    }
}

void AccountForPowers(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const auto& building : TagQuery::All(TagEnum::building)) {
        const std::string name = PowerNote(*building);
        const double paid = now.Get(name) - before.Get(name);
        // Without the check for an earlier note, a building that is new or has risen a level would
        // be charged for its whole fill.
        if (paid <= 0 || !before.numbers.contains(name)) continue;
        if (const auto* fill = building->Get<game::ActivationHelper>()) ledger.Expect(fill->ResourceToFill(), -paid);
        // A boost is paid when it begins; a cost that rises while the plant stays boosted is no
        // payment.
        if (const auto* plant = building->Get<game::PowerPlantHelper>(); plant && before.Get(name) == 0)
            ledger.Expect(plant->Config().resourceCostKey, -paid);
    }
}

// A crate that is being opened pays between the two ends of its range when it is done.
void NoteCrates(BookNotes& notes) {
    for (const auto& crate : TagQuery::All(TagEnum::shipment)) {
        const auto* hut = crate->Get<game::GoodyHutHelper>();
        if (!hut || !hut->IsCollecting()) continue;
        const std::string resource = ToText(hut->GetRewardType());
        notes["crates_least_" + resource] += hut->GetRewardRange().first;
        notes["crates_most_" + resource] += hut->GetRewardRange().second;
    }
}

void AccountForCrates(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD, TagEnum::OIL}) {
        const auto opened = [&](const char* end) {
            return before.Get(end + ToText(resource)) - now.Get(end + ToText(resource));
        };
        // Two crates of 50 to 80 and 100 to 200 are noted together as 150 and 280. When the first
        // is done, 100 and 200 remain, which leaves 50 to 80 as its pay.
        if (opened("crates_most_") > 0) ledger.Expect(resource, opened("crates_least_"), opened("crates_most_"));
    }
}

const BookRows TRADE_ROWS = {{NoteCrates, AccountForCrates},
                             {NoteMerchant, AccountForMerchant, nullptr, game::MerchantTrade::IsUnderWay},
                             {NoteGoods, AccountForGoods},
                             {NotePowers, AccountForPowers}};

}  // namespace
}  // namespace client
