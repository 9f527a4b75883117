/*
 * Turns the attributes of a template node into components, through a table looked up by the name
 * of the kind. An entry has up to three functions, which TemplateBuilder::Build calls at different
 * times: the first adds the components, the second runs once Place has set size and anchors, and
 * the third once the children exist, since it connects them. Place and AddComponents serve all
 * kinds. Place needs the Widget that the first function leaves on the object, and uses its size
 * and color wherever the template gives none.
 */
#include "engine/ui/TemplateKinds.h"

#include "engine/Report.h"
#include "engine/ui/Button.h"
#include "engine/ui/Grid.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollMark.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/TemplateSettings.h"

namespace engine {
namespace {

using Attributes = const TemplateAttributes&;
using Kind = std::function<void(SceneObject&, Attributes)>;

// The order has to be that of Pivot, as ReadPivot casts a position in this list to it. The other
// lists of choices that are cast to an enum depend on its order in the same way.
constexpr std::initializer_list<const char*> PIVOTS{"top-left", "top",         "top-right", "left",        "center",
                                                    "right",    "bottom-left", "bottom",    "bottom-right"};

Pivot ReadPivot(Attributes attributes, const char* key, Pivot fallback) {
    return static_cast<Pivot>(attributes.Choice(key, PIVOTS, static_cast<int>(fallback)));
}

// --- texts

// The template keeps the id; a copy gets the text of the language that is current when it is made.
class TextById : public Component {
  public:
    std::string id;
    void OnCloned(const CloneMap&) override {
        if (auto* label = GetComponent<Label>(); label && !id.empty()) label->SetText(Templates::LookUpText(id));
        if (auto* input = GetComponent<InputField>(); input && !id.empty())
            input->defaultText = Templates::LookUpText(id);
        // Emptied so that a copy of this copy keeps whatever text it has by then, instead of
        // looking it up again.
        id.clear();
    }
};

// A text that begins with @ is an id: "@play" is looked up as "play", and TextById keeps the id
// for later copies. Any other text is returned as it is and needs no component.
std::string TakeText(SceneObject& object, Attributes attributes) {
    const std::string& text = attributes.Node().text;
    if (!text.starts_with('@')) return text;
    object.AddComponent<TextById>()->id = text.substr(1);
    return Templates::LookUpText(text.substr(1));
}

void MakeLabel(SceneObject& object, Attributes a) {
    auto* label = object.AddComponent<Label>();
    label->SetFontSize(a.Number("font", label->FontSize()));
    // Follows SetFontSize because the height depends on it: a font size of 20 gives 27. Place then
    // takes this size as the default for w and h.
    label->SetSize(200, label->FontSize() * 1.35f);  // one line, unless the template says more
    label->SetBold(a.Flag("bold"));
    label->SetAlign(static_cast<TextAlign>(a.Choice("align", {"left", "center", "right"}, 1)));
    label->SetVerticalAlign(static_cast<Label::VerticalAlign>(a.Choice("valign", {"top", "middle", "bottom"}, 1)));
    label->SetOverflow(static_cast<Label::Overflow>(a.Choice("overflow", {"shrink", "clamp", "height", "free"}, 0)));
    label->SetMaxLines(a.Whole("lines"));
    label->SetLineSpacing(a.Number("line-spacing", 1));
    label->SetLetterSpacing(a.Number("letter-spacing"));
    label->SetMarkup(a.Flag("markup", true));
    if (a.Has("outline")) label->SetOutline(a.Colour("outline"), a.Number("outline-width", 2));
    if (a.Has("shadow")) {
        // Anything but exactly two numbers, also none at all, gives the offset 0, -2.
        const auto offset = a.Numbers("shadow-at");
        label->SetShadow(a.Colour("shadow"), offset.size() == 2 ? Vector2{offset[0], offset[1]} : Vector2{0, -2});
    }
    label->SetText(TakeText(object, a));
}

// --- pictures

void MakeImage(SceneObject& object, Attributes a) {
    auto* image = object.AddComponent<Image>();
    if (a.Has("atlas")) image->SetAtlas(Atlases::Find(a.Text("atlas")));
    image->SetSpriteName(a.Text("sprite"));
    image->SetType(static_cast<Image::Type>(a.Choice("type", {"sliced", "simple", "tiled", "filled", "fitted"}, 0)));
    // The key is "fill-from" because "fill" already sets the anchors in ReadAnchors.
    image->SetFill(static_cast<Image::Fill>(a.Choice("fill-from", {"left", "bottom", "clock"}, 0)), a.Flag("inverted"));
    image->SetFillAmount(a.Number("amount", 1));
    const std::string flip = a.Text("flip");
    if (!flip.empty()) image->SetFlipped(flip.find('x') != std::string::npos, flip.find('y') != std::string::npos);
}

void FinishImage(SceneObject& object, Attributes a) {
    // Runs after Place, so that MakePixelPerfect has the last word on the size. A bare "native"
    // counts as 1.
    if (a.Has("native"))
        object.GetComponent<Image>()->MakePixelPerfect(a.Text("native").empty() ? 1 : a.Number("native", 1));
}

void MakeButton(SceneObject& object, Attributes a) {
    MakeImage(object, a);
    auto* button = object.AddComponent<Button>();
    button->target = object.GetComponent<Image>();
    button->hoverSprite = a.Text("hover");
    button->pressedSprite = a.Text("pressed");
    button->disabledSprite = a.Text("disabled");
    button->pressedScale = a.Number("pressed-scale", button->pressedScale);
    // With "off" the area is there but disabled. Place asks for the same TouchArea for "touch" and
    // "touch-padding", so the object doesn't get a second one.
    object.GetOrAddComponent<TouchArea>()->SetEnabled(!a.Flag("off"));
}

void MakeToggle(SceneObject& object, Attributes a) {
    MakeImage(object, a);
    auto* toggle = object.AddComponent<Toggle>();
    toggle->group = a.Whole("group");
    toggle->SetValue(a.Flag("on"), false);
    object.GetOrAddComponent<TouchArea>();
}

void LinkToggle(SceneObject& object, Attributes) {
    auto* toggle = object.GetComponent<Toggle>();
    toggle->mark = object.FindChild("mark");
    // The value was set before the mark existed, so the mark is brought in line with it here.
    if (toggle->mark) toggle->mark->SetActive(toggle->Value());
}

// --- bars

template <class T>
void MakeBar(SceneObject& object, Attributes a) {
    MakeImage(object, a);
    auto* bar = object.AddComponent<T>();
    bar->vertical = a.Flag("vertical");
    bar->margin = a.Number("margin");
    bar->SetValue(a.Number("value"));
    // Holds for Slider and for classes derived from it. A plain ProgressBar gets neither steps nor
    // a TouchArea.
    if constexpr (std::is_base_of_v<Slider, T>) {
        bar->steps = a.Whole("steps");
        object.GetOrAddComponent<TouchArea>();
    }
}

void LinkBar(SceneObject& object, Attributes) {
    // All three kinds of bar are linked here, so the class given to MakeBar has to be a
    // ProgressBar.
    auto* bar = object.GetComponent<ProgressBar>();
    const auto part = [&object](const char* name) {
        const SceneObject* child = object.FindChild(name);
        return child ? child->GetComponent<Widget>() : nullptr;
    };
    // A part that isn't there becomes null. AddParts makes a thumb for sliders only, so other bars
    // have one only if the template gives them a child of that name.
    bar->foreground = part("bar");
    bar->thumb = part("thumb");
}

// --- input

void MakeInput(SceneObject& object, Attributes a) {
    MakeImage(object, a);
    auto* input = object.AddComponent<InputField>();
    input->defaultText = TakeText(object, a);
    input->characterLimit = a.Whole("limit");
    input->isPassword = a.Flag("password");
    input->isMultiline = a.Flag("multiline");
    object.GetOrAddComponent<TouchArea>();
}

void LinkInput(SceneObject& object, Attributes) {
    auto* input = object.GetComponent<InputField>();
    // Searches the whole subtree, since AddParts puts the label inside "clip" and not directly
    // below the input.
    input->label = object.GetComponentInChildren<Label>(true);
    if (!input->label) return;
    // Text of several lines keeps the anchors that fill the clipping panel and starts at its top.
    if (input->isMultiline) return input->label->SetVerticalAlign(Label::VerticalAlign::Top);
    // A line longer than the field moves along with the cursor.
    input->label->SetAnchors({});
    input->label->SetPivot(Pivot::Left);
    input->label->SetOverflow(Label::Overflow::Free);
}

// --- panels

void MakePanel(SceneObject& object, Attributes a) {
    object.AddComponent<Panel>()->SetClipping(a.Flag("clip"));
}

void MakeScroll(SceneObject& object, Attributes a) {
    // ScrollView::Init adds a Panel only where there is none, so it will use this one.
    object.AddComponent<Panel>()->SetClipping(true);
    auto* scroll = object.AddComponent<ScrollView>();
    scroll->movement = static_cast<ScrollView::Movement>(a.Choice("move", {"horizontal", "vertical", "both"}, 1));
    scroll->contentStart = ReadPivot(a, "start", Pivot::TopLeft);
    object.GetOrAddComponent<TouchArea>();
}

void AddScrollMark(SceneObject& list, const std::string& sprite) {
    constexpr int OVER_CONTENT = 50;
    auto* mark = SceneObject::Create("scrollMark", &list)->AddComponent<Image>();
    mark->SetSpriteName(sprite);
    mark->SetAlpha(0);
    mark->SetDepth(OVER_CONTENT);
    // ScrollView::ContentRect leaves out a child only if it has both this flag and a ScrollMark.
    // With one of them missing, the mark would count as part of the list whose length it shows.
    mark->ignoreLayout = true;
    mark->Object().AddComponent<ScrollMark>();
}

// Its scroll bars are siblings that precede it in the template, since children would scroll with it.
void LinkScroll(SceneObject& object, Attributes a) {
    const auto bar = [&](const char* key) -> ScrollBar* {
        if (!a.Has(key)) return nullptr;
        // Looks through everything built so far below the parent. Build makes children in their
        // written order, so a bar that comes later can't be found yet.
        const SceneObject* found = object.Parent() ? object.Parent()->FindDescendant(a.Text(key)) : nullptr;
        auto* result = found ? found->GetComponent<ScrollBar>() : nullptr;
        if (!result) a.Expected(key, "the name of a scrollbar that stands before it");
        return result;
    };
    auto* scroll = object.GetComponent<ScrollView>();
    scroll->verticalScrollBar = bar("bar");
    scroll->horizontalScrollBar = bar("bar-across");
    // A vertical scroll bar already shows the position, so the mark is made only for vertical
    // lists without one.
    if (a.Has("mark") && scroll->movement == ScrollView::Movement::Vertical && !scroll->verticalScrollBar)
        AddScrollMark(object, a.Text("mark"));
}

// --- arrangements

template <Flow::Axis AXIS>
void MakeFlow(SceneObject& object, Attributes a) {
    object.AddComponent<Widget>();
    auto* flow = object.AddComponent<Flow>(AXIS);
    flow->ReadOrder(a);
    flow->spacing = a.Number("spacing");
    const auto padding = a.Numbers("padding");
    if (!padding.empty()) {
        // Wraps around when fewer numbers are given. One number serves all sides; 10 and 4 give 10
        // at the left and right and 4 at the top and bottom; four numbers go left, top, right,
        // bottom.
        const auto side = [&padding](size_t index) { return padding[index % padding.size()]; };
        flow->paddingLeft = side(0);
        flow->paddingTop = side(1);
        flow->paddingRight = side(padding.size() == 2 ? 0 : 2);
        flow->paddingBottom = side(padding.size() == 2 ? 1 : 3);
    }
    const std::initializer_list<const char*> WAYS{"start", "center", "end", "stretch"};
    flow->align = static_cast<Flow::Align>(a.Choice("align", WAYS, 1));
    flow->justify = static_cast<Flow::Align>(a.Choice("justify", WAYS, 0));
    // The position in the list is read as two bits: width is 1, height is 2 and both is 3. Another
    // order would switch on the wrong directions.
    const int fits = a.Choice("fit", {"none", "width", "height", "both"}, 0);
    flow->fitsWidth = fits & 1;
    flow->fitsHeight = fits & 2;
}

void MakeGrid(SceneObject& object, Attributes a) {
    object.AddComponent<Widget>();
    auto* grid = object.AddComponent<Grid>();
    grid->ReadOrder(a);
    const Vector2 cell = a.Pair("cell", {grid->cellWidth, grid->cellHeight});
    grid->cellWidth = cell.x;
    grid->cellHeight = cell.y;
    grid->direction = static_cast<Grid::Direction>(a.Choice("lines", {"rows", "columns"}, 0));
    // The word "fit" is handed to the grid as -1; otherwise the attribute is read as a number.
    grid->maxPerLine = a.Text("per-line") == "fit" ? -1 : a.Whole("per-line");
    grid->align = ReadPivot(a, "align", Pivot::TopLeft);
    grid->fitsContent = a.Flag("fit", true);
}

void MakeTable(SceneObject& object, Attributes a) {
    object.AddComponent<Widget>();
    object.AddComponent<Table>()->ReadLayout(a);
}

// For kinds that need a single component and no attributes beyond those that Place and
// AddComponents read.
template <class T>
void Make(SceneObject& object, Attributes) {
    object.AddComponent<T>();
}

}  // namespace

// Build calls the first function of an entry without a check, but skips an empty second or third
// one. TemplateBuilder::AddParts compares the same names, so a renamed kind has to be renamed
// there too, or it loses its default children.
const std::map<std::string, TemplateBuilder::Kind, std::less<>>& TemplateBuilder::Kinds() {
    static const std::map<std::string, TemplateBuilder::Kind, std::less<>> kinds{
        {"group", {Make<Widget>, {}, {}}},
        {"label", {MakeLabel, {}, {}}},
        {"image", {MakeImage, FinishImage, {}}},
        {"texture", {Make<TextureView>, {}, {}}},
        {"sprites", {Make<DrawableHost>, {}, {}}},
        {"button", {MakeButton, FinishImage, {}}},
        {"toggle", {MakeToggle, FinishImage, LinkToggle}},
        {"progress", {MakeBar<ProgressBar>, {}, LinkBar}},
        {"slider", {MakeBar<Slider>, {}, LinkBar}},
        {"scrollbar", {MakeBar<ScrollBar>, {}, LinkBar}},
        {"input", {MakeInput, {}, LinkInput}},
        {"panel", {MakePanel, {}, {}}},
        {"scroll", {MakeScroll, {}, LinkScroll}},
        {"row", {MakeFlow<Flow::Axis::Row>, {}, {}}},
        {"column", {MakeFlow<Flow::Axis::Column>, {}, {}}},
        {"stack", {MakeFlow<Flow::Axis::Stack>, {}, {}}},
        {"grid", {MakeGrid, {}, {}}},
        {"table", {MakeTable, {}, {}}},
    };
    return kinds;
}

// --- what all kinds have

namespace {

void ReadAnchors(Widget& widget, Attributes a) {
    Anchors anchors;
    const Vector2 inwards{a.Number("x"), a.Number("y")};
    if (a.Has("fill")) anchors = Anchors::Fill(a.Text("fill").empty() ? 0 : a.Number("fill"));
    // Replaces whatever "fill" has set; the single sides below then change the result further.
    if (a.Has("at")) anchors = Anchors::At(ReadPivot(a, "at", Pivot::Center), inwards);
    const auto side = [&a](const char* key, Anchors::Side& to, float relative, float sign) {
        // Offsets count inwards from either edge: left = 10 becomes relative 0 with 10, right = 10
        // becomes relative 1 with -10.
        if (a.Has(key)) to = {true, relative, sign * a.Number(key)};
    };
    side("left", anchors.left, 0, 1);
    side("right", anchors.right, 1, -1);
    side("bottom", anchors.bottom, 0, 1);
    side("top", anchors.top, 1, -1);
    // A given side takes the place of centering in its direction, or the two would compete for the
    // position.
    if (anchors.left.on || anchors.right.on) anchors.centerX.on = false;
    if (anchors.top.on || anchors.bottom.on) anchors.centerY.on = false;
    widget.SetAnchors(anchors);
    widget.Object().SetLocalPosition({inwards});
}

}  // namespace

void TemplateKinds::Place(SceneObject& object, const TemplateAttributes& a) {
    auto* widget = object.GetComponent<Widget>();
    widget->SetPivot(ReadPivot(a, "pivot", Pivot::Center));
    widget->SetSize(a.Number("w", widget->Width()), a.Number("h", widget->Height()));
    ReadAnchors(*widget, a);
    widget->SetDepth(a.Whole("depth"));
    Color color = a.Colour("color", widget->GetColor());
    // A separate alpha wins over the one contained in the color, and also works without any
    // "color".
    if (a.Has("alpha")) color.a = a.Number("alpha", 1);
    widget->SetColor(color);
    // A bare "grow" means 1, while other values are taken as written.
    widget->grow = a.Has("grow") && a.Text("grow").empty() ? 1 : a.Number("grow");
    widget->ignoreLayout = a.Flag("free");
    if (a.Has("scale")) object.SetLocalScale(a.Number("scale", 1));
    if (a.Has("rotate")) object.SetLocalEulerAngles({0, 0, a.Number("rotate")});
    if (a.Flag("touch")) object.GetOrAddComponent<TouchArea>();
    if (a.Has("touch-padding")) object.GetOrAddComponent<TouchArea>()->padding = a.Number("touch-padding");
}

void TemplateKinds::AddComponents(SceneObject& object, const TemplateAttributes& a) {
    for (const std::string& name : a.Words("with")) {
        // Runs when the children exist and before Build reports unused attributes, so that what
        // ReadSettings takes is read in time. For an unknown name the component is null; the cast
        // then gives null too, and the loop goes on with the next name.
        Component* component = Templates::AddComponentByName(object, name);
        if (!component) a.Expected("with", "names of components");
        if (auto* settings = dynamic_cast<TemplateSettings*>(component)) settings->ReadSettings(a);
    }
}

}  // namespace engine
