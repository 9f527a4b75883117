#include <algorithm>

#include "app/Main.h"
#include "battle/campaign/CampaignMgr.h"
#include "battle/session/BattleConfig.h"
#include "battle/session/BattleMatchmaker.h"
#include "battle/session/BattleMgr.h"
#include "client/books/BookRows.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "player/PlayerModel.h"
#include "world/rules/BuyoutCalculator.h"

namespace client {
namespace {

using game::CampaignMgr;
using game::TagEnum;
using BattleRecord = game::BattleConsumptionHistory;

struct LootedResource {
    TagEnum resource;
    int32_t BattleRecord::*looted;
    bool BattleRecord::*hasStarBonus;
    int32_t (*starBonus)(int32_t defenderAge, const game::PlayerModel* attacker, int32_t stars);
};
const LootedResource LOOTED_RESOURCES[] = {
    {TagEnum::GOLD, &BattleRecord::goldLooted, &BattleRecord::goldBonus, game::GlobalVars::victoryGoldBonus},
    {TagEnum::FOOD, &BattleRecord::foodLooted, &BattleRecord::foodBonus, game::GlobalVars::victoryFoodBonus},
    {TagEnum::OIL, &BattleRecord::oilLooted, &BattleRecord::oilBonus, game::GlobalVars::victoryOilBonus}};

void NoteRoomForLoot(BookNotes& notes) {
    const game::PlayerModel& player = *game::Main::pm();
    for (const auto& [resource, looted, hasStarBonus, starBonus] : LOOTED_RESOURCES)
        notes["room:" + ToText(resource)] =
            std::max(0, player.GetTotalMaxStat(resource) - player.GetTotalStat(resource));
}

// The record is emptied on the way home, so its last entries stay in the notes.
void NoteBattle(BookNotes& notes) {
    const game::PlayerModel& player = *game::Main::pm();
    const BattleRecord& record = player.battleConsumptionHistory;
    // A raid that the server refuses neither costs nor brings anything.
    if (game::BattleMgr::ValidBattleData())
        std::erase_if(notes.numbers, [](const auto& note) {
            return note.first == "searchCost" || note.first.starts_with("loot:") || note.first.starts_with("bonus:");
        });
    for (const auto& [resource, looted, hasStarBonus, starBonus] : LOOTED_RESOURCES) {
        const int32_t bonus = record.*hasStarBonus ? starBonus(record.defenderAge, &player, record.starRating) : 0;
        if (const int32_t loot = record.*looted + bonus; loot > 0) notes["loot:" + ToText(resource)] = loot;
    }
    for (const auto& [resource, amount] : record.GetLeagueBattleRewards()) notes["bonus:" + ToText(resource)] = amount;
    if (record.findNextMatchCost > 0) notes["searchCost"] = record.findNextMatchCost;
    if (!game::Main::IsInAttackState()) return;
    notes["sawOpponent"] = 1;
    // What was missing for another search and has been bought is taken off the cost of the earlier ones.
    const double bought = notes.Get("searchCostNow") - record.findNextMatchCost;
    notes["searchCostNow"] = record.findNextMatchCost;
    if (bought > 0)
        notes["searchCrowns"] += game::BuyoutCalculator::ConvertResourcesToGems(static_cast<int32_t>(bought),
                                                                                game::GlobalVars::nextMatchCostKey);
}

// The loot is stored first, then the search is paid, and the league's bonus takes what room is left. If the opponent's
// city couldn't be loaded, the search costs nothing.
void AccountForBattle(const BookNotes& before, const BookNotes&, BookLedger& ledger) {
    ledger.Expect(TagEnum::GEMS, -before.Get("searchCrowns"), 0);
    for (const auto& [resource, looted, hasStarBonus, starBonus] : LOOTED_RESOURCES) {
        const std::string name = ToText(resource);
        const double room = before.Get("room:" + name);
        const double cost = resource == game::GlobalVars::nextMatchCostKey ? before.Get("searchCost") : 0;
        const double loot = std::min(before.Get("loot:" + name), room);
        const double gain = loot + before.Get("bonus:" + name), change = std::min(gain - cost, room);
        ledger.Expect(resource, change, before.Get("sawOpponent") > 0 ? change : std::min(gain, room));
    }
}

// It may begin on the way home from another battle, before the city is shown.
void NoteOwnCityBattle(BookNotes& notes) {
    const auto config = game::BattleMgr::GetBattleConfig();
    if (config && config->isAttackingRealPerson && config->playerId.id == game::Main::pm()->id())
        notes["foughtOwnCity"] = 1;
}

// It costs nothing if the city can't be loaded.
void AccountForOwnCityBattle(const BookNotes& before, const BookNotes&, BookLedger& ledger) {
    if (before.Get("foughtOwnCity") > 0) ledger.Expect(TagEnum::GEMS, -game::BattleMatchmaker::PRACTICE_COST, 0);
}

void NoteChest(BookNotes& notes) {
    notes["chestFull"] = game::Main::pm()->CanClaimStarBonus();
}

// Only the server knows what the chest holds.
void AccountForChest(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    if (before.Get("chestFull") <= now.Get("chestFull")) return;
    for (const auto& [resource, looted, hasStarBonus, starBonus] : LOOTED_RESOURCES)
        ledger.Expect(resource, 0, before.Get("room:" + ToText(resource)));
}

void NoteCampaignCrowns(BookNotes& notes) {
    for (int32_t level = 1; level <= CampaignMgr::GetNumCampaigns(); ++level)
        if (const TagEnum campaign = CampaignMgr::GetCampaign(level); CampaignMgr::HasClaimedReward(campaign))
            notes["campaignCrowns"] += CampaignMgr::GetCampaignCrownRewards(campaign);
}

void AccountForCampaignCrowns(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    ledger.Expect(TagEnum::GEMS, now.Get("campaignCrowns") - before.Get("campaignCrowns"));
}

void NoteCampaignAdvance(BookNotes& notes) {
    if (CampaignMgr::ShouldAdvanceCampaign())
        notes["advanceCrowns"] = CampaignMgr::GetCampaignCrownRewards(CampaignMgr::GetCurrentCampaign());
}

// Leaving a finished campaign by the map's own buttons pays nothing.
void AccountForCampaignAdvance(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    if (now.Get("advanceCrowns") == 0) ledger.Expect(TagEnum::GEMS, 0, before.Get("advanceCrowns"));
}

const BookRows BATTLE_ROWS = {{NoteRoomForLoot, AccountForBattle, NoteBattle},
                              {[](BookNotes&) {}, AccountForOwnCityBattle, NoteOwnCityBattle},
                              {NoteChest, AccountForChest},
                              {NoteCampaignCrowns, AccountForCampaignCrowns},
                              {NoteCampaignAdvance, AccountForCampaignAdvance}};

}  // namespace
}  // namespace client
