/*
 * Gives the cost and duration of an artifact's upgrade, shortens it with items and brings it to an
 * end. The end time kept in the artifact drives all of this. In ApplySpeedUp the server may finish
 * the upgrade itself and the client follows its answer, while FinishUpgrade changes the client
 * first and then sends its own request. Both end in PresentUpgrade, which plays the animation or
 * notes the artifact for later.
 */
#include "app/Main.h"
#include "config/settings/CitySettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactRecords.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/UtilArtifacts.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "server/requests/ServerMuseum.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/ShowMeWinController.h"
#include "world/upgrades/JobSpeedUps.h"

// The upgrade of an artifact to its next quality.
namespace game {
namespace {

// Not while something else has the player's attention.
bool CanShowUpgradeNow(bool forceShow) {
    const bool isRailRunning = RailsMgr::IsEnabled() && !RailsMgr::RailId().empty();
    const bool isBusy = WinMgr::IsArtifactModLevelUpWinActive() || ArtifactRequests::leveling.IsHeld() ||
                        WinMgr::IsCraftArtifactWinActive();
    const bool isAmongArtifacts =
        WinMgr::IsArtifactWinActive() || WinMgr::IsArtifactInventoryWinActive() || WinMgr::IsArtifactSelectWinActive();
    // forceShow only waives the need for an open artifact window. Being at the peaceful home, with
    // no rail running and no competing window or request, is still required.
    return Main::IsAtPeacefulHome() && !isRailRunning && !isBusy && (forceShow || isAmongArtifacts);
}

// Now, or later at the museum.
void PresentUpgrade(const ArtifactPtr& artifact, bool forceShow) {
    if (!CanShowUpgradeNow(forceShow)) return Main::pm()->sm.AddNewlyUpgradeArtifact(artifact->id);
    WinMgr::ShowUpgradeArtifactAnimWin(artifact);
    WinMgr::RefreshArtifactWin();
    WinMgr::RefreshArtifactInventoryWin();
}

}  // namespace

// Null if no upgrade is configured for the present quality. The costs are then empty and the time
// is 0.
const ArtifactUpgradingConfig* Artifact::GetUpgrade() const {
    const auto* upgrade = Main::gameConfig().artifactUpgradingConfig.Find(quality);
    return upgrade ? upgrade->get() : nullptr;
}

std::vector<std::pair<TagEnum, int32_t>> Artifact::GetUpgradeCosts() const {
    const ArtifactUpgradingConfig* upgrade = GetUpgrade();
    return upgrade ? Util::GetArtifactUpgradeCosts(*upgrade) : std::vector<std::pair<TagEnum, int32_t>>();
}

// A positive bonus shortens the time: 3600 seconds with a bonus of 25 give 3600 - 900 = 2700.
double Artifact::GetUpgradeTimeSeconds() const {
    const ArtifactUpgradingConfig* upgrade = GetUpgrade();
    if (!upgrade) return 0;
    return upgrade->timeSeconds +
           upgrade->timeSeconds * Main::pm()->GetTotalStat(TagEnum::TECH_ARTIFACT_UPGRADE_TIME_BONUS) / -100;
}

// Goes negative once the end time has passed.
double Artifact::GetRemainingUpgradeTimeSeconds() const {
    return upgradeEndTimeSeconds - Main::getUnwarpedTime();
}

// Total less remaining time is the time spent so far: 3600 - 3590 = 10 seconds. Time skipped with
// speed-ups counts as spent, since it brings the end closer.
bool Artifact::IsFullRefund() const {
    return GetUpgradeTimeSeconds() - GetRemainingUpgradeTimeSeconds() < GlobalVars::FREE_CANCEL_BUFFER;
}

void Artifact::ApplySpeedUp(const Consumable::Counts& consumables, std::function<void()> onComplete) {
    // Stays set until the server answers, and ArtifactJob passes it on to the speed-up window.
    m_speedUpInFlight = true;
    JobSpeedUps::Send(
        Main::pm()->id(), "artifact", std::to_string(id), consumables,
        [self = shared_from_this(), onComplete = std::move(onComplete)](double endTime) {
            self->m_speedUpInFlight = false;
            // An end time of -1 or less means that the items were not applied; the upgrade goes on
            // with its old end time.
            if (endTime <= -1) {
                GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", self->GetDisplayName()));
            } else if (self->upgradeEndTimeSeconds = endTime; self->GetRemainingUpgradeTimeSeconds() > 0) {
                // Called only if the upgrade is still running. If it has ended, the branch below
                // updates the open speed-up window itself.
                if (onComplete) onComplete();
            } else {
                // The server has finished the upgrade with the same request.
                self->upgradeEndTimeSeconds = -1;
                Main::pm()->sm.FinishArtifactUpgrade(*self);
                PresentUpgrade(self, false);
                // Load::Never keeps this from loading the window just to refresh it.
                if (auto* jobs = WinMgr::IsActive(WindowId::showMeWin) ? WinMgr::showMeWin(Load::Never) : nullptr)
                    jobs->UpdateSpeedUp();
            }
            // Runs for every outcome, also after a failure.
            WinMgr::RefreshArtifactWin();
            WinMgr::RefreshArtifactInventoryWin();
        });
}

// Does nothing if no upgrade is running. The new quality takes effect here before the request is
// sent, and spend tells the server what was paid for it.
void Artifact::FinishUpgrade(bool forceShow, const JsonValue& spend, std::function<void()> onSaved) {
    if (!IsUpgrading()) return;
    upgradeEndTimeSeconds = -1;
    Main::pm()->UpdateEventProgress(TagEnum::event_artifact_unlock, 1, false);
    Main::pm()->sm.FinishArtifactUpgrade(*this);
    // The callback holds a shared pointer, so the artifact outlives the request. It ignores the
    // success flag: presenting the upgrade and onSaved follow any answer.
    ServerHVMREST::FinishArtifactUpgrade(id, spend,
                                         [self = shared_from_this(), forceShow, onSaved = std::move(onSaved)](bool) {
                                             PresentUpgrade(self, forceShow);
                                             if (onSaved) onSaved();
                                         });
}

}  // namespace game
