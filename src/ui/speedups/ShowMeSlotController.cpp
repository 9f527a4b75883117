/*
 * Holds what the kinds of row share, and the whole of the row for a running job. Show resets a
 * reused row and sets its texts and taps; ShowTime and ShowPrice then fill in the figures. A row
 * for a job also keeps the job in m_speedableItem, and FixedUpdate refreshes its time and loading
 * sign from there. For other rows that pointer is null, so FixedUpdate does nothing.
 */
#include "ui/speedups/ShowMeSlotController.h"

#include <utility>

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/TextFormat.h"
#include "engine/Callback.h"
#include "engine/Math.h"
#include "engine/SceneObject.h"
#include "engine/Tween.h"
#include "engine/ui/Label.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/citizens/CitizenManager.h"

namespace game {
namespace {

const engine::TemplateComponent<ShowMeSlotController> s_showMeSlot("ShowMeSlotController");

// The old amount is visible only where it differs: 80 instead of 100 shows a struck-through 100,
// while 100 and 100 hide the label.
void ShowStruckThrough(engine::Label& label, int32_t amount, int32_t original, TagEnum currency) {
    label.Object().SetActive(amount != original);
    label.SetText("[s]" + Util::FormatPrice(original, currency) + "[/s]");
}

}  // namespace

// Every kind of row begins here, because rows are reused.
void ShowMeSlotController::Show(const std::string& name, const std::string& level, Action onIcon, Action onBuy) {
    m_speedableItem = nullptr;
    content->SetActive(true);
    for (engine::Label* label : {noUpgradesLabel.Get(), strikethroughCostLabel.Get(), strikethroughCitizenLabel.Get()})
        label->Object().SetActive(false);
    loadingWin->SetActive(false);
    nameLabel->SetText(name);
    levelLabel->SetText(level);
    Util::OnTap(
        &icon->Object(), "advisor_discount_speed_up_win_click: " + name, onIcon ? std::move(onIcon) : [] {});
    Util::SetOnClick(buyButton, engine::Callback<>(std::move(onBuy)));
}

// Levels below 1 give an empty text, so something not yet built shows no level.
std::string ShowMeSlotController::DescribeLevel(int32_t level) {
    return level < 1 ? std::string() : MiscMessageMgr::GetWithLoc("action_sub_level") + " " + std::to_string(level);
}

void ShowMeSlotController::ShowTime(double seconds, int32_t citizens) {
    timeLabel->SetText(std::string(UIMarkup::timeIcon) + UIMarkup::GetTimeString(seconds) +
                       (citizens > 0 ? TextFormat::Format(" {0} {1}", UIMarkup::buildersIcon, citizens) : ""));
}

// The button carries the reduced price and workers, each formatted with what the player has. The
// original figures go to the struck-through labels.
void ShowMeSlotController::ShowPrice(const Price& price) {
    buyButtonLabel->SetText(
        Util::FormatPrice(price.amount, price.currency, Main::pm()->GetTotalStat(price.currency)) + " " +
        Util::FormatPrice(price.citizens, TagEnum::BUILDERS, CitizenManager::GetNumCitizensAvailable()));
    ShowStruckThrough(*strikethroughCostLabel, price.amount, price.originalAmount, price.currency);
    ShowStruckThrough(*strikethroughCitizenLabel, price.citizens, price.originalCitizens, TagEnum::BUILDERS);
}

// --- a running job

void ShowMeSlotController::InitSpeedUp(SpeedableTarget::Ptr job) {
    // The action shares ownership of the job, so the job outlives a row that is reused. Whether a
    // speed-up is under way is asked at the tap, not when the row is filled.
    Show(job->GetDisplayName(), job->GetLevelText(), {}, [job] {
        if (job->IsSpeedUpInFlight()) return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
        WinMgr::ShowSpeedUpUseWin(job, {}, {});
    });
    content->SetName(job->GetSpriteId());
    buyButtonLabel->SetText(MiscMessageMgr::GetWithLoc("misc_info_win_speed_up_button"));
    job->ShowIcon(*icon);
    // Stored only after Show, which clears this pointer, and after the last use of job, which is
    // moved from here. The -1 makes UpdateJob write the time at once, even if the row's last job
    // had the same seconds left.
    m_speedableItem = std::move(job);
    m_shownSeconds = -1;
    UpdateJob();
}

void ShowMeSlotController::FixedUpdate() {
    if (m_speedableItem) UpdateJob();
}

// The time jumps when the server has answered a speed-up.
void ShowMeSlotController::UpdateJob() {
    const bool isInFlight = m_speedableItem->IsSpeedUpInFlight();
    // The loading sign still shows the state of the previous update. If it is on while nothing is
    // in flight, the answer has just come, so this test must stay before the sign is set below.
    if (loadingWin->IsActiveSelf() && !isInFlight) {
        engine::SceneObject* time = &timeLabel->Object();
        engine::Tween::Scale(time, {1.25f, 1.25f, 1}, 0.15f).Then(engine::Tween::Scale(time, {1, 1, 1}, 0.3f));
    }
    loadingWin->SetActive(isInFlight);

    const auto seconds = engine::SaturatingCast<int32_t>(m_speedableItem->GetTimeLeft());
    // Stores the new seconds and compares the old ones in one step, so the label is rewritten only
    // when the number changes.
    if (std::exchange(m_shownSeconds, seconds) != seconds)
        ShowTime(m_speedableItem->GetTimeLeft(), m_speedableItem->GetCitizenCost());
}

}  // namespace game
