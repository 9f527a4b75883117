/*
 * Fills the window with three texts whose ids end in the age's number: age 5 takes its title from
 * "age_coming_soon_title_5".
 */
#include "ui/ComingSoonAgeWinController.h"

#include "content/MiscMessageMgr.h"
#include "engine/ui/Label.h"

namespace game {

void ComingSoonAgeWinController::Show(int age) {
    const std::string number = std::to_string(age);
    SetTitle(MiscMessageMgr::GetWithLoc("age_coming_soon_title_" + number));
    body->SetText(MiscMessageMgr::GetWithLoc("age_coming_soon_body_" + number));
    button->SetText(MiscMessageMgr::GetWithLoc("age_coming_soon_button_" + number));
}

}  // namespace game
