/*
 * Asks for a review in two steps: TryToBeginReviewFlow tests the conditions and remembers the
 * player, and TryRateApp later asks, if that player is still the current one. The pointer between
 * them is weak, so it doesn't keep a replaced player model alive.
 */
#include "services/platform/GameReviewRatingMgr.h"

#include <memory>
#include <utility>

#include "app/Main.h"
#include "app/MainContext.h"
#include "config/settings/PlatformSettings.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "server/ServerHVMREST.h"
#include "services/analytics/events/DialogEvents.h"
#include "services/platform/UtilWebPages.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"

namespace game {

namespace {

constexpr int32_t FIRST_AGE = 5;

std::weak_ptr<PlayerModel> s_reviewer;  // the player to ask

// With a cooldown of 30 days, for example, the next question may come 30 * 86400 = 2592000 seconds
// after the last.
bool CheckReviewCooldown(const PlayerModel& player) {
    constexpr double DAY_SECONDS = 86400;
    return Main::getUnwarpedTime() >=
           player.lastReviewTimeAND() + GlobalVars::androidRatingPromptCooldownDays * DAY_SECONDS;
}

void FinishReview() {
    Analytics::GetEvent<PopupEvent>().Close();
}

}  // namespace

void GameReviewRatingMgr::TryToBeginReviewFlow() {
    const PlayerModel* player = Main::pm();
    if (isAsking && GlobalVars::EnableInGameReviewAND && player && player->GetAge() >= FIRST_AGE &&
        CheckReviewCooldown(*player))
        s_reviewer = Main::Context().pm;
}

void GameReviewRatingMgr::TryRateApp() {
    // The exchange empties the pointer whatever the test says, so each preparation leads to one
    // question at most, and a change of player discards it.
    if (const auto reviewer = std::exchange(s_reviewer, {}).lock(); !reviewer || reviewer.get() != Main::pm()) return;
    Main::pm()->lastReviewTimeAND(Main::getUnwarpedTime());  // however the question ends
    Analytics::GetEvent<PopupEvent>().Open(PopupEvent::Name::in_app_review);
    WinMgr::ShowGenericPopup(
        MiscMessageMgr::GetWithLoc("review_title"), MiscMessageMgr::GetWithLoc("review_body"),
        [] {
            Util::ShowWebPage(ServerHVMREST::GetBaseURL() + "review");
            FinishReview();
        },
        MiscMessageMgr::GetWithLoc("review_ok"), FinishReview, MiscMessageMgr::GetWithLoc("popup_cancel"));
    PopupWinController::LetBackKeyRefuse();
}

}  // namespace game
