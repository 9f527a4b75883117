/*
 * Opens popups, taps their buttons and checks which answer runs and whether the window closes.
 * Answers add a word to one shared string, so its content tells which of them ran, in what order
 * and how often. After a popup opens, a test lets a frame or some time pass before it taps, as the
 * window needs that to take input. Windows are kept and used again, so several tests ask twice to
 * see that nothing of the first question is left.
 */
#include "app/loading/WinMgrLoading.h"
#include "engine/ui/Widgets.h"
#include "ui/WindowsFixture.h"
#include "ui/popups/OkInputWinController.h"
#include "ui/popups/PopupWinController.h"
#include "ui/popups/WinMgrPopups.h"

namespace game {
namespace {

class PopupsTest : public WindowsTest {
  protected:
    // The word is added rather than assigned, so an answer that ran twice would show twice.
    PopupWinController::Action Say(std::string word) {
        return [this, word = std::move(word)] { said += word; };
    }
    std::string said;
};

TEST_F(PopupsTest, ButtonsAnswerOnceAndClose) {
    WinMgr::ShowYesNoPopup("Title", "Body", Say("yes"), Say("no"));
    Frame();
    EXPECT_TRUE(WinMgr::IsPopupUp());
    EXPECT_EQ(WinMgr::okCancelWin()->titleLabel->Text(), "Title");
    Tap("doButton");
    EXPECT_EQ(said, "yes");
    EXPECT_FALSE(WinMgr::IsPopupUp());
    WinMgr::ShowYesNoPopup("Title", "Body", Say("yes"), Say("no"));
    Frame();
    Tap("dontButton");
    // The string isn't emptied in between: yesno means that each question ran one answer and that
    // the first didn't run again.
    EXPECT_EQ(said, "yesno");
}

// Hiding runs what waits for the HUD: it may ask the next question in the same window.
TEST_F(PopupsTest, AnAnswerBelongsToTheQuestionThatWasSeen) {
    WinMgr::ShowOkCancelPopup("Save?", "", Say("save"), {});
    Frame();
    // The tap hides the popup, which shows the HUD, which opens the second question before the
    // first answer has run. The answer must therefore be taken out of the window before it hides,
    // or the tap would delete.
    WinMgr::OnShowMainHud({this, [this] { WinMgr::ShowOkCancelPopup("Delete all?", "", Say("delete"), {}); }});
    Tap("doButton");
    EXPECT_EQ(said, "save");
    EXPECT_EQ(WinMgr::okCancelWin()->titleLabel->Text(), "Delete all?");
    EXPECT_TRUE(WinMgr::IsOkCancelPopupActive());
}

TEST_F(PopupsTest, AFingerThatIsDownDoesntAnswerTheNextQuestion) {
    WinMgr::ShowOkCancelPopup("Save?", "", Say("save"), {});
    Frame();
    const engine::Vector2 place = engine::WidgetCenter(*engine::FindWidget("doButton"));
    Finger(engine::TouchPhase::Began, place);
    // The button stays in the same place, so the release lands on it although the press was meant
    // for the question before. Neither answer may run; a whole new tap counts again.
    WinMgr::ShowOkCancelPopup("Delete all?", "", Say("delete"), {});
    Finger(engine::TouchPhase::Ended, place);
    EXPECT_EQ(said, "");
    Frame(1);
    Tap(place);
    EXPECT_EQ(said, "delete");
}

TEST_F(PopupsTest, ClosesItselfWithoutAnAnswer) {
    WinMgr::ShowYesNoPopup("Title", "Body", 3, Say("yes"), Say("no"));
    // 2.9 seconds are short of the 3 given, and 2.9 + 0.2 are past them.
    Frame(2.9);
    EXPECT_TRUE(WinMgr::IsPopupUp());
    Frame(0.2);
    EXPECT_FALSE(WinMgr::IsPopupUp());
    // A time below zero closes the popup on its first frame; it doesn't mean that there is no
    // limit.
    WinMgr::ShowYesNoPopup("Title", "Body", -0.5f, Say("yes"), Say("no"));  // the time was over before it opened
    Frame();
    EXPECT_FALSE(WinMgr::IsPopupUp());
    EXPECT_EQ(said, "");
}

TEST_F(PopupsTest, AMessageHasOneButton) {
    const auto refusal = [] { return WinMgr::okCloseWin()->dontButton->Object().IsActive(); };
    WinMgr::ShowOkClosePopup("Closed", "Come back later", Say("ok"), "Ok");
    Frame();
    EXPECT_FALSE(refusal());
    // The window is the one that had a single button before, so the hidden button has to come back
    // when a second answer is given.
    WinMgr::ShowOkClosePopup("Do you like it?", "", Say("yes"), "Yes", Say("no"), "No");
    Frame();
    EXPECT_TRUE(refusal());
    Tap("dontButton");
    EXPECT_EQ(said, "no");
}

TEST_F(PopupsTest, ADeadButtonOnlyLooksDeadUnlessItIsSwitchedOff) {
    // The function fills in the texts after the popup has opened, in place of fixed ones.
    WinMgr::ShowOkClosePopupWithUpdate(
        "", [](PopupWinController& p) { p.SetTexts("Buy?", "10", "Pay"); }, Say("paid"), "Pay");
    PopupWinController& popup = *WinMgr::okCloseWin();
    Frame();
    EXPECT_EQ(popup.titleLabel->Text(), "Buy?");
    // A disabled button swallows the tap and leaves the popup open; a grayed one merely looks dead
    // and still answers, for example to explain why something can't be bought.
    popup.DoButtonEnable(false);
    Tap("doButton");
    EXPECT_TRUE(popup.IsShown());
    EXPECT_EQ(said, "");
    popup.DoButtonEnable(true);
    popup.GrayOutDoButton(true);
    Tap("doButton");
    EXPECT_EQ(said, "paid");
}

TEST_F(PopupsTest, TheBoxMustBeUntickedToCancel) {
    const auto answer = [this](const char* word) {
        return [this, word](bool isChecked) { said += word + std::string(isChecked ? "+" : "-"); };
    };
    WinMgr::ShowOkCancelTogglePopup("Title", "Body", "Always", "Do", "Don't", false, answer("do"), answer("dont"));
    Frame();
    // The box is ticked at this point, as the plus in the next answer shows, and while it is, this
    // button does nothing.
    Tap("dontButton");
    EXPECT_EQ(said, "");
    Tap("doButton");
    EXPECT_EQ(said, "do+");
    Tap("checkboxButton");
    Tap("dontButton");
    EXPECT_EQ(said, "do+dont-");
    // An answer doesn't close this popup, so whoever opened it has to hide it.
    EXPECT_TRUE(WinMgr::IsOkCancelToggleActive());
    WinMgr::HideOkCancelTogglePopup();
    EXPECT_FALSE(WinMgr::IsPopupUp());
}

TEST_F(PopupsTest, GivesWhatWasTyped) {
    WinMgr::ShowInputPopup("Title", "hello", [this](const std::string& typed) { said = typed; });
    // The text can be confirmed as it stands. Typing replaces it as a whole, whether the field was
    // tapped first or, as in the third round, not.
    Frame(1);
    Tap("doButton");
    EXPECT_EQ(said, "hello");
    WinMgr::ShowInputPopup("Title", "hello", [this](const std::string& typed) { said = typed; });
    Frame(1);
    Tap("inputArea");
    engine::Input::InjectText("bye");
    Frame();
    Tap("doButton");
    EXPECT_EQ(said, "bye");
    WinMgr::ShowInputPopup("Title", "hello", [this](const std::string& typed) { said = typed; });
    Frame(1);
    engine::Input::InjectText("at once");
    Frame();
    Tap("doButton");
    EXPECT_EQ(said, "at once");

    WinMgr::ShowAFKPopup("Are you there?", [this](const std::string&) { said = "here"; });
    Frame(1);
    Tap("doButton");
    EXPECT_EQ(said, "here");
    EXPECT_TRUE(WinMgr::IsAFKWinActive());  // who asked closes it
    WinMgr::HideAfkWin();
    EXPECT_FALSE(WinMgr::IsAFKWinActive());
}

TEST_F(PopupsTest, TheFirstMessageStays) {
    const auto tell = [this](const std::string& typed) { said += "[" + typed + "]"; };
    WinMgr::ShowOkInputPopupForInput("Name", "Ok", tell, "Ann", "Up to 20 letters");
    // While the first question is open, a second one is dropped, not queued: title, field and
    // answer stay those of the first.
    WinMgr::ShowOkInputPopupForMessage("Other", "Ok", tell, "Body");
    Frame();
    OkInputWinController& window = *WinMgr::OkInputWin();
    EXPECT_EQ(window.titleLabel->Text(), "Name");
    EXPECT_FALSE(window.BodyLabel->Object().IsActiveSelf());
    EXPECT_TRUE(window.InputArea->Object().IsActiveSelf());
    Tap("DoButton");
    EXPECT_EQ(said, "[Ann]");
    EXPECT_FALSE(WinMgr::IsActive(WindowId::OkInputWin));
    WinMgr::ShowOkInputPopupForMessage("Other", "Ok", tell, "Body");
    // The closed window is hidden, not destroyed, so the same reference serves the next request,
    // which shows the body.
    EXPECT_TRUE(window.BodyLabel->Object().IsActiveSelf());
}

// The message itself may be about the window that would show it.
TEST_F(PopupsTest, AnErrorWhileItsWindowIsMadeIsOnlyLogged) {
    WinMgr::Init();
    WinMgr::ResetState();  // no place for windows any more
    // A severe error wants a window to be shown in, and making that window fails here with an
    // error of its own. That one must not ask for a window again, or the two would call each other
    // without end.
    DBG::Log("broken", DBG::SEVERE);
    EXPECT_GE(errors.size(), 1u);
    errors.clear();
}

}  // namespace
}  // namespace game
