/*
 * Asks the player to confirm a town hall's next age, then carries out the step and saves the
 * player.
 */
#include "progression/ResearchCompleteWinController.h"

#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "ui/WinMgrPopups.h"
#include "world/Age.h"
#include "world/EntityController.h"
#include "world/UpgradeHelper.h"

namespace game {

void ResearchCompleteWinController::ConfirmAgeUp(EntityController& townHall) {
    // The title names the age to come: a hall of level 4 asks for the name of 5.
    WinMgr::ShowConfirmPopup(
        Age::GetAgeName(townHall.GetLevel() + 1), MiscMessageMgr::GetWithLoc("research_complete_age_body"),
        [hall = engine::Ref(&townHall)] {
            // The hall may be gone by the time the player answers.
            auto* upgrade = hall ? hall->Get<UpgradeHelper>() : nullptr;
            if (!upgrade) return;
            upgrade->AgeUp();
            Main::SavePlayerModel();
        },
        MiscMessageMgr::GetWithLoc("popup_ok"));
}

}  // namespace game
