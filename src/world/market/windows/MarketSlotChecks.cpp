#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "liveops/store/AdMgr.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/display/EntityFactory.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/wonders/PeaceTreatyConfig.h"
#include "services/analytics/Analytics.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/buildings/Age.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilPlacement.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/PurchasedResourceHelper.h"
#include "world/market/windows/MarketSlotController.h"
#include "world/market/windows/MarketWinController.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"
#include "world/rules/UtilUnlocks.h"

// Whether a purchase may begin. What stops it is said, and the way out is offered.
namespace game {

void MarketSlotController::ShowStorePopup(const char* title, const char* body) {
    WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc(title), MiscMessageMgr::GetWithLoc(body), {},
                             MiscMessageMgr::GetWithLoc("popup_ok"));
}

void MarketSlotController::Refuse(const std::string& message) {
    GlobalMessage::Add(Extensions::Colorized(message, UIMarkup::errorColor));
}

std::string MarketSlotController::CapstoneRequirement() {
    return MiscMessageMgr::GetWithLoc("market_requires_capstone",
                                      Util::GetUniversityLeaderForCapstoneTech(CAPSTONE_TECH));
}

// Why there can't be one more, and what would allow it.
std::string MarketSlotController::LimitMessage(int number, int modifier) const {
    const int age = Util::GetAgeRequirement(m_type, modifier, false);
    const std::string tech = Util::GetTechRequirement(m_type, modifier);
    const bool isFirst = number < 1;
    if (age >= 0) {
        const std::string ageName = Age::GetAgeName(age);
        return isFirst ? MiscMessageMgr::GetWithLoc("market_age_requires", ageName)
                       : MiscMessageMgr::GetWithLoc("market_add_age_requires", m_displayName, ageName);
    }
    if (tech.empty()) return MiscMessageMgr::GetWithLoc("market_max_built", m_displayName);
    if (tech == ToText(CAPSTONE_TECH)) return CapstoneRequirement();
    return isFirst ? MiscMessageMgr::GetWithLoc("market_add_tech_requires", tech)
                   : MiscMessageMgr::GetWithLoc("market_add_more_tech_requires", m_displayName, tech);
}

bool MarketSlotController::CheckPurchaseRequirements(bool interactive, int modifier, bool ignoreCostChecks) {
    if (GlobalVars::isPurchasingBuilding || !marketItemConfig || !Main::pm()) return false;
    if (IsWonder()) return CheckWonderPurchaseRequirements();
    if (IsTreaty()) return CheckTreatyPurchaseRequirements();
    if (IsOfferWall()) return CheckOfferWallRequirements();
    if (IsResourcePackage() && !CheckRoomForPackage()) return false;
    if (m_marketItem && m_marketItem->HasTag(TagEnum::cash_purchasable) && PurchaseMgr::IsInPurchase()) {
        ShowStorePopup("popup_purchase_underway_title", "popup_purchase_underway_body");
        return false;
    }
    if (m_costType == TagEnum::CASH) return CheckCashPurchase();
    if (Main::GodMode() || Util::IsBuildingInInventory(m_type)) return true;
    if (!IsResourcePackage() && !CheckLimit(interactive, modifier)) return false;
    return ignoreCostChecks || CheckPrice(interactive, Later(&MarketSlotController::OnClickHandler));
}

// A package that brings a building needs a place for it.
bool MarketSlotController::CheckRoomForPackage() const {
    const auto* package = m_marketItem ? m_marketItem->purchasedResourceHelperConfig.Get() : nullptr;
    if (!package || package->building == TagEnum::NULL_TAG) return true;
    constexpr int RADIUS = 50;
    EntityController* building = EntityFactory::CreateEntityByConfig(package->building, *Main::pm(), false);
    const bool hasRoom = building && Util::FindCanPlaceSpot(*building, Util::GetCameraIsoPosition(), RADIUS);
    if (building) EntityFactory::DismissObject(*building, false);
    if (!hasRoom) GlobalMessage::Add(MiscMessageMgr::GetWithLoc("purchasedresource_building_nospace"));
    return hasRoom;
}

bool MarketSlotController::CheckCashPurchase() const {
    if (PurchaseMgr::CanCurrentlyPurchase()) return true;
    if (!PurchaseMgr::IsConnected()) {
        PurchaseMgr::TryToConnectToSocialSystem();
        return false;
    }
    Analytics::PaymentEvent("package_unavailable", m_name);
    if (PurchaseMgr::IsInPurchase())
        ShowStorePopup("popup_purchase_underway_title", "popup_purchase_underway_body");
    else
        ShowStorePopup("popup_purchase_fail_title", "purchase_system_not_available");
    return false;
}

bool MarketSlotController::CheckLimit(bool interactive, int modifier) const {
    if (m_enabled && interactive) return true;  // the card has just counted
    const Stock stock = CountStock();
    if (!stock.IsFull()) return true;
    Refuse(LimitMessage(stock.number, modifier));
    return false;
}

bool MarketSlotController::CheckPrice(bool interactive, const std::function<void()>& again) {
    const int missing = m_costAmount - Main::pm()->GetTotalStat(m_costType);
    const int citizens = CitizenManager::GetNumCitizensAvailable();
    const bool hasCitizens = IsResourcePackage() || citizens >= m_numCitizensRequired;
    if (missing <= 0 && hasCitizens) return true;
    if (!interactive) return missing <= 0 && RailsMgr::IsEnabled();
    if (missing <= 0) {
        Analytics::DialogEvent("worker_finish_popup", m_name, 0);
        WinMgr::ShowWorkerFinishPopup(citizens, m_numCitizensRequired, {});
        return RailsMgr::IsEnabled();  // a guided sequence goes on without them
    }
    if (hasCitizens)
        WinMgr::ShowResourceBuyPopup(missing, m_costType, again, {"building", m_name, 1});
    else
        WinMgr::ShowResourceBuyAndWorkerFinishPopup(m_numCitizensRequired, missing, m_costType,
                                                    Later(&MarketSlotController::UpdateUI), {"building", m_name, 0});
    return false;
}

bool MarketSlotController::CheckWonderPurchaseRequirements() const {
    const int age = Util::GetAgeRequirement(m_type, 0, false);
    if (Main::pm()->GetAge() >= age) return true;
    Refuse(MiscMessageMgr::GetWithLoc("global_requires_age", Age::GetAgeName(age)));
    return false;
}

bool MarketSlotController::CheckTreatyPurchaseRequirements() {
    const PlayerStatusModel* status = Main::psm();
    if (status && !status->shieldHidden && status->shieldEndTime > Main::getTime()) {
        Refuse(MiscMessageMgr::GetWithLoc("market_treaty_active"));
        return false;
    }
    if (const double left = TreatyCooldownLeft(); left > 0) {
        const PeaceTreatyConfig* treaty = PeaceTreatyConfig::Get(m_type);
        Refuse(MiscMessageMgr::GetWithLoc("market_treaty_cooldown", treaty->GetDisplayName(),
                                          UIMarkup::GetTimeString(left)));
        return false;
    }
    const int missing = m_costAmount - Main::pm()->GetTotalStat(m_costType);
    if (missing <= 0) return true;
    WinMgr::ShowResourceBuyPopup(missing, m_costType, Later(&MarketSlotController::OnClickHandler),
                                 {"treaty", m_name, 0});
    return false;
}

bool MarketSlotController::CheckOfferWallRequirements() {
    return MarketWinController::IsOfferWallEnabled() && AdMgr::CheckForOfferWall();
}

bool MarketSlotController::CheckWatchVideoRequirements() {
    return GlobalVars::EnableVideoRewardsMarket && GlobalVars::EnableVideoRewardsDaily && Main::pm()->CanWatchVideos();
}

}  // namespace game
