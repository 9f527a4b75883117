/*
 * Drives three windows: the daily invitation, the benefits that lead on to the alliance manager,
 * and the daily report on the laws. The invitation copies the offered alliance and picks a message
 * when it is enabled, and Join works with these same copies. The report's Show fills a top row, a
 * list of copied rows and, for a player who is not among them, a separate row. Invitation and
 * report mark their models as seen and open an analytics event that OnDisable closes.
 */
#include "social/alliance/windows/AllianceInviteWinController.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainLoops.h"
#include "content/gameconfig/GameConfig.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Markup.h"
#include "engine/ui/Templates.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "server/requests/ServerAllianceStatus.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/analytics/events/EconomyEvents.h"
#include "social/alliance/DailyAllianceConfig.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/WinMgrAlliance.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/windows/WinMgrLaws.h"
#include "social/war/WorldWarMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<AllianceDailyReportSlotController> s_reportSlot("AllianceDailyReportSlotController");

// Without a configuration callers get an empty one with a reward of 0 and need no check of their
// own. It is static because a reference to it is returned.
const DailyAllianceConfig& Invitations() {
    static const DailyAllianceConfig s_none;
    const auto& config = Main::gameConfig().dailyAlliance;
    return config ? *config : s_none;
}

}  // namespace

// --- the invitation

void AllianceInviteWinController::Init() {
    WindowController::Init();
    Util::OnTap(joinButton, "alliance_invite_join", [this] { Join(); });
}

void AllianceInviteWinController::OnEnable() {
    WindowController::OnEnable();
    // Leaving here fills no label and opens no event. On a first opening m_alliance is then still
    // null, which Join checks.
    if (!Main::player() || !Main::player()->DailyAllianceModel().inviteClan) return;
    DailyAllianceModel& daily = Main::player()->DailyAllianceModel();
    m_alliance = std::make_shared<const Clan2>(*daily.inviteClan);  // the next day's sync brings another one
    const Clan2& alliance = *m_alliance;
    daily.hasSeenWindow = true;
    // Kept because Join reports the message that the player saw, and another draw could give a
    // different one.
    m_message = Invitations().RandomMessage();
    Extensions::SetUISpriteNameUsingXmlId(crestSprite, alliance.GetCrestSpriteId());
    Extensions::SetUISpriteNameUsingXmlId(leaderBadgeSprite, DailyAllianceModel::ClanLeaderLeagueBadge());
    levelLabel->SetText(std::to_string(alliance.level));
    nameLabel->SetText(alliance.clanName);
    mottoLabel->SetText(alliance.motto);
    medalsLabel->SetText("[trophy] " + NumericFormatter::ToDelimitedString(alliance.rating));
    gloryLabel->SetText(MiscMessageMgr::GetWithLoc("alliance_war_glory_title") + ": " +
                        NumericFormatter::ToDelimitedString(alliance.glory));
    messageLabel->SetText(m_message);
    leaderLabel->SetText(daily.InviteClanLeaderName());
    bonusLabel->SetText(Invitations().BonusRewardDisplay() + std::string(UIMarkup::gemsIcon));
    bonusRibbon->SetActive(daily.HasInviteBonusReward());
    Analytics::GetEvent<PopupEvent>(this).Open(PopupEvent::Name::faux_alliance);
}

void AllianceInviteWinController::OnDisable() {
    WindowController::OnDisable();
    // OnEnable may have returned before it opened the event, so there may be nothing to close.
    if (Analytics::IsInProgress<PopupEvent>(this)) Analytics::GetEvent<PopupEvent>(this).Close();
}

void AllianceInviteWinController::Join() {
    // The alliance is tested first, so that the lock is never taken without a request to release
    // it. A second tap before the answer does nothing.
    if (!m_alliance || !m_request.TryHold()) return;
    // Read before the request: it depends on whether the player has ever joined an alliance, which
    // may have changed by the time the answer is handled.
    const bool hasBonus = Main::player()->DailyAllianceModel().HasInviteBonusReward();
    Analytics::GetEvent<PopupEvent>(this).Action("join_alliance", m_message);
    ServerHVMREST::JoinAlliance(
        m_alliance->clanId, {},
        [self = engine::Ref(this), alliance = *m_alliance, hasBonus](bool success, int32_t status) {
            if (self) {
                self->m_request.Release();
                if (status == ServerStatus::ALLIANCE_FULL)
                    Analytics::GetEvent<PopupEvent>(self.Get()).Action("alliance_full", "");
            }
            if (!Main::pm()) return;
            if (success) {
                Main::pm()->OnAllianceJoined(alliance, true);
                AllianceBanners::Say("alliance_join_by_invite", engine::EscapeMarkup(alliance.clanName));
                // This reports the reward to analytics and to the player; it does not add the
                // crowns, which the server pays.
                if (hasBonus) {
                    Analytics::GetEvent<EarnEvent>().RewardInviteAlliance(Invitations().reward);
                    AllianceBanners::Say("crown_received", Invitations().reward);
                }
            } else {
                AllianceBanners::Refuse("alliance_cant_happen");
            }
            // From here on a refusal is treated like a success: the war data is loaded and the
            // player is taken to the alliance manager, where another alliance can be chosen.
            if (!WorldWarMgr::IsDebugMode()) WorldWarMgr::ServerLoadData();
            if (!WinMgr::IsActive(WindowId::AllianceInviteWin)) return;  // the player has gone on
            WinMgr::Hide(WindowId::AllianceInviteWin);
            WinMgr::ShowAllianceManagerWin();
        });
}

// --- the way to an alliance

void AllianceUpsellWinController::Init() {
    WindowController::Init();
    Util::OnTap(joinButton, "alliance_upsell_join", [this] {
        Close();
        WinMgr::ShowAllianceManagerWin();
    });
    Util::OnTap(createButton, "alliance_upsell_create", [this] {
        Close();
        WinMgr::ShowCreateAllianceManagerWin();
    });
}

void AllianceUpsellWinController::UpdateUI() {
    bonusLabel->SetText(Invitations().BonusRewardDescription());
    // Without a player the box is hidden, as it is for one who has already been in an alliance.
    bonusBox->SetActive(Main::player() && Main::player()->DailyAllianceModel().HasInviteBonusReward());
}

// --- the report

void AllianceDailyReportSlotController::Init(int position, const AllianceDailyReportEntry& entry) {
    // Show hides its own row beforehand and relies on this call to bring it back when it is
    // needed.
    Object().SetActive(true);
    // Position 0 is shown as a dash, position 1 as 1.
    positionLabel->SetText(position < 1 ? "-" : std::to_string(position));
    nameLabel->SetText(entry.Name);
    memberLabel->SetText(GetDisplayName(entry.Rank));
    amountLabel->SetText(NumericFormatter::ToDelimitedString(entry.Score));
}

void AllianceDailyReportWinController::Init() {
    WindowController::Init();
    Util::OnTap(viewLawsButton, "viewLawsButton", [this] {
        // Recorded before Close(), because OnDisable ends the event.
        Analytics::GetEvent<PopupEvent>(this).Click("viewLawsButton");
        Close();
        WinMgr::ShowAllianceLawWin();
    });
}

void AllianceDailyReportWinController::OnDisable() {
    WindowController::OnDisable();
    if (Analytics::IsInProgress<PopupEvent>(this)) Analytics::GetEvent<PopupEvent>(this).Close();
}

void AllianceDailyReportWinController::Show() {
    AllianceDailyReportModel& report = Main::player()->AllianceDailyReportModel();
    // Set before the test for entries, so an empty report counts as seen too, although the window
    // stays closed.
    report.hasSeenWindow = true;
    if (!report.HasEntries()) return;
    Analytics::GetEvent<PopupEvent>(this).Open(PopupEvent::Name::alliance_daily_report);
    const int32_t places = AllianceLawDataConfig::Current().DailyReportConfig.NumPlayers;
    WinMgr::SetActiveAnimated(&Object(), true);
    const std::vector<AllianceDailyReportEntry>& entries = report.Entries;
    topRow->Init(1, entries.front());
    Util::DestroyChildren(*reportList, true);
    // The top row has entry 0, so the list starts at 1. With 5 places and 3 entries it gets
    // entries 1 and 2, shown as positions 2 and 3; with a single entry it stays empty.
    for (size_t i = 1; i < std::min<size_t>(places, entries.size()); ++i)
        Util::AddCopy(*reportSlot, *reportList).Init(static_cast<int>(i) + 1, entries[i]);

    // Counts the rows that were just added, so it has to follow the loop.
    noOthersLabel->SetActive(reportList->ChildCount() == 0);

    const PlayerModel& player = *Main::pm();
    // Searches just the places on display. With 10 places, a player at index 12 is not found here
    // and gets the separate row.
    const bool isListed = report.GetRankNum(player.id(), places) >= 0;
    ownRow->Object().SetActive(false);
    if (isListed) return;
    // The second search covers the whole report to find the score: the player at index 12 gets
    // that entry's score, and one who is not in the report gets 0. Passing position 0 to the row
    // shows a dash instead of a rank.
    const int32_t place = report.GetRankNum(player.id(), static_cast<int32_t>(entries.size()));
    ownRow->Init(0, {.Name = player.GetShownName(),
                     .Rank = player.GetAllianceRank(),
                     .Score = place < 0 ? 0 : entries[static_cast<size_t>(place)].Score,
                     .UserId = player.id()});
}

REGISTER_WINDOW(AllianceInviteWinController);
REGISTER_WINDOW(AllianceUpsellWinController);
REGISTER_WINDOW(AllianceDailyReportWinController);

}  // namespace game
