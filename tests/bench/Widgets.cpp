// The interface's cost per frame, without drawing: while nothing changes, while texts change, and while a long
// list scrolls, beside a short one.
#include <benchmark/benchmark.h>
#include <fmt/format.h>

#include "engine/Clock.h"
#include "engine/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Grid.h"
#include "engine/ui/Label.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/Templates.h"

namespace engine {
namespace {

// Builds a window from template text on the main canvas, with a clock that moves only when told.
// Scene and clock are shared by the whole program, so the destructor resets both for the next
// benchmark.
class Interface {
  public:
    explicit Interface(std::string_view text) {
        Clock::UseManualTime(0);
        Templates::SetFolder(SOURCE_DIR "/data/ui");
        Canvas::Create();
        window = Templates::BuildFromText(text, "benchmark", &Canvas::Main()->Object());
    }
    ~Interface() {
        Scene::Clear();
        Clock::Reset();
    }
    static void Frame() {
        Clock::Advance(1.0 / 60);
        Scene::RunFrame();
        Canvas::RefreshOrder();  // drawing would ask for it
    }
    SceneObject* window;
};

// A row is a card with an icon and two texts: four widgets and the arrangement.
constexpr const char* LIST =
    "scroll list 500x500\n"
    "  grid rows left=0 right=0 top=0 cell=480x70 per-line=1\n"
    "    row row 470x64 hidden\n"
    "      image icon 40x40\n"
    "      label nameLabel \"name\" 200x40\n"
    "      label amountLabel \"5\" 90x40\n";

// Copies the hidden template row, shows and names each copy, then destroys the template, which is
// still the first child because copies are added behind it. With a count of 75, the names run from
// Row 0 to Row 74.
SceneObject* AddRows(const Interface& interface, int count) {
    SceneObject* rows = interface.window->FindDescendant("rows");
    const SceneObject* row = rows->Child(0);
    for (int i = 0; i < count; ++i) {
        AddChild(*rows, *row)->SetActive(true);
        rows->Children().back()->FindDescendant("nameLabel")->GetComponent<Label>()->SetText(fmt::format("Row {}", i));
    }
    rows->Child(0)->DestroyNow();
    Interface::Frame();
    Interface::Frame();
    interface.window->GetComponent<ScrollView>()->ResetPosition();
    return rows;
}

// A widget with a negative draw order counts as not shown.
int CountShown(const SceneObject& below) {
    std::vector<Widget*> widgets;
    below.GetComponentsInChildren(widgets);
    return static_cast<int>(
        std::count_if(widgets.begin(), widgets.end(), [](Widget* w) { return w->DrawOrder() >= 0; }));
}

void FrameWith300Widgets(benchmark::State& state) {
    const Interface interface(LIST);
    // The list is 500 high with a row every 70, so only about seven fit. The benchmark is after
    // all 75 rows of four widgets, which make the 300.
    interface.window->GetComponent<Panel>()->SetClipping(false);
    const SceneObject* rows = AddRows(interface, 75);
    const bool changes = state.range(0) != 0;
    std::vector<Label*> labels;
    rows->GetComponentsInChildren(labels);
    int frame = 0;
    for (auto _ : state) {
        ++frame;
        // Each row has two labels, so even indexes pick the names of the first ten rows. The text
        // alternates between frames, so that every call brings a different one.
        for (size_t i = 0; changes && i < 10; ++i) labels[i * 2]->SetText(frame % 2 ? "Coins 12" : "Coins 13");
        Interface::Frame();
    }
    state.counters["shown"] = CountShown(*interface.window);
}
BENCHMARK(FrameWith300Widgets)->ArgName("texts_change")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

void ScrollList(benchmark::State& state) {
    const Interface interface(LIST);
    AddRows(interface, static_cast<int>(state.range(0)));
    auto* scroll = interface.window->GetComponent<ScrollView>();
    float way = 7;
    for (auto _ : state) {
        scroll->MoveRelative({0, way, 0});
        // In steps of 7 from 0, the 286th reaches 2002 and turns the way. The next gives 1995,
        // back within the limit, so it doesn't turn again at once.
        if (std::abs(scroll->GetPanel()->ClipOffset().y) > 2000) way = -way;
        Interface::Frame();
    }
    state.counters["shown"] = CountShown(*interface.window);
}
// The window stays the same size, so the three runs show what the length of the list alone costs.
BENCHMARK(ScrollList)->ArgName("rows")->Arg(100)->Arg(1000)->Arg(10000)->Unit(benchmark::kMicrosecond);

}  // namespace
}  // namespace engine

BENCHMARK_MAIN();
