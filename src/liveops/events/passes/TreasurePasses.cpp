/*
 * Keeps the offers in the game config in step with the server and answers which of them the player
 * can still buy. A sync first files new offers, then removes the ended ones by hash; if either
 * changed something, it rebuilds the list of known hashes, refreshes open windows and places the
 * dock. Owned passes stay in the config and are filtered out at each query, so a purchase changes
 * the answers without a sync.
 */
#include "liveops/events/passes/TreasurePasses.h"

#include <algorithm>
#include <memory>

#include "app/Main.h"
#include "app/simulation/MainFeatureObjects.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "liveops/events/passes/TreasurePassEventConfig.h"
#include "liveops/events/passes/windows/CrownPassWinController.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrHiding.h"

namespace game {

std::vector<const TreasurePassEventConfig*> Util::GetPrioritizedListOfTreasurePassConfig() {
    std::vector<const TreasurePassEventConfig*> offers;
    for (const auto& [id, offer] : Main::gameConfig().treasurePassEventConfigs)
        if (!Main::pm()->sm.HasDailyLoginBonus(id)) offers.push_back(offer.get());
    // The sort is stable, so offers of equal priority keep the order of the config. The pointers
    // belong to the config and must not be kept across a sync, which may replace or remove their
    // offers.
    std::ranges::stable_sort(offers, {}, &TreasurePassEventConfig::priority);
    return offers;
}

const TreasurePassEventConfig* Util::GetHighestPriorityTreasurePassConfig() {
    const auto offers = GetPrioritizedListOfTreasurePassConfig();
    return offers.empty() ? nullptr : offers.front();
}

int32_t Util::GetNumUnpurchasedTreasurePasses() {
    return static_cast<int32_t>(GetPrioritizedListOfTreasurePassConfig().size());
}

bool Util::RemoveTreasurePassHashes(const JsonValue& hashes) {
    std::vector<std::string> ended;
    // The ids are collected first, because removing an entry inside this loop would disturb the
    // map it walks.
    for (const auto& [id, offer] : Main::gameConfig().treasurePassEventConfigs)
        if (std::ranges::count(hashes.Items(), JsonValue(offer->dataHash)) > 0) ended.push_back(id);
    for (const std::string& id : ended) Main::gameConfig().treasurePassEventConfigs.Remove(id);
    return !ended.empty();
}

namespace {

// Handles purchases that complete after a restart, when no window is waiting for them.
void AwaitLatePurchases(const std::shared_ptr<const TreasurePassEventConfig>& offer) {
    const int storeId = offer->GetStoreId();
    if (storeId < 0) return;
    // The callback holds its own share of the offer, so a purchase can still be settled after a
    // sync has replaced or removed it.
    PurchaseMgr::RegisterPurchaseCallback(
        PurchaseMgr::GetItemStoreStringId(storeId),
        [offer](const StorePurchase& bought) { CrownPassWinController::HandlePurchaseSuccess(*offer, bought); }, {});
}

bool FileTreasurePassOffers(const JsonValue& records) {
    auto& offers = Main::gameConfig().treasurePassEventConfigs;
    bool hasNew = false;
    for (const JsonValue& record : records.Items()) {
        if (!record.Has("id")) continue;
        auto offer = std::make_shared<const TreasurePassEventConfig>(TreasurePassEventConfig::GetByServer(record));
        AwaitLatePurchases(offer);
        // The id is copied before the offer is moved; read within the same call, it might be taken
        // from an emptied pointer.
        const std::string id = offer->id;
        offers.Set(id, std::move(offer));
        // An offer that replaces one of the same id counts as new too, so that open windows show
        // its changed data.
        hasNew = true;
    }
    return hasNew;
}

void ListTreasurePassHashes() {
    GlobalVars::TreasurePassHashes.clear();
    for (const auto& [id, offer] : Main::gameConfig().treasurePassEventConfigs)
        GlobalVars::TreasurePassHashes.push_back(offer->dataHash);
}

void RefreshTreasurePassWindows(const PlayerModel& player) {
    if (Main::gameConfig().treasurePassEventConfigs.Count() == 0 && !player.sm.HasDailyLoginBonus())
        WinMgr::HideCrownPassWin();
    else if (auto* window = WinMgr::crownPassWin(Load::Never))
        window->Reinit();
    if (Util::GetNumUnpurchasedTreasurePasses() > 0) return;
    if (WinMgr::IsActive(WindowId::marketWin)) WinMgr::HideMarketAndCancelPurchases(true);
    if (WinMgr::IsActive(WindowId::purchaseCrownWin)) WinMgr::HidePurchaseCrowns();
}

}  // namespace

void TreasurePasses::Sync(PlayerModel& player, const JsonValue& reply) {
    if (!GlobalVars::CrownPassEnabled) return;
    const bool hasNew = FileTreasurePassOffers(reply["crown_pass_events"]);
    const bool hasEnded = Util::RemoveTreasurePassHashes(reply["remove_treasure_pass_hashes"]);
    // Stands before the early return because a purchase can use up the last offer without this
    // reply bringing any change.
    if (Util::GetNumUnpurchasedTreasurePasses() == 0) player.RemovePopupInfo(PromoWinController::TREASURE_PASS_HASH);
    if (!hasNew && !hasEnded) return;
    ListTreasurePassHashes();
    player.CleanUpTreasurePassIds();
    RefreshTreasurePassWindows(player);
    if (GlobalVars::isWorldFinishedPopulating) Main::PlaceCrownDock();
}

SYNC_READER(TREASURE_PASSES, [](const SyncReply& reply) { TreasurePasses::Sync(reply.pm, reply.data); });

}  // namespace game
