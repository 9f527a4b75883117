/*
 * Shows one branch of laws as a slot on a path: its name, the levels researched out of the total,
 * and whether the recommended law is among them. Init ties the slot to a branch, and OnEnable then
 * reads the progress afresh and subscribes to the alliance's research until OnDisable. A level
 * event only adds to the researched count; Update notices that it differs from the shown count,
 * plays a pulse of half a second and then shows the new number.
 */
#include "social/laws/windows/CityHallBranchSlotController.h"

#include <algorithm>

#include "app/Main.h"
#include "core/text/NumericFormatter.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawConfig.h"
#include "social/laws/AllianceLawMgr.h"
#include "social/laws/windows/CityHallLawsViewController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/RVGStateView.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<CityHallBranchSlotController> s_branchSlot("CityHallBranchSlotController");

const BranchConfig& ConfigOfBranch(AllianceBranch branch) {
    return AllianceLawDataConfig::Current().GetBranchConfig(branch);
}

}  // namespace

bool CityHallBranchSlotController::IsPreview() const {
    return ConfigOfBranch(BranchId).IsPreview();
}

void CityHallBranchSlotController::Init(AllianceBranch branch, CityHallLawPathController* path,
                                        std::function<void()> onClick) {
    BranchId = branch;
    m_path = path;
    m_onClick = std::move(onClick);
    m_initialized = true;
    const BranchConfig& config = ConfigOfBranch(branch);
    Object().SetName(IsBranch(branch) ? std::string(ToText(branch)) : "ComingSoon");
    lawNameLabel->SetText(IsBranch(branch) ? config.GetDisplayName() : std::string());
    if (!config.SpriteId.empty()) Extensions::SetUISpriteNameUsingXmlId(lawIconSprite, config.SpriteId);
    Util::SetOnClick(detailsButton, engine::Callback<>(this, [this] {
                         // A preview keeps its button, but tapping it does nothing.
                         if (!IsPreview()) m_onClick();
                     }));
    if (IsPreview()) GetComponent<RVGStateView>()->Apply("ComingSoon");
    // An object that is already active may have been enabled before it had a branch, when OnEnable
    // returns early, so that work is done now.
    if (Object().IsActive()) OnEnable();
}

void CityHallBranchSlotController::OnEnable() {
    Controller::OnEnable();
    if (!m_initialized || !Main::pm()) return;
    // This comes before the return for previews, because the path has to be locked for those and
    // unlocked for the rest.
    if (m_path) m_path->SetLocked(IsPreview());
    if (IsPreview()) return;
    const auto progress = AllianceLawMgr::GetBranchLevelProgress(ConfigOfBranch(BranchId));
    // Both counts start equal, so levels gained while the slot was hidden show at once and without
    // a pulse.
    m_researchedLevels = m_shownLevels = progress.researchedLevels;
    m_totalLevels = progress.totalLevels;
    ShowProgress();
    ShowHighlight();
    // So that the tutorial can point at one of them.
    const bool isTutorial = RailsMgr::RailId() == "alliance_laws";
    detailsButton->SetName("DetailsButton" + (isTutorial ? std::string(ToText(BranchId)) : std::string()));

    AllianceResearchModel& research = Main::pm()->am.ResearchData;
    // OnEnable can run more than once without OnDisable in between, as Init calls it too. Leaving
    // first keeps a level from being counted twice.
    research.LawLevelUpdated.RemoveOwner(this);
    research.HighlightedLawUpdated.RemoveOwner(this);
    research.LawLevelUpdated.Add({this, [this](const LawProgressEventArgs& change) { OnLawLevelUpdated(change); }});
    research.HighlightedLawUpdated.Add({this, [this](const LawHighlightEventArgs&) { ShowHighlight(); }});
}

void CityHallBranchSlotController::OnDisable() {
    Controller::OnDisable();
    // Drops a pulse in progress; the next OnEnable reads the counts again, so no level is lost.
    m_playTime = 0;
    if (!Main::pm()) return;
    Main::pm()->am.ResearchData.LawLevelUpdated.RemoveOwner(this);
    Main::pm()->am.ResearchData.HighlightedLawUpdated.RemoveOwner(this);
}

void CityHallBranchSlotController::ShowProgress() {
    const bool isComplete = m_shownLevels >= m_totalLevels;
    // 12 of 48 levels fill a quarter of the meter.
    donationMeter->SetValue(std::min(1.0f, static_cast<float>(m_shownLevels) / static_cast<float>(m_totalLevels)));
    lawProgressLabel->SetText(NumericFormatter::ToDelimitedString(m_shownLevels) + "/" +
                              NumericFormatter::ToDelimitedString(m_totalLevels));
    GetComponent<RVGStateView>()->Apply(isComplete ? "MaxLevel" : "Active");
    if (m_path && isComplete) m_path->Complete();
}

void CityHallBranchSlotController::ShowHighlight() {
    const AllianceResearchModel& research = Main::pm()->am.ResearchData;
    const AllianceLawConfig& law = AllianceLawDataConfig::Current().GetLawConfig(research.HighlightedLaw);
    // The recommended law has to belong to this branch, be unlocked, which is what having a model
    // means, and still have levels left.
    const bool isHere = law.BranchId == BranchId && research.GetLawModel(law.LawId) &&
                        research.GetLawLevel(law.LawId) < law.GetMaxLevel();
    GetComponent<RVGStateView>()->Apply(isHere ? "Highlighted" : "NotHighlighted");
}

void CityHallBranchSlotController::OnLawLevelUpdated(const LawProgressEventArgs& change) {
    if (change.BranchId != BranchId) return;
    // The difference is added, so a step from level 2 to 4 counts as two, and a loss of levels
    // lowers the sum.
    m_researchedLevels += change.Level.NewValue - change.Level.OldValue;
    // Reaching the maximum level ends a law's highlight, although the alliance may not have
    // changed its recommendation.
    if (change.IsMaxLevel.HasChanged()) ShowHighlight();
}

void CityHallBranchSlotController::Update(float seconds) {
    constexpr float CELEBRATION = 0.5f;
    if (m_playTime > 0) {
        m_playTime -= seconds;
        if (m_playTime <= 0) {
            // Takes over the count as it is now, so levels that came in during the pulse are shown
            // with it and don't cause another one.
            m_shownLevels = m_researchedLevels;
            ShowProgress();
        }
    } else if (m_shownLevels != m_researchedLevels) {
        m_playTime = CELEBRATION;
        engine::Tween::Scale(&Object(), {1.08f, 1.08f, 1}, CELEBRATION / 2)
            .Then(engine::Tween::Scale(&Object(), {1, 1, 1}, CELEBRATION / 2));
    }
}

}  // namespace game
