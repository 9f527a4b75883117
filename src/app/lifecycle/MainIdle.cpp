/*
 * Watches for a player who has gone away, in two separate ways. CheckForIdle reacts to missing
 * input with a native alert whose button restarts the game, and schedules a stop of everything.
 * CheckForAFK reacts to the time since the first login, shows a code, and lets the game go on once
 * it is typed. Each raises its own flag in GlobalVars first, which keeps a later call from opening
 * the same window again.
 */
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/lifecycle/MainLogin.h"
#include "app/lifecycle/MainPause.h"
#include "app/loading/WinMgrLoading.h"
#include "app/simulation/MainLoops.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ServerSettings.h"
#include "core/ApplicationHooks.h"
#include "core/Util.h"
#include "core/UtilPlatform.h"
#include "core/flow/UtilWaits.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "core/text/TextNumbers.h"
#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "services/platform/SocialNetworkMgr.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"

// Whether somebody is still there: the alert after a while without input, and the code to type after hours of play.
namespace game {
namespace {

// Counted from the moment the alert opens.
constexpr float SECONDS_TO_ANSWER = 14;
// The server takes a battle's result for a quarter of an hour, and the battle itself lasts some minutes.
constexpr double SHORTEST_SLEEP = 10, LONGEST_SLEEP_IN_BATTLE = 600;

// An open alert, a running platform login or a missing player model all count as not idle, so no
// alert comes up in those cases.
bool IsIdle() {
    const PlayerModel* model = Main::pm();
    return !GlobalVars::ForceDisableIdle && !SocialNetworkMgr::kiteLoginInProgress.IsHeld() && model &&
           GameInputArbitrator::HasBeenIdle() && !GlobalVars::isPossiblyIdle && !model->IsInFTUE();
}

bool CanCheckForAFK() {
    const PlayerModel* model = Main::pm();
    if (GlobalVars::isPossiblyAFK || GlobalVars::isWakingUp || !model || model->IsInFTUE()) return false;
    // A campaign attack holds the check back only while its battle rages. A real multiplayer
    // attack holds it back until battle completion, so also while no battle is raging yet.
    if (Main::IsInSinglePlayerAttack() && BattleMgr::IsBattleRaging()) return false;
    if (Main::IsInRealMultiplayerPlayerAttack() && !GlobalVars::isInBattleCompletion()) return false;
    // A search drops an opponent that is found during the check, and its clouds would stay.
    return !WinMgr::IsLoadingWinActive() && !GlobalVars::inFindingNextMatch;
}

// Returns a random number with CAPTCHA_TEXT_LENGTH digits.
int32_t DrawCheckCode() {
    // Starts at the smallest number of the wanted length: for 4 digits the loop goes 10, 100,
    // 1000, and the bounds are 1000 and 9999. Lengths below 1 count as 1. Ten digits would
    // overflow the integer, hence the limit of 9.
    int32_t least = 1;
    for (int32_t i = 1; i < std::clamp(GlobalVars::CAPTCHA_TEXT_LENGTH, 1, 9); ++i) least *= 10;
    return Util::RandomRange(least, least * 10 - 1);
}

// Shared between the popup's answer and the timeout, either of which may come first.
struct PresenceCheck {
    std::string code;
    bool isAnswered = false, hasStoppedEverything = false;
};

// A wrong code changes nothing but shows a message, so the player can try again. Line breaks are
// dropped anywhere in the text, blanks only at its ends.
void AnswerPresenceCheck(PresenceCheck& check, std::string typed) {
    std::erase_if(typed, [](char c) { return c == '\n' || c == '\r'; });
    if (TrimBlanks(typed) != check.code) {
        GlobalMessage::Add(
            Extensions::Colorized(Application().GetMessageText("idle_timeout_check_failed"), UIMarkup::errorColor));
        return;
    }
    check.isAnswered = true;
    GlobalVars::isPossiblyAFK = false;
    // The hours of play count anew from here; otherwise the next check would follow at once.
    GlobalVars::firstConnectedLoginTime = static_cast<int64_t>(Main::GetUnwarpedTimeMilliseconds());
    WinMgr::HideAfkWin();
    // Once the timeout has stopped the game, a right answer has to restart it. Before that, play
    // simply goes on.
    if (check.hasStoppedEverything) Main::SoftReset();
}

}  // namespace

// A device that has slept during a battle doesn't end it: the player goes on as if no time had passed.
static void ForgiveSleep() {
    static double s_lastAwake = 0;
    // The exchange stores the present time and yields that of the call before, so this is the gap
    // between two checks. During a battle, a gap of 60 seconds is forgiven, while one of 5 or 700
    // leaves the input time alone.
    const double now = Main::GetLocalTime(), slept = now - std::exchange(s_lastAwake, now);
    if (slept > SHORTEST_SLEEP && slept < LONGEST_SLEEP_IN_BATTLE && BattleMgr::IsBattleRaging())
        GlobalVars::lastInputTime = now;
}

void Main::CheckForIdle() {
    // Runs on every call and ahead of the idle test, so that its gaps are measured without a break
    // and a forgiven sleep is known before idleness is judged.
    ForgiveSleep();
    if (!IsIdle()) return;
    GlobalVars::isPossiblyIdle = true;
    GlobalVars::lastInputTime = GetLocalTime();
    GameInputArbitrator::OnOpenWindow();
    const auto& text = Application().GetMessageText;
    CloseAtRestart(Util::ShowNativeAlertWithMsgAndBtn(text("idle_timeout_title"), text("idle_timeout_message"),
                                                      text("idle_timeout_button"), [] {
                                                          if (!Util::IsShipBuild())
                                                              DBG::Log("Idle force quit", DBG::WARN);
                                                          SoftReset();
                                                      }));
    Util::WaitSeconds(GetInstance(), SECONDS_TO_ANSWER, &Main::StopEverything);
}

void Main::CheckForAFK() {
    if (!CanCheckForAFK()) return;
    // Unwarped time keeps a developer's time warp from counting as play. Both values are
    // milliseconds and the limit is in seconds: with a limit of 7200, a start at 1000000 is
    // followed by the check just after 8200000.
    const double played = GetUnwarpedTimeMilliseconds() - static_cast<double>(GlobalVars::firstConnectedLoginTime);
    if (played / 1000 <= GlobalVars::CAPTCHA_TIMEOUT_SECONDS) return;
    GlobalVars::isPossiblyAFK = true;
    const auto check = std::make_shared<PresenceCheck>();
    check->code = std::to_string(DrawCheckCode());
    const auto& text = Application().GetMessageText;
    WinMgr::ShowAFKPopup(text("idle_timeout_title") + "\n" + text("idle_timeout_check_message") + "\n\n" +
                             Extensions::Colorized(check->code, UIMarkup::captchaColor),
                         [check](const std::string& typed) { AnswerPresenceCheck(*check, typed); });
    Util::WaitSeconds(GetInstance(), GlobalVars::IDLE_INACTION_SECONDS, [check] {
        // Nothing is stopped when the code has been typed or the window is gone. Otherwise the
        // stop is noted first, so that a later answer knows it must restart.
        if (check->isAnswered || !WinMgr::IsAFKWinActive()) return;
        check->hasStoppedEverything = true;
        StopEverything();
    });
}

}  // namespace game
