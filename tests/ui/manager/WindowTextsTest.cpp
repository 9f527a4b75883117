#include <algorithm>
#include <climits>

#include "engine/ui/Image.h"
#include "engine/ui/Panel.h"
#include "engine/ui/TextFit.h"
#include "support/SampleData.h"
#include "ui/WindowsFixture.h"

namespace game {
namespace {

// The texts that templates name, in each language. Those that code writes: WindowPagesTest, and the scenario "windows".
class WindowTextsTest : public WindowsTest, public testing::WithParamInterface<const char*> {
  protected:
    static void ShowAllOf(engine::SceneObject& object) {
        object.SetActive(true);
        for (int i = 0; i < object.ChildCount(); ++i) ShowAllOf(*object.Child(i));
    }
};

TEST_P(WindowTextsTest, AllAreThereAndHaveRoom) {
    engine::Canvas::SetScreenSize({960, 720});
    engine::Templates::SetTextLookup(tests::SampleTexts(GetParam()));
    for (const std::string& name : engine::Templates::Names()) {
        engine::SceneObject* window = engine::Templates::Instantiate(name, &canvas->Object());
        if (!window) continue;  // a file of several small ones
        ShowAllOf(*window);
        Frame();
        for (const std::string& cramped : engine::FindCrampedTexts(*window)) ADD_FAILURE() << cramped;
        window->DestroyNow();
    }
}

TEST_F(WindowsTest, ATextWithoutRoomIsFound) {
    const engine::SceneObject* row = Build(R"(
group row 200x40
  label roomy "Yes" 200x40
  label tiny "Far too many words for so narrow a place" 120x40 lines=1
  label wide "Far too many words for so narrow a place" overflow=free
)");
    EXPECT_EQ(engine::FindCrampedTexts(*row).size(), 2u);
}

// Depths aren't inherited: what stands on a raised picture needs the same depth, or the picture covers it.
void ExpectInFrontOf(const engine::SceneObject& object, int pictureDepth, const std::string& window) {
    const auto* widget = object.GetComponent<engine::Widget>();
    if (widget && widget->Depth() < pictureDepth)
        ADD_FAILURE() << window << ": " << object.Name() << " lies below the picture that it stands on";
    if (object.GetComponent<engine::Panel>()) return;  // the depths below it count only there
    if (object.GetComponent<engine::Image>()) pictureDepth = std::max(pictureDepth, widget->Depth());
    for (const engine::SceneObject* child : object.Children()) ExpectInFrontOf(*child, pictureDepth, window);
}

TEST_F(WindowsTest, PicturesDontCoverWhatStandsOnThem) {
    for (const std::string& name : engine::Templates::Names())
        if (const engine::SceneObject* window = engine::Templates::Instantiate(name, &canvas->Object()))
            ExpectInFrontOf(*window, INT_MIN, name);
}

INSTANTIATE_TEST_SUITE_P(Languages, WindowTextsTest, testing::Values("text", "text-de", "text-es"));

}  // namespace
}  // namespace game
