#include "progression/armory/windows/ResearchCompleteWinController.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "ui/popups/WinMgrPopups.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {

void ResearchCompleteWinController::ConfirmAgeUp(EntityController& townHall) {
    WinMgr::ShowConfirmPopup(
        Age::GetAgeName(townHall.GetLevel() + 1), MiscMessageMgr::GetWithLoc("research_complete_age_body"),
        [hall = engine::Ref(&townHall)] {
            auto* upgrade = hall ? hall->Get<UpgradeHelper>() : nullptr;
            if (!upgrade) return;
            upgrade->AgeUp();
            Main::SavePlayerModel();
        },
        MiscMessageMgr::GetWithLoc("popup_ok"));
}

}  // namespace game
