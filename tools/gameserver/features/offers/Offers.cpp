/*
 * Adds offers to each sync and handles what players report about them. An OfferUpdate compares the
 * hashes a client knows with the offers its player can have now, and yields the records to send
 * and the hashes to remove. Reports change an OfferState, whose time of change makes the next sync
 * send the offer again or, once it is claimed, remove it. Conditional sales are listed first and
 * begin their time only when the client activates them.
 */
#include <algorithm>
#include <limits>

#include "features/Loot.h"
#include "features/Sync.h"
#include "features/offers/AgeOffers.h"
#include "features/offers/OfferRecords.h"
#include "features/store/Store.h"
#include "liveops/offers/ConditionalID.h"

// Promotions and sales come and go by their schedule; see docs/protocol/offers.md.
namespace gameserver {
namespace {

// --- in each sync

// What a client knows of one sort of offers, compared with what there is for its player now.
class OfferUpdate {
  public:
    // Keeps a reference to the known hashes, so the request must outlive this object. Without a
    // last sync, m_since stays 0 and all that ever changed counts as new.
    OfferUpdate(Call& call, int64_t player, const JsonValue& known)
        : m_call(call),
          m_player(player),
          m_age(ReadAge(call, player)),
          m_ageBegan(WhenAgeBegan(call, player)),
          m_known(known) {
        constexpr int64_t OVERLAP = 60000;  // milliseconds: the last reply may have been lost
        auto last = call.database.Query("SELECT last_sync FROM players WHERE id = ?", player);
        if (last.Next()) m_since = last.Number(0) - OVERLAP;
    }

    // The records of what the client lacks, and of what has changed for this player. Many goods depend on the age.
    JsonValue Describe(const std::vector<Offer>& offers, DescribeOffer describe) {
        JsonValue records = JsonValue::MakeList();
        for (const Offer& offer : offers) {
            const OfferState state(m_call, m_player, offer.hash);
            // Only an offer whose state has an "end" can run out here; the others end when
            // Offer::List no longer returns them.
            const int64_t end = state["end"].ToLong(std::numeric_limits<int64_t>::max());
            // What is skipped here is missing from m_current too, so ListEnded has the client
            // remove it.
            if (state["claimed"].ToBool() || state.IsBoughtOut(offer) || end <= m_call.now) continue;
            m_current.emplace_back(offer.hash);
            // If the last sync was at 12:10:00, a purchase at 12:09:30 is sent again, since
            // m_since is 12:09:00. A new age after that time sends all offers again.
            if (std::ranges::count(m_known.Items(), m_current.back()) == 0 ||
                std::max(state.ChangedAt(), m_ageBegan) > m_since)
                records.Append(describe(m_call, m_player, offer, state, m_age));
        }
        return records;
    }
    JsonValue Describe(const char* kind, DescribeOffer describe) {
        return Describe(Offer::List(kind, m_call.now, m_age), describe);
    }
    // Call it after all calls of Describe, which fill m_current. A sort not yet described would be
    // taken for ended.
    JsonValue ListEnded() const {
        JsonValue ended = JsonValue::MakeList();
        for (const JsonValue& hash : m_known.Items())
            if (std::ranges::count(m_current, hash) == 0) ended.Append(hash);
        return ended;
    }

  private:
    Call& m_call;
    int64_t m_player, m_age, m_ageBegan, m_since = 0;
    const JsonValue& m_known;
    std::vector<JsonValue> m_current;
};

void SetUnlessEmpty(JsonValue& data, const char* name, JsonValue list) {
    if (list.Count() > 0) data.Set(name, std::move(list));
}

// Counts only the package on offer, under its hash, such as "spring_5:0". Once a sale moves on to
// its next package, it is left out until that one is bought.
JsonValue ReadPurchaseCounts(Call& call, int64_t player) {
    JsonValue counts = JsonValue::MakeMap();
    for (const Offer& offer : Offer::List("sales", call.now, ReadAge(call, player))) {
        const OfferState state(call, player, offer.hash);
        if (const int64_t count = state.Bought(state.Step()); count > 0)
            counts.Set(offer.PackageHash(state.Step()), count);
    }
    return counts;
}

// Some sales are for players who let another one pass. The client watches that, but may end before it has saved a
// purchase.
bool HasBoughtWatchedSale(Call& call, int64_t player, const Offer& offer) {
    // "conditionDuration" is in seconds, all times here in milliseconds.
    const int64_t since = call.now - (*offer.rules)["conditionDuration"].ToLong() * 1000;
    for (const JsonValue& condition : (*offer.rules)["conditions"].Items()) {
        if (condition["conditionID"].ToInt() != static_cast<int32_t>(game::ConditionalID::SaleExpired)) continue;
        // "extraData" holds the id of the watched sale. For "spring" this finds the hash "spring"
        // of a sale that is always there, and repetitions such as "spring_5". "changed" is the
        // time of the last change of any sort, not just of a purchase.
        auto runs = call.database.Query(
            "SELECT 1 FROM offers WHERE player = ?1 AND changed > ?2 AND (hash = ?3 OR hash GLOB ?3 || '_[0-9]*') AND "
            "data ->> '$.bought' IS NOT NULL",
            player, since, condition["extraData"].ToText());
        if (runs.Next()) return true;
    }
    return false;
}

std::vector<Offer> ListConditional(Call& call, int64_t player) {
    std::vector<Offer> offers = Offer::List("conditional", call.now, ReadAge(call, player));
    // Once its time has begun, a sale stays, even if the player then buys from the watched one.
    std::erase_if(offers, [&](const Offer& offer) {
        const bool hasBegun = OfferState(call, player, offer.hash)["end"].ToLong() > 0;
        return !hasBegun && HasBoughtWatchedSale(call, player, offer);
    });
    return offers;
}

void AddSales(Call& call, int64_t player, const JsonValue& request, JsonValue& data) {
    // Sales and advancement offers share one list of known hashes. Both must be described by the
    // same object before ListEnded, or each would have the other's offers removed.
    OfferUpdate sales(call, player, request["saleEventHashes"]);
    SetUnlessEmpty(data, "sale_event", sales.Describe("sales", DescribePromotion));
    const JsonValue advancement = sales.Describe(ListAdvancementOffers(call, player), DescribeAdvancement);
    // Only one goes out at a time. Another one stays unknown to the client and so is described
    // again in a later sync.
    if (advancement.Count() > 0) data.Set("advancement_reward_event", advancement[0]);
    SetUnlessEmpty(data, "remove_sale_hashes", sales.ListEnded());
    data.Set("user_sale_purchases", ReadPurchaseCounts(call, player));

    OfferUpdate conditional(call, player, request["conditionalSaleEventHashes"]);
    SetUnlessEmpty(data, "conditional_sales", conditional.Describe(ListConditional(call, player), DescribeConditional));
    SetUnlessEmpty(data, "remove_conditional_sale_hashes", conditional.ListEnded());
}

// Tells the client the percents; what PayCrownBonus pays is the separate "crowns" of the same
// product.
void AddCrownSale(Call& call, JsonValue& data) {
    for (const Offer& sale : Offer::List("crownSales", call.now, 1)) {
        JsonValue percents = JsonValue::MakeMap();
        for (const auto& [product, bonus] : (*sale.rules)["products"].Entries())
            percents.Set(product, bonus["percent"]);
        data.Set("crown_sale_info", JsonValue::MakeMap({{"end", sale.end}, {"crownInfo", std::move(percents)}}));
    }
}

// A login has no lists of what is known: the client begins anew. A sync without the sales' list wants no sales.
void AddOffersToSync(Call& call, int64_t player, const JsonValue& request, JsonValue& data) {
    OfferUpdate popups(call, player, request["popupEventHashes"]);
    SetUnlessEmpty(data, "popup_event", popups.Describe("popups", DescribePromotion));
    SetUnlessEmpty(data, "remove_popup_hashes", popups.ListEnded());
    // Without the popups' list it is a login, which gets the sales as well.
    if (!request.Has("popupEventHashes") || request.Has("saleEventHashes")) AddSales(call, player, request, data);
    AddCrownSale(call, data);
    data.Set("window_order", Rules()["offers"]["windowOrder"]);
}

// --- what the player reports

// The client has found that the sale's conditions are met. Its time begins once.
Reply ActivateSale(Call& call) {
    for (const Offer& offer : Offer::List("conditional", call.now, ReadAge(call, call.player))) {
        if (offer.hash != call.body["hash"].ToText()) continue;
        OfferState state(call, call.player, offer.hash);
        if (state["end"].ToLong() > 0) return Reply::Decline("it has begun already");
        // "length" is in seconds: 3600 ends the sale 3,600,000 milliseconds from now. From here on
        // FindFault lets the player buy it, and the next sync tells its "endDate".
        state.Set("end", call.now + (*offer.rules)["length"].ToLong() * 1000);
        return {};
    }
    return Reply::Decline("no such sale");
}

Reply ClaimVipReward(Call& call) {
    const int32_t age = ReadAge(call, call.player);
    for (const Offer& offer : Offer::List("popups", call.now, age)) {
        const JsonValue& rules = *offer.rules;
        // The hash must be that of the current run, so a reward can be claimed once in each
        // repetition.
        if (offer.hash != call.body["hash"].ToText() || !rules["showVIPCollection"].ToBool()) continue;
        OfferState state(call, call.player, offer.hash);
        if (state["claimed"].ToBool()) return Reply::Decline("already claimed");
        // Besides barring a second claim, this makes OfferUpdate leave the promotion out, so that
        // the next sync removes it from the client.
        state.Set("claimed", true);
        PayGoods(call, GoodsOf(rules["reward"], age));
        return {};
    }
    return Reply::Decline("no such promotion");
}

Reply SetChargeUpCooldown(Call& call) {
    if (!call.developerTools) return Reply::Decline("for developers only");
    for (const Offer& offer : Offer::List("sales", call.now, ReadAge(call, call.player))) {
        if (offer.id != call.body["eventId"].ToText()) continue;
        OfferState state(call, call.player, offer.hash);
        // Moves the last charge so that the cooldown ends after the wanted time. With a cooldown
        // of 3,600,000 and 60,000 wanted, the charge is set 3,540,000 milliseconds back, which
        // leaves 60,000.
        const int64_t charged =
            call.now - ReadCharge(offer, state).frequencyCooldownMs + call.body["cooldown"].ToLong();
        state.Set("charged", charged);
        return {.data = JsonValue::MakeMap({{"pointsLastModified", charged}})};
    }
    return Reply::Decline("no such sale");
}

const SyncParts OFFERS_SYNC = {AddOffersToSync};
const RouteTable OFFERS_ROUTES = {
    {"POST", "sales/{player}/activate", ActivateSale, Effect::Deferrable},
    {"POST", "sales/{player}/cooldown", SetChargeUpCooldown, Effect::Changes},
    {"POST", "claim_vip/{player}", ClaimVipReward, Effect::Deferrable},
};

}  // namespace
}  // namespace gameserver
