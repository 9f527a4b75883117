/*
 * Connects the dock with the league boat. While the dock is selected, Select turns on a countdown
 * bar and RenderTick keeps it current; once the time is up, selecting the dock harvests from the
 * boat instead. It also supplies the action icon that opens the leaderboard.
 */
#include "social/leagues/LeagueDockHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/AllianceSettings.h"
#include "engine/Math.h"
#include "liveops/inbox/windows/ChooseRewardWinController.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "social/leagues/LeagueMgr.h"
#include "social/leagues/windows/LeaderboardWinController.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/Overlay.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/TagQuery.h"

namespace game {

// An expedition or an upgrade takes precedence over the countdown, and so does an expedition boat,
// which also keeps LeagueMgr from requesting a league boat.
bool LeagueDockHelper::ShowsTime() const {
    return LeagueMgr::IsInLeague() && !ec.IsOnExpedition() && !ec.IsUpgrading() &&
           !TagQuery::First(TagEnum::expeditionBoat);
}

void LeagueDockHelper::ShowBar(bool isShown) const {
    if (Overlay* overlay = ec.GetOverlayComponent())
        overlay->SetProgressBarActive(isShown, TagEnum::progress_bar_cooldown);
}

void LeagueDockHelper::RenderTick() {
    if (!ec.IsSelected() || !ShowsTime()) return;
    const double left = LeagueMgr::GetTimeToNextBoat();
    // Hides the bar when the time runs out during the selection; Unselect would otherwise be the
    // first to do so.
    if (left <= 0) return ShowBar(false);
    if (Overlay* overlay = ec.GetOverlayComponent()) {
        overlay->UpdateProgressBarText(UIMarkup::GetTimeString(left));
        overlay->UpdateProgressBarSlider(static_cast<float>(left / GlobalVars::LeagueBoatSpawnTime));
    }
}

// Tapping the dock also collects from a boat that has arrived.
void LeagueDockHelper::Select() {
    AudioMgr::Play(TagEnum::ui_click);
    if (!ShowsTime()) return;
    // Only makes the bar visible; its text and slider are filled by RenderTick.
    if (LeagueMgr::GetTimeToNextBoat() > 0) return ShowBar(true);
    if (const auto boat = TagQuery::First(TagEnum::leagueBoat)) boat->DoHarvest({.single = true});
}

void LeagueDockHelper::Unselect() {
    ShowBar(false);
}

void LeagueDockHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!GlobalVars::LEAGUES_ENABLED || !Main::IsAtPeacefulHome()) return;
    // A reference into the vector: adding another icon before the last use of this one could leave
    // it dangling.
    ActionIconData& icon = list.emplace_back(ActionIconData::Make("action_league", ec.pm->GetLeagueSprite()));
    icon.id = "league";
    // An overdue boat gives a negative time, which is raised to 0.
    icon.time = LeagueMgr::IsInLeague() ? std::max(0.0, LeagueMgr::GetTimeToNextBoat()) : 0;
    // The conditions are tested at the tap, not when the list is built, so a league joined in
    // between counts.
    icon.action = [] {
        if (RailsMgr::IsEnabled() && !RailsMgr::IsLeaderboardStep()) return;
        // Without a league the same reward window opens with no rewards and no callback.
        if (!LeagueMgr::IsInLeague()) return WinMgr::ShowLeagueBonusWin({}, {});
        WinMgr::ShowLeaderboard(LeaderboardWinController::Tab::Last);
        LeagueMgr::ClearLeagueChange();
    };
}

REGISTER_HELPER(LeagueDockHelper, LeagueDockHelperConfig);

}  // namespace game
