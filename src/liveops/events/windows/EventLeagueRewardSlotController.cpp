/*
 * Fills one line of a reward list. Init sets the label, blanks the number and hides the items, so
 * it comes before SetAmount or SetRewards, which fill in what the place earns. ShowRewardTiles
 * builds the tiles and needs no slot, so other lists can call it too.
 */
#include "liveops/events/windows/EventLeagueRewardSlotController.h"

#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/offers/SaleItem.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<EventLeagueRewardSlotController> s_eventLeagueRewardSlot(
    "EventLeagueRewardSlotController");

}  // namespace

void ShowRewardTiles(engine::SceneObject& list, const engine::SceneObject& tile, std::span<const SaleItem> rewards) {
    // The old tiles go first, so a second call replaces the list; an empty span leaves it empty.
    Util::DestroyChildren(list, true);
    for (const SaleItem& reward : rewards) {
        InfoWinTroopController& added = InfoWinTroopController::Add(list, tile, reward.GetSpriteName());
        added.amountLabel->SetText("x" + NumericFormatter::ToDelimitedString(reward.amount));
        added.InitSaleItem(reward);
    }
}

void EventLeagueRewardSlotController::Init(const std::string& label) {
    m_label->SetText(label);
    m_amount->SetText({});
    m_items->SetActive(false);
}

void EventLeagueRewardSlotController::SetAmount(const std::string& amount) {
    m_amount->SetText(amount);
}

void EventLeagueRewardSlotController::SetRewards(std::span<const SaleItem> rewards) {
    m_items->SetActive(!rewards.empty());
    ShowRewardTiles(*m_items, *m_tile, rewards);
}

}  // namespace game
