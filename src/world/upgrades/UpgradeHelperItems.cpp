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

void UpgradeHelper::SetSpeedUpInFlight(bool inFlight, bool toggleSpinner) {
    m_speedUpInFlight = inFlight;
    Overlay* overlay = toggleSpinner ? ec.GetOverlayComponent() : nullptr;
    if (overlay) inFlight ? overlay->ShowBuildingSpinner() : overlay->HideBuildingSpinner();
}

void UpgradeHelper::ApplySpeedUp(const ConsumableCounts& consumablesUsed, std::function<void()> onComplete) {
    if (!IsUpgrading() || m_speedUpInFlight || !ec.pm) return;
    SetSpeedUpInFlight(true, true);
    // The server knows all roads as one entity.
    const EntityController* keeper = ec.HasTag(TagEnum::road) ? RoadMgr::GetHelperEntity() : nullptr;
    JobSpeedUps::Send(
        ec, "building", std::to_string((keeper ? keeper : &ec)->uniqueId()), consumablesUsed,
        [this, job = m_job, onComplete = std::move(onComplete)](std::optional<int64_t> startTime) {
            OnSpeedUpReply(job, startTime, onComplete);
        },
        [begun = m_startTime](EntityController& successor, double startTime) {
            auto* upgrade = successor.Get<UpgradeHelper>();
            if (upgrade && upgrade->m_startTime <= begun) upgrade->TrySetUpgradeStartTime(startTime, -1);
        });
}

void UpgradeHelper::OnSpeedUpReply(uint32_t job, std::optional<int64_t> startTime,
                                   const std::function<void()>& onComplete) {
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->HideBuildingSpinner();
    if (job != m_job) return;  // it has ended in another way meanwhile
    m_speedUpInFlight = false;
    if (!startTime)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", ec.GetDisplayName()));
    m_startTime = *startTime;
    m_spedUpAt = Main::getTime();
    if (GetJobTimeLeft() >= 0) {
        if (onComplete) onComplete();
        return;
    }
    JobSpeedUps::ShowEnd(ec);
    FinishUpgrade(false, true);
}

void UpgradeHelper::ApplyUpgradeManual(const ConsumableCounts& consumablesUsed,
                                       std::function<void(int newLevel)> onComplete, std::function<void()> onFailure) {
    if (!ec.pm || m_upgradeManualInFlight) return;
    m_upgradeManualInFlight = true;
    const auto finish = [self = engine::Ref(&ec)](const std::function<void(UpgradeHelper&)>& act) {
        auto* upgrade = self ? self->Get<UpgradeHelper>() : nullptr;
        if (!upgrade) return;
        act(*upgrade);
        upgrade->m_upgradeManualInFlight = false;
    };
    Util::ApplyUpgradeManual(
        ec.entityId, std::to_string(ec.uniqueId()), consumablesUsed,
        [finish, self = engine::Ref(&ec), uniqueId = ec.uniqueId(), onComplete = std::move(onComplete)](int newLevel) {
            if (!self)  // the city was left meanwhile
                return JobSpeedUps::OnceHome(uniqueId, [newLevel](EntityController& successor) {
                    if (auto* upgrade = successor.Get<UpgradeHelper>()) upgrade->RaiseTo(newLevel);
                });
            finish([&](UpgradeHelper& upgrade) {
                upgrade.RaiseTo(newLevel);
                if (onComplete) onComplete(newLevel);
            });
        },
        [finish, onFailure = std::move(onFailure)] {
            finish([&](UpgradeHelper&) {
                if (onFailure) onFailure();
            });
        });
}

// Raises the level step by step while there is a next one. The server has only used up the manuals, so the new level is
// saved here.
void UpgradeHelper::RaiseTo(int level) {
    for (int before = -1; GetLevel() < level && GetLevel() != before;) {
        before = GetLevel();
        ec.UpgradeWithManuals();
    }
    Main::UpdateEntity(ec);
    Main::SavePlayerState();
}

}  // namespace game
