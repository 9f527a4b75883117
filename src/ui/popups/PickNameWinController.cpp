/*
 * Asks for a player name, checks it and stores it. The button and the submit event of the input
 * field both lead to OnOk, which either shows an error and leaves the window open, or passes the
 * name to TakeName and closes. What follows depends on mIsFtue, set at each Show.
 */
#include "ui/popups/PickNameWinController.h"

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "core/text/Utf8.h"
#include "core/text/UtilTextFilters.h"
#include "engine/ui/Touches.h"
#include "engine/ui/Widgets.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "player/session/Player.h"
#include "services/analytics/Analytics.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/WinMgrPopups.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

// The text that says what is wrong with a name; none when it may be taken.
const char* FindNameError(const std::string& typed) {
    constexpr size_t SHORTEST = 3, LONGEST = 20;
    // Lengths are in UTF-16 units, so an emoji outside the basic plane counts as two. For the
    // minimum, invisible characters go first, and then the blanks that they may have shielded at
    // the ends.
    if (ToUtf16(TrimBlanks(Util::RemoveInvisibleCharacters(typed))).size() < SHORTEST) return "pick_name_min_chars";
    if (ToUtf16(typed).size() > LONGEST) return "pick_name_max_chars";
    // ProfanityCheck returns true for a name that may be taken.
    return Util::ProfanityCheck(typed, true) ? nullptr : "pick_name_rejected";
}

}  // namespace

void PickNameWinController::Init() {
    WindowController::Init();
    Util::SetActive(closeButton.Get(), false);
    errorLabel->SetText({});
    nameInput->OnSubmitted().AddOnce({this, [this](engine::InputField*) {
                                          errorLabel->SetText({});
                                          OnOk();
                                      }});
    Util::SetOnClick(okButton, engine::Bind<&PickNameWinController::OnOk>(this));
}

void PickNameWinController::Show(bool isFtue) {
    mIsFtue = isFtue;
    WinMgr::SetActiveAnimated(&Object(), true);
    engine::Touches::Select(&nameInput->Object());
}

void PickNameWinController::OnOk() {
    DBG::AddEventHistory("pick name ok");
    const std::string name(TrimBlanks(nameInput->Value()));
    if (const char* error = FindNameError(name)) return Refuse(error);
    TakeName(name);
    nameInput->SetValue({});
    Close();
}

void PickNameWinController::Refuse(const char* textId) {
    errorLabel->SetText(MiscMessageMgr::GetWithLoc(textId));
    engine::Touches::Select(&nameInput->Object());
}

void PickNameWinController::TakeName(const std::string& name) const {
    PlayerModel* model = Main::pm();
    if (!model) return;
    // Passes the id that the model already has, together with the new name.
    model->id({model->id(), name});
    if (Player* account = Main::player()) account->SetPlayerName(name);
    Analytics::UserEvent("event_nameplayer");
    // In a guided sequence RailsMgr takes over from here; otherwise the name is saved at once.
    if (mIsFtue)
        RailsMgr::OnPickNameWinClosed();
    else
        Main::SavePlayerModelImmediate();
}

void WinMgr::ShowPickNameWin(bool isFtue) {
    PickNameWinController* window = pickNameWin();
    // Checked before CloseUIs, so that the other windows stay open if this one can't be had.
    if (!window) return;
    CloseUIs();
    window->Show(isFtue);
}

REGISTER_WINDOW(PickNameWinController);

}  // namespace game
