/*
 * Supplies the texts, levels and analytics for training troops, on the ground and in the air, in
 * the shared queue window. Purchases and sales are not sent at once but summed up per kind in two
 * tallies, one for buying and one for selling. A sale first takes back units from the buying
 * tally, and only the rest goes into the other. OnDisable sends both tallies and empties them, so
 * each opening of the window starts from zero.
 */
#include "battle/training/windows/TrainTroopsWinController.h"

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WindowTypes.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

// --- texts

QueueWinController::Texts TrainTroopsWinController::GetTexts(const TrainingQueue::Housing& housing) const {
    // The queue's cap stat, not a single troop, decides between air and ground texts, so this
    // needs a queue.
    const bool isAir = GetQueue()->CapStat() == TagEnum::AIR_TROOPS;
    const char* now = isAir ? "air_capacity" : "traintroop_capacity";
    const char* afterTraining = isAir ? "train_airtroop_after_training" : "traintroop_after_training";
    return {housing.queued > 0 ? afterTraining : now, "traintroop_hint", "traintroop_hit_limit_title",
            "traintroop_hit_limit", "train_exceed_max_troops"};
}

// The armory unlocks the troops of the barracks; factory and airstrip unlock their own.
std::string TrainTroopsWinController::GetRequirementText(TagEnum kind) const {
    if (!TroopConfig::IsFactoryUnit(kind) && !TroopConfig::IsAir(kind)) {
        // The player may have no armory yet, in which case a general name from the texts takes the
        // place of the building's own.
        const EntityController::Ref armory = TagQuery::First(TagEnum::armory);
        return MiscMessageMgr::GetWithLoc(
            "traintroop_research_building", Util::GetBlacksmithRequirement(kind),
            armory ? armory->GetDisplayName() : MiscMessageMgr::GetWithLoc("blacksmith_postfix"));
    }
    const EntityController& building = *GetBuilding();
    // A troop that is already unlocked can still be missing from this building, and that gets a
    // different message from one that is still locked.
    return MiscMessageMgr::GetWithLoc(
        Main::pm()->IsTroopUnlocked(kind) ? "global_troop_not_available_here" : "global_building_required",
        Util::GetTroopFactoryRequirement(ToText(kind), building), building.GetDisplayName());
}

std::string TrainTroopsWinController::GetNoRoomText(TagEnum kind) const {
    return MiscMessageMgr::GetWithLoc(
        TroopConfig::IsAir(kind) ? "train_airtroop_queue_cap_error" : "traintroop_queue_cap_error",
        TroopConfig::GetDisplayName(kind), GetQueue()->HousingOf(kind));
}

int32_t TrainTroopsWinController::GetLevelOf(TagEnum kind) const {
    return TroopConfig::GetUpgradeLevel(kind);
}

// --- analytics

void TrainTroopsWinController::Tally(Tallies& tallies, TagEnum kind, Cost<TagEnum> price, int32_t quantity) {
    const PlayerModel& player = *Main::pm();
    // Wallet and cap are stored only with the first entry of a kind, and later changes leave them
    // alone.
    if (!tallies.ContainsKey(kind))
        tallies.Add(kind, {.walletSize = player.GetTotalStat(price.ResourceType),
                           .cap = player.GetTotalMaxStat(price.ResourceType)});
    TroopEventData& tally = tallies.At(kind);
    tally.resourceKey = price.ResourceType;
    // A quantity of -1 undoes one purchase: three units bought at 50 give 150 and 3, and selling
    // one brings that down to 100 and 2.
    tally.costAmount += price.Amount * quantity;
    tally.quantity += quantity;
}

void TrainTroopsWinController::RecordPurchase(TagEnum kind, Cost<TagEnum> price) {
    // The history gets one line per kind until the tallies are sent, however many units are
    // bought.
    if (!m_buyEvents.ContainsKey(kind)) DBG::AddEventHistory("buy troops: " + ToText(kind));
    Tally(m_buyEvents, kind, price, 1);
}

// Selling a unit that was just bought only undoes that purchase.
void TrainTroopsWinController::RecordSale(TagEnum kind, Cost<TagEnum> price) {
    // Two units bought and three sold bring the buying tally to 0 and put one unit into the
    // selling tally.
    const TroopEventData* bought = m_buyEvents.Find(kind);
    if (bought && bought->quantity > 0)
        Tally(m_buyEvents, kind, price, -1);
    else
        Tally(m_sellEvents, kind, price, 1);
}

void TrainTroopsWinController::Send(Tallies& tallies, int32_t sign) {
    for (const auto& [kind, tally] : tallies) {
        // Kinds whose purchases were all undone stand at 0 and send no event. The tallies are
        // cleared below even for entries skipped here.
        if (tally.quantity < 1 || !Main::pm()) continue;
        Analytics::SpendEvent({.action = "buy",
                               .category = "troops",
                               .currency = tally.resourceKey,
                               .cost = sign * tally.costAmount,
                               .objectName = ToText(kind),
                               .objectLevel = TroopConfig::GetUpgradeLevel(kind),
                               .quantity = sign * tally.quantity,
                               .wallet_size = tally.walletSize,
                               .cap = tally.cap});
    }
    tallies.Clear();
}

void TrainTroopsWinController::OnDisable() {
    QueueWinController::OnDisable();
    Send(m_buyEvents, 1);
    // The sign turns a sale into negative spending: two units sold at 50 are sent as a cost of
    // -100 and a quantity of -2.
    Send(m_sellEvents, -1);
}

REGISTER_WINDOW(TrainTroopsWinController);

}  // namespace game
