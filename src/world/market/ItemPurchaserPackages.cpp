/*
 * Hands out a purchased package through a temporary entity, whose OnCompletePurchase delivers the
 * contents. The overload with a StorePurchase first takes the verified transaction if the kind
 * costs cash, then hands out, then reports the revenue. The overload with an amount tells the
 * resource helper how much was bought before it hands out. Both give up before any hand-out when
 * the entity can't be created.
 */
#include "app/Main.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "liveops/offers/CrownSaleInfoConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/store/CashPurchase.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/market/ItemPurchaser.h"
#include "world/market/PurchasedResourceHelper.h"

// Purchases that need no placement. An open placement is not affected.
namespace game {

namespace {

// An entity of the package exists only while it hands out what it holds.
class PackageEntity {
  public:
    // Without a player no entity is created; the object then tests false, and callers must check
    // that before they use the arrow or HandOut.
    explicit PackageEntity(TagEnum kind)
        : m_entity(Main::pm() ? EntityFactory::CreateEntityByConfig(kind, *Main::pm(), false) : nullptr) {}
    ~PackageEntity() {
        if (m_entity) EntityFactory::DismissObject(*m_entity, false);
    }
    // A copy would dismiss the same entity a second time.
    PackageEntity(const PackageEntity&) = delete;
    PackageEntity& operator=(const PackageEntity&) = delete;

    explicit operator bool() const { return static_cast<bool>(m_entity); }
    EntityController* operator->() const { return m_entity.Get(); }
    void HandOut() const { m_entity->OnCompletePurchase({}); }

  private:
    engine::Ref<EntityController> m_entity;
};

// Returns 0 for a package of anything but crowns. A running sale adds its percentage, rounded
// down: 55 crowns at 10 percent give 55 + 550 / 100 = 60.
int64_t CrownsWithSale(const EntityConfig& kind) {
    if (kind.GetResourceKey() != TagEnum::GEMS) return 0;
    const int64_t amount = kind.GetResourceAmount();
    const CrownSaleInfoConfig* sale = Main::gameConfig().crownSaleInfoConfig.get();
    if (!sale || !sale->CanSeeCrownInfoSale()) return amount;
    const int32_t* percent = sale->crownSaleInfo.Find(kind.tag);
    return percent ? amount + amount * *percent / 100 : amount;
}

void ReportPackage(const EntityConfig& package, int cents, const StorePurchase& bought) {
    const int64_t crowns = CrownsWithSale(package);
    if (!bought.isResumed) PromoConfig::IncrementAllChargeUpSales(cents);  // the server has counted a resumed one
    if (const auto* resource = package.purchasedResourceHelperConfig.Get())
        CashPurchase::CountPaidCrowns(static_cast<int32_t>(crowns), resource->paidCrownAmount);
    CashPurchase::ReportRevenue(
        bought, {.sku = Tag::GetStringFromTag(package.tag), .total = cents / 100.0, .crownsPurchased = crowns});
}

}  // namespace

bool ItemPurchaser::PurchaseResourcePackage(TagEnum itemName, const StorePurchase& bought) {
    const PackageEntity package(itemName);
    if (!package) return false;
    const bool isCash = package->GetCostType() == TagEnum::CASH;
    // Taking the transaction comes after the entity check, so a kind that can't be created doesn't
    // use it up, and before the hand-out, so a refused transaction gives nothing.
    if (isCash && !PurchaseMgr::TakeVerifiedTransaction(bought.transactionId)) {
        DBG::Log("{0} isn't handed out: its transaction is not verified, or has been used", DBG::WARN, DBG::Main,
                 itemName);
        return false;
    }
    package.HandOut();
    if (isCash) ReportPackage(*package->c, package->GetCostAmount(), bought);
    return true;
}

void ItemPurchaser::PurchaseResourcePackage(TagEnum itemName, int amount) {
    const PackageEntity package(itemName);
    auto* resource = package ? package->Get<PurchasedResourceHelper>() : nullptr;
    if (!resource) return;
    // Has to precede the hand-out, because a variable package reads its amount from the helper.
    resource->SetBuyRemaining(amount);
    package.HandOut();
}

}  // namespace game
