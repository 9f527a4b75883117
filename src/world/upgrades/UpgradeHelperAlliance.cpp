#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/alliance/AllianceEvents.h"
#include "ui/manager/WinMgrShowing.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/Overlay.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/UpgradeHelper.h"

// While allies can be asked to help with an upgrade, an icon over the building says so.
namespace game {

namespace {

constexpr auto BUILDING_SPEEDUP = AllianceSpeedupRequestUtility::SpeedupType::BUILDING;

}  // namespace

// The handlers belong to the entity, so they end with it at the latest.
void UpgradeHelper::ListenToAlliance() {
    StopListeningToAlliance();
    const auto listen = [this](auto& event, auto handler) { event.Add({&ec, std::bind_front(handler, this)}); };
    if (GlobalVars::EnableAllianceLaws) listen(AllianceEvents::LawLevelUpdated, &UpgradeHelper::OnLawProgressUpdated);
    if (!GlobalVars::EnableAllianceRequests) return;
    listen(AllianceEvents::SpeedUpCooldownFinished, &UpgradeHelper::OnAllianceSpeedupRequestCooldownReached);
    listen(AllianceEvents::RequestCreated, &UpgradeHelper::AllianceRequestCreatedHandler);
    if (PlayerModel* player = Main::pm())
        for (engine::Event<>* membership : {&player->NewlyJoinedAllianceLoaded, &player->AllianceLeft})
            listen(*membership, &UpgradeHelper::CheckAllianceSpeedUpGuitarPick);
    CheckAllianceSpeedUpGuitarPick();
}

void UpgradeHelper::StopListeningToAlliance() {
    AllianceEvents::LawLevelUpdated.RemoveOwner(&ec);
    AllianceEvents::SpeedUpCooldownFinished.RemoveOwner(&ec);
    AllianceEvents::RequestCreated.RemoveOwner(&ec);
    if (PlayerModel* player = Main::pm())
        for (engine::Event<>* membership : {&player->NewlyJoinedAllianceLoaded, &player->AllianceLeft})
            membership->RemoveOwner(&ec);
}

void UpgradeHelper::OnLawProgressUpdated(AllianceEvents::Law law, bool hasNewLevel) {
    if (law == AllianceEvents::Law::SPEEDUPS_BUILDING && hasNewLevel) CheckAllianceSpeedUpGuitarPick();
}

void UpgradeHelper::OnAllianceSpeedupRequestCooldownReached(AllianceSpeedupRequestUtility::SpeedupType type) {
    if (type == BUILDING_SPEEDUP && ec.InSimulation && IsUpgrading()) CheckAllianceSpeedUpGuitarPick();
}

void UpgradeHelper::AllianceRequestCreatedHandler(AllianceEvents::RequestType type) {
    if (type == AllianceEvents::RequestType::SPEEDUP_REQUEST) CheckAllianceSpeedUpGuitarPick();
}

void UpgradeHelper::CheckAllianceSpeedUpGuitarPick() {
    if (!GlobalVars::EnableAllianceRequests || !Main::IsAtPeacefulHome()) return;
    if (IsUpgrading() && AllianceSpeedupRequestUtility::CanRequestForType(BUILDING_SPEEDUP))
        EnableSpeedUpGuitarPick();
    else
        DisableSpeedUpGuitarPick();
}

void UpgradeHelper::EnableSpeedUpGuitarPick() {
    GuitarPickController* pick = EnsureGuitarPick(GuitarPick::Icon::Speed_Up);
    if (!pick) return;
    if (!pick->Object().IsActiveSelf()) {
        Util::EnableGameObject(&pick->Object());
        pick->ShowEnabledBackground();
        GameInputArbitrator::DoUnselect(false);
    }
    ec.GetOverlayComponent()->addGuitarPick(&pick->Object());
    Util::SetOnClick(&pick->Object(), engine::Callback<>(&ec, [this] { WinMgr::ShowSpeedUpUseWin(ec); }));
}

void UpgradeHelper::DisableSpeedUpGuitarPick() {
    if (m_guitarPick && m_guitarPick->icon == GuitarPick::Icon::Speed_Up)
        Util::DisableGameObject(&m_guitarPick->Object());
}

}  // namespace game
