/*
 * Turns the server's record of a merchant visit into trades and answers questions about them:
 * which trade has a slot, how long the visit lasts, and which requirements still keep a trade
 * closed. GetByServer builds the visit and has each trade read by its own GetFromServer, which
 * relies on SaleItem for the goods. The purchase counts read there feed GetTotalPurchased and
 * GetMissing.
 */
#include "liveops/merchant/TravelingMerchantConfig.h"

#include <algorithm>
#include <chrono>

#include "app/Main.h"
#include "config/tags/Tag.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/inbox/MysteryBox.h"
#include "progression/museum/Artifact.h"
#include "ui/info/WinMgrInventory.h"
#include "world/rules/UtilItemKeys.h"

namespace game {
namespace {

// A date that cannot be read becomes MIN_DATE_TIME. As an end date it makes GetSecondsLeft
// negative, so the visit counts as over.
DateTime ReadVisitDate(const JsonValue& milliseconds) {
    const auto time = milliseconds.To<int64_t>();
    return time ? FromEpochMilliseconds(*time) : MIN_DATE_TIME;
}

}  // namespace

std::shared_ptr<TravelingMerchantSaleItem> TravelingMerchantSaleItem::GetFromServer(const JsonValue& record) {
    // Works on a copy, because the box contents must be under "payload" for SaleItem and the
    // record itself is const.
    JsonValue goods = record;
    goods.Set("payload", record["boxContents"]);
    auto item = SaleItem::GetFromServer(goods);
    const auto slot = record["slotId"].To<int32_t>();
    const std::string* cost = record["costKey"].AsText();
    // Tests whether the slot could be read, not its value, so slot 0 is valid.
    if (!item || !slot || !cost) {
        DBG::Log("[Merchant] A trade makes no sense: {0}", DBG::ERROR, DBG::Player, Util::JsonSerialize(record));
        return nullptr;
    }
    auto trade = std::make_shared<TravelingMerchantSaleItem>();
    // Assigns only the SaleItem part; the merchant's own fields are filled below.
    static_cast<SaleItem&>(*trade) = *std::move(item);
    trade->slotId = *slot;
    trade->costKey = Tag::GetTagFromString(*cost);
    trade->costAmount = record["costAmount"].ToInt();
    trade->numPurchased = record["numPurchased"].ToInt();
    trade->numAvailable = record["numAvailable"].ToInt();
    trade->highlight = record["highlight"].ToBool();
    for (const auto& [requirement, count] : record["requirements"].Entries())
        trade->requirements.emplace_back(requirement, count.ToInt());
    return trade;
}

std::string TravelingMerchantSaleItem::GetDisplayNameWithAmount() const {
    const bool isCounted = mysteryBox || artifact;
    return (isCounted ? NumericFormatter::ToDelimitedString(amount) + " " : std::string()) +
           WinMgr::GetDisplayName(*this);
}

std::shared_ptr<TravelingMerchantConfig> TravelingMerchantConfig::GetByServer(const JsonValue& record) {
    auto visit = std::make_shared<TravelingMerchantConfig>();
    visit->startDate = ReadVisitDate(record["start"]);
    visit->endDate = ReadVisitDate(record["end"]);
    // A trade that cannot be read is left out, and the rest of the visit stays usable.
    for (const JsonValue& item : record["saleItems"].Items())
        if (auto trade = TravelingMerchantSaleItem::GetFromServer(item)) visit->saleItems.push_back(std::move(trade));
    return visit;
}

std::shared_ptr<TravelingMerchantSaleItem> TravelingMerchantConfig::GetSaleItem(int32_t slotId) const {
    for (const auto& trade : saleItems)
        if (trade->slotId == slotId) return trade;
    return nullptr;
}

int32_t TravelingMerchantConfig::GetTotalPurchased() const {
    int32_t total = 0;
    for (const auto& trade : saleItems) total += trade->numPurchased;
    return total;
}

double TravelingMerchantConfig::GetSecondsLeft() const {
    return std::chrono::duration<double>(endDate - Main::GetUnwarpedDateTime()).count();
}

// A requirement that names no trade of this visit is ignored.
std::vector<std::pair<std::string, int32_t>> TravelingMerchantConfig::GetMissing(
    const TravelingMerchantSaleItem& trade) const {
    std::vector<std::pair<std::string, int32_t>> missing;
    for (const auto& [requirement, count] : trade.requirements) {
        // For ANY, 5 required and 3 bought in the whole visit leave 2 lacking. Other requirements
        // start at 0, which is why one without a matching trade counts as met.
        int32_t lacking = requirement == TravelingMerchantSaleItem::ANY ? count - GetTotalPurchased() : 0;
        std::string name;
        const int32_t level = Util::ParseInventoryKey(requirement, name);
        // If several trades match, the largest gap counts: with 3 required and 1 and 2 bought, 2
        // are lacking. The counts of matching trades are not added up.
        for (const auto& other : saleItems)
            if (other->key == name && other->level == level) lacking = std::max(lacking, count - other->numPurchased);
        if (lacking > 0) missing.emplace_back(requirement, lacking);
    }
    return missing;
}

}  // namespace game
