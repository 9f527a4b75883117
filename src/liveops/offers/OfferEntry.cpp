/*
 * Gathers what the window of offers can list, sorts it into rows under headings, and picks the row
 * to open by default. An entry holds just a kind and a hash, and looks its offer up in the game
 * configuration at each question, so an answer can change after a sync. OfferRow::List gathers and
 * groups the valid entries; OfferRow::Choose then works on those rows and on the view counts in
 * the player model. When no row qualifies, Choose resets the counts, saves the player and tries
 * once more.
 */
#include "liveops/offers/OfferEntry.h"

#include <algorithm>
#include <array>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/StoreSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/random/UtilRandom.h"
#include "liveops/events/passes/TreasurePasses.h"
#include "liveops/merchant/TravelingMerchantConfig.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "liveops/offers/ConfigEventConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/SpecialDealConfig.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/offers/windows/PromoWinController.h"
#include "player/PlayerModel.h"

namespace game {

using Kind = OfferEntry::Kind;
using Group = OfferEntry::Group;

namespace {

constexpr int32_t DEAL_PRIORITY = 99;

// The bundle picture needs a package without spells. A missing deal or package gets the same
// picture as a package with spells.
std::string PictureOfDeal(const SpecialDealConfig* deal) {
    const SpecialDealHelperConfig* package = deal ? deal->Package() : nullptr;
    return package && package->spells.empty() ? "saleslot_bundle" : "saleslot_trooptactic";
}

// Returns none for categories that the window doesn't list. Emergencies are shown above all headings.
std::optional<Group> GroupOf(PopupCategory category) {
    switch (category) {
        case PopupCategory::CONFIG:
            return Group::EVENTS;
        case PopupCategory::INFO:
        case PopupCategory::RELEASE_NOTES:
            return Group::ANNOUNCEMENTS;
        case PopupCategory::EMERGENCY:
            return Group::NONE;
        case PopupCategory::SALE_TARGETED:
        case PopupCategory::SALE_DAILY:
        case PopupCategory::SALE_ONE_OFF:
        case PopupCategory::AGE_UP_DEAL:
            return Group::SALES;
        default:
            return std::nullopt;
    }
}

// The entries come in the order of gathering, which the window keeps within each group;
// OfferRow::List puts the groups themselves in order.
std::vector<std::pair<Group, OfferEntry>> GatherEntries() {
    std::vector<std::pair<Group, OfferEntry>> entries;
    // Each entry passes through here, so what has ended or can't be had any more never reaches the
    // window.
    const auto add = [&entries](Group group, OfferEntry entry) {
        if (entry.IsValid()) entries.emplace_back(group, std::move(entry));
    };
    std::vector<OfferEntry> sales;
    for (const std::string& hash : PromoConfig::GetSortedPromoHashes()) {
        const auto* promotion = Main::gameConfig().promoConfigs.Find(hash);
        const auto group = promotion ? GroupOf((*promotion)->category) : std::nullopt;
        // Promotions filed under sales wait in `sales`, so that they are sorted together with the
        // real sales. Those of other groups keep the order of the sorted hashes.
        if (group == Group::SALES)
            sales.push_back({Kind::Promotion, hash});
        else if (group)
            add(*group, {Kind::Promotion, hash});
    }
    for (const std::string& hash : PromoConfig::GetSortedSaleHashes()) sales.push_back(OfferEntry::OfSale(hash));
    // The hash "0" means that there is no age-up deal.
    if (GlobalVars::AgeUpDealHash != "0") sales.push_back(OfferEntry::OfSale(GlobalVars::AgeUpDealHash));
    // Has to come before the sort, which dereferences Find() and would meet a null pointer for an
    // offer that is gone.
    std::erase_if(sales, [](const OfferEntry& sale) { return !sale.Find(); });
    // The sort is stable: at the same place, promotions stay before sales, and sales before the
    // age-up deal.
    std::ranges::stable_sort(sales, {}, [](const OfferEntry& sale) { return PromoConfig::GetPlace(*sale.Find()); });
    for (OfferEntry& sale : sales) add(Group::SALES, std::move(sale));
    // The special deal and the treasure pass are added after the sorted sales, so they stand at
    // the end of that group whatever their priority.
    if (const int32_t deal = SpecialDealMgr::GetCurrentDealID(); deal != SpecialDealMgr::NO_DEAL)
        add(Group::SALES, OfferEntry::OfDeal(deal));
    if (GlobalVars::TreasurePassPromoWinActive)
        add(Group::SALES, {Kind::TreasurePass, PromoWinController::TREASURE_PASS_HASH});
    if (GlobalVars::TravelingMerchantIsActive)
        add(Group::EVENTS, {Kind::TravelingMerchant, GlobalVars::TravelingMerchantHash});
    if (Main::gameConfig().supplyDropEventPromoConfig)
        add(Group::EVENTS, {Kind::SupplyDrop, GlobalVars::SupplyDropHash});
    return entries;
}

// --- the choice of an entry

int32_t ViewsOf(const OfferEntry& entry) {
    return Main::pm()->GetPromoWinViewCount(entry.hash);
}

// An announcement may be filed under the sales, but doesn't open by itself there.
bool IsAnnouncedSale(const OfferRow& row) {
    return row.group == Group::SALES && row.entry.kind == Kind::Promotion;
}

// Validity is checked again, as an offer may have run out since the rows were made. The limit is
// exclusive: with mostViews 3, an entry seen twice still qualifies and one seen three times
// doesn't. The treasure pass is listed but never opens by default.
std::vector<OfferEntry> FindCandidates(const std::vector<OfferRow>& rows, Group group, int32_t mostViews) {
    std::vector<OfferEntry> candidates;
    for (const OfferRow& row : rows)
        if (!row.isHeading && row.group == group && row.entry.kind != Kind::TreasurePass && !IsAnnouncedSale(row) &&
            row.entry.IsValid() && ViewsOf(row.entry) < mostViews)
            candidates.push_back(row.entry);
    return candidates;
}

std::optional<OfferEntry> PickLeastSeen(std::vector<OfferEntry> candidates, const std::string& shownLast) {
    // A lone candidate stays even if it was shown last; otherwise its group would come up empty.
    if (candidates.size() > 1)
        std::erase_if(candidates, [&](const OfferEntry& entry) { return entry.hash == shownLast; });
    std::optional<OfferEntry> best;
    for (OfferEntry& entry : candidates) {
        // Pairs compare the views first and the priority only at equal views: (1, 50) wins over
        // (2, 10).
        const std::pair place(ViewsOf(entry), entry.GetPriority());
        const std::pair bestPlace = best ? std::pair(ViewsOf(*best), best->GetPriority()) : place;
        // The first entry is taken at once, without a draw. On a full tie, chance decides whether
        // the later entry replaces the earlier one.
        if (!best || place < bestPlace || (place == bestPlace && Util::RandomRange(0, 2) == 0)) best = std::move(entry);
    }
    return best;
}

std::optional<OfferEntry> ChooseByGroup(const std::vector<OfferRow>& rows, const std::string& shownLast) {
    // A later group gets its turn only when the earlier ones have no candidate left, however few
    // views its own entries have.
    for (const auto& [group, mostViews] :
         {std::pair(Group::SALES, GlobalVars::PROMO_TARGET_NUM_VIEW_SALES),
          std::pair(Group::EVENTS, GlobalVars::PROMO_TARGET_NUM_VIEW_EVENTS),
          std::pair(Group::ANNOUNCEMENTS, GlobalVars::PROMO_TARGET_NUM_VIEW_ANNOUNCEMENTS)})
        if (auto entry = PickLeastSeen(FindCandidates(rows, group, mostViews), shownLast)) return entry;
    return std::nullopt;
}

}  // namespace

bool OfferEntry::IsAgeUpDeal() const {
    // The test against "0" keeps a sale whose hash happens to be "0" from passing for the deal
    // while there is none.
    return IsSale() && GlobalVars::AgeUpDealHash != "0" && hash == GlobalVars::AgeUpDealHash;
}

int32_t OfferEntry::GetDealId() const {
    // A hash that isn't a number also gives NO_DEAL, and IsValid then refuses the entry.
    return IsSpecialDeal() ? Util::ParseInt(hash, SpecialDealMgr::NO_DEAL) : SpecialDealMgr::NO_DEAL;
}

std::shared_ptr<PromoConfig> OfferEntry::Find() const {
    const GameConfig& config = Main::gameConfig();
    switch (kind) {
        case Kind::Sale:
            // The age-up deal has its own slot in the configuration, so it is told apart by its
            // hash before the search among the sales.
            return IsAgeUpDeal() ? config.ageUpDealConfig : PromoConfig::FindSale(hash);
        case Kind::SupplyDrop:
            return config.supplyDropEventPromoConfig;
        case Kind::TreasurePass:
            return config.treasurePassPromoConfig;
        case Kind::Promotion: {
            const auto* promotion = config.promoConfigs.Find(hash);
            return promotion ? *promotion : nullptr;
        }
        default:
            return nullptr;
    }
}

double OfferEntry::GetSecondsLeft() const {
    const auto& visit = Main::gameConfig().travelingMerchantConfig;
    // The merchant and the special deal have no PromoConfig, so their time must be found before
    // Find() is asked.
    if (kind == Kind::TravelingMerchant) return visit ? visit->GetSecondsLeft() : -1;
    if (IsSpecialDeal()) return Main::pm()->GetSpecialDealExpireTime() - Main::getUnwarpedTime();
    const auto offer = Find();
    return offer ? offer->GetSecondsLeft() : -1;
}

bool OfferEntry::IsValid() const {
    // GetDealId gives NO_DEAL for all other kinds, which therefore fall through. A special deal is
    // valid only while its number is the current one.
    if (const int32_t deal = GetDealId(); deal != SpecialDealMgr::NO_DEAL)
        return deal == SpecialDealMgr::GetCurrentDealID();
    if (IsSpecialDeal()) return false;
    if (kind == Kind::TravelingMerchant) return GlobalVars::TravelingMerchantIsActive;
    // The pass is judged by whether there are passes left to buy; its time left and its
    // configuration event aren't looked at.
    if (kind == Kind::TreasurePass) return Find() && Util::GetNumUnpurchasedTreasurePasses() > 0;
    const auto offer = Find();
    // Less than one second left counts as ended: 0.9 is refused, 1.0 passes. An offer without a
    // configuration event passes that test, as an empty id counts as active.
    if (!offer || offer->GetSecondsLeft() < 1 || !ConfigEventConfig::IsConfigEventActive(offer->configEventId))
        return false;
    if (offer->IsAdvancementRewards() && !AdvancementRewardsConfig::IsForPlayer(*offer)) return false;
    // Promotions and the supply drop need nothing more. A sale must still be open to purchase,
    // except for the age-up deal, which isn't kept among the sales.
    return !IsSale() || IsAgeUpDeal() || PromoConfig::CanBuySale(hash);
}

int32_t OfferEntry::GetPriority() const {
    if (IsSpecialDeal()) return DEAL_PRIORITY;
    const auto offer = kind == Kind::TravelingMerchant ? Main::gameConfig().ageUpDealConfig : Find();
    if (!offer) return 0;
    // Lower comes first, so the added 1 lets sales and promotions win at equal settings: with
    // priority 5, a sale gives 5 and a supply drop 6.
    return kind == Kind::Sale || kind == Kind::Promotion ? offer->priority : offer->priority + 1;
}

std::string OfferEntry::GetTitle() const {
    if (kind == Kind::TravelingMerchant) return MiscMessageMgr::GetWithLoc("traveling_merchant_tab_title");
    if (IsSpecialDeal()) {
        const SpecialDealConfig* deal = SpecialDealConfig::Get(GetDealId());
        return deal ? deal->GetTitleLabel() : std::string();
    }
    const auto offer = Find();
    return offer ? offer->GetTitle() : std::string();
}

std::string OfferEntry::GetId() const {
    // Indexed by the value of Kind, so the names must follow the order of its enumerators:
    // Kind::Sale is 1 and gives "sale". A new kind needs a name at the same position.
    constexpr const char* NAMES[] = {"promotion",          "sale",        "special_deal",
                                     "traveling_merchant", "supply_drop", "treasure_pass"};
    const auto offer = Find();
    return offer && !offer->saleId.empty() ? offer->saleId : NAMES[static_cast<size_t>(kind)];
}

std::string OfferEntry::GetPicture() const {
    if (kind == Kind::TravelingMerchant) return "saleslot_merchant";
    if (IsSpecialDeal()) return PictureOfDeal(SpecialDealConfig::Get(GetDealId()));
    const auto offer = Find();
    return offer && !offer->GetSlotSprite().empty() ? offer->GetSlotSprite() : "saleslot_default";
}

std::vector<OfferRow> OfferRow::List() {
    const auto entries = GatherEntries();
    std::vector<OfferRow> rows;
    for (const Group group : {Group::NONE, Group::SALES, Group::EVENTS, Group::ANNOUNCEMENTS}) {
        const size_t heading = rows.size();
        if (group != Group::NONE) rows.push_back({group, true, {}});
        for (const auto& [own, entry] : entries)
            if (own == group) rows.push_back({group, false, entry});
        // Takes the heading back if nothing followed it. With 3 rows before, the heading has index
        // 3; a size of 4 after the loop means that the group is empty.
        if (group != Group::NONE && rows.size() == heading + 1) rows.pop_back();
    }
    return rows;
}

std::optional<OfferEntry> OfferRow::Choose(const std::vector<OfferRow>& rows, const std::string& shownLast) {
    if (auto entry = ChooseByGroup(rows, shownLast)) return entry;
    // Without rows, a reset couldn't produce a candidate, so the counts are left alone.
    if (rows.empty()) return std::nullopt;
    Main::pm()->ResetPromoWinViews();
    Main::SavePlayerModel();
    // May still find nothing, for example if the treasure pass is the only entry.
    return ChooseByGroup(rows, shownLast);
}

}  // namespace game
