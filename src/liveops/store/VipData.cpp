/*
 * Keeps the VIP points and store offers that the server sends, and asks for new offers once the
 * refresh time has passed. LoadObject replaces the whole state, while a refresh hands its reply to
 * the player's model. The static methods look up the home player on each call and do nothing, or
 * give a harmless answer, when there is none.
 */
#include "liveops/store/VipData.h"

#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/SaleConfig.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "server/requests/ServerStore.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityConfig.h"
#include "world/market/MarketItemConfig.h"

namespace game {
namespace {

constexpr double DAY = 86400;  // after which the offers begin anew

std::vector<VipData::Offer> ReadOffers(const JsonValue& records) {
    std::vector<VipData::Offer> offers;
    for (const JsonValue& record : records.Items())
        if (auto package = SaleConfig::GetVipStoreConfigByServer(record); package && !package->saleItems.empty())
            offers.push_back({std::make_shared<const SaleConfig>(*std::move(package)), record["bought"].ToInt()});
    return offers;
}

VipData* HomeVipData() {
    return Main::pm() ? &Main::pm()->sm.vipData : nullptr;
}

}  // namespace

int32_t VipData::Offer::GetRemaining() const {
    return std::max(0, package->purchaseLimitCount - bought);
}

void VipData::LoadObject(const JsonValue& record) {
    m_points = record["points"].ToInt();
    m_refreshTime = record["refreshTime"].ToDouble();
    m_offers = ReadOffers(record["currentSets"]);
    m_nextAgeOffers = ReadOffers(record["nextAgeSets"]);
    // Fresh data also ends a wait for a refresh.
    m_isRefreshing = false;
}

void VipData::Refresh() {
    // While a request is under way, further calls end here, so calling this from a regular update
    // sends one request at a time.
    if (std::exchange(m_isRefreshing, true)) return;
    ServerHVMREST::RefreshVipStore([](const JsonValue& data) {
        // The player may have changed or gone by the time the reply comes, so the data is looked
        // up again rather than captured. The flag is cleared even if the reply is no map, which
        // lets a later update ask again.
        VipData* vip = HomeVipData();
        if (!vip) return;
        vip->m_isRefreshing = false;
        if (data.IsMap()) Main::pm()->sm.LoadVIPData(data);
    });
}

void VipData::Update() {
    VipData* data = HomeVipData();
    // A refresh time of 0 means that nothing has been loaded yet, and no request is made.
    if (data && data->m_refreshTime > 0 && Main::getUnwarpedTime() >= data->m_refreshTime) data->Refresh();
}

void VipData::OnAgeUp() {
    VipData* data = HomeVipData();
    // The exchange empties the next age's offers, so a second call before new data comes leaves
    // the current ones alone.
    if (data && !data->m_nextAgeOffers.empty()) data->m_offers = std::exchange(data->m_nextAgeOffers, {});
}

std::string VipData::GetCrownPurchaseVipTooltipText() {
    std::string text = MiscMessageMgr::GetWithLoc("vip_points_tooltip");
    for (const auto& item : Main::gameConfig().marketItems) {
        const EntityConfig* kind = item->category == "crowns" ? EntityConfig::Get(item->tag) : nullptr;
        // Packages that can't be bought through the platform's store, or that give something other
        // than GEMS, have no line in the text.
        if (!kind || kind->GetStoreId() == -1 || kind->GetResourceKey() != TagEnum::GEMS) continue;
        const int32_t points = PurchaseMgr::GetItemDescription(kind->GetStoreId()).vipPoints;
        if (points < 1) continue;
        text += "\n" + NumericFormatter::ToDelimitedString(kind->GetResourceAmount()) +
                std::string(UIMarkup::gemsIcon) + " " +
                MiscMessageMgr::GetWithLoc("vip_points_of_package", NumericFormatter::ToDelimitedString(points));
    }
    return text;
}

bool VipData::HasSeenVipStoreSinceLastRefresh() {
    const VipData* data = HomeVipData();
    // The current offers began one DAY before the next refresh. With a refresh due at 200000 they
    // began at 113600, so a visit at 120000 counts and one at 110000 doesn't. An empty store
    // counts as seen.
    return !data || data->m_offers.empty() || Main::pm()->VipStoreLastSeenTime() >= data->m_refreshTime - DAY;
}

void VipData::SetVipStoreSeen() {
    // Writes the time once for each set of offers. Without a player the check gives true, so the
    // model isn't touched.
    if (!HasSeenVipStoreSinceLastRefresh()) Main::pm()->VipStoreLastSeenTime(Main::getUnwarpedTime());
}

}  // namespace game
