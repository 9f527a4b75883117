/*
 * Plays fingers, wheel and keys against small widget trees and checks who receives them and how
 * buttons, lists, scroll bars, input fields and toggles respond. A test builds its tree from
 * template text, hangs counters or letters on the events, injects input and runs frames, since
 * input takes effect in a frame. Positions are canvas points with the origin in the middle and y
 * upward, so a centred list of 200x200 reaches from -100 to 100. Seen gives the place of a widget
 * in the same points.
 */
#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Grid.h"
#include "engine/ui/InputField.h"
#include "engine/ui/ScrollView.h"

namespace engine {
namespace {

class TouchesTest : public UiTest {
  protected:
    // Counts clicks on a widget.
    void Count(const char* name, int& clicks) {
        // The counter is held by reference and has to live as long as taps can reach the widget.
        TouchEvents::Of(*FindWidget(name)).AddOnClick({this, [&clicks](SceneObject*) { ++clicks; }});
    }
};

TEST_F(TouchesTest, TheTopmostWidgetGetsTheClick) {
    Build("group all\n  button under 100x100\n  button over 40x40\n  group shield touch 20x20");
    int under = 0, over = 0;
    Count("under", under);
    // Being centred, under reaches 50 points from the middle, over 20 and shield 10. So (-45, 0)
    // meets under alone, (15, 15) meets over above it, and (0, 0) meets the shield on top.
    Count("over", over);
    Tap({-45, 0});
    Tap({15, 15});
    Tap({0, 0});  // the shield takes it and does nothing
    EXPECT_EQ(under, 1);
    EXPECT_EQ(over, 1);
    // A widget with its middle covered isn't touchable, although its corner took the tap at (15,
    // 15).
    EXPECT_FALSE(IsWidgetTouchable(*FindWidget("over")));
    FindWidget("shield")->SetActive(false);
    EXPECT_TRUE(IsWidgetTouchable(*FindWidget("over")));
    Get<Button>("over")->SetInteractable(false);
    EXPECT_FALSE(IsWidgetTouchable(*FindWidget("over")));
    // A button that isn't interactable lets the tap through to the one below, unlike the shield.
    Tap({0, 0});
    EXPECT_EQ(under, 2);

    // Behind the camera's reach it is neither seen nor touched.
    FindWidget("under")->SetLocalPosition({0, 0, -100});
    EXPECT_FALSE(Touches::HitAt({0, 0}));
}

TEST_F(TouchesTest, AFilterAndAGateDecideWhatCounts) {
    Build("group all\n  button allowed 100x100\n  button other 50x50");
    int allowed = 0, other = 0;
    Count("allowed", allowed);
    Count("other", other);
    // The filter changes the list of hits before one is chosen. Without other, which lies on top,
    // the tap falls to allowed.
    Touches::SetHitFilter([](std::vector<Touches::Hit>& hits) {
        std::erase_if(hits, [](const Touches::Hit& hit) { return hit.object->Name() != "allowed"; });
    });
    Tap({0, 0});
    Touches::SetHitFilter(nullptr);
    // With the gate closed the second tap clicks nothing, so allowed stays at 1.
    Touches::SetClickGate([] { return false; });
    Tap({0, 0});
    Touches::SetClickGate(nullptr);
    EXPECT_EQ(allowed, 1);
    EXPECT_EQ(other, 0);

    // Two fingers lifted in one frame make one click.
    for (const TouchPhase phase : {TouchPhase::Began, TouchPhase::Ended}) {
        // The fingers lie on different buttons: (0, 0) is on other, and (40, 40) is outside its 25
        // points and so on allowed. The sum is checked, as either may get the one click.
        Input::InjectTouch(1, phase, Canvas::PointToPixel({0, 0}));
        Input::InjectTouch(2, phase, Canvas::PointToPixel({40, 40}));
        Frame();
    }
    EXPECT_EQ(allowed + other, 2);
}

TEST_F(TouchesTest, HandlersRunInOrderAndMayReplaceEachOther) {
    Build("button one 100x100");
    std::string order;
    auto& events = TouchEvents::Of(*FindWidget("one"));
    events.AddOnClick({this, [&order](SceneObject*) { order += "a"; }});
    events.AddOnClick({this, [&](SceneObject* object) {
                           order += "b";
                           // SetOnClick replaces the whole list, including the handler that is
                           // just running. The new one waits for the next tap, so two taps give
                           // "ab" and then "c".
                           TouchEvents::Of(*object).SetOnClick({this, [&order](SceneObject*) { order += "c"; }});
                       }});
    Tap("one");
    Tap("one");
    EXPECT_EQ(order, "abc");
    // The handler destroys the widget that is calling it. From then on events refers to something
    // gone and mustn't be used.
    events.AddOnClick({this, [](SceneObject* object) { object->DestroyNow(); }});
    Tap("one");
    EXPECT_EQ(order, "abcc");
    EXPECT_FALSE(FindWidget("one"));
}

TEST_F(TouchesTest, PressDoubleClickAndHold) {
    Build("button one 100x100");
    std::string heard;
    auto& events = TouchEvents::Of(*FindWidget("one"));
    events.Pressed().Add({this, [&heard](bool pressed) { heard += pressed ? "(" : ")"; }});
    events.AddOnClick({this, [&heard](SceneObject*) { heard += "c"; }});
    events.DoubleClicked().Add({this, [&heard](SceneObject*) { heard += "d"; }});
    Tap("one");
    Tap("one");
    // The second tap is still a click of its own, and the double click follows it.
    EXPECT_EQ(heard, "()c()cd");
    heard.clear();
    events.LongPressed().Add({this, [&heard](SceneObject*) { heard += "l"; }});
    // The pause keeps this press from counting together with the taps before it.
    Frame(1);
    Finger(TouchPhase::Began, {});
    Frame(0.5);
    Frame(0.3);
    Frame(0.3);
    Finger(TouchPhase::Ended, {});
    // Holding for 1.1 seconds gives one long press, which isn't repeated, and lifting the finger
    // afterwards gives no click.
    EXPECT_EQ(heard, "(l)");
}

TEST_F(TouchesTest, QuickTapsDoNothingToTheNextWindow) {
    Build("group shop\n  button card 100x100");
    // Built later, the question lies above the card, and both have their buttons in the middle. A
    // tap there meets whichever is on top at that moment.
    SceneObject* question = Build("group question\n  button yes 100x100");
    question->SetActive(false);
    int bought = 0;
    TouchEvents::Of(*FindWidget("card")).AddOnClick({this, [question](SceneObject*) { question->SetActive(true); }});
    TouchEvents::Of(*FindWidget("yes")).AddOnClick({this, [question, &bought](SceneObject*) {
                                                        question->SetActive(false);
                                                        ++bought;
                                                    }});
    const auto tapQuickly = [](int times) {
        for (int i = 0; i < times; ++i) Tap({0, 0});  // ten in a second
    };
    // The first tap opens the question. The other four land on yes, too soon after it appeared,
    // and are ignored.
    tapQuickly(5);
    EXPECT_EQ(bought, 0);
    // One of these two counts and closes the question. The card under the finger must not open it
    // again.
    tapQuickly(2);
    EXPECT_EQ(bought, 1) << "by now it has been seen";
    EXPECT_FALSE(question->IsActive()) << "the card below isn't meant";
    Frame(1);
    Tap({0, 0});
    EXPECT_TRUE(question->IsActive());
    Frame(1);
    // Forgetting the earlier clicks makes the next tap a single one, which isn't held back.
    Touches::ForgetClicks();
    Tap({0, 0});
    EXPECT_EQ(bought, 2) << "a single tap always counts";
}

TEST_F(TouchesTest, AListTakesTheDragOver) {
    Build(
        "scroll list 200x200\n"
        "  grid rows cell=200x50 per-line=1 at=top\n"
        "    button r0 200x50\n    button r1 200x50\n    button r2 200x50\n    button r3 200x50\n"
        "    button r4 200x50\n    button r5 200x50\n    button r6 200x50\n    button r7 200x50");
    int clicks = 0;
    Count("r1", clicks);
    auto* list = Get<ScrollView>("list");
    list->ResetPosition();
    EXPECT_EQ(Seen("r0").YMax(), 100);
    EXPECT_EQ(Seen("list"), (Rect{-100, -100, 200, 200}));

    // The finger goes down on r1, which reaches from 0 to 50. Once the list takes the drag over,
    // r1 must not be clicked.
    Drag({0, 30}, {0, 90}, 4);  // 60 up, less the first step, which only starts it
    EXPECT_EQ(clicks, 0);
    EXPECT_NEAR(Seen("r0").YMax(), 100 + 45, 20);
    EXPECT_EQ(Seen("list"), (Rect{-100, -100, 200, 200}));
    for (int i = 0; i < 100; ++i) Frame();
    // Eight rows of 50 are 400 high in a view of 200, so at the end of the list the last row has
    // its lower edge at -100.
    EXPECT_LE(Seen("r7").y, -99);  // never beyond the end

    // Two drags of 170 ask for more than the 200 points there are, so the list is pulled past its
    // end and has to come back.
    Drag({0, -80}, {0, 90});
    Drag({0, -80}, {0, 90});
    for (int i = 0; i < 100; ++i) Frame();
    EXPECT_NEAR(Seen("r7").y, -100, 1);  // sprung back to the end
    Tap({0, 75});
    // At the end of the list r3 reaches from 100 to 150. The point lies on it but outside the
    // list's view.
    EXPECT_FALSE(Touches::HitAt({0, 120}));  // what is cut off isn't touched

    Vector3 asked, moved;
    // The list asks before it moves and goes by the answer: half of -10 is allowed, so OnMove
    // hears -5. With false there is no move and OnMove isn't called.
    list->allowScroll = [&asked](Vector3 delta) {
        asked = delta;
        return ScrollView::Permission{true, delta * 0.5f};
    };
    list->OnMove = [&moved](Vector3 delta) { moved = delta; };
    list->MoveRelative({0, -10, 0});
    EXPECT_EQ(asked.y, -10);
    EXPECT_EQ(moved.y, -5);
    list->allowScroll = [](Vector3 delta) { return ScrollView::Permission{false, delta}; };
    moved = {};
    list->MoveRelative({0, -10, 0});
    EXPECT_EQ(moved, Vector3{});
}

TEST_F(TouchesTest, AListGoesToTheStartThatTheNextLayoutGivesIt) {
    Build(
        "group window 200x200\n  scroll list fill=0\n    column rows at=top w=200 fit=height\n      group row 200x900");
    auto* list = Get<ScrollView>("list");
    for (const float height : {300.0f, 100.0f}) {
        // The list is moved away first, so that the reset has something to undo.
        list->MoveRelative({0, 40, 0});
        FindWidget("window")->SetActive(false);
        Get<Widget>("window")->SetHeight(height);
        // The list still has its old size here. The reset has to be remembered until a layout has
        // given it the new height, or the row would start at the wrong edge.
        list->ResetPosition();
        Frame();  // nothing is laid out while it is hidden
        FindWidget("window")->SetActive(true);
        Frame();
        EXPECT_FLOAT_EQ(Seen("row").YMax(), height / 2);
    }
    list->ResetPosition();
    // The window is 100 high by now, so the start is at 50. The move comes after the reset and has
    // to survive the next layout.
    list->MoveRelative({0, 40, 0});
    Frame();
    EXPECT_FLOAT_EQ(Seen("row").YMax(), 50 + 40) << "a later move holds";
}

TEST_F(TouchesTest, TheWheelMovesWhatIsUnderThePointer) {
    Build("scroll list 200x200\n  group content 200x5000 at=top\n    group - touch 200x5000");
    Get<ScrollView>("list")->ResetPosition();
    // This point is outside the list, so the wheel leaves the content where it was.
    Input::InjectPointer(Canvas::PointToPixel({500, 0}));
    Input::InjectWheel(-1);
    Frame();
    EXPECT_EQ(Seen("content").YMax(), 100);
    Input::InjectPointer(Canvas::PointToPixel({0, 0}));
    Input::InjectWheel(-1);
    // The movement is spread over several frames. The limits only ask for more than 100 and less
    // than 200 points in total.
    for (int i = 0; i < 80; ++i) Frame();
    EXPECT_GT(Seen("content").YMax(), 200);
    EXPECT_LT(Seen("content").YMax(), 300);
}

TEST_F(TouchesTest, LongListsShowWhatIsInView) {
    Build("scroll list 200x200\n  grid rows cell=200x50 per-line=1 at=top\n    button row 200x50");
    SceneObject& rows = *FindWidget("rows");
    for (int i = 1; i < 300; ++i) AddChild(rows, *rows.Child(0));
    Frame();
    Get<ScrollView>("list")->ResetPosition();
    EXPECT_EQ(Touches::HitAt({0, 60}), rows.Child(0));
    // 5000 points are 100 rows of 50, so row 100 is now where row 0 was. The hit is right at once,
    // without a frame between.
    Get<ScrollView>("list")->MoveRelative({0, 5000, 0});
    EXPECT_EQ(Touches::HitAt({0, 60}), rows.Child(100));
    // A row out of view isn't drawn and has the order -1, while rows in view have 0 or more.
    EXPECT_EQ(rows.Child(0)->GetComponent<Widget>()->DrawOrder(), -1);
    EXPECT_GE(rows.Child(101)->GetComponent<Widget>()->DrawOrder(), 0);
    rows.Child(100)->SetActive(false);
    // The grid needs a frame to close the gap, after which the next row takes the place of the
    // hidden one.
    Frame();
    EXPECT_EQ(Touches::HitAt({0, 60}), rows.Child(101));
}

TEST_F(TouchesTest, AScrollBarShowsAndMovesTheList) {
    Build(
        "group window 300x200\n  scrollbar bar right=0 top=0 bottom=0\n"
        "  scroll list 200x200 bar=bar\n    group content 200x800 at=top");
    auto* list = Get<ScrollView>("list");
    auto* bar = Get<ScrollBar>("bar");
    list->ResetPosition();
    // The bar shows the visible share, 200 of 800. Its value runs over the 600 points that can be
    // scrolled, so 300 give 0.5, and 1 puts the content's lower edge on the list's at -100.
    EXPECT_FLOAT_EQ(bar->BarSize(), 0.25f);
    list->MoveRelative({0, 300, 0});
    EXPECT_FLOAT_EQ(bar->Value(), 0.5f);
    bar->SetValue(1);
    EXPECT_NEAR(Seen("content").y, -100, 0.01f);
}

TEST_F(TouchesTest, InputFieldsTakeWhatIsAllowed) {
    Build("input name 300x50 limit=5");
    auto* input = Get<InputField>("name");
    int changes = 0, submits = 0;
    input->OnChanged().Add({this, [&changes](InputField*) { ++changes; }});
    input->OnSubmitted().Add({this, [&submits](InputField*) { ++submits; }});
    // Works on one character at a time: zero rejects it, and another result is put in its place.
    input->onValidate = [](const std::string&, size_t, char32_t c) { return c == '<' ? U'\0' : c == 'a' ? U'A' : c; };
    Input::InjectText("x");
    Frame();
    EXPECT_EQ(input->Value(), "");  // not selected yet
    Tap("name");
    Input::InjectText("<a\xC3\xA4[b]cdef");
    Frame();
    // The limit counts characters, not bytes. The rejected < takes no room, the letter of two
    // bytes counts as one, and "cdef" no longer fits. One frame's text makes one change.
    EXPECT_EQ(input->Value(), "A\xC3\xA4[b]");
    EXPECT_EQ(changes, 1);
    const auto press = [](Key key, bool shift = false) {
        Input::InjectKey({key, shift});
        Frame();
    };
    press(Key::Home);
    press(Key::Right);
    // The cursor is behind the A, and Delete removes both bytes of the next letter.
    press(Key::Delete);
    EXPECT_EQ(input->Value(), "A[b]");
    press(Key::End);
    // Shift and Left twice select "b]", which the typed z replaces.
    press(Key::Left, true);
    press(Key::Left, true);
    Input::InjectText("z");
    Frame();
    EXPECT_EQ(input->Value(), "A[z");
    EXPECT_EQ(input->label->Block().glyphs.size(), 3u);  // never read as markup
    press(Key::Backspace);
    press(Key::Enter);
    EXPECT_EQ(input->Value(), "A[");
    EXPECT_EQ(submits, 1);
    input->SetValue("0123456789");
    // The limit holds for values set by code too.
    EXPECT_EQ(input->Value(), "01234");
    Tap({500, 300});
    EXPECT_FALSE(input->IsSelected());
}

TEST_F(TouchesTest, TogglesAndSliders) {
    Build("row all 400x50\n  toggle a group=1 on\n  toggle b group=1\n  slider s 200x20");
    Tap("b");
    EXPECT_FALSE(Get<Toggle>("a")->Value());
    EXPECT_TRUE(Get<Toggle>("b")->Value());
    EXPECT_FALSE(FindWidget("a/mark")->IsActive());
    Tap("b");
    EXPECT_TRUE(Get<Toggle>("b")->Value());  // one of the group stays on
    // The track is measured once. 50 of its 200 points give 0.25, and the drag far past its right
    // end stops at 1.
    const Rect track = Seen("s");
    Tap({track.x + 50, track.Center().y});
    EXPECT_NEAR(Get<Slider>("s")->Value(), 0.25f, 0.01f);
    Drag({track.x + 50, track.Center().y}, {track.x + 500, track.Center().y});
    EXPECT_EQ(Get<Slider>("s")->Value(), 1);
}

}  // namespace
}  // namespace engine
