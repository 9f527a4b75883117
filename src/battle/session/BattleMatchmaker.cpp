/*
 * Runs the search for an opponent, from the button press until an attack takes over or the search
 * gives up, on static state that the steps share. FindNextMatch checks for refusals, waits for the
 * screen to be covered and calls Search, which draws from the batch left over or asks the server;
 * OnPeopleFound then leads to OfferNextMatch or GiveUp. A counter follows the players held by the
 * server: it grows with each answer and shrinks in Unlock, or when an attack keeps the last one.
 * GlobalVars::inFindingNextMatch marks a running search, and PaySearch charges nothing without it.
 */
#include "battle/session/BattleMatchmaker.h"

#include <algorithm>

#include "app/Main.h"
#include "app/loading/LoadingGlobeWinController.h"
#include "app/simulation/MainHome.h"
#include "app/simulation/MainLoops.h"
#include "battle/army/TroopMgr.h"
#include "battle/session/BattleState.h"
#include "battle/session/MainBattle.h"
#include "config/settings/BattleSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "presentation/audio/AudioMgr.h"
#include "server/requests/ServerMatchmaking.h"
#include "services/analytics/Analytics.h"
#include "ui/hud/HudWinController.h"
#include "ui/hud/WinMgrHud.h"
#include "ui/manager/WinMgrModes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

// Sent in place of a player id with funnel events that have no opponent.
constexpr int32_t NO_OPPONENT = -1;

void SayMatchmakingError(std::string_view textId) {
    GlobalMessage::Add(Extensions::Colorized(MiscMessageMgr::GetWithLoc(textId), UIMarkup::errorColor));
}

// Research can reward breaking a treaty: the more of it is left, the stronger the attack. The bonus is set before the
// city is shown, because the replay begins with the attacker as he is then.
void SetTreatyCancelBonus(PlayerModel& player, const PlayerStatusModel& status) {
    constexpr TagEnum BONUS = TagEnum::PEACE_TREATY_CANCEL_ATTACK_BONUS;
    // Whatever the stat still holds comes off first, even if no new bonus follows; otherwise the
    // bonuses of several opponents in a row would add up.
    if (const int32_t former = player.GetTotalStat(BONUS); former > 0) player.SimSubtract(BONUS, former);
    const int32_t minutesPerPoint = player.GetTotalStat(TagEnum::PEACE_TREATY_CANCEL_BONUS_EARNED);
    if (minutesPerPoint < 1 || !status.HasActivePeaceTreaty()) return;
    // Whole minutes left, divided by the minutes that earn a point: 7250 seconds are 120 minutes,
    // and at 50 minutes per point that gives 2.
    const int32_t bonus = engine::RoundTowardZero((status.shieldEndTime - Main::getTime()) / 60) / minutesPerPoint;
    DBG::Log("this is my bonus: {0}", bonus);
    // A treaty with too little time left for a full point still gives 1. The lower bound is
    // applied last, so it also wins over a cap below 1.
    player.SimAdd(BONUS, std::max(1, std::min(bonus, GlobalVars::peaceTreatyCancelBonusMax)));
}

}  // namespace

bool BattleMatchmaker::RefuseWhenUnavailable() {
    if (!GlobalVars::matchmakingUnavailable) return false;
    WinMgr::ShowOkClosePopup(MiscMessageMgr::GetWithLoc("error_matchmaking_down_title"),
                             MiscMessageMgr::GetWithLoc("error_matchmaking_down_body"), {},
                             MiscMessageMgr::GetWithLoc("popup_ok"));
    return true;
}

bool BattleMatchmaker::RefuseWithoutTroops() {
    if (TroopMgr::HasTroops()) return false;
    GlobalMessage::Add(std::string(UIMarkup::errorColor) + MiscMessageMgr::GetWithLoc("global_build_troops"));
    return true;
}

int32_t BattleMatchmaker::GetMissingMatchCost() {
    const PlayerModel& player = *Main::pm();
    // Away from home the total leaves out what the searches have cost so far.
    const int32_t unpaid = Main::IsAtPeacefulHome() ? player.battleConsumptionHistory.findNextMatchCost : 0;
    // With a next search at 200, 500 still unpaid and 600 in stock, 700 are due and 100 are
    // missing. The sum is made in 64 bits so that it can't overflow, and a surplus comes out as 0.
    const int64_t due = int64_t{player.GetNextMatchCost()} + unpaid;
    return std::max(
        0, engine::SaturatingCast(static_cast<double>(due - player.GetTotalStat(GlobalVars::nextMatchCostKey))));
}

void BattleMatchmaker::FindNextMatchButtonPress() {
    // The refusals come first, so they answer even a repeated press; a press during a running
    // search is dropped without a word.
    if (RefuseWhenUnavailable() || RefuseWithoutTroops() || GlobalVars::inFindingNextMatch) return;
    GlobalVars::inFindingNextMatch = true;
    // Consent from an earlier search doesn't carry over: each new press has to ask again before a
    // visible treaty is put at risk.
    m_mayEndTreaty = false;
    Main::StartTrackingLoadTime("find_opponent", true, false);
    Analytics::BattleFunnelPvpEvent("find_opponent", NO_OPPONENT, 0);
    FindNextMatch(true);
    DBG::AddEventHistory("find next match click");
}

void BattleMatchmaker::FindNextMatch(bool first) {
    if (first) {
        Main::pm()->StoreAttackBlessings();
        Main::pm()->StoreSpoilsOfWarTechs();
    }
    GlobalVars::noOpponentFound = false;
    // Has to read the flag before the next line clears it. A search that follows on a running one
    // keeps the batch and the list of players already shown.
    if (first || !GlobalVars::inFindingNextMatch) StartSession();
    GlobalVars::inFindingNextMatch = false;  // a refusal may start the search anew, at once or from its popup
    // After a refusal the flag must be left alone, since a popup's callback may already have begun
    // another search and set it.
    if (RefuseSearch()) return;
    GlobalVars::inFindingNextMatch = true;
    m_matchFound = false;
    WinMgr::HideHudWin();
    if (LoadingGlobeWinController* globe = WinMgr::loadinGlobeWin()) globe->LeaveWorld();
    Main::SetMainCameraRender(true);
    // A near server answers faster than the clouds close, and the world must not change in plain sight.
    Util::WaitSeconds(LoadingGlobeWinController::SECONDS_TO_COVER, [first] { Search(first); });
}

// Gives back the players of the session before, then forgets whom it has shown, so that they may
// be offered again.
void BattleMatchmaker::StartSession() {
    UnlockRemainingPlayers(true);
    m_excludedPlayers.clear();
}

// Returns true if the search can't go on now, with the player told why or asked. Only the first
// obstacle is shown. The popups come back through FindNextMatch, which checks everything again, so
// a player who agrees to give up the treaty may next be asked to buy resources.
bool BattleMatchmaker::RefuseSearch() {
    if (Main::pm()->GetAge() < FIRST_AGE) {
        SayMatchmakingError("combat_age_required");
    } else if (Main::psm()->HasActivePeaceTreaty() && !Main::psm()->shieldHidden && !m_mayEndTreaty) {
        WinMgr::ShowYesNoPopup(MiscMessageMgr::GetWithLoc("popup_treaty_title"),
                               MiscMessageMgr::GetWithLoc("popup_treaty_cancel"), [] {
                                   // Must be set before the retry, which would otherwise open the
                                   // same popup again. The treaty itself runs on until
                                   // EndOwnTreaty.
                                   m_mayEndTreaty = true;
                                   FindNextMatch(false);
                               });
    } else if (const int32_t missing = GetMissingMatchCost(); missing > 0) {
        WinMgr::ShowResourceBuyPopup(missing, GlobalVars::nextMatchCostKey, [] { FindNextMatch(false); },
                                     {"battle", "find_match", 0});
    } else {
        return false;
    }
    return true;
}

void BattleMatchmaker::EndOwnTreaty() {
    PlayerStatusModel& status = *Main::psm();
    if (!status.HasActivePeaceTreaty()) return;
    // Both values are copied before they are overwritten below, for RestoreOwnTreaty.
    // BattleMgr::Reset replaces this state, so a restore has to come before it.
    BattleMgr::State().endedTreatyTime = status.shieldEndTime;
    BattleMgr::State().wasEndedTreatyHidden = status.shieldHidden;
    status.shieldEndTime = Main::getTime();
    status.shieldHidden = false;
    PlayerStatusQuery::Update(status, {.flushBatch = true});
    Analytics::ShieldEvent("off", "attack", 0);
    if (HudWinController* hud = WinMgr::hudWin(Load::Never)) hud->SetShieldEndTime(status.shieldEndTime);
}

void BattleMatchmaker::RestoreOwnTreaty() {
    const BattleState& battle = BattleMgr::State();
    // Zero means that this battle has ended no treaty, so there is nothing to put back or send.
    if (battle.endedTreatyTime == 0) return;
    PlayerStatusModel& status = *Main::psm();
    status.shieldEndTime = battle.endedTreatyTime;
    status.shieldHidden = battle.wasEndedTreatyHidden;
    PlayerStatusQuery::Update(status, {.flushBatch = true});
}

// While the server can't be reached, a request stays in its queue, so the search gives up after some seconds.
void BattleMatchmaker::Search(bool first) {
    constexpr float SECONDS_OF_PATIENCE = 15;
    // Players left from the last answer are used up before the server is asked for more.
    if (!m_possibleMatches.empty()) return OfferNextMatch(first);
    // Called by both the answer and the timer; the first call decides. The flag is shared because
    // each of them holds its own copy of the lambda. If 3 players arrive after the timer has given
    // up, the counter goes up by 3 and Unlock takes it down again, so they don't stay held for a
    // search that is over.
    const auto settle = [first, isSettled = std::make_shared<bool>(false)](std::optional<Matches> found) {
        if (!std::exchange(*isSettled, true)) return OnPeopleFound(std::move(found), first);
        if (!found) return;
        m_numLockedPlayers += static_cast<int32_t>(found->size());
        Unlock(*found);
    };
    PlayerStatusQuery::FindPeopleToAttack(m_excludedPlayers, GlobalVars::matchmakingLowerStep,
                                          GlobalVars::matchmakingUpperStep, settle);
    // An answer doesn't cancel the timer, which then finds the flag set and does nothing.
    Util::WaitSeconds(SECONDS_OF_PATIENCE, [settle] { settle(std::nullopt); });
}

// No value means that the server stayed silent, an empty list that it found nobody. Both end in
// GiveUp, but with different messages.
void BattleMatchmaker::OnPeopleFound(std::optional<Matches> found, bool first) {
    const bool serverAnswered = found.has_value();
    Matches matches = std::move(found).value_or(Matches());
    // Counted before anything else, because Unlock subtracts the same players again if they are
    // turned away below.
    m_numLockedPlayers += static_cast<int32_t>(matches.size());
    if (m_matchFound || GlobalVars::isResetting() || GlobalVars::isPossiblyIdle || GlobalVars::isPossiblyAFK)
        return Unlock(matches);
    m_possibleMatches = std::move(matches);
    m_possibleMatches.empty() ? GiveUp(serverAnswered) : OfferNextMatch(first);
}

void BattleMatchmaker::GiveUp(bool serverAnswered) {
    constexpr float SECONDS_UNTIL_MESSAGE = 2;
    UnlockRemainingPlayers(true);  // a later visit to the last one's city has nothing to do with this search
    GlobalVars::inFindingNextMatch = false;
    GlobalVars::noOpponentFound = true;
    if (serverAnswered) {
        DBG::Log("No user match found!", DBG::ERROR);
        Analytics::BattleFunnelPvpEvent("no_opponent_found", NO_OPPONENT, 0);
    }
    WinMgr::PrepareUIForDefaultPlay();
    // The text is a pointer to a literal, so it stays valid for the message that is shown after
    // this function has returned.
    const auto tell = [text = serverAnswered ? "combat_no_opponent" : "error_matchmaking_down_body"] {
        Util::WaitSeconds(SECONDS_UNTIL_MESSAGE, [text] { SayMatchmakingError(text); });
    };
    Main::IsAtPeacefulHome() ? tell() : Main::GoHomeFromBattle(tell);
    if (LoadingGlobeWinController* globe = WinMgr::loadinGlobeWin()) globe->EnterWorld({});
}

// The batch mustn't be empty, which both callers check. The previous opponent is released only
// here, once a replacement is at hand.
void BattleMatchmaker::OfferNextMatch(bool first) {
    m_isFirst = first;
    SetTreatyCancelBonus(*Main::pm(), *Main::psm());
    if (m_lastPlayer) Unlock({m_lastPlayer});

    const auto drawn = m_possibleMatches.begin() + Util::RandomRange(0, static_cast<int32_t>(m_possibleMatches.size()));
    // The copy keeps the player alive when the entry is erased, and m_lastPlayer lets the later
    // steps recognise this opponent.
    const Match match = m_lastPlayer = *drawn;
    m_possibleMatches.erase(drawn);
    m_excludedPlayers.push_back(match->playerId.id);

    Analytics::BattleFunnelPvpEvent("match_found", match->playerId.id, 0);
    DBG::AddEventHistory("match_found: " + std::to_string(match->playerId.id));
    Main::StartPlayerAttack(match->playerId, match->rating_delta, match, false, match->loss_rating_delta);
    m_matchFound = true;
    AudioMgr::Stream(TagEnum::search_for_battle_music);
}

bool BattleMatchmaker::ReplaceOpponent(int32_t opponent) {
    if (!m_lastPlayer || m_lastPlayer->playerId.id != opponent) return false;
    DBG::Log("The opponent {0} can't be attacked now, another one is looked for", DBG::WARN, DBG::Main, opponent);
    // If m_matchFound stayed set, OnPeopleFound would hand the next batch straight back.
    m_matchFound = GlobalVars::inStartPlayerAttack = false;
    GlobalVars::inFindingNextMatch = true;
    // Goes past FindNextMatch, so no new session starts and the refused opponent stays on the list
    // of excluded players.
    Search(false);
    return true;
}

void BattleMatchmaker::PaySearch(int32_t opponent) {
    // After a restart the last opponent is still known, and a revenge on them isn't a search.
    if (!GlobalVars::inFindingNextMatch || !m_lastPlayer || m_lastPlayer->playerId.id != opponent) return;
    PlayerModel& player = *Main::pm();
    const TagEnum currency = GlobalVars::nextMatchCostKey;
    const int32_t cost = player.GetNextMatchCost();
    // Reported before the payment, so that the wallet size is the one from which the cost is
    // taken.
    Analytics::SpendEvent({.action = m_isFirst ? "find_first_match" : "find_next_match",
                           .category = "battle",
                           .classification = std::to_string(opponent),
                           .currency = currency,
                           .cost = cost,
                           .wallet_size = player.GetTotalStat(currency),
                           .cap = player.GetTotalMaxStat(currency)});
    player.OnFindNextMatch(cost);
}

// With 4 players waiting and 1 shown, the counter stands at 5. With true all 5 are unlocked; with
// false 4 are, and the fifth is only taken off the count. Either way it ends at 0, and the members
// are emptied first, so a second call does nothing.
void BattleMatchmaker::UnlockRemainingPlayers(bool unlockLastPlayer) {
    Matches players = std::exchange(m_possibleMatches, {});
    if (Match last = std::exchange(m_lastPlayer, nullptr)) {
        if (unlockLastPlayer)
            players.push_back(std::move(last));
        else
            --m_numLockedPlayers;  // the attack holds that one from here on
    }
    Unlock(players);
}

// The players must have been counted before and be passed only once, or the counter no longer
// matches what the server holds. An empty list sends no request.
void BattleMatchmaker::Unlock(const Matches& players) {
    if (players.empty()) return;
    std::vector<int32_t> ids;
    for (const Match& player : players) ids.push_back(player->playerId.id);
    ServerHVMREST::UnlockPeopleForAttack(ids);
    m_numLockedPlayers -= static_cast<int32_t>(ids.size());
}

// Only reports and releases nobody, so UnlockRemainingPlayers has to come first, or players still
// waiting in the batch are logged here.
void BattleMatchmaker::Shutdown() {
    if (m_numLockedPlayers <= 0) return;
    DBG::Log("Matchmaking Error: {0} player(s) are still locked for battle.", DBG::ERROR, DBG::Main,
             m_numLockedPlayers);
}

}  // namespace game
