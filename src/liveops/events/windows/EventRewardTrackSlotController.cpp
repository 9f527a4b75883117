/*
 * Fills one position of the reward track. Init stores the stretch of points that leads here and
 * hands the rewards to two slots, one free and one for the pass; UpdateUI then fills both bars for
 * that stretch and refreshes the slots. Init has to run first, because the bars divide by the
 * length of the stretch.
 */
#include "liveops/events/windows/EventRewardTrackSlotController.h"

#include <algorithm>

#include "app/Main.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "liveops/events/EventRewardConfig.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

const engine::TemplateComponent<EventRewardTrackSlotController> s_eventRewardTrackSlot(
    "EventRewardTrackSlotController");

}  // namespace

void EventRewardTrackSlotController::Init(int32_t rpBefore, int32_t rpNeeded, const EventRewardConfig::List* rewards) {
    m_rpBefore = rpBefore;
    m_rp = rpNeeded;
    rpLabel->SetText(NumericFormatter::ToDelimitedString(rpNeeded));
    // Both slots are emptied first, so a position without a free or a pass reward keeps nothing
    // from an earlier Init.
    regularReward->Reset();
    eventPassReward->Reset();
    if (!rewards) return;
    for (const auto& reward : *rewards) {
        if (reward->rewards.empty()) continue;
        const bool needsPass = reward->NeedsEventPass();
        (needsPass ? eventPassReward : regularReward)
            ->Init(reward->rewards.front(), {.source = EventRewardSource::REWARD_TRACK,
                                             .id = reward->id,
                                             .rpNeeded = rpNeeded,
                                             .needsPass = needsPass});
    }
}

void EventRewardTrackSlotController::UpdateUI(int32_t points, int32_t pointsWithPass) {
    const auto share = [this](int32_t reached) {
        // From 100 to 150, 120 points give 20 / 50 = 0.4, while 90 clamps to 0 and 200 to 1. m_rp
        // must differ from m_rpBefore.
        return std::clamp(static_cast<float>(reached - m_rpBefore) / static_cast<float>(m_rp - m_rpBefore), 0.0f, 1.0f);
    };
    m_bar->SetValue(share(points));
    m_passBar->SetValue(share(pointsWithPass));
    m_passBar->Object().SetActive(!Main::pm()->HasPurchasedEventPass());
    regularReward->UpdateUI();
    eventPassReward->UpdateUI();
}

bool EventRewardTrackSlotController::HasUnclaimedReward() const {
    const auto waits = [](const EventRewardSlotController& slot) { return slot.IsEarned() && !slot.IsClaimed(); };
    return waits(*regularReward) || waits(*eventPassReward);
}

}  // namespace game
