/*
 * Shows what a spy found out about an enemy's library, university and museum, and opens the full
 * view of each. UpdateUI stores the report, then uncovers panels by spy level: the library at any
 * level, the university from 2, the museum with its legendaries from 3. A panel's redacted cover
 * doubles as its state, since the click handler asks it whether a full report may open. While the
 * introduction rail runs, the window can't be closed and only the library responds.
 */
#include "battle/replay/windows/SpyWinController.h"

#include "battle/replay/SpyReportUtils.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/random/UtilRandom.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactPicture.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WindowTypes.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/UtilButtons.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

const engine::TemplateComponent<SpyWinSlotController> s_spyWinSlot("SpyWinSlotController");

constexpr std::string_view SPY_WIN_RAIL = "spy_win";

bool IsSpyIntroductionRunning() {
    return RailsMgr::RailId() == SPY_WIN_RAIL;
}

}  // namespace

// The building's level shows even on a covered panel; just the progress is withheld. An uncovered
// 3 of 12 fills the bar to 0.25, and a total of 0 leaves it empty instead of dividing by zero.
void SpyWinSlotController::UpdateUI(int32_t level, int32_t done, int32_t total, bool isUncovered) {
    levelAmountLabel->SetText(std::to_string(level));
    redactedContainer->SetActive(!isUncovered);
    Util::EnableButton(fullReportButton, isUncovered);
    progressBar->SetValue(isUncovered && total > 0 ? static_cast<float>(done) / static_cast<float>(total) : 0);
    completionAmountLabel->SetText(isUncovered ? MiscMessageMgr::GetWithLoc("spy_progress_bar", done, total) : "");
}

void SpyWinController::Init() {
    WindowController::Init();
    // Each button carries its own panel and source tag, so one handler serves all three buildings.
    const auto wire = [this](SpyWinSlotController* panel, TagEnum source) {
        panel->fullReportButton->SetOnClick(
            engine::Callback<>(this, [this, panel, source] { OnFullReportClicked(*panel, source); }));
    };
    wire(librarySlot, TagEnum::library);
    wire(universitySlot, TagEnum::university);
    wire(museumSlot, TagEnum::museum);
}

void SpyWinController::Close() {
    DBG::AddEventHistory("spyReportWin_closeButton_click");
    // During the introduction the click is logged but the window stays open.
    if (!IsSpyIntroductionRunning()) WindowController::Close();
}

void SpyWinController::UpdateUI(const SpyData& report, const std::string& playerName) {
    // Stored before anything is drawn, because a later click on a full report reads these members
    // and not the arguments.
    m_report = report;
    m_playerName = playerName;
    const bool showsMuseum = report.spyLevel >= 3;
    playerLabel->SetText(BattleUI::SafeName(playerName));
    const auto [chaptersDone, chapters] = SpyReportUtils::GetLibraryProgress(report.researchedTechs);
    librarySlot->UpdateUI(report.libraryLevel, chaptersDone, chapters, true);
    universitySlot->UpdateUI(report.universityLevel,
                             SpyReportUtils::GetCompletedMasterySkillLevels(report.masterySkillData),
                             SpyReportUtils::GetMaxMasterySkillLevels(), report.spyLevel >= 2);
    museumSlot->UpdateUI(report.museumLevel, static_cast<int32_t>(report.activeArtifacts.size()),
                         SpyReportUtils::GetTotalNumArtifactExhibits(), showsMuseum);
    // A covered museum passes an empty list, which hides cards left from an earlier report. The
    // label below needs showsMuseum as well, so that a covered museum isn't reported as having no
    // legendaries.
    ShowLegendaries(showsMuseum ? report.activeLegendaries : SpyData::Artifacts());
    noArtifactsLabel->SetActive(showsMuseum && report.activeLegendaries.empty());
}

// Cards are reused, so that each keeps the random angle of its piece of tape.
void SpyWinController::ShowLegendaries(const SpyData::Artifacts& artifacts) {
    constexpr float MOST_SLANT = 14;
    // Cards are added only up to the largest number needed so far and are never removed. With 5
    // cards and 3 artifacts, the loop below hides the last two.
    while (std::cmp_less(artifactGrid->ChildCount(), artifacts.size())) {
        engine::AddChild(*artifactGrid, *artifactSlot)
            ->FindChild("tape")
            ->SetLocalEulerAngles({0, 0, Util::RandomFloatBetween(-MOST_SLANT, MOST_SLANT)});
    }
    for (int i = 0; i < artifactGrid->ChildCount(); ++i) {
        engine::SceneObject& card = *artifactGrid->Child(i);
        card.SetActive(std::cmp_less(i, artifacts.size()));
        if (!card.IsActiveSelf()) continue;
        const ArtifactPtr artifact = artifacts[static_cast<size_t>(i)];
        card.GetComponentInChildren<ArtifactPicture>(true)->Show(*artifact);
        // The pointer is captured by value, since the list may be a temporary that is gone by the
        // time of the tap. Assigning on each update makes a reused card open its current artifact.
        Util::OnTap(&card, "spyReportWin_artifact_click", [artifact] { WinMgr::ShowArtifactWinReadOnly(artifact); });
    }
}

void SpyWinController::OnFullReportClicked(const SpyWinSlotController& panel, TagEnum source) const {
    DBG::AddEventHistory("spyWinSlotController_" + ToText(source) + "_full_report_click");
    // Comes before the availability check, so during the introduction a click on another building
    // brings up no message.
    if (IsSpyIntroductionRunning() && source != TagEnum::library) return;
    if (panel.IsFullReportAvailable()) return SpyReportUtils::ShowReadOnlyView(m_playerName, m_report, source);
    GlobalMessage::Add(MiscMessageMgr::GetWithLoc("spy_information_unavailable"));
}

REGISTER_WINDOW(SpyWinController);

}  // namespace game
