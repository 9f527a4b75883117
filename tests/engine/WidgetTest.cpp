/*
 * Tests layout, drawing order and text of the widgets, built from template text on the fixture's
 * canvas. The expected rectangles are in canvas points with the origin in the middle and y
 * pointing up, so a canvas of 1280 x 720 reaches from -640 to 640 and from -360 to 360. Changes to
 * anchors, sizes or activity take effect in a frame, so the tests run one before they look, unless
 * they trigger the layout themselves.
 */
#include "engine/Camera.h"
#include "engine/UiFixture.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"

namespace engine {

// The test framework finds this by the type of its argument, so it has to be in the namespace of
// Rect and not in the unnamed one.
void PrintTo(const Rect& rect, std::ostream* out) {
    *out << rect.x << ',' << rect.y << ' ' << rect.width << 'x' << rect.height;
}

namespace {

class WidgetTest : public UiTest {};

TEST_F(WidgetTest, TheCanvasFollowsTheScreensShape) {
    // The canvas is 720 points high and as wide as the screen's shape asks, between 960 (4:3) and
    // 1728 (2.4 to 1). Beyond these limits the viewport shrinks: 3000 x 1000 uses 2400 pixels of
    // width and leaves 300 on each side.
    const struct {
        Vector2 screen;
        float width;
        Rect viewport;
    } cases[] = {
        {{1280, 720}, 1280, {0, 0, 1280, 720}},
        {{1024, 768}, 960, {0, 0, 1024, 768}},
        {{2560, 1080}, 720 * 2560 / 1080.0f, {0, 0, 2560, 1080}},
        {{3000, 1000}, 1728, {300, 0, 2400, 1000}},  // wider than any
        {{1000, 1000}, 960, {0, 125, 1000, 750}},    // higher than 4:3
    };
    SceneObject* corner = Build("group corner 100x50 at=bottom-right x=10 y=20");
    for (const auto& one : cases) {
        Canvas::SetScreenSize(one.screen);
        Frame();
        EXPECT_NEAR(canvas->Width(), one.width, 0.01f);
        EXPECT_NEAR(Canvas::Viewport().x, one.viewport.x, 0.01f);
        EXPECT_NEAR(Canvas::Viewport().height, one.viewport.height, 0.01f);
        const Rect seen = corner->GetComponent<Widget>()->WorldRect();
        EXPECT_NEAR(seen.XMax(), one.width / 2 - 10, 0.01f);
        // The bottom edge is at -360 and the offset is 20, whatever the screen, because the height
        // of the canvas stays the same.
        EXPECT_NEAR(seen.y, -340, 0.01f);
        const Vector2 point{12, -34};
        EXPECT_NEAR((Canvas::PixelToPoint(Canvas::PointToPixel(point)) - point).Length(), 0, 0.01f);
    }
}

TEST_F(WidgetTest, AnchorsStretchAndMoveThroughAllLevels) {
    Build("group outer fill=20\n  group middle left=10 right=30 top=5 h=100\n    group inner at=right x=4 20x20");
    // The outer group spans -620 to 620 and -340 to 340. Middle runs from -620 + 10 to 620 - 30,
    // which is 1200 wide, and its top is at 335, so its lower edge is at 235.
    EXPECT_EQ(Seen("middle"), (Rect{-610, 235, 1200, 100}));
    // The right edge of middle is at 590, so inner begins at 590 - 4 - 20 = 566. Vertically it is
    // centred on 285.
    EXPECT_EQ(Seen("inner"), (Rect{566, 275, 20, 20}));
    Get<Widget>("outer")->SetAnchors(Anchors::Fill(120));
    Frame();
    EXPECT_EQ(Seen("middle"), (Rect{-510, 135, 1000, 100}));
    EXPECT_EQ(Seen("inner"), (Rect{466, 175, 20, 20}));

    Anchors beside;
    beside.target = Get<Widget>("middle");
    // Places the left edge at the target's full width plus 5, so 490 + 5 = 495. The target isn't
    // the parent, yet the follower has to move along when an ancestor of the target moves.
    beside.left = {true, 1, 5};
    SceneObject* follower = Build("group follower 40x40");
    follower->GetComponent<Widget>()->SetAnchors(beside);
    Frame();
    EXPECT_EQ(Seen("follower").x, 495);
    Get<Widget>("outer")->Object().SetLocalPosition({100, 0, 0});
    Frame();
    EXPECT_EQ(Seen("follower").x, 595);
}

TEST_F(WidgetTest, RowsAndColumnsShareTheRoom) {
    Build(
        "column box 300x400 spacing=10 padding=20 align=stretch\n"
        "  group top h=50\n"
        "  group rest grow\n"
        "  row buttons h=40 spacing=10 justify=end\n"
        "    group a 60x30\n"
        "    group gone 500x30 hidden\n"
        "    group b 80x40");
    // Padding leaves 260 x 360 inside the box. Top takes 50, the buttons 40 and the two gaps 20,
    // so the growing group gets the remaining 250.
    EXPECT_EQ(Seen("top"), (Rect{-130, 130, 260, 50}));
    EXPECT_EQ(Seen("rest"), (Rect{-130, -130, 260, 250}));
    // The row packs its children to the right end at 130: b starts at 50, and a ends 10 before it
    // at 40. The hidden one takes neither room nor spacing.
    EXPECT_EQ(Seen("a"), (Rect{-20, -175, 60, 30}));
    EXPECT_EQ(Seen("b"), (Rect{50, -180, 80, 40}));

    Get<Widget>("top")->SetHeight(100);
    FindWidget("buttons")->Destroy();  // still there until the end of the frame, but no longer laid out
    FindWidget("box")->GetComponent<Arrangement>()->repositionNow = true;
    // Lays out without running a scene frame, since a whole frame would remove the destroyed row
    // and the case would no longer be tested.
    Clock::Advance(0.05);
    Canvas::LayoutAll();
    // Without the buttons there is a single gap: 360 - 100 - 10 = 250, now down to the lower
    // padding at -180.
    EXPECT_EQ(Seen("rest"), (Rect{-130, -180, 260, 250}));
}

TEST_F(WidgetTest, AColumnGrowsWithItsTexts) {
    Build(
        "column box 200x10 fit=height align=stretch spacing=5\n  label text \"one\" overflow=height\n  group end "
        "10x30");
    const float one = Get<Widget>("box")->Height();
    Get<Label>("text")->SetText("one two three four five six seven eight nine ten eleven twelve");
    Frame();
    const float many = Get<Widget>("box")->Height();
    EXPECT_GT(many, one + 20);
    // The 35 are the spacing of 5 and the 30 of the last group, so the box is exactly as high as
    // its content.
    EXPECT_NEAR(many, Get<Label>("text")->PrintedSize().y + 35, 0.01f);
    EXPECT_NEAR(Seen("end").y, Seen("box").y, 0.01f);
}

TEST_F(WidgetTest, GridsPlaceWhatIsShown) {
    Build(
        "grid cells cell=50x40 per-line=3 at=top-left\n  group a 10x10\n  group b 10x10 hidden\n  group c 10x10\n  "
        "group d 10x10\n  group e 10x10");
    // Four shown cells at three per line need two lines, hence 150 x 80. The hidden b leaves no
    // gap: c takes the second cell and e starts the second line.
    EXPECT_EQ(Seen("cells"), (Rect{-640, 280, 150, 80}));
    EXPECT_EQ(Seen("cells/c").Center(), (Vector2{-565, 340}));
    EXPECT_EQ(Seen("cells/e").Center(), (Vector2{-615, 300}));

    auto* grid = FindWidget("cells")->GetComponent<Grid>();
    grid->sorting = Arrangement::Sorting::Custom;
    // Comparing y with x reverses the names, so e comes first and moves to the first cell.
    grid->onCustomSort = [](const SceneObject& x, const SceneObject& y) { return y.Name().compare(x.Name()); };
    grid->Reposition();
    EXPECT_EQ(Seen("cells/e").Center(), (Vector2{-615, 340}));
    FindWidget("cells")->DestroyChildren(true);
    grid->Reposition();
    EXPECT_EQ(grid->GetChildList().size(), 0u);

    // Without a rectangle of its own, the first cell's centre is the grid's place.
    SceneObject* plain = SceneObject::Create("plain", &canvas->Object());
    auto* bare = plain->AddComponent<Grid>();
    for (int i = 0; i < 3; ++i) SceneObject::Create("child", plain);
    bare->cellWidth = 30;
    bare->Reposition();
    // The third child is two cells of 30 from the first, with no half cell added.
    EXPECT_EQ(plain->Child(2)->LocalPosition(), (Vector3{60, 0, 0}));
}

TEST_F(WidgetTest, WhatIsHiddenBeforeItsTurnIsArrangedWhenItShowsAgain) {
    Build("row all 300x100\n  group first 100x100");
    SceneObject& row = *FindWidget("all");
    const SceneObject& second = *AddChild(row, *row.Child(0));
    // Hiding the row before any frame has run leaves the new child without a place. The layout
    // that is due must survive this and happen once the row is shown, which puts the children one
    // width of 100 apart.
    row.SetActive(false);
    Frame();
    row.SetActive(true);
    Frame();
    EXPECT_FLOAT_EQ(second.LocalPosition().x - row.Child(0)->LocalPosition().x, 100);
}

TEST_F(WidgetTest, AlphaMultipliesDownTheTree) {
    Build("panel a alpha=0.5\n  group b alpha=0.5\n    image c alpha=0.4");
    // 0.5 * 0.5 * 0.4 = 0.1. A zero anywhere above makes the product zero, and the widget then
    // counts as invisible.
    EXPECT_FLOAT_EQ(Get<Widget>("c")->FinalAlpha(), 0.1f);
    EXPECT_TRUE(Get<Widget>("c")->IsVisible());
    Get<Widget>("a")->SetAlpha(0);
    EXPECT_FALSE(Get<Widget>("c")->IsVisible());
}

TEST_F(WidgetTest, DepthDecidesWithinAPanelOnly) {
    Build("group all\n  panel first\n    group high depth=9\n    group low\n  panel second\n    group other");
    // The order is refreshed by the hit test, so each change below needs a call of HitAt before
    // the order is read.
    const auto order = [](const char* name) { return Get<Widget>(name)->DrawOrder(); };
    Touches::HitAt({});  // lists what is shown
    EXPECT_GT(order("high"), order("low"));
    // A depth of 9 doesn't lift a group out of its panel: the second panel as a whole lies above
    // the first.
    EXPECT_GT(order("other"), order("high"));
    Get<Widget>("first")->SetDepth(1);
    Touches::HitAt({});
    EXPECT_GT(order("low"), order("other"));
    // As a child of the first panel, the second is drawn over that panel's own groups, although
    // the first has the greater depth.
    FindWidget("second")->SetParent(&Get<Widget>("first")->Object());
    Touches::HitAt({});
    EXPECT_GT(order("other"), order("low"));
}

TEST_F(WidgetTest, InvalidatedIsToldOncePerChange) {
    Build("panel area 100x100");
    int told = 0;
    Get<Widget>("area")->OnInvalidated().Add({this, [&told](Widget*) { ++told; }});
    Frame();
    EXPECT_EQ(told, 1);
    Frame();
    EXPECT_EQ(told, 1);
    // Two changes before one frame lead to a single call, while a frame without a change leads to
    // none.
    FindWidget("area")->SetLocalPosition({5, 0, 0});
    Get<Widget>("area")->SetWidth(120);
    Frame();
    EXPECT_EQ(told, 2);
}

TEST_F(WidgetTest, WidgetsHearOfTheSafeArea) {
    struct Notched : Widget {
        int told = 0;
        void OnSafeArea() override { ++told; }
    };
    auto* widget = SceneObject::Create("notched", &canvas->Object())->AddComponent<Notched>();
    Canvas::SetSafeArea({40, 0, 1200, 720});
    // Setting the same area again must not tell the widgets a second time.
    Canvas::SetSafeArea({40, 0, 1200, 720});
    EXPECT_EQ(widget->told, 1);
    // An empty area stands for the whole screen.
    Canvas::SetSafeArea({});
    EXPECT_EQ(Canvas::SafeArea(), (Rect{0, 0, 1280, 720}));
}

TEST(Markup, SplitsTextFromMarks) {
    RegisterTextSymbol("coin", {});
    // Unknown marks, a lone bracket and hex of the wrong length or with a wrong digit stay as
    // text. A symbol leaves one placeholder character, U+FFFC, and closing marks with nothing open
    // vanish.
    const struct {
        const char* marked;
        const char* plain;
    } cases[] = {
        {"[FF0000]red[-] and [b]bold[/b]", "red and bold"},
        {"a [unknown] mark [", "a [unknown] mark ["},
        {"[coin]5",
         "\xEF\xBF\xBC"
         "5"},
        {"[ff]x[12345G]y", "[ff]x[12345G]y"},
        {"[-][-]x[/b]", "x"},
    };
    for (const auto& one : cases) EXPECT_EQ(ParseMarkup(one.marked).text, one.plain);
    // Colours nest: the first [-] returns to red and the second to no colour at all. Eight digits
    // carry alpha as well, here 0x80 = 128.
    const auto nested = ParseMarkup("a[FF0000]b[00FF0080]c[-]d[-]e");
    EXPECT_EQ(nested.SpanAt(1).color, (Color32{255, 0, 0}));
    EXPECT_EQ(nested.SpanAt(2).color, (Color32{0, 255, 0, 128}));
    EXPECT_EQ(nested.SpanAt(3).color, (Color32{255, 0, 0}));
    EXPECT_FALSE(nested.SpanAt(4).form & MarkedText::COLORED);
    // A player's name shows as it is, whatever it contains.
    for (const char* name : {"[FF0000]x", "[[b]]", "[coin]", "]["}) {
        EXPECT_EQ(ParseMarkup("<" + EscapeMarkup(name) + ">").text, "<" + std::string(name) + ">");
    }
    // Stripping removes the symbol entirely, whereas parsing keeps a placeholder for it.
    EXPECT_EQ(StripMarkup("[coin][b]5[/b] gold"), "5 gold");
}

TEST_F(WidgetTest, LabelsFitTheirText) {
    Build("label shrunk \"A text too long for its place\" 120x30 font=30 lines=1\n");
    auto* label = Get<Label>("shrunk");
    // The font shrinks until the line fits into 120. The lower bound of 100 makes sure that it
    // doesn't shrink much further than needed.
    EXPECT_LE(label->PrintedSize().x, 120.5f);
    EXPECT_GT(label->PrintedSize().x, 100);
    label->SetText("A");
    // A short text gets the full size back, so fitting starts from the requested font and not from
    // the last shrunk one.
    EXPECT_EQ(label->Block().fontSize, 30);
    label->SetOverflow(Label::Overflow::Free);
    label->SetText("Some words");
    Frame();
    EXPECT_EQ(label->Size(), label->PrintedSize());
    label->SetOverflow(Label::Overflow::Clamp);
    label->SetSize(60, 30);
    label->SetText("Many more words than that");
    EXPECT_LE(label->PrintedSize().x, 60);
}

}  // namespace
}  // namespace engine
