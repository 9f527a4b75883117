/*
 * Builds widgets from template text and checks that the fields of controllers find their widgets
 * by name, in the built tree as well as in copies of it. Build turns text into objects,
 * AddComponent attaches a controller whose Bound fields are then looked up below it, and whatever
 * goes wrong lands in reports. Other tests feed in faulty text, load the templates in the folder,
 * and build the draft that is made from a controller's own fields.
 */
#include "engine/ui/Templates.h"

#include <gmock/gmock.h>

#include "engine/UiFixture.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace engine {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;

class TemplatesTest : public UiTest {};

struct RowController : Controller {
    Bound<Label> nameLabel{this, "nameLabel"};
    // Optional keeps a missing badge out of MissingFields. TestRow has none, and its controller
    // still counts as complete.
    Bound<SceneObject> badge{this, "badge", Need::Optional};
};
struct WindowController : Controller {
    Bound<Label> titleLabel{this, "titleLabel"};
    Bound<Button> buyButton{this, "buyButton"};
    // The name is a beginning: star1, star2 and star3 all go into this list.
    BoundList<Image> stars{this, "star"};
    Bound<SceneObject> row{this, "row"};
};
// Makes the controller known as "TestRow", the name that with= uses in the template text. It has
// to exist before a template that names it is built.
const TemplateComponent<RowController> s_row("TestRow");

// The use of starred overrides the default count of 1 with 3, and its children take the place of
// slot, between titleLabel and after. The row at the end starts hidden and gets its controller
// through with=.
constexpr const char* WINDOW =
    "define starred count=1\n"
    "  row - spacing=2\n"
    "    label titleLabel \"$count stars\"\n"
    "    slot\n"
    "    label after \"end\"\n"
    "starred Win count=3\n"
    "  image star1\n  image star2\n  image star3\n"
    "  button buyButton \"Buy\"\n"
    "  group row hidden with=TestRow\n    label nameLabel @row_name\n";

TEST_F(TemplatesTest, FieldsFollowTheCopy) {
    // The brackets tell a text that was looked up by its @ id from one written in the template.
    Templates::SetTextLookup([](std::string_view id) { return "<" + std::string(id) + ">"; });
    SceneObject* original = Build(WINDOW);
    ASSERT_TRUE(original);
    EXPECT_EQ(original->Child(0)->GetComponent<Label>()->Text(), "3 stars");
    EXPECT_EQ(original->Children().back()->Name(), "after");
    auto* controller = original->AddComponent<WindowController>();
    EXPECT_EQ(controller->stars.size(), 3u);

    const SceneObject* copy = original->Clone(&canvas->Object());
    auto* copied = copy->GetComponent<WindowController>();
    // The copy's fields have to lead to the copy's own widgets. If they were copied as they are,
    // changing the copy would change the original.
    EXPECT_NE(copied->titleLabel.Get(), controller->titleLabel.Get());
    EXPECT_TRUE(copied->titleLabel->Object().IsDescendantOf(copy));
    EXPECT_TRUE(copied->stars[2]->Object().IsDescendantOf(copy));

    auto* first = AddChild(canvas->Object(), *copied->row)->GetComponent<RowController>();
    first->Object().SetActive(true);
    first->nameLabel->SetText("changed");
    auto* second = AddChild(canvas->Object(), first->Object())->GetComponent<RowController>();
    EXPECT_EQ(second->nameLabel->Text(), "changed");  // a copy keeps what it shows
    EXPECT_NE(second->nameLabel.Get(), first->nameLabel.Get());
    // This row is still hidden and unchanged: only its copy was switched on and given a new text.
    EXPECT_EQ(copied->row->GetComponent<RowController>()->MissingFields().size(), 0u);
    EXPECT_EQ(copied->row->GetComponentInChildren<Label>(true)->Text(), "<row_name>");
    EXPECT_THAT(reports, ElementsAre());
}

TEST_F(TemplatesTest, MissingFieldsAreNamedTogether) {
    Build("group Win\n  label titleLabel\n  label buyButton")->AddComponent<WindowController>();
    // buyButton exists but is a label, so the button counts as missing. The single report lists
    // the fields in the order of their declaration, and the empty list appears once, by its
    // beginning.
    EXPECT_THAT(reports, ElementsAre(HasSubstr("lacks: button buyButton, image star, group row")));
}

TEST_F(TemplatesTest, MistakesNameTheirPlace) {
    const struct {
        const char* text;
        const char* message;
    } cases[] = {
        {"group a\n  lable b", "test:2: expected a kind of widget"},
        {"label a font=big", "test:1: expected a number for font, found \"big\""},
        {"\n# x\nlabel a colour=ffffff", "test:3: label has no attribute \"colour\""},
        {"label a color=red", "expected a colour as RRGGBB"},
        {"row a align=middle", "expected one of start, center, end, stretch for align"},
        {"label a .nothing", "there is no style \"nothing\""},
        {"label a \"open", "expected a closing quote"},
        {"define x\n  group a\n  group b", "expected one widget below \"define x\""},
        {"define y\n  y\ny", "contains itself"},
        {"include ../secret\ngroup a", "there is no file to include"},
        {"w=3 group", "expected a line to begin with the kind of widget"},
        {"group a with=Nothing", "expected names of components"},
    };
    for (const auto& one : cases) {
        reports.clear();
        Build(one.text);
        ASSERT_FALSE(reports.empty()) << one.text;
        // Only the first report is compared, as one mistake may lead to more.
        EXPECT_THAT(reports.front(), HasSubstr(one.message));
    }
    EXPECT_FALSE(Templates::Instantiate("NoSuchWindow"));
    EXPECT_FALSE(Templates::Instantiate("../styles"));
}

TEST_F(TemplatesTest, EveryTemplateInTheFolderLoads) {
    for (const std::string& name : Templates::Names()) {
        SceneObject* window = Templates::Instantiate(name, &canvas->Object());
        ASSERT_TRUE(window) << name;
        window->SetActive(true);
        // The window is shown for one frame, so that errors from waking and layout are reported as
        // well as those from loading.
        Frame();
        window->DestroyNow();
        std::erase_if(reports, [](const std::string& report) { return report.starts_with("No atlas has"); });
        EXPECT_THAT(reports, ElementsAre()) << name;
    }
}

TEST_F(TemplatesTest, ADraftFitsItsController) {
    SceneObject* holder = SceneObject::CreateInactive("holder");
    auto* controller = holder->AddComponent<WindowController>();
    SceneObject* window = Build(Templates::Draft(*controller, "DraftWin"));
    // Whatever was reported up to here, while the first controller had no widgets to find, must
    // not count against the drafted window.
    reports.clear();
    EXPECT_EQ(window->AddComponent<WindowController>()->MissingFields(), std::vector<std::string>{});
    EXPECT_THAT(reports, ElementsAre());
}

}  // namespace
}  // namespace engine
