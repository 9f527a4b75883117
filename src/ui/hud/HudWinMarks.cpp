/*
 * Refreshes the HUD each frame while the player is at home. Update moves the counters, then the
 * timers, and passes the player to UpdateNotifications, which turns counts into marks on the
 * buttons. Everything is polled from the current state, so a mark disappears by itself once its
 * cause is gone. CheckDefenseLogSequence can also start a guided sequence and records that it has
 * done so.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/GlobalVars.h"
#include "content/gameconfig/GameConfig.h"
#include "core/text/RVGStringUtil.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "social/leagues/LeagueMgr.h"
#include "social/leagues/Recruits.h"
#include "ui/hud/HudWinController.h"
#include "ui/manager/WinMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/MarketWinController.h"

// The HUD's per-frame updates at home: its counters, its timers and the marks on its buttons.
namespace game {
namespace {

// The first attack that a new player has suffered is explained.
void CheckDefenseLogSequence(PlayerModel& player) {
    // The cheap conditions come before the search for the town hall, since this runs every frame.
    if (!GlobalVars::isWorldFinishedPopulating || RailsMgr::IsEnabled() || player.GetUnseenDefenseHistories() < 1 ||
        player.GetTotalStat(TagEnum::STAT_FTUE_DEFENSE_LOG) > 0)
        return;
    const auto townHall = TagQuery::FirstOfKind(TagEnum::town_hall);
    if (!townHall || townHall->IsSelectingNation() || WinMgr::IsAnyWindowActive()) return;  // tried again next frame
    RailsMgr::Go("defense_log");
    // Raised and saved right after the start; from 1 on, the check above ends every later call.
    player.SimAdd(TagEnum::STAT_FTUE_DEFENSE_LOG, 1);
    Main::SavePlayerModel();
}

// Nothing new, no mark.
void ShowHudCount(engine::SceneObject& panel, engine::Label& label, int32_t count) {
    panel.SetActive(count >= 1);
    if (count >= 1) label.SetText(RVGStringUtil::ToStringCached(count));
}

}  // namespace

void HudWinController::Update(float seconds) {
    // Away from home the whole HUD stands still, and the counters catch up after the return.
    if (!m_initialized || !Main::pm() || !Main::IsAtPeacefulHome()) return;
    PlayerModel& player = *Main::pm();
    for (HudCounter* counter : {gold.Get(), food.Get(), oil.Get()}) counter->Follow(seconds);
    UpdateShieldTimer();
    // Read once, before CheckDefenseLogSequence can change the player, so both uses below agree.
    const bool isInFtue = player.IsInFTUE();
    UpdateNotifications(player);
    CheckDefenseLogSequence(player);
    UpdateDealTimer();
    UpdateCrest();
    UpdateClaimSigns();
    FollowAdvisorHold();
    if (!isInFtue) UpdateWarSeasonButton();
    ShowAccountButton(isInFtue && CanConnectAccount());
}

void HudWinController::UpdateNotifications(const PlayerModel& player) {
    constexpr int32_t MOST_ITEMS = 99, MOST_VIDEOS = 9;
    const Player* account = Main::player();
    ShowHudCount(*marketNotifPanel, *marketNotifLabel,
                 player.AnyTabNotificationActive() ? MarketWinController::GetNotifPanelTotal() : 0);
    leaderboardNotifPanel->SetActive(LeagueMgr::GetLeagueChange());
    // One unseen attack or one unseen mail is enough. Without an account the mails count as 0.
    attackNotifPanel->SetActive(player.GetUnseenDefenseHistories() + (account ? account->unseenMailCount : 0) >= 1);
    // The count is capped, so 120 items show as 99, whereas 12 videos below show as 9+.
    ShowHudCount(*inventoryNotifPanel, *inventoryNotifLabel,
                 std::min(account ? account->inventoryCount : 0, MOST_ITEMS));
    RecruitNotifPanel->SetActive(Recruits::CanShowRecruitNotifPip());
    const int32_t videos = PlayerModel::GetRemainingDailyVideoCount();
    dailyVideoNotifPanel->SetActive(videos >= 1);
    if (videos >= 1) dailyVideoNotifLabel->SetText(videos > MOST_VIDEOS ? "9+" : std::to_string(videos));
}

}  // namespace game
