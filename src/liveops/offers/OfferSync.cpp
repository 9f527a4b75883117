/*
 * Brings the offers of the game configuration in line with the server's reply to a sync. An
 * OfferReply lives for one reply: its steps file new offers by hash, drop the ended ones, and
 * refresh the lists of hashes in GlobalVars. On the way they note in two flags whether anything
 * has changed and whether there are new splashes; the end of the run uses these to clean up the
 * player's records, rebuild the window and fetch pictures. The steps depend on their order. Keys
 * that the reply lacks mostly leave the known state as it is.
 */
#include "liveops/offers/OfferSync.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "config/settings/EventsSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "liveops/events/passes/TreasurePasses.h"
#include "liveops/offers/CrownSaleInfoConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SalePurchase.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "liveops/rails/MainFirstTime.h"
#include "liveops/store/PurchaseMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "player/session/SyncReaders.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WinMgrQueries.h"

namespace game {
namespace {

using Offers = GameConfig::Offers;
using Hashes = std::vector<std::string>;

Hashes KeysOf(const Offers& offers) {
    Hashes keys;
    for (const auto& [hash, offer] : offers)
        if (hash != PromoWinController::EVENT_PASS_HASH) keys.push_back(hash);  // the client's own
    return keys;
}

// Keeps local progress that is ahead of the server, which may not know yet of a purchase or of a sale that has started.
void KeepProgress(const PromoConfig& known, PromoConfig& offer) {
    // If the player is at step 2 of a sale and the server still says 1, the new record starts at
    // 2.
    offer.curSaleIdx = std::max(offer.curSaleIdx, known.curSaleIdx);
    if (known.chargeUpConfig && offer.chargeUpConfig)
        offer.chargeUpConfig->currentPoints =
            std::max(offer.chargeUpConfig->currentPoints, known.chargeUpConfig->currentPoints);
    // With a target duration the end date can move later but not earlier. For other offers the
    // server's date replaces the known one, so it may shorten them.
    if (offer.targetDuration > 0) offer.endDate = std::max(offer.endDate, known.endDate);
}

class OfferReply {
  public:
    OfferReply(PlayerModel& pm, const JsonValue& data) : m_pm(pm), m_data(data), m_config(Main::gameConfig()) {}

    // Removal follows all the filing, so a hash that is both sent and removed in one reply ends up
    // removed. The window order comes after that, because its rebuild depends on the changes noted
    // by the steps before it.
    void Apply() {
        TakePromotions();
        TakeSupplyDrop();
        TakeSales();
        TakeAgeUpDeal();
        RemoveEnded();
        if (m_hasChanged) {
            m_pm.CleanUpPromoInfos();
            m_pm.CleanUpSaleInfos();
        }
        PromoConfig::SetHashLists();
        TakeWindowOrder();
        TakeCrownSale();
        if (m_hasNewSplashes) Main::GetPromoSplashes();
    }

  private:
    using Read = std::shared_ptr<PromoConfig> (*)(const JsonValue& record, const std::string& hash);
    static std::shared_ptr<PromoConfig> ReadPlain(const JsonValue& record, const std::string&) {
        return PromoConfig::GetByServer(record);
    }

    // Returns the hashes of those that are new or replaced.
    Hashes File(Offers& offers, const JsonValue& records, Read read) {
        Hashes filed;
        for (const JsonValue& record : records.Items()) {
            const std::string hash = record["dataHash"].ToText();
            // A record without a hash, or one that can't be read, is skipped; an offer already
            // known by that hash stays untouched.
            const auto offer = hash.empty() ? nullptr : read(record, hash);
            if (!offer) continue;
            // Progress has to be carried over before Set puts the new offer in the known one's
            // place.
            if (const auto* known = offers.Find(hash)) KeepProgress(**known, *offer);
            offers.Set(hash, offer);
            filed.push_back(hash);
        }
        // Adds to the flag instead of setting it, since File runs several times in a sync and an
        // empty list mustn't undo an earlier find.
        m_hasNewSplashes |= !filed.empty();
        return filed;
    }

    // Returns whether the record is the promotion of the treasure pass. It is stored separately, and skipped until the
    // player has been introduced to the passes.
    bool TakeTreasurePass(const JsonValue& record) {
        if (!GlobalVars::CrownPassEnabled || record["buttonURL"].ToText() != "crownPassInfoWin") return false;
        // If this fails, the record is still reported as the pass, so that it doesn't turn up as
        // an ordinary promotion.
        if (m_pm.GetTotalStat(TagEnum::STAT_FTUE_CROWN_PASS_INTRO) > 0 && Util::GetNumUnpurchasedTreasurePasses() > 0) {
            m_config.treasurePassPromoConfig = PromoConfig::GetByServer(record);
            GlobalVars::TreasurePassPromoWinActive = m_config.treasurePassPromoConfig != nullptr;
            m_hasNewSplashes = true;
        }
        return true;
    }

    void TakePromotions() {
        const JsonValue& records = m_data["popup_event"];
        // A missing key keeps the treasure pass. Any other value clears it first, so it lasts only
        // if this reply brings it again.
        if (records.IsNull()) return;
        m_config.treasurePassPromoConfig = nullptr;
        GlobalVars::TreasurePassPromoWinActive = false;
        if (!records.IsList()) return;
        JsonValue plain = JsonValue::MakeList();
        for (const JsonValue& record : records.Items())
            if (!TakeTreasurePass(record)) plain.Append(record);
        // Ordinary promotions that the reply leaves out aren't dropped here; that takes their hash
        // in "remove_popup_hashes".
        const Hashes added = File(m_config.promoConfigs, plain, ReadPlain);
        GlobalVars::PromoHashes = KeysOf(m_config.promoConfigs);
        if (Player* player = Main::player()) player->PopupEventsAdded(added);
        // This sets the flag rather than adding to it, which works only because the step runs
        // first. Moved further down, it would wipe the changes found by others.
        m_hasChanged = !added.empty();
    }

    void TakeSupplyDrop() {
        const JsonValue& events = m_data["supplydrop_event"];
        if (!events.IsList()) return;
        // Starts as null, so a list without a usable record ends the known supply drop. Of several
        // usable records, the last decides.
        std::shared_ptr<PromoConfig> offer;
        for (const JsonValue& record : events.Items())
            if (record.Has("dataHash") && record.Has("popupTitle"))
                offer = PromoConfig::GetSupplyDropFromServer(record);
        m_hasNewSplashes |= offer != nullptr;
        m_config.supplyDropEventPromoConfig = std::move(offer);
    }

    void TakeSales() {
        if (!GlobalVars::EnableSaleSystem) {
            GlobalVars::saleActive = false;
            return;
        }
        // Skipped during a purchase, as the reply may include it already. The next sync sends the same records again.
        if (SalePurchase::IsPayingCrowns() || PurchaseMgr::IsInPurchase()) return;
        bool hasChanged = false;
        for (const char* key : {"sale_event", "charge_up_events"}) {
            if (!m_data.Has(key)) continue;
            const Hashes filed = File(m_config.saleConfigs, m_data[key], ReadPlain);
            hasChanged |= !filed.empty();
        }
        const JsonValue& advancement = m_data["advancement_reward_event"];
        if (advancement["dataHash"].IsText()) {
            // Wrapped in a list of one, so that File can treat it like the other sales, but with
            // its own reader.
            JsonValue records = JsonValue::MakeList();
            records.Append(advancement);
            GlobalVars::AdvancementRewardHash = advancement["dataHash"].ToText();
            hasChanged |= !File(m_config.saleConfigs, records, [](const JsonValue& record, const std::string&) {
                               return PromoConfig::GetAdvancementRewardsFromServer(record);
                           }).empty();
        }
        GlobalVars::SaleHashes = KeysOf(m_config.saleConfigs);
        if (hasChanged) {
            m_hasChanged = true;
            if (WinMgr::IsAttackHistoryWinInit()) AttackHistoryWinController::SetInboxDirty();
        }
        if (m_data["user_sale_purchases"].IsMap()) m_pm.sm.LoadPurchaseCounts(m_data["user_sale_purchases"]);
        const Hashes conditional = File(m_config.conditionalSaleConfigs, m_data["conditional_sales"],
                                        &PromoConfig::GetConditionalSaleByServer);
        GlobalVars::ConditionalSaleHashes = KeysOf(m_config.conditionalSaleConfigs);
        m_hasChanged |= !conditional.empty();
        // Runs even when no conditional sale was filed, unless the step has returned early above.
        m_pm.InitConditionals();
    }

    void TakeAgeUpDeal() {
        const std::string hash = m_data["age_up_deal"]["dataHash"].ToText();
        // The deal isn't exchanged while it is being bought, and one already taken in isn't read
        // again. The test for the last purchase keeps a deal from coming back while the server
        // still sends it.
        if (!GlobalVars::AgeUpDealEnabled || PromoWinController::isPurchasingAUD || hash.empty() ||
            hash == GlobalVars::AgeUpDealHash || hash == m_pm.GetLastPurchasedAgeUpDeal())
            return;
        const auto deal = PromoConfig::GetAgeUpDealByServer(m_data["age_up_deal"]);
        // The hash and the configuration change together; an unreadable deal leaves both as they
        // were.
        if (!deal) return;
        m_config.ageUpDealConfig = deal;
        GlobalVars::AgeUpDealHash = hash;
        m_hasChanged |= PromoConfig::IsAgeUpDealActive();
        m_hasNewSplashes = true;
    }

    void Remove(const char* key, Offers& offers, Hashes& known) {
        for (const JsonValue& record : m_data[key].Items()) {
            const std::string hash = record.ToText();
            // Only offers that were really held count as a change, so a repeated removal doesn't
            // rebuild the window.
            if (!offers.Remove(hash)) continue;
            std::erase(known, hash);
            m_pm.RemovePopupInfo(hash);
            m_hasChanged = true;
        }
    }

    void RemoveEnded() {
        Remove("remove_popup_hashes", m_config.promoConfigs, GlobalVars::PromoHashes);
        // The player object is told of all the hashes in the list, including those that Remove
        // didn't find.
        if (m_data["remove_popup_hashes"].IsList() && Main::player()) {
            Hashes hashes;
            for (const JsonValue& hash : m_data["remove_popup_hashes"].Items()) hashes.push_back(hash.ToText());
            Main::player()->PopupEventsRemoved(hashes);
        }
        Remove("remove_conditional_sale_hashes", m_config.conditionalSaleConfigs, GlobalVars::ConditionalSaleHashes);
        Remove("remove_sale_hashes", m_config.saleConfigs, GlobalVars::SaleHashes);
        // One conditional sale is enough, but ordinary sales count only if they can be bought:
        // with three that can't and no conditional one, the flag is false.
        GlobalVars::saleActive = GlobalVars::EnableSaleSystem &&
                                 (m_config.conditionalSaleConfigs.Count() > 0 ||
                                  std::ranges::any_of(m_config.saleConfigs.Keys(), [](const std::string& hash) {
                                      return PromoConfig::CanBuySale(hash);
                                  }));
    }

    void TakeWindowOrder() {
        const JsonValue& numbers = m_data["window_order"];
        if (numbers.IsList()) {
            PromoConfig::Order order;
            for (const JsonValue& number : numbers.Items()) order.push_back(static_cast<PopupCategory>(number.ToInt()));
            // Compared before the move on the next line gives `order` away. The same order sent
            // again doesn't count as a change.
            m_hasChanged |= order != PromoConfig::GetWindowOrder();
            PromoConfig::SetWindowOrder(std::move(order));
        }
        // Sorts even if no order was sent, as offers may have come or gone. The window is rebuilt
        // afterwards, so that it sees the sorted lists.
        PromoConfig::SortHashes();
        if (m_hasChanged) WinMgr::ReinitPromoWin();
    }

    void TakeCrownSale() {
        const JsonValue& record = m_data["crown_sale_info"];
        if (record.IsMap()) {
            m_config.crownSaleInfoConfig =
                std::make_shared<const CrownSaleInfoConfig>(CrownSaleInfoConfig::GetByServer(record));
        } else if (const auto& known = m_config.crownSaleInfoConfig) {
            // The sale stays visible until its end date, but no longer adds crowns.
            auto emptied = std::make_shared<CrownSaleInfoConfig>();
            // The date must be copied before the assignment below, because `known` refers to the
            // very pointer that it replaces.
            emptied->endDate = known->endDate;
            m_config.crownSaleInfoConfig = std::move(emptied);
        } else {
            // With neither a record nor a known sale, the flag and the HUD are left alone.
            return;
        }
        GlobalVars::crownSaleActive = record.IsMap();
        // Load::Never may give null; then there is no HUD to update.
        if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->CheckForCrownSale();
    }

    PlayerModel& m_pm;
    const JsonValue& m_data;
    GameConfig& m_config;
    bool m_hasChanged = false, m_hasNewSplashes = false;
};

}  // namespace

void OfferSync::Apply(PlayerModel& pm, const JsonValue& data) {
    // While this is off, the whole reply is ignored, removals included.
    if (!isTakingPart) return;
    OfferReply(pm, data).Apply();
}

SYNC_READER(OFFERS, [](const SyncReply& reply) { OfferSync::Apply(reply.pm, reply.data); });

}  // namespace game
