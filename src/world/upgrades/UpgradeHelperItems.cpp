/*
 * Sends speed-ups and manuals to the server and applies the answers. Each request first marks its
 * kind as in flight, which blocks a second one, and the reply clears the mark. A speed-up's reply
 * brings an earlier start time, which may finish the job on the spot; a manual's reply brings a
 * level to rise to. Either reply can arrive after the job has ended or the city was left, so it is
 * matched to the job or entity before it has an effect.
 */
#include <optional>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "world/entity/EntityController.h"
#include "world/roads/RoadMgr.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UpgradeHelper.h"
#include "world/upgrades/UtilUpgradeCosts.h"

// Speed-ups and manuals: the server uses them up and says what they did.
namespace game {

bool UpgradeHelper::IsSpeedUpInFlight() const {
    return JobSpeedUps::IsInFlight(ec);
}

bool UpgradeHelper::IsUpgradeManualInFlight() const {
    return JobSpeedUps::IsInFlight(ec, JobSpeedUps::MANUALS);
}

// The spinner is optional because OnSpeedUpReply has already hidden it by the time it clears the
// mark.
void UpgradeHelper::SetSpeedUpInFlight(bool inFlight, bool toggleSpinner) {
    JobSpeedUps::SetInFlight(ec, {}, inFlight);
    Overlay* overlay = toggleSpinner ? ec.GetOverlayComponent() : nullptr;
    if (overlay) inFlight ? overlay->ShowBuildingSpinner() : overlay->HideBuildingSpinner();
}

void UpgradeHelper::ApplySpeedUp(const ConsumableCounts& consumablesUsed, std::function<void()> onComplete) {
    if (!IsUpgrading() || IsSpeedUpInFlight() || !ec.pm) return;
    // Marked before sending, so a second tap is stopped by the check above.
    SetSpeedUpInFlight(true, true);
    // The server knows all roads as one entity.
    const EntityController* keeper = ec.HasTag(TagEnum::road) ? RoadMgr::GetHelperEntity() : nullptr;
    JobSpeedUps::Send(
        ec, "building", std::to_string((keeper ? keeper : &ec)->uniqueId()), consumablesUsed,
        [this, job = m_job, onComplete = std::move(onComplete)](std::optional<int64_t> startTime) {
            OnSpeedUpReply(job, startTime, onComplete);
        },
        [begun = m_startTime](EntityController& successor, std::optional<int64_t> startTime) {
            auto* upgrade = successor.Get<UpgradeHelper>();
            // m_job is not saved, so an entity that was loaded anew is compared by start time. If
            // the request left with a start of 1000 and the job now began at 1500, the reply
            // belongs to earlier work.
            if (!upgrade || upgrade->m_startTime > begun) return;  // another job
            upgrade->SetSpeedUpInFlight(false, true);
            if (startTime) upgrade->TrySetUpgradeStartTime(static_cast<double>(*startTime), -1);
        });
}

void UpgradeHelper::OnSpeedUpReply(uint32_t job, std::optional<int64_t> startTime,
                                   const std::function<void()>& onComplete) {
    // Hidden before the job is compared, because EndJob does not remove the spinner.
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->HideBuildingSpinner();
    // Leaves the in-flight mark alone: EndJob cleared it for the old job, and by now it may belong
    // to a new one.
    if (job != m_job) return;  // it has ended in another way meanwhile
    SetSpeedUpInFlight(false, false);
    // No start time means the server refused, and the job runs on unchanged.
    if (!startTime)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", ec.GetDisplayName()));
    m_startTime = *startTime;
    // FinishUpgrade takes this as the earliest possible end, so the earlier start does not earn
    // production for time before the speed-up.
    m_spedUpAt = Main::getTime();
    // While work is left, onComplete is told. If the job is over, it ends below instead and
    // onComplete is not called.
    if (GetJobTimeLeft() >= 0) {
        if (onComplete) onComplete();
        return;
    }
    JobSpeedUps::ShowEnd(ec);
    FinishUpgrade(false, true);
}

void UpgradeHelper::ApplyUpgradeManual(const ConsumableCounts& consumablesUsed,
                                       std::function<void(int newLevel)> onComplete, std::function<void()> onFailure) {
    if (!ec.pm || IsUpgradeManualInFlight()) return;
    JobSpeedUps::SetInFlight(ec, JobSpeedUps::MANUALS, true);
    // Both outcomes pass through this wrapper. It runs the given step first and clears the mark
    // afterwards, so no other manual can start while levels are rising, and a failure also frees
    // the entity. The id is copied because the reference may be empty by then.
    const auto finish = [self = engine::Ref(&ec), uniqueId = ec.uniqueId()](std::function<void(UpgradeHelper&)> act) {
        const auto end = [act = std::move(act)](EntityController& entity) {
            if (auto* upgrade = entity.Get<UpgradeHelper>()) act(*upgrade);
            JobSpeedUps::SetInFlight(entity, JobSpeedUps::MANUALS, false);
        };
        self ? end(*self) : JobSpeedUps::OnceHome(uniqueId, end);  // the city may have been left meanwhile
    };
    Util::ApplyUpgradeManual(
        ec.entityId, std::to_string(ec.uniqueId()), consumablesUsed,
        [finish, onComplete = std::move(onComplete)](int newLevel) {
            finish([newLevel, onComplete](UpgradeHelper& upgrade) {
                upgrade.RaiseTo(newLevel);
                if (onComplete) onComplete(newLevel);
            });
        },
        [finish, onFailure = std::move(onFailure)] {
            finish([onFailure](UpgradeHelper&) {
                if (onFailure) onFailure();
            });
        });
}

// Raises the level step by step while there is a next one. The server has only used up the manuals, so the new level is
// saved here.
void UpgradeHelper::RaiseTo(int level) {
    // Stops at the wanted level or as soon as a step changes nothing. From 4 towards 7 with no
    // level above 5, the first step gives 5, the second leaves it at 5, and the loop ends.
    for (int before = -1; GetLevel() < level && GetLevel() != before;) {
        before = GetLevel();
        ec.UpgradeWithManuals();
    }
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

}  // namespace game
