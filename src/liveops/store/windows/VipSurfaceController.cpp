/*
 * Shows the player's VIP level, progress and points in a small panel with an info text that can be
 * folded out. Init sets the fixed titles and the info button; Refresh writes the changing values
 * and must be called whenever these should be brought up to date.
 */
#include "liveops/store/windows/VipSurfaceController.h"

#include <algorithm>
#include <string>

#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "liveops/store/VipBonusConfig.h"
#include "liveops/store/VipData.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<VipSurfaceController> s_vipSurface("VipSurfaceController");

}  // namespace

void VipSurfaceController::Init() {
    vipTitleLabel->SetText(MiscMessageMgr::GetWithLoc("vip_store_surface_title"));
    vipDescriptionLabel->SetText(MiscMessageMgr::GetWithLoc("vip_store_surface_subtitle"));
    vipLevelTitleLabel->SetText(MiscMessageMgr::GetWithLoc("vip_store_surface_title_level"));
    Util::SetOnClick(vipInfoButton, engine::Callback<>(this, [this] {
                         // Fetched at each tap, so the text is current whenever the panel opens.
                         vipInfoPanelLabel->SetText(VipData::GetCrownPurchaseVipTooltipText());
                         vipInfoPanel->SetActive(!vipInfoPanel->IsActiveSelf());
                     }));
}

void VipSurfaceController::Refresh() {
    // A level below 0 reads as 0.
    vipLevelLabel->SetText(std::to_string(std::max(VipBonusConfig::CurrentLevel(), 0)));
    vipProgressBar->SetValue(VipBonusConfig::Progress());
    vipXpLabel->SetText(VipBonusConfig::ProgressDisplay());
}

}  // namespace game
