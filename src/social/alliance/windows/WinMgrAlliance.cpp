/*
 * Opens the alliance and chat windows and decides when each may appear. The usual path is to check
 * the player's state, call Show with a window id and fill the window only if that succeeded. A
 * level-up that cannot be celebrated yet is kept in State() and tried again when the main HUD
 * shows. Troop requests pass through a text popup and then go to ChatMgr, either directly or by
 * way of PayAndRequest.
 */
#include "social/alliance/windows/WinMgrAlliance.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "core/text/NumericFormatter.h"
#include "core/text/UtilTextFilters.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "presentation/input/GameInputArbitrator.h"
#include "server/RequestLock.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerAlliances.h"
#include "services/analytics/Analytics.h"
#include "social/alliance/windows/AllianceBanners.h"
#include "social/alliance/windows/AllianceInviteWinController.h"
#include "social/alliance/windows/AlliancePerksWinController.h"
#include "social/alliance/windows/AllianceWinController.h"
#include "social/chat/ChatMgr.h"
#include "social/chat/windows/AllianceBattleWinController.h"
#include "social/chat/windows/ChatWinController.h"
#include "social/laws/AllianceLawMgr.h"
#include "ui/manager/WinMgrState.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/market/windows/WinMgrMarket.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilCosts.h"

namespace game::WinMgr {
namespace {

// A celebration waits until the player has been told of the membership.
bool MayCelebrate() {
    // The alliance record must match the player's clan id, as the id alone does not prove that the
    // record has arrived.
    const Clan2* alliance = Main::pm()->Alliance();
    const bool isTold = alliance && alliance->clanId == Main::pm()->GetClanId2() && !IsActive(WindowId::confirmWin);
    return isTold && GlobalVars::isWorldFinishedPopulating && Main::IsAtPeacefulHome() && !RailsMgr::IsEnabled();
}

void CelebrateOrKeep(int32_t level) {
    // Show can fail too, so its result decides whether the level is kept. Level 5 reached away
    // from home is stored as 5 with the flag set; once shown, they go back to 0 and false.
    const bool isShown = MayCelebrate() && Show(WindowId::AllianceLevelUpWin);
    if (isShown) AllianceLevelUpWin()->UpdateUI(level);
    State().m_showAllianceLevelUp = !isShown;
    State().m_allianceLevelUp = isShown ? 0 : level;
}

// The text of the last request, until the player types another.
std::string DefaultRequestText() {
    const std::string last = Main::pm()->GetDonateMessage().value_or("");
    return last.empty() ? MiscMessageMgr::GetWithLoc("chat_troop_request_message") : last;
}

void AskForRequestText(TextAction onTyped) {
    ShowInputPopup(MiscMessageMgr::GetWithLoc("chat_request_troops"), DefaultRequestText(),
                   [onTyped = std::move(onTyped)](const std::string& typed) {
                       // The player may have left the alliance while the popup was open.
                       if (!Main::pm()->IsInAlliance()) return AllianceBanners::Refuse("alliance_join_error");
                       const std::string text = Util::ProfanityFilter(typed, false);
                       // The check follows the filter, so a text that the filter empties is also
                       // replaced by the default.
                       onTyped(text.empty() ? DefaultRequestText() : text);
                   });
}

// The price is that of the time left now, not when the offer was made.
void PayAndRequest(const std::string& text) {
    PlayerModel& player = *Main::pm();
    // Checked again because the wait may have ended or the chat dropped while the player was
    // typing. Nothing has been charged at this point.
    if (!player.CanTroopRequestBump() || !ChatMgr::IsChatConnected()) return;
    const auto [resource, amount] = Util::GetTroopRequestBumpCost(player.GetTroopRequestTimeRemaining());
    const int32_t held = player.GetTotalStat(resource);
    // With a price of 50 and 30 held, the player is offered the missing 20, or just told of the
    // lack if the switch is off.
    if (held < amount)
        return GlobalVars::troopRequestGoldBumpEnable ? ShowPurchaseResources(amount - held, resource, {})
                                                      : NotEnoughCrowns();
    // Reported before the subtraction, with the wallet as it was before paying.
    Analytics::SpendEvent({.action = "finish",
                           .category = "troop_request",
                           .currency = resource,
                           .cost = amount,
                           .quantity = 0,
                           .wallet_size = held});
    // Payment, request and counter all come before the save, so the saved state holds the price
    // together with the count.
    player.SimSubtract(resource, amount);
    ChatMgr::SendOutTroopRequest(text);
    player.SimAdd(TagEnum::request_donation_now, 1);
    Main::SavePlayerState();
    ServerHVMREST::FlushAllBatches();  // as the call has left already
}

// Shows an icon over the parliament, once after each start of the game.
void InviteToContribute(AllianceDailyReportModel& report) {
    const auto parliament = AllianceLawMgr::GetParliament();
    if (!parliament || !report.CanShowGuitarPick()) return;
    parliament->ShowGuitarPickV2();
    // Set only once the icon is up, so a call without a parliament does not use up the chance.
    report.hasSeenGuitarPick = true;
}

}  // namespace

// --- alliances

void ShowAllianceManagerWin() {
    if (IsActive(WindowId::AllianceWin)) return;
    // The world war and law windows may stay open beneath this one; otherwise the other windows
    // are closed first.
    if (!IsActive(WindowId::worldWarWin) && !IsActive(WindowId::AllianceLawWin)) CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    Show(WindowId::AllianceWin);
}

void ShowAllianceManagerWin(int32_t allianceId) {
    if (IsActive(WindowId::AllianceWin)) return AllianceWin()->ShowAlliance(allianceId);
    // The id must be handed over before the window opens, because OnEnable reads it there. A
    // window that is already open switches at once instead.
    if (AllianceWinController* window = AllianceWin()) window->SetClanToView(allianceId);
    ShowAllianceManagerWin();
}

void ShowCreateAllianceManagerWin() {
    ShowAllianceManagerWin();
    // Comes after opening because OnEnable selects the alliance tab, and checks again because the
    // window may not have opened.
    if (IsActive(WindowId::AllianceWin)) AllianceWin()->OpenTab(AllianceWinController::Tab::Create);
}

void RefreshAllianceWin(int32_t allianceId) {
    if (!IsActive(WindowId::AllianceWin)) return;
    AllianceWin()->UpdateUI();
    // The other tabs are left alone, so a refresh does not pull the player out of a search.
    if (AllianceWin()->IsAllianceViewActive()) AllianceWin()->RefreshAllianceView(allianceId);
}

void ShowAlliancePerksWin(const Clan2& alliance) {
    if (Show(WindowId::AlliancePerksWin)) AlliancePerksWin()->UpdateUI(alliance);
}

void TryAllianceLevelUpWin(int32_t level) {
    CelebrateOrKeep(level);
    // The callback takes the level from State() rather than capturing it. If levels 4 and 5 are
    // both kept, 5 replaces 4; the first callback that can show it clears the flag, and a later
    // one then does nothing.
    if (State().m_showAllianceLevelUp) OnShowMainHud([] { TryAllianceLevelUpWin(); });
}

void TryAllianceLevelUpWin() {
    if (State().m_showAllianceLevelUp && State().m_allianceLevelUp > 0) CelebrateOrKeep(State().m_allianceLevelUp);
}

void ShowAllianceUpsellWin() {
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    // The offer needs a finished gate and a player who is in no alliance and not being guided.
    if (!gate || !gate->IsConstructed() || Main::pm()->IsInAlliance() || RailsMgr::IsEnabled()) return;
    if (Show(WindowId::AllianceUpsellWin)) AllianceUpsellWin()->UpdateUI();
}

void ShowDailyAllianceWin() {
    Player* player = Main::player();
    if (!player || !Main::pm()) return;
    const bool isGuided = Main::pm()->IsInFTUE() || RailsMgr::IsEnabled();
    // At most one of the two windows is tried, the invitation first. A guided player skips the
    // invitation but can still get the report, and the icon over the parliament is tried in each
    // case.
    if (!isGuided && player->DailyAllianceModel().CanShowDailyWin())
        Show(WindowId::AllianceInviteWin);
    else if (player->AllianceDailyReportModel().CanShowDailyReportWin())
        ShowLawReportWin();
    InviteToContribute(player->AllianceDailyReportModel());
}

void ShowLawReportWin() {
    if (!Main::player()->AllianceDailyReportModel().HasEntries())
        return AllianceBanners::Say("alliance_daily_report_yesterday_none");
    if (AllianceDailyReportWinController* window = AllianceDailyReportWin()) window->Show();
}

void AcceptAllianceInvite(int32_t allianceId, const Action& onJoined) {
    // Static, so one lock covers the invitations to all alliances: a second tap is told to wait
    // until the first answer is in.
    static RequestLock s_request;
    if (Main::pm()->IsInAlliance()) return AllianceBanners::Refuse("alliance_you_are_in_alliance");
    if (!s_request.TryHold()) return AllianceBanners::Say("settings_please_wait");
    ServerHVMREST::JoinAlliance(allianceId, {}, [onJoined](bool success, int32_t) {
        // Released before the result is looked at, so a failed attempt can be repeated.
        s_request.Release();
        if (!success) return;
        onJoined();
        // The next sync brings the alliance, and tells the player.
        if (Main::player()) Main::player()->Sync(Main::player()->id(), false);
    });
}

// --- chat

void ShowChatWin(bool closeOthers) {
    // An open chat is only refreshed; closeOthers has no effect then.
    if (IsActive(WindowId::chatWin)) return chatWin()->UpdateUI();
    if (closeOthers) CloseUIs();
    GameInputArbitrator::OnOpenWindow();
    Show(WindowId::chatWin);
}

void SendTroopRequest() {
    AskForRequestText(&ChatMgr::SendOutTroopRequest);
}

// The offer ends a second before the next request is free.
void RushTroopRequest() {
    // This time sets the price shown and how long the popup lasts: with 600 seconds left it stays
    // for 599. PayAndRequest works out the price anew.
    const double timeLeft = Main::pm()->GetTroopRequestTimeRemaining();
    const auto [resource, amount] = Util::GetTroopRequestBumpCost(timeLeft);
    ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_finish_now"),
                   MiscMessageMgr::GetWithLoc("popup_rush_troop_request", NumericFormatter::ToDelimitedString(amount),
                                              UIMarkup::GetResourceTextIcon(resource)),
                   static_cast<float>(timeLeft - 1), [] { AskForRequestText(&PayAndRequest); });
}

void SendReplayMessage(const std::shared_ptr<AttackHistoryData>& attack) {
    // Capturing the shared pointer keeps the attack alive until the player has typed a message.
    ShowInputPopup(MiscMessageMgr::GetWithLoc("chat_share_replay"), {}, [attack](const std::string& typed) {
        AllianceBanners::Say("action_replay_shared");
        ChatMgr::SendOutReplayMessage(Util::ProfanityFilter(Util::EmojiFilter(typed), false), *attack);
    });
    // The popup must have been opened before its button can be renamed, and it may be missing.
    if (auto* popup = inputWin()) popup->SetDoLabel(MiscMessageMgr::GetWithLoc("attack_history_share_replay_button"));
}

void ShowAllianceBattleWin() {
    GameInputArbitrator::OnOpenWindow();
    if (AllianceBattleWinController* window = AllianceBattleWin()) window->Show();
}

void ShowAllianceBattleResultsWin(std::vector<std::shared_ptr<AttackHistoryData>> attacks, bool isWorldWar) {
    GameInputArbitrator::OnOpenWindow();
    if (Show(WindowId::AllianceBattleResultsWin))
        AllianceBattleResultsWin()->SetHistoryData(std::move(attacks), isWorldWar);
}

}  // namespace game::WinMgr
