#include "ui/WinMgrUpgrade.h"

#include "app/Main.h"
#include "content/MiscMessageMgr.h"
#include "engine/Pending.h"
#include "ui/UpgradeWinController.h"
#include "ui/WinMgrPopups.h"
#include "world/Age.h"
#include "world/EntityController.h"
#include "world/UpgradeHelper.h"

namespace game::WinMgr {

namespace {

UpgradeWinController* OpenUpgradeWin() {
    UpgradeWinController* window = upgradeWin();
    if (window) SetActiveAnimated(&window->Object(), true);
    return window;
}

}  // namespace

void ShowUpgradeWin(EntityController& entity, bool useAlternateResource) {
    if (UpgradeWinController* window = OpenUpgradeWin()) window->SetEntity(entity, useAlternateResource);
}

void ShowUpgradeWin(const std::vector<engine::Ref<EntityController>>& entities, EntityController& selected,
                    bool useAlternateResource) {
    if (UpgradeWinController* window = OpenUpgradeWin()) window->SetEntities(entities, selected, useAlternateResource);
}

void RefreshUpgradeUI() {
    if (IsActive(WindowId::upgradeWin)) upgradeWin()->UpdateUI(false);
}

void ShowResearchCompleteAge(EntityController& townHall) {
    PENDING("research: the window that shows what the new age brings");
    ShowConfirmPopup(
        Age::GetAgeName(townHall.GetLevel() + 1), MiscMessageMgr::GetWithLoc("research_complete_age_body"),
        [hall = engine::Ref(&townHall)] {
            auto* upgrade = hall ? hall->Get<UpgradeHelper>() : nullptr;
            if (!upgrade) return;
            upgrade->AgeUp();
            Main::SavePlayerModel();
        },
        MiscMessageMgr::GetWithLoc("popup_ok"));
}

void ShowComingSoonAgeWin(int age) {
    PENDING("the window of an age that isn't there yet");
    ShowConfirmPopup(Age::GetAgeName(age), MiscMessageMgr::GetWithLoc("upgrade_cant_expand"), {},
                     MiscMessageMgr::GetWithLoc("popup_ok"));
}

}  // namespace game::WinMgr
