#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerItems.h"
#include "ui/manager/WinMgrShowing.h"
#include "ui/overlays/Overlay.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/roads/RoadMgr.h"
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
    if (!IsUpgrading() || !ec.pm) return;
    SetSpeedUpInFlight(true, true);
    if (Player* player = Main::player()) player->ClaimConsumables(consumablesUsed);
    // All roads are one to the server.
    const EntityController* keeper = ec.HasTag(TagEnum::road) ? RoadMgr::GetHelperEntity() : nullptr;
    const std::string target = std::to_string((keeper ? keeper : &ec)->uniqueId());
    ServerHVMREST::ApplySpeedUp(
        ec.pm->id(), "building", target, Consumable::GetSaveObject(consumablesUsed),
        [self = engine::Ref(&ec), job = m_job, consumablesUsed, onComplete = std::move(onComplete)](double startTime) {
            if (Player* player = Main::player()) player->FinishConsumableClaim(consumablesUsed);
            GlobalVars::SpeedUpInFlight = std::max(GlobalVars::SpeedUpInFlight - 1, 0);
            auto* upgrade = self ? self->Get<UpgradeHelper>() : nullptr;
            if (upgrade) upgrade->OnSpeedUpReply(job, startTime, onComplete);
        });
}

void UpgradeHelper::OnSpeedUpReply(uint32_t job, double startTime, const std::function<void()>& onComplete) {
    if (Overlay* overlay = ec.GetOverlayComponent()) overlay->HideBuildingSpinner();
    if (job != m_job) return;  // it has ended in another way meanwhile
    m_speedUpInFlight = false;
    const auto start = ToStoredTime(startTime);
    if (!start)
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed", ec.GetDisplayName()));
    m_startTime = *start;
    if (GetJobTimeLeft() >= 0) {
        if (onComplete) onComplete();
        return;
    }
    WinMgr::UpdateShowMeSpeedUp();
    GameInputArbitrator::DoUnselect(false);
    // Without waiting for the camera: a finger may end its way.
    if (ec.isobody) Util::CenterCameraOnIsoPosition(ec.isobody->position());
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
        [finish, onComplete = std::move(onComplete)](int newLevel) {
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

// Step by step, each at once, as long as there is a next level. The server has only taken the manuals.
void UpgradeHelper::RaiseTo(int level) {
    for (int before = -1; GetLevel() < level && GetLevel() != before;) {
        before = GetLevel();
        ec.UpgradeWithManuals();
    }
    Main::UpdateEntity(ec);
    Main::SavePlayerModel();
}

}  // namespace game
