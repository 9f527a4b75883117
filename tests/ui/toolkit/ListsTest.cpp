/*
 * Tests the layout helpers for lists, grids, tables and key-value pairs, and the button that
 * repeats while held. Objects are built from short text descriptions, laid out and judged by their
 * positions or texts. For the recycling lists MakeList records and sizes each cell as it is
 * filled, Shown sums up what is visible, and Scroll moves the view. Items alternate between 50 and
 * 80 units, 130 a pair, which is where the expected list positions come from.
 */
#include "engine/ui/Widgets.h"
#include "ui/WindowsFixture.h"
#include "ui/info/KeyValuePairListController.h"
#include "ui/toolkit/ButtonRepeater.h"
#include "ui/toolkit/RecyclingGrid.h"
#include "ui/toolkit/UIDynamicGrid.h"
#include "ui/toolkit/UITableRightAlign.h"

namespace game {
namespace {

class ListsTest : public WindowsTest {
  protected:
    // Cells of 50 and 80 units in turn, in a view of 300.
    template <class List>
    void MakeList(List& list, int buffered, int total, const char* direction = "vertical") {
        engine::SceneObject* root =
            Build(std::string("group root\n  scrollbar bar\n  scroll content 300x300 bar=bar move=") + direction +
                  "\n  label slot 50x50\n");
        content = root->FindDescendant("content");
        // Set before Init, so that no cell can be filled without its text and size. Shown later
        // reads the item's index back from that text.
        list.OnCellActivated = [this](int index, engine::SceneObject& cell) {
            filled.push_back(index);
            cell.GetComponent<engine::Label>()->SetText(std::to_string(index));
            // Width and height are the same, so one template serves both directions.
            cell.GetComponent<engine::Label>()->SetSize(index % 2 ? 80 : 50, index % 2 ? 80 : 50);
        };
        list.Init(*content, *root->FindDescendant("slot"), buffered, total, "test");
        if (startAt) startAt();
        Wait(0.3);
    }
    // The shown items from the first to the last, and where they begin and end in the view.
    std::string Shown() const {
        const engine::Rect view = content->GetComponent<engine::Panel>()->WorldRect();
        int first = 1 << 30, last = -1;
        float top = 0, bottom = 0;
        for (const engine::SceneObject* cell : content->Children()) {
            const engine::Rect rect = cell->GetComponent<engine::Widget>()->WorldRect();
            // Half a unit of tolerance keeps out cells that merely touch an edge of the view;
            // spare cells that are switched off don't count either.
            if (!cell->IsActive() || rect.YMax() <= view.y + 0.5f || rect.y >= view.YMax() - 0.5f) continue;
            const int index = std::stoi(cell->GetComponent<engine::Label>()->Text());
            // Y grows upwards, so the first item's place is measured down from the upper edge and
            // the last one's up from the lower edge. A negative second number means that the last
            // item is cut off there.
            if (index < first) first = index, top = view.YMax() - rect.YMax();
            if (index > last) last = index, bottom = rect.y - view.y;
        }
        return std::to_string(first) + " at " + std::to_string(std::lround(top)) + " to " + std::to_string(last) +
               " at " + std::to_string(std::lround(bottom));
    }
    void Scroll(float units) const { content->GetComponent<engine::ScrollView>()->MoveRelative({0, units, 0}); }

    engine::SceneObject* content = nullptr;
    std::vector<int> filled;
    std::function<void()> startAt;  // right after the list was set up
};

TEST_F(ListsTest, AFewCellsShowALongList) {
    InfiniteScrollingGridHelper list;
    MakeList(list, 7, 1000);
    EXPECT_EQ(list.GetCellGameObjects().size(), 11u);
    // Items 0 to 4 take 50 + 80 + 50 + 80 + 50 = 310 units in a view of 300, so the last is cut
    // off by 10.
    EXPECT_EQ(Shown(), "0 at 0 to 4 at -10");
    Scroll(-100);  // nothing lies above
    EXPECT_EQ(Shown(), "0 at 0 to 4 at -10");
    // One pair, items 0 and 1, leaves at the top, and item 2 starts exactly at the edge.
    Scroll(130);
    EXPECT_EQ(Shown(), "2 at 0 to 6 at -10");
    for (int i = 0; i < 150; ++i) Scroll(5000);
    // The last four items take 260 units. The list comes to rest with item 996 at the upper edge
    // and 40 units free below, not with item 999 at the lower edge.
    EXPECT_EQ(Shown(), "996 at 0 to 999 at 40");
    for (int i = 0; i < 150; ++i) Scroll(-5000);
    EXPECT_EQ(Shown(), "0 at 0 to 4 at -10");
    EXPECT_EQ(list.GetCellGameObjects().size(), 11u);
}

TEST_F(ListsTest, AListThatFitsStays) {
    InfiniteScrollingGridHelper list;
    MakeList(list, 7, 3);
    Scroll(100);
    Scroll(-50);
    // Three items take 180 units, which leaves 120 free; neither scroll may move them.
    EXPECT_EQ(Shown(), "0 at 0 to 2 at 120");
    list.SetNumTotalCells(0);
    list.Update();
    Scroll(10);
    EXPECT_TRUE(list.OnFirstCell());
    list.CallOnActive([](engine::SceneObject&) { ADD_FAILURE() << "an empty list has no active cell"; });
}

TEST_F(ListsTest, TheFirstShownItemStaysWhenOthersComeAndGo) {
    InfiniteScrollingGridHelper list;
    MakeList(list, 7, 40);
    Scroll(260);
    // 260 units are two pairs, so item 4 is at the top. An item added before it makes it number 5,
    // and one removed before it makes it 4 again.
    EXPECT_EQ(list.CurrentIndex(), 4);
    list.OnAdd(0, true);
    EXPECT_EQ(list.CurrentIndex(), 5);
    list.OnRemove(2, true);
    EXPECT_EQ(list.CurrentIndex(), 4);
    for (int i = 0; i < 10; ++i) Scroll(600);
    list.SetNumTotalCells(6);  // far behind the new end
    list.Update(false);
    Wait(0.3);
    EXPECT_TRUE(Shown().ends_with("to 5 at 40")) << Shown();
}

// After a change neither end has a cell, and one step reaches beyond all spare cells.
TEST_F(ListsTest, TheLongestStepAfterAChangeStopsAtTheEnds) {
    InfiniteScrollingGridHelper list;
    MakeList(list, 6, 13);
    Scroll(260);
    list.OnAdd(13, false);
    // Item 10 begins at 650 and the list stands at 260, so 390 units reach the end and the other
    // 210 must have no effect.
    Scroll(600);
    EXPECT_EQ(Shown(), "10 at 0 to 13 at 40");
    list.OnRemove(13, false);
    Wait(0.3);
    Scroll(-600);
    EXPECT_EQ(Shown(), "0 at 0 to 4 at -10");
}

// The window closes before the list is laid out again.
TEST_F(ListsTest, AHiddenListComesToRest) {
    InfiniteScrollingGridHelper list;
    MakeList(list, 7, 6);
    list.Update();
    content->Parent()->SetActive(false);
    Wait(0.3);
    // This update arrives while the parent is inactive; it mustn't leave the list displaced when
    // it is shown again.
    list.Update();
    content->Parent()->SetActive(true);
    Wait(0.3);
    EXPECT_EQ(Shown(), "0 at 0 to 4 at -10");
}

TEST_F(ListsTest, ASidewaysListGoesToAnItem) {
    InfiniteHorizontalScrollingGridHelper list;
    MakeList(list, 7, 100, "horizontal");
    list.GoToElement(50);
    EXPECT_EQ(list.CurrentIndex(), 50);
    list.GoToElement(99);
    Wait(0.3);
    bool isLastShown = false;
    list.CallOnActive([&](engine::SceneObject& cell) {
        isLastShown |=
            cell.GetComponent<engine::Label>()->Text() == "99" && cell.GetComponent<engine::Widget>()->IsVisible();
    });
    EXPECT_TRUE(isLastShown);
}

TEST_F(ListsTest, ASidewaysListStaysWhereItOpensAndStopsAtBothEnds) {
    InfiniteHorizontalScrollingGridHelper list;
    startAt = [&list] { list.GoToElement(30); };
    MakeList(list, 7, 100, "horizontal");
    EXPECT_EQ(list.CurrentIndex(), 30);
    const auto gap = [&](const char* item) {  // between its cell and the view's left and right edge
        const engine::Rect view = content->GetComponent<engine::Panel>()->WorldRect();
        // Stays empty if no active cell has the text, so the gaps mean something only for an item
        // that has one.
        engine::Rect cell;
        list.CallOnActive([&](engine::SceneObject& object) {
            const auto* label = object.GetComponent<engine::Label>();
            if (label->Text() == item) cell = label->WorldRect();
        });
        return std::pair<long, long>(std::lround(cell.x - view.x), std::lround(view.XMax() - cell.XMax()));
    };
    // Items 30 and 31 take 130 units, so item 30 stands at the left edge.
    EXPECT_EQ(gap("32").first, 130);
    auto* view = content->GetComponent<engine::ScrollView>();
    // Negative steps lead to later items here, unlike in the upright list.
    for (int i = 0; i < 20; ++i) view->MoveRelative({-5000, 0, 0});
    EXPECT_EQ(gap("99").second, 45);
    for (int i = 0; i < 20; ++i) view->MoveRelative({5000, 0, 0});
    EXPECT_EQ(gap("0").first, 10);
}

TEST_F(ListsTest, TheBarShowsWhereTheListIsAndMovesIt) {
    InfiniteScrollingGridHelper list;
    MakeList(list, 7, 200);
    auto* bar = Get<engine::ScrollBar>("bar");
    // Starting at -1 lets the bar's first value pass. The value must then rise with each step,
    // which also keeps the loop from running forever.
    for (float before = -1; bar->Value() < 1; Scroll(130)) {  // no cell's own size throws it back
        ASSERT_GT(bar->Value(), before) << Shown();
        before = bar->Value();
    }
    EXPECT_EQ(Shown(), "196 at 0 to 199 at 40");
    bar->SetValue(0.5f);
    // The bar counts items: half of 200 is item 100. Half of the way to the last resting place,
    // 196, would be item 98.
    EXPECT_EQ(Shown(), "100 at 0 to 104 at -10");
    bar->SetValue(1);
    EXPECT_EQ(Shown(), "196 at 0 to 199 at 40");
}

TEST_F(ListsTest, ComponentsTakeTheirSettingsFromTheTemplate) {
    const engine::SceneObject* original = Build(R"(
group row with=UICenterChildren,ButtonRepeater center=x once hold=2
  label a x=100 y=30 40x20
  label b y=50 40x20 hidden with=RVGPositioner place=7x9
)");
    const engine::SceneObject* copy = original->Clone(&canvas->Object());
    copy->Child(1)->SetActive(true);
    // Label a is centred in x only, from 100 to 0, and keeps its y of 30.
    EXPECT_EQ(copy->Child(0)->LocalPosition().XY(), (engine::Vector2{0, 30}));
    EXPECT_EQ(copy->Child(1)->LocalPosition().XY(), (engine::Vector2{7, 9}));
    EXPECT_NE(original->Child(1)->LocalPosition().y, 9);
    EXPECT_EQ(copy->GetComponent<ButtonRepeater>()->m_repeatHoldTime, 2);
}

TEST_F(ListsTest, AGridFillsItsWidth) {
    const auto places = [this](int width, const char* align, int count) {
        std::string text = "dynamicGrid grid " + std::to_string(width) +
                           "x400 element=100x100 container=500x400 align=" + align + "\n";
        for (int i = 0; i < count; ++i) text += "  label c" + std::to_string(i) + " 100x100\n";
        engine::SceneObject* grid = Build(text);
        // The last child shows both how many cells fit in a line and where an incomplete line
        // goes.
        const engine::Vector3 last = grid->Child(count - 1)->LocalPosition();
        const std::string result = std::to_string(std::lround(last.x)) + "," + std::to_string(std::lround(last.y));
        const float scale = grid->GetComponent<UIDynamicGrid>()->realScale;
        grid->DestroyNow();
        return std::pair(result, std::lround(scale * 1000));
    };
    EXPECT_EQ(places(500, "top-left", 12), std::pair(std::string("-100,-50"), 1000l));
    // Four cells of 100 fit into 430 and are stretched by 430 / 400 = 1.075. The twelfth is the
    // fourth in the third row: x = -215 + 3.5 * 107.5 = 161.25.
    EXPECT_EQ(places(430, "top-left", 12), std::pair(std::string("161,-69"), 1075l));
    EXPECT_EQ(places(600, "top-left", 12), std::pair(std::string("250,50"), 1000l));
    EXPECT_EQ(places(500, "bottom", 12), std::pair(std::string("200,-150"), 1000l));  // the full rows are below
    EXPECT_EQ(places(500, "center", 12), std::pair(std::string("50,-100"), 1000l));
    // Here lines run downwards: four cells fit into the height of 400, so the sixth is second in
    // the second column.
    EXPECT_EQ(places(500, "top-left columns", 6), std::pair(std::string("-100,50"), 1000l));
    EXPECT_EQ(places(60, "top-left", 2), std::pair(std::string("0,110"), 600l));  // one in a line, however narrow
}

TEST_F(ListsTest, RowsLineUpOnTheRight) {
    engine::SceneObject* table = Build(R"(
rightTable table 300x100 columns=3
  label a 40x20
  label b 40x20
  label c 40x20
  label d 40x20
)");
    // Rows fill from right to left: the first cell's centre is at 150 - 20 = 130, and each further
    // one in the row lies 40 to the left.
    EXPECT_EQ(table->Child(0)->LocalPosition().x, 130);
    EXPECT_EQ(table->Child(2)->LocalPosition().x, 50);
    EXPECT_EQ(table->Child(3)->LocalPosition().x, 130);
    EXPECT_EQ(table->Child(3)->LocalPosition().y, 20);
}

TEST_F(ListsTest, ATableOnTheRightKeepsItsOwnOrderForGood) {
    engine::SceneObject* object = Build(R"(
rightTable table 300x100 sort=custom for-good
  label b 40x20
  label c 40x20
  label a 40x20
)");
    // Reads the real child order, since the table sorts the children themselves and not just their
    // places.
    const auto order = [object] {
        return object->Child(0)->Name() + object->Child(1)->Name() + object->Child(2)->Name();
    };
    EXPECT_EQ(order(), "abc");
    auto* table = object->GetComponent<UITableRightAlign>();
    table->onCustomSort = [](const auto& a, const auto& b) { return b.Name().compare(a.Name()); };
    table->repositionNow = true;
    Frame();
    EXPECT_EQ(order(), "cba");
    EXPECT_EQ(object->Child(0)->LocalPosition().x, 130);
    EXPECT_FALSE(table->repositionNow) << "its own reordering asks for no further layout";
}

TEST_F(ListsTest, PairsReplaceThoseBefore) {
    engine::SceneObject* object = Build(R"(
group list with=KeyValuePairListController
  grid kvpGrid cell=200x30 per-line=1
    group kvpSlot 200x30
      label TitleLabel
      label ValueLabel
)");
    auto* list = object->GetComponent<KeyValuePairListController>();
    list->Init();
    for (int i = 0; i < 2; ++i) list->SetData({{"a", "1"}, {"b", "2"}, {"c", "3"}});
    // The second call replaces the first one's pairs, so there are three and not six. The slot
    // that serves as template isn't among them.
    ASSERT_EQ(list->kvpGrid->Object().ChildCount(), 3);
    EXPECT_EQ(list->kvpGrid->Object().Child(2)->FindDescendant("ValueLabel")->GetComponent<engine::Label>()->Text(),
              "3");
    EXPECT_FALSE(list->kvpSlot->IsActiveSelf());
}

TEST_F(ListsTest, AHeldButtonRepeatsFasterAndFaster) {
    auto* repeater = engine::SceneObject::Create("button")->AddComponent<ButtonRepeater>();
    repeater->m_repeatHoldTime = 0;
    repeater->OnPress(true);
    std::vector<int> clicks;
    for (int frame = 1; frame <= 13; ++frame) {
        repeater->Update(0.1f);
        if (!repeater->IsClickReady()) continue;
        repeater->RegisterClick();
        clicks.push_back(frame);
    }
    EXPECT_EQ(clicks, (std::vector<int>{5, 9, 13}));
    repeater->OnPress(false);
    EXPECT_TRUE(repeater->IsActive());  // so that the release isn't one more
    // The release takes effect only with the next update.
    repeater->Update(0.1f);
    EXPECT_FALSE(repeater->IsActive());
}

}  // namespace
}  // namespace game
