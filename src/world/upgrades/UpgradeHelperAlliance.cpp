/*
 * Shows or hides the icon that offers help from allies over an entity whose upgrade is running.
 * The check weighs the global settings, the place, the job and the request rules, then calls
 * either the showing or the hiding method. Both can be called repeatedly, and they share the
 * entity's single icon slot with other kinds of icon.
 */
#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "presentation/input/GameInputArbitrator.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "ui/overlays/Overlay.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/items/ConsumableConfig.h"
#include "world/upgrades/UpgradeHelper.h"

// While allies can be asked to help with an upgrade, an icon over the building says so.
namespace game {

namespace {

constexpr auto BUILDING_SPEEDUP = AllianceSpeedupRequestUtility::SpeedupType::BUILDING;

}  // namespace

void UpgradeHelper::CheckAllianceSpeedUpGuitarPick() {
    // Leaving here changes nothing: an icon that is already visible stays.
    if (!GlobalVars::EnableAllianceRequests || !Main::IsAtPeacefulHome()) return;
    const ConsumableConfig* help = AllianceSpeedupRequestUtility::GetConsumableConfig(BUILDING_SPEEDUP);
    const bool isSuitable = help && help->IsEntityIncluded(ec);
    if (IsUpgrading() && isSuitable && AllianceSpeedupRequestUtility::CanRequestForType(BUILDING_SPEEDUP))
        EnableSpeedUpGuitarPick();
    else
        DisableSpeedUpGuitarPick();
}

void UpgradeHelper::EnableSpeedUpGuitarPick() {
    GuitarPickController* pick = EnsureGuitarPick(GuitarPick::Icon::Speed_Up);
    if (!pick) return;
    // Only the step from hidden to visible drops the selection, so repeated checks don't deselect
    // an entity the player has picked since.
    if (!pick->Object().IsActiveSelf()) {
        Util::EnableGameObject(&pick->Object());
        pick->ShowEnabledBackground();
        if (ec.IsSelected()) GameInputArbitrator::DoUnselect(false);
    }
    ec.GetOverlayComponent()->addGuitarPick(&pick->Object());
    Util::SetOnClick(&pick->Object(), engine::Callback<>(&ec, [this] { WinMgr::ShowSpeedUpUseWin(ec); }));
}

void UpgradeHelper::DisableSpeedUpGuitarPick() {
    // The slot may hold another kind of icon by now, which must stay visible.
    if (m_guitarPick && m_guitarPick->icon == GuitarPick::Icon::Speed_Up)
        Util::DisableGameObject(&m_guitarPick->Object());
}

}  // namespace game
