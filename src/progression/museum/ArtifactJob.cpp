/*
 * Presents a running artifact upgrade as a job that the speed-up windows can list, draw and
 * shorten, and lets the player end it early for crowns. TryFinishUpgrade leads either to the
 * speed-up window or to a yes/no popup, and DoBuyThrough leads from that window to the same popup.
 * A confirmation ends in PayAndFinish, which checks the state again, pays, saves and holds
 * ArtifactRequests::change until the artifact reports back. The price depends on the time left, so
 * it is worked out anew at each of these steps.
 */
#include "progression/museum/ArtifactJob.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/StoreSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Widgets.h"
#include "player/PlayerModel.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "services/analytics/events/EconomyEvents.h"
#include "social/assistance/RefusedPayments.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/speedups/JobIcon.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilPriceTexts.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {

// The base class is initialized before m_artifact, so the name and quality are read while the
// pointer is still set; the move comes after.
ArtifactJob::ArtifactJob(ArtifactPtr artifact)
    : SpeedableTarget(artifact->GetDisplayName(), static_cast<int32_t>(artifact->quality), ""),
      m_artifact(std::move(artifact)) {}

// Adds to the list and leaves what is already in it. Without a player model there is nothing to
// add.
void ArtifactJob::ListRunning(List& jobs) {
    if (!Main::pm()) return;
    for (const ArtifactPtr& artifact : Main::pm()->sm.GetUpgradingArtifacts())
        jobs.push_back(Make<ArtifactJob>(artifact));
}

std::string ArtifactJob::GetDescription() const {
    return MiscMessageMgr::GetWithLoc("artifact_upgrading");
}

void ArtifactJob::ShowIcon(JobIcon& icon) const {
    icon.ShowArtifact(*m_artifact);
    icon.ShowStars(static_cast<int>(m_artifact->quality));
}

// Never negative: a timer that is 3 seconds past its end gives 0, as does an artifact that is not
// upgrading.
double ArtifactJob::ReadTimeLeft() const {
    return m_artifact->IsUpgrading() ? std::max(m_artifact->GetRemainingUpgradeTimeSeconds(), 0.0) : 0;
}

void ArtifactJob::ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) {
    m_artifact->ApplySpeedUp(items, std::move(onSuccess));
}

REGISTER_SPEEDABLE_JOBS(ArtifactJob, Museum);

namespace ArtifactFinish {
namespace {

// A speed-up under way gets its own message. Otherwise IsUpgrading is tested before SayToWait, so
// an upgrade that has already ended is refused without asking the player to wait.
bool CanFinishNow(const Artifact& artifact) {
    if (!artifact.IsSpeedUpInFlight()) return artifact.IsUpgrading() && !ArtifactRequests::SayToWait();
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    return false;
}

// A price of 0 rules out the speed-up window, so a free finish goes to the popup and uses up no
// items.
bool OffersSpeedUps(int32_t price) {
    return GlobalVars::InstantToSpeedUpOverride && price > 0 && Util::HasActiveArchive();
}

// Also called by the popup's update callback, so the text follows the falling price and changes to
// the free wording once the price is below 1.
std::string PriceQuestion(const Artifact& artifact) {
    const int32_t price = GetPrice(artifact);
    return price < 1 ? MiscMessageMgr::GetWithLoc("popup_finish_instant_body_free")
                     : MiscMessageMgr::GetWithLoc("popup_finish_instant_body",
                                                  NumericFormatter::ToDelimitedString(price), UIMarkup::gemsIcon);
}

void AskToFinish(const ArtifactPtr& artifact, std::function<void()> onChange) {
    // Checked before asking, so the question appears only if the player could pay at that moment.
    // PayAndFinish repeats the check, as the balance may change while the popup is open.
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < GetPrice(*artifact)) return WinMgr::NotEnoughCrowns();
    WinMgr::ShowYesNoPopup(
        MiscMessageMgr::GetWithLoc("popup_finish_instant_title"), PriceQuestion(*artifact),
        static_cast<float>(artifact->GetRemainingUpgradeTimeSeconds() - 1),
        [artifact](PopupWinController& popup) { popup.bodyLabel->SetText(PriceQuestion(*artifact)); },
        [artifact, onChange = std::move(onChange)] {
            // Charges the price of this moment, which can be lower than the one first shown. The
            // onChange below runs as soon as this returns, even if nothing was paid, and does not
            // wait for the save.
            PayAndFinish(artifact, true);
            if (onChange) onChange();
        });
}

}  // namespace

// The time is raised to at least 0 before it is converted, so an overdue upgrade is priced like
// one with no time left.
int32_t GetPrice(const Artifact& artifact) {
    return BuyoutCalculator::ConvertTimeToGems(std::max(artifact.GetRemainingUpgradeTimeSeconds(), 0.0), true);
}

std::string GetPriceText(const Artifact& artifact) {
    const int32_t price = GetPrice(artifact);
    // The same test as in TryFinishUpgrade, so the text on the button matches the window it opens.
    if (OffersSpeedUps(price)) return MiscMessageMgr::GetWithLoc("action_speed_up");
    if (price < 1) return MiscMessageMgr::GetWithLoc("action_free");
    return Util::FormatPrice(price, TagEnum::GEMS, Main::pm()->GetTotalStat(TagEnum::GEMS));
}

void TryFinishUpgrade(const ArtifactPtr& artifact, std::function<void()> onChange) {
    if (!CanFinishNow(*artifact)) return;
    if (OffersSpeedUps(GetPrice(*artifact)))
        WinMgr::ShowSpeedUpUseWin(SpeedableTarget::Make<ArtifactJob>(artifact), onChange, {});
    else
        AskToFinish(artifact, std::move(onChange));
}

// Checks again, so that a late or second confirmation costs nothing if the upgrade has ended.
void PayAndFinish(const ArtifactPtr& artifact, bool showsResult, std::function<void()> onSaved) {
    // Returns without calling onSaved, so a caller cannot count on that callback.
    if (!artifact->IsUpgrading() || artifact->IsSpeedUpInFlight()) return;
    const int32_t price = GetPrice(*artifact);
    if (Main::pm()->GetTotalStat(TagEnum::GEMS) < price) return WinMgr::NotEnoughCrowns();
    // Recorded before FinishUpgrade, while the artifact still has its old quality and remaining
    // time.
    Analytics::GetEvent<SpendEvent>().FinishArtifactUpgrade(artifact->id, static_cast<int32_t>(artifact->quality),
                                                            artifact->GetRemainingUpgradeTimeSeconds());
    const JsonValue spend = RefusedPayments::Pay(TagEnum::GEMS, price);
    Main::SavePlayerModelImmediate();
    // Held until the callback of FinishUpgrade. It is released before onSaved runs, so that
    // onSaved can start the next change.
    ArtifactRequests::change.TryHold();
    artifact->FinishUpgrade(showsResult, spend, [onSaved = std::move(onSaved)] {
        ArtifactRequests::change.Release();
        if (onSaved) onSaved();
    });
}

}  // namespace ArtifactFinish

// Always for crowns, as the speed-up window that calls this already offers items.
void ArtifactJob::DoBuyThrough() {
    if (ArtifactFinish::CanFinishNow(*m_artifact))
        ArtifactFinish::AskToFinish(m_artifact, [] { WinMgr::RefreshArtifactWin(); });
}

}  // namespace game
