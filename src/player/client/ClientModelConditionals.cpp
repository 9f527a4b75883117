/*
 * Tracks sales that start once their conditions are met, with m_conditionalInfos holding the
 * progress by sale hash. InitConditionals matches that map to the configured sales, and the Update
 * methods record progress and save it. CheckConditionalSaleStatus starts the sales that are ready
 * and shows one of them, or keeps its hash in m_pendingTargetConditionalHash for a later call. A
 * started sale gets an end date and leaves the map, which ends its tracking.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/gameconfig/GameConfig.h"
#include "core/collections/RemoveKeysIf.h"
#include "core/log/DBG.h"
#include "engine/Math.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerOffers.h"
#include "services/analytics/events/StoreEvents.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/manager/WinMgrOpenings.h"

// Sales that begin when the player has done something.
namespace game {

namespace {

// Runs the step for each tracked sale, and saves at once if any says that it has changed.
template <class Step>
void ChangeConditionals(ConditionalInfo::Map& infos, Step step) {
    bool hasChanged = false;
    // The |= doesn't short-circuit, so the step still runs for the remaining sales after one has
    // changed.
    for (auto& [hash, info] : infos) hasChanged |= step(info);
    if (hasChanged) Main::SavePlayerModelImmediate();
}

// A hash that the order doesn't know comes before all others.
std::string FirstSaleToShow(const std::vector<std::string>& hashes) {
    const std::vector<std::string> order = PromoConfig::GetSortedSaleHashes();
    // The lowest place wins: of hashes at places 2 and 0 the latter is taken, but an unlisted one
    // counts as -1 and beats both. The list must not be empty, since the result is dereferenced;
    // CheckConditionalSaleStatus returns before that can happen.
    return *std::ranges::min_element(hashes, {}, [&order](const std::string& hash) {
        const auto place = std::ranges::find(order, hash);
        return place == order.end() ? -1 : place - order.begin();
    });
}

void ShowConditionalSale(const std::string& hash) {
    WinMgr::ShowPromoWin({.closeCallBack = WinMgr::AfterOffer(WinMgr::ShowEventWin), .displaySaleHash = hash});
    if (PromoWinController* window = WinMgr::promoWin(Load::Never)) window->Reinit();
    if (const auto* sale = Main::gameConfig().conditionalSaleConfigs.Find(hash))
        Analytics::GetEvent<MultiwinEvent>().Open(MultiwinEvent::TabGroup::sales, MultiwinEvent::Source::targeted_popup,
                                                  (*sale)->GetSplashURL(), (*sale)->GetPackageId());
}

}  // namespace

void ClientModel::InitConditionals() {
    const GameConfig::Offers& sales = Main::gameConfig().conditionalSaleConfigs;
    RemoveKeysIf(m_conditionalInfos, [&sales](const std::string& hash) { return !sales.ContainsKey(hash); });
    for (const auto& [hash, sale] : sales) {
        // An end date after the epoch means that the sale has already been started, even if it has
        // since run out. Dropping its progress keeps ActivateConditionalSales from starting it
        // again, as that needs an entry here.
        const bool wasActivated = sale->endDate > FromEpochMilliseconds(0);
        if (wasActivated)
            m_conditionalInfos.Remove(hash);
        else
            AddConditionalInfo(hash);
    }
    // Runs after the loop above, so that entries added there are prepared too.
    for (auto& [hash, info] : m_conditionalInfos) info.InitAdditionalData();
}

void ClientModel::InitMinCrownThresholdConditionals() {
    for (auto& [hash, info] : m_conditionalInfos) info.InitMinCrownThreshold();
}

void ClientModel::UpdateFulfillSessionAmount() {
    for (auto& [hash, info] : m_conditionalInfos) info.UpdateFulfillSessionAmount();
}

void ClientModel::UpdateConditional(ConditionalID condition, int32_t amount, std::string_view extraData) {
    ChangeConditionals(m_conditionalInfos, [&](ConditionalInfo& info) {
        if (!info.ContainsCondition(condition, extraData)) return false;
        DBG::LogNonShipbuild(TextFormat::Format(
            R"([ConditionalSales] Updating conditional sale for condition "{0}" and extraData "{1}" with amount {2})",
            ToText(condition), extraData, amount));
        info.Update(condition, amount, extraData);
        return true;
    });
}

void ClientModel::UpdateConditional(ConditionalID condition, int32_t comparisonValue) {
    ChangeConditionals(m_conditionalInfos, [&](ConditionalInfo& info) {
        if (!info.ContainsCondition(condition)) return false;
        info.Update(condition, comparisonValue);
        return true;
    });
}

void ClientModel::UpdateCurrentPackageId(std::string_view packageId) {
    ChangeConditionals(m_conditionalInfos, [packageId](ConditionalInfo& info) {
        bool hasChanged = false;
        // Goes through all targets instead of stopping at the first match, as several may refer to
        // the same package.
        for (ConditionalData& target : info.GetTargets()) {
            if (target.target != ConditionalID::PackageExpired ||
                PromoConfig::GetCurrentPackageIdByTargetId(target.extraData) != packageId)
                continue;
            target.currentPackageId = packageId;
            hasChanged = true;
        }
        return hasChanged;
    });
}

// Starts the sales whose conditions are met, and returns their hashes. From now on they run here, whatever the server
// says.
std::vector<std::string> ClientModel::ActivateConditionalSales() {
    std::vector<std::string> activated;
    for (const auto& [hash, sale] : Main::gameConfig().conditionalSaleConfigs) {
        const ConditionalInfo* info = GetConditionalInfo(hash);
        if (sale->IsRunning() || !info || !info->HasMetConditionals()) continue;
        const double end = Main::getUnwarpedTime() + sale->targetDuration;
        // The clock and the duration are in seconds, the end date in milliseconds: an end of
        // 5000.25 becomes 5000250. It is set without waiting for the server, whose answer is only
        // logged.
        sale->endDate = FromEpochMilliseconds(engine::RoundTowardZero<int64_t>(end * 1000));
        // The info pointer must not be used after this, because its entry is gone.
        m_conditionalInfos.Remove(hash);
        ServerHVMREST::ActivateSale(hash, OnActivateSaleComplete);
        activated.push_back(hash);
    }
    return activated;
}

bool ClientModel::CheckConditionalSaleStatus(bool bypassRailsCheck) {
    std::vector<std::string> hashes = ActivateConditionalSales();
    // A hash put off earlier competes with the newly started sales. Emptying the field keeps it
    // from being offered again once it has had its turn.
    if (!m_pendingTargetConditionalHash.empty()) hashes.push_back(std::exchange(m_pendingTargetConditionalHash, {}));
    if (hashes.empty()) return false;
    if (!MayOfferPopUp(bypassRailsCheck)) {
        // Only the foremost hash is remembered. If three sales start while no pop-up is allowed,
        // all three run, but just one is kept for showing later.
        m_pendingTargetConditionalHash = FirstSaleToShow(hashes);
        return false;
    }
    ShowConditionalSale(FirstSaleToShow(hashes));
    return true;
}

void ClientModel::OnActivateSaleComplete(bool success) {
    DBG::Log("ActivateSale status: {0}", DBG::INFO, DBG::Player, success ? "True" : "False");
}

}  // namespace game
