/*
 * Supplies what the shared queue window needs to make tactics: the texts, the reasons for a
 * refusal, the level of a tactic, and the analytics of each purchase and sale. The base class
 * QueueWinController holds the queue and the building, and Refresh adds this window's own labels
 * after the base has drawn its part. Purchases and sales are reported one by one as they happen,
 * without any tally kept in the window.
 */
#include "battle/training/windows/TrainSpellsWinController.h"

#include "app/Main.h"
#include "battle/tactics/SpellMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WindowTypes.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilUnlocks.h"

namespace game {

void TrainSpellsWinController::Refresh() {
    QueueWinController::Refresh();
    totalTimeTitleLabel->SetText(MiscMessageMgr::GetWithLoc("train_spells_time_label"));
    finishTrainingLabel->SetText(MiscMessageMgr::GetWithLoc("train_spells_finish_button"));
    // Without a queue the fill label keeps its last text. With 3 units of space enqueued and a
    // capacity of 5 it reads "3/5".
    if (const TrainingQueue* queue = GetQueue())
        queueFillLabel->SetText(std::to_string(queue->GetEnqueuedHousing()) + "/" +
                                std::to_string(queue->GetHousing().capacity));
}

// The housing is ignored because these text ids stay the same whether or not anything is queued.
QueueWinController::Texts TrainSpellsWinController::GetTexts(const TrainingQueue::Housing&) const {
    return {"action_sub_spell_capacity", "trainspell_hint", "trainspell_no_room", "trainspell_no_room_body",
            "trainspell_exceed_max_spells"};
}

std::string TrainSpellsWinController::GetRequirementText(TagEnum kind) const {
    const EntityController& building = *GetBuilding();
    return MiscMessageMgr::GetWithLoc("global_building_level_required",
                                      Util::GetTroopFactoryRequirement(ToText(kind), building),
                                      building.GetDisplayName());
}

// Needs a queue. TrainSlotController calls this only after it has found one.
std::string TrainSpellsWinController::GetNoRoomText(TagEnum kind) const {
    return MiscMessageMgr::GetWithLoc("trainspell_exceed_max_spells_alt", SpellMgr::GetDisplayName(kind),
                                      GetQueue()->HousingOf(kind));
}

int32_t TrainSpellsWinController::GetLevelOf(TagEnum kind) const {
    return Main::pm()->GetSpellLevel(kind);
}

// The wallet and cap are those of the price's own resource, read at the moment of the call, so the
// point at which the caller records the purchase decides which balance is reported.
void TrainSpellsWinController::RecordPurchase(TagEnum kind, Cost<TagEnum> price) {
    DBG::AddEventHistory("train_spells_buy");
    Analytics::SpendEvent({.action = "buy",
                           .category = "spells",
                           .currency = price.ResourceType,
                           .cost = price.Amount,
                           .objectName = ToText(kind),
                           .objectLevel = GetLevelOf(kind),
                           .wallet_size = Main::pm()->GetTotalStat(price.ResourceType),
                           .cap = Main::pm()->GetTotalMaxStat(price.ResourceType)});
}

// A cancelled tactic counts as income, with the whole price as both the free and the base amount.
// The troops window instead reports its sales as negative spending.
void TrainSpellsWinController::RecordSale(TagEnum kind, Cost<TagEnum> price) {
    DBG::AddEventHistory("spell click: " + ToText(kind));
    Analytics::EarnEvent({.action = "cancel",
                          .category = "train_spell",
                          .currency = price.ResourceType,
                          .free_amount = price.Amount,
                          .base_amount = price.Amount,
                          .objectName = ToText(kind),
                          .objectLevel = GetLevelOf(kind),
                          .wallet_size = Main::pm()->GetTotalStat(price.ResourceType),
                          .cap = Main::pm()->GetTotalMaxStat(price.ResourceType)});
}

REGISTER_WINDOW(TrainSpellsWinController);

}  // namespace game
