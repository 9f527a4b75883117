/*
 * Holds the table of gem payouts by age for the advancement rewards, finds the offer that sells
 * them and books a payout that the server has made. MakeConfig reads the table from the game's
 * config, and the payout queries look an age up in it. The offer itself comes from the general
 * sale configs, not from this table.
 */
#include "liveops/offers/AdvancementRewardsConfig.h"

#include <algorithm>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/offers/PromoConfig.h"
#include "liveops/offers/windows/WinMgrOffers.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/overlays/BubbleText.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"

namespace game {
namespace {

using AdvancementReward = AdvancementRewardsConfig::AdvancementReward;

// The member pointer picks the column, so both payouts share one search. The age must match
// exactly: with rows for 5 and 6, age 7 pays 0, as does a missing table. If an age occurs twice,
// the first row counts.
int32_t FindPayout(int32_t age, int32_t AdvancementReward::*payout) {
    const auto& table = Main::gameConfig().advancementRewards;
    if (!table) return 0;
    const auto row = std::ranges::find(table->rewards, age, &AdvancementReward::age);
    return row == table->rewards.end() ? 0 : (*row).*payout;
}

}  // namespace

AdvancementRewardsConfig AdvancementRewardsConfig::MakeConfig(const BXmlNodeIterator& nodes) {
    AdvancementRewardsConfig config;
    // Rows keep the order of the nodes, on which GetLastAvailableAge relies. A missing attribute
    // reads as 0.
    for (const BXmlNode& node : nodes)
        config.rewards.push_back(
            {Util::BXmlInt(node, "age", 0), Util::BXmlInt(node, "initial", 0), Util::BXmlInt(node, "upgrade", 0)});
    return config;
}

bool AdvancementRewardsConfig::HasPurchasedAdvancementReward() {
    return Main::pm() && Main::pm()->sm.GetCurrency(TagEnum::ADVANCEMENT_REWARDS) != 0;
}

bool AdvancementRewardsConfig::IsForPlayer(const PromoConfig& offer) {
    // Needs a player. The age must equal the target, so the offer stops being meant for players
    // once they move on to the next age.
    return offer.IsAdvancementRewards() && offer.IsRunning() && offer.eventTargetAge == Main::pm()->GetAge();
}

bool AdvancementRewardsConfig::HasActiveAdvancementRewardsSale() {
    return std::ranges::any_of(Main::gameConfig().saleConfigs.Values(),
                               [](const auto& sale) { return IsForPlayer(*sale); });
}

void AdvancementRewardsConfig::ShowSale() {
    // The return ends the search at the first offer of this kind, so at most one window opens;
    // without such an offer nothing happens.
    for (const auto& [hash, sale] : Main::gameConfig().saleConfigs)
        if (sale->IsAdvancementRewards())
            return WinMgr::ShowPromoWin({.displaySaleHash = hash, .shouldSendAnalytics = true});
}

int32_t AdvancementRewardsConfig::GetAgeUpBonus(int32_t age) {
    return FindPayout(age, &AdvancementReward::upgrade);
}

int32_t AdvancementRewardsConfig::GetInitialPurchasePayout(int32_t age) {
    return FindPayout(age, &AdvancementReward::initial);
}

int32_t AdvancementRewardsConfig::GetLastAvailableAge() {
    const auto& table = Main::gameConfig().advancementRewards;
    // Takes the last row, not the highest age, so the table has to list its ages in ascending
    // order. 0 means there is no table or it is empty.
    return table && !table->rewards.empty() ? table->rewards.back().age : 0;
}

void AdvancementRewardsConfig::HandleAdvancementRewardUpgrade(int32_t serverCrowns, EntityController& emissary) {
    PlayerModel& player = *Main::pm();
    // The payout is the rise of the server's total: 1250 against a known 1200 pays 50. It must be
    // worked out before SetServerStats below takes over the new total, or the difference would be
    // lost.
    const int32_t paid = serverCrowns - player.ServerCrowns();
    // Read before the stats change, so the event reports the wallet as it was without this payout.
    const int32_t wallet = player.GetTotalStat(TagEnum::GEMS);
    player.SetServerStats(serverCrowns, {});
    BubbleText::Fire("+" + std::to_string(paid) + UIMarkup::GetResourceTextIcon(TagEnum::GEMS), emissary);
    Analytics::EarnEvent({.action = "advancement_reward",
                          .category = "purchase",
                          .classification = "economy",
                          .currency = TagEnum::GEMS,
                          .objectName = "emissary",
                          .objectLevel = 1,
                          .paid_amount = paid,
                          .quantity = 1,
                          .wallet_size = wallet,
                          .cap = player.GetTotalMaxStat(TagEnum::GEMS)});
    player.SimAdd(TagEnum::PAID_GEMS, paid);
}

}  // namespace game
