/*
 * Drives one master's tile in the selection grid, from its portrait and skill pictures to its
 * buttons for a running research. Init must come first, since it stores the master and the window
 * that the other methods read. UpdateUI then reduces the situation to one State and sets the
 * widgets from it, while UpdateResearch repeats just the texts that change as time passes. The
 * player's data is asked of the window, whose University() is null for a spied university, so the
 * same tile serves both cases.
 */
#include "progression/university/windows/MasteryTreeSelectController.h"

#include <algorithm>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/UtilMastery.h"
#include "progression/university/windows/MasteryWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<MasteryTreeSelectController> s_masteryTreeSelect("MasteryTreeSelectController");

constexpr engine::Color FULL{1, 1, 1, 1}, GOLDEN{1, 0.97f, 0.55f, 1}, DIMMED{0.82f, 0.79f, 0.74f, 1};

}  // namespace

void MasteryTreeSelectController::Init(const MasterConfig& master, MasteryWinController& window) {
    m_masterConfig = &master;
    m_window = &window;
    Extensions::SetUISpriteNameUsingXmlId(characterSprite, master.sprite);
    characterNameLabel->SetText(master.GetDisplayedName());
    characterTechLabel->SetText(master.GetTechDescription());
    ShowSkills();
    Util::SetOnClick(&Object(), engine::Callback<>(this, [this] { m_window->ShowMasteryTree(GetMasterId()); }));
    // The info button explains the master without opening its tree, which a click on the rest of
    // the tile does.
    Util::OnTap(infoButton, "university_info_button_click", [this] { m_window->ShowDescription(*m_masterConfig); });
    // The research is looked up at the moment of the tap, not when the tile is made. It may be
    // null by then, which SpeedUpOrFinish accepts.
    Util::OnTap(finishButton, "university_select_tree_finish", [this] {
        if (const UniversityHelper* university = m_window->University())
            m_window->SpeedUpOrFinish(university->GetCurrentResearchByMaster(GetMasterId()));
    });
    Util::OnTap(cancelButton, "mastery_tree_cancel",
                [this] { m_window->SkillTreeResearchCancelCallBack(GetMasterId()); });
}

// Pictures of the first skills, as far as there is room.
void MasteryTreeSelectController::ShowSkills() {
    int room = 10;
    for (const MasteryNodeConfig& cell : m_masterConfig->nodeConfigs) {
        const MasterySkillConfig* skill = cell.skillID != 0 ? MasterySkillConfig::Get(cell.skillID) : nullptr;
        // The order of the test matters: an empty cell or unknown skill leaves before room is
        // counted down, so it takes no place. With 12 valid skills the first 10 get a picture and
        // the last 2 are passed over.
        if (!skill || room-- <= 0) continue;
        engine::SceneObject* picture = engine::AddChild(*skillGrid, *skillPictureTemplate);
        Extensions::SetUISpriteNameUsingXmlId(picture->GetComponent<engine::Image>(), skill->spriteA);
        picture->SetActive(true);
    }
}

int MasteryTreeSelectController::GetMasterId() const {
    return m_masterConfig->id;
}

// The order decides which state wins. A running research comes first, then a master who isn't
// available, and only then is the tree's completion looked at. Without a helper RESEARCHING can't
// result, and completion is worked out from the window's Skills().
MasteryTreeSelectController::State MasteryTreeSelectController::GetState() const {
    const UniversityHelper* university = m_window->University();
    if (university && university->IsResearchingUniversityMaster(GetMasterId())) return RESEARCHING;
    if (!m_masterConfig->IsAvailable()) return RESEARCH_LOCKED;
    const bool isDone = university ? university->HasCompletedSkillTree(GetMasterId())
                                   : Util::HasCompletedSkillTree(GetMasterId(), m_window->Skills());
    return isDone ? RESEARCHED : ACTIVE;
}

void MasteryTreeSelectController::UpdateUI() {
    const State state = GetState();
    const auto [cur, max] = Util::GetMasterySkillCountsByMaster(GetMasterId(), m_window->Skills());
    // A single research is served by the finish and cancel buttons of the window's own bar. With
    // two or more that bar can't stand for one of them, so each researching tile shows its own
    // buttons, in place of the pictures and the progress bar.
    const bool hasOwnButtons = state == RESEARCHING && !m_window->IsResearchingOneTech();
    Object().SetName(m_masterConfig->GetViewName(state == RESEARCHED));
    backgroundSprite->SetColor(state == RESEARCHED ? GOLDEN : state == RESEARCH_LOCKED ? DIMMED : FULL);
    characterSprite->SetColor(state == RESEARCH_LOCKED ? engine::Color{0.5f, 0.5f, 0.5f, 1} : FULL);
    Util::SetActive(characterNameLabel.Get(), state != RESEARCH_LOCKED);
    Util::SetActive(characterTechLabel.Get(), state != RESEARCH_LOCKED);
    // The mark for a new master goes away with the first skill learnt, because cur is then above
    // 0.
    newLeaderWin->SetActive(m_masterConfig->newStatus && state == ACTIVE && cur == 0);
    upgradingWin->SetActive(state == RESEARCHING);
    finishWin->SetActive(hasOwnButtons);
    skillGrid->SetActive(!hasOwnButtons && state != RESEARCH_LOCKED);
    infoButton->SetActive(state != RESEARCH_LOCKED);
    progressBar->Object().SetActive(state == ACTIVE || (state == RESEARCHING && !hasOwnButtons));
    // 3 of 12 gives 0.25. A count above max is held at a full bar, and a master without skills
    // gives 0 instead of a division by zero.
    progressBar->SetValue(max > 0 ? static_cast<float>(std::min(cur, max)) / static_cast<float>(max) : 0);
    progressLabel->SetText(std::to_string(cur) + "/" + std::to_string(max));
    Util::SetActive(stateLabel.Get(), state == RESEARCHED || state == RESEARCH_LOCKED);
    // In the states that are neither finished nor locked this sets the second text too, but the
    // line above keeps the label hidden then.
    stateLabel->SetText(
        MiscMessageMgr::GetWithLoc(state == RESEARCHED ? "achievement_completed_label" : "quest_coming_soon_title"));
    UpdateUniversityLevelRequiredUi();
    UpdateResearch();
}

void MasteryTreeSelectController::UpdateResearch() {
    // Update may call this before Init, so the window is tested. That covers m_masterConfig as
    // well: Init sets both, and without a window the config isn't read.
    const UniversityHelper* university = m_window ? m_window->University() : nullptr;
    const MasterySkillConfig* skill = university ? university->GetCurrentResearchByMaster(m_masterConfig->id) : nullptr;
    if (!skill) return;
    helperLabel->SetText(Util::GetMasterySkillResearchingHelperText(*skill, *university, false));
    finishButtonLabel->SetText(Util::GetUniversityFinishButtonText(*skill, *university));
    // Once no time is left there is nothing to call off, so the button goes while the finish
    // button stays.
    cancelButton->SetActive(university->GetResearchTimeLeft(*skill) > 0);
}

void MasteryTreeSelectController::UpdateUniversityLevelRequiredUi() {
    const int level = GetUniversityUpgradeRequired();
    Util::SetActive(requiresLevelLabel.Get(), level >= 0);
    if (level >= 0) requiresLevelLabel->SetText(MiscMessageMgr::GetWithLoc("university_level_requirement_full", level));
}

// Returns the lowest university level that would open another skill, or -1 when no hint is due. At
// level 10, with a learnt skill that needs 5 and others that need 15 and 12, required becomes 15
// and then 12. If the skill for level 5 were not learnt, the result would be -1, since there is
// still something to research now.
int MasteryTreeSelectController::GetUniversityUpgradeRequired() const {
    const UniversityHelper* university = m_window->University();
    if (!university || !m_masterConfig->IsAvailable() || university->HasCompletedSkillTree(GetMasterId())) return -1;
    int required = -1;
    for (const MasteryNodeConfig& cell : m_masterConfig->nodeConfigs) {
        const MasterySkillConfig* skill = cell.skillID != 0 ? MasterySkillConfig::Get(cell.skillID) : nullptr;
        if (!skill) continue;
        const bool isReached = m_window->UniversityLevel() >= skill->reqUnivLevel;
        if (isReached && !university->HasCompletedMasterySkill(*skill)) return -1;
        if (!isReached && (required < 0 || skill->reqUnivLevel < required)) required = skill->reqUnivLevel;
    }
    return required;
}

}  // namespace game
