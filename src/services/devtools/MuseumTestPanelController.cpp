/*
 * Fills a developer window with randomly chosen artifact pictures. A terminal command shows or
 * hides the window, its set-up adds a first batch of slots, and a tap on the button appends
 * another. Each slot is a copy of one template slot and draws its own artifact and quality.
 */
#include "services/devtools/MuseumTestPanelController.h"

#include <fmt/format.h>

#include <random>
#include <vector>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "services/devtools/DeveloperWindow.h"
#include "services/devtools/Terminal.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

namespace {

const engine::TemplateComponent<MuseumTestPanelSlotController> s_museumTestSlot("MuseumTestPanelSlotController");

constexpr int PICTURES_AT_ONCE = 14;

const TerminalCommands PICTURE_COMMANDS = {
    {"artifactpictures", "artifactpictures", "show pictures of artifacts at random",
     [](Terminal&, const auto&) { MuseumTestPanelController::Toggle(); }},
};

// Not one of the game's own streams, so that looking at pictures changes no battle.
int RandomPick(int count) {
    // Seeded once, on the first pick; later calls go on with the same sequence.
    static std::minstd_rand random{std::random_device()()};
    // Both bounds are inclusive, so the count must be at least 1: a count of 5 gives 0 to 4.
    return std::uniform_int_distribution<int>(0, count - 1)(random);
}

}  // namespace

void MuseumTestPanelSlotController::SetRandom() {
    constexpr int QUALITIES = 5;
    std::vector<int32_t> known;
    for (const auto& [locId, display] : Main::gameConfig().artifactDisplayConfig->artifacts) known.push_back(locId);
    // With nothing to pick from, the slot is left as it was, since RandomPick needs a count above
    // zero.
    if (known.empty()) return;
    Artifact artifact;
    artifact.locId = known[static_cast<size_t>(RandomPick(static_cast<int>(known.size())))];
    artifact.quality = ArtifactQuality{RandomPick(QUALITIES)};
    picture->Show(artifact);
    cellLabel->SetText(fmt::format("{} / {}", artifact.locId, static_cast<int>(artifact.quality)));
}

void MuseumTestPanelController::Toggle() {
    if (auto* window = DeveloperWindow<MuseumTestPanelController>("MuseumTestPanel"))
        WinMgr::SetActiveAnimated(&window->Object(), !window->IsShown());
}

void MuseumTestPanelController::Init() {
    WindowController::Init();
    Util::OnTap(button, "museum_test_more", [this] { AddSlots(); });
    AddSlots();
}

void MuseumTestPanelController::AddSlots() {
    for (int i = 0; i < PICTURES_AT_ONCE; ++i) {
        MuseumTestPanelSlotController& added = Util::AddCopy(*slot, *grid);
        added.SetRandom();
        // The copy is switched on last, when its picture and label are already set.
        added.Object().SetActive(true);
    }
}

}  // namespace game
