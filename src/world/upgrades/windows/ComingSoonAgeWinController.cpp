/*
 * Fills a window's title, body and button caption with the texts of one age, then opens it over
 * the others.
 */
#include "world/upgrades/windows/ComingSoonAgeWinController.h"

#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Label.h"
#include "ui/manager/WinMgrOpening.h"
#include "ui/manager/WindowTypes.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {

void ComingSoonAgeWinController::Show(int age) {
    // The number goes straight onto the id, so age 9 asks for "age_coming_soon_title_9".
    const auto textOfAge = [age](const char* id) { return MiscMessageMgr::GetWithLoc(id + std::to_string(age)); };
    SetTitle(textOfAge("age_coming_soon_title_"));
    body->SetText(textOfAge("age_coming_soon_body_"));
    button->SetText(textOfAge("age_coming_soon_button_"));
}

void WinMgr::ShowComingSoonAgeWin(int age) {
    Open(comingSoonAgeWin(), OVER_OTHERS, [&](auto& win) { win.Show(age); });
}

REGISTER_WINDOW(ComingSoonAgeWinController);

}  // namespace game
