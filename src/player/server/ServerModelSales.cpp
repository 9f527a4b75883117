/*
 * Counts purchases by sale, works out how many remain under a sale's limit, and keeps bought
 * objects by inventory key while they are pending. A purchase first raises the count, then may
 * move the sale on to its next package, and at the end decides anew whether some sale is still
 * active. Counts from the server are translated to sale hashes before they are merged with the
 * local ones.
 */
#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/offers/PromoConfig.h"
#include "player/PlayerModel.h"
#include "ui/popups/GlobalMessage.h"
#include "world/rules/UtilItemKeys.h"

// Purchases from sales, including those that are still pending.
namespace game {

namespace {

// Sales have hashes of their own, but the server counts purchases by package. Returns an empty text if no sale has the
// package.
std::string GetSaleHashFromPackageHash(const std::string& packageHash) {
    // If several sales share a package, the first one met gets the count.
    for (const auto& [hash, sale] : Main::gameConfig().saleConfigs)
        if (sale->GetPackageHash() == packageHash) return hash;
    return {};
}

// Runs for each bought object of a kind with its level and its count.
template <class Visit>
void VisitPending(const SmallerDictionary<std::string, int32_t>& objects, TagEnum kind, Visit visit) {
    for (const auto& [key, count] : objects) {
        std::string name;
        const int32_t level = Util::ParseInventoryKey(key, name);
        if (name == Tag::GetStringFromTag(kind)) visit(level, count);
    }
}

}  // namespace

void ServerModel::LoadPurchaseCounts(const JsonValue& counts) {
    for (const auto& [packageHash, count] : counts.Entries()) {
        const std::string hash = GetSaleHashFromPackageHash(packageHash);
        if (hash.empty()) continue;
        int32_t& known = m_purchaseCounts.GetOrAdd(hash);
        known = std::max(known, count.ToInt());  // the server may not know the latest purchases yet
    }
}

void ServerModel::PurchasedSale(const std::string& hash) {
    lastPurchasedHash = hash;
    ++m_purchaseCounts.GetOrAdd(hash);
    const auto sale = PromoConfig::FindSale(hash);
    if (sale) lastPurchasedSale = sale;
    // With a limit of 3, the third purchase leaves 0 and the sale can move on, provided it has
    // several packages and a next one.
    if (sale && sale->NumSalePackages() > 1 && sale->GetPurchaseLimitCount() > 0 && GetSaleRemainingAmount(hash) < 1 &&
        sale->GetNextSale() >= 0) {
        // The count starts again at 0 so that the next package has its full limit. The message is
        // made before IncrementSale, while the next name still means the package being unlocked.
        m_purchaseCounts.Set(hash, 0);
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("sale_next_unlocked", sale->GetNextSaleName()));
        sale->IncrementSale();
    }
    GlobalVars::saleActive = false;
    // A limit below 1 means unlimited. It needs its own test, as the remaining amount of such a
    // sale is 0 or less.
    for (const auto& [key, offer] : Main::gameConfig().saleConfigs)
        GlobalVars::saleActive |= offer->GetPurchaseLimitCount() < 1 || GetSaleRemainingAmount(key) > 0;
}

int32_t ServerModel::GetSaleRemainingAmount(const std::string& hash) const {
    const auto sale = PromoConfig::FindSale(hash);
    if (!sale) return 0;
    const int32_t* bought = m_purchaseCounts.Find(hash);
    return sale->GetPurchaseLimitCount() - (bought ? *bought : 0);
}

void ServerModel::AddPendingPurchasedObject(const std::string& inventoryKey, int32_t count) {
    m_pendingPurchaseObjects.GetOrAdd(inventoryKey) += count;
}

int32_t ServerModel::GetPendingPurchasedCount(TagEnum kind) const {
    int32_t total = 0;
    VisitPending(m_pendingPurchaseObjects, kind, [&](int32_t, int32_t count) { total += count; });
    return total;
}

std::vector<int32_t> ServerModel::GetPendingPurchasedLevels(TagEnum kind) const {
    std::vector<int32_t> levels;
    VisitPending(m_pendingPurchaseObjects, kind, [&](int32_t level, int32_t) {
        // Several keys can share a level, so a level is added only when first met.
        if (std::ranges::find(levels, level) == levels.end()) levels.push_back(level);
    });
    return levels;
}

void ServerModel::RemovePurchasedObject(const std::string& inventoryKey, int32_t count) {
    int32_t* pending = m_pendingPurchaseObjects.Find(inventoryKey);
    // Removing 3 when 2 are pending drops the key instead of leaving -1.
    if (pending && (*pending -= count) < 1) m_pendingPurchaseObjects.Remove(inventoryKey);
}

}  // namespace game
