/*
 * Shows one skill of a master's tree as a button whose colours, badges and progress follow from a
 * single State. Init has to come first, as it stores the skill and the window that the other
 * methods read. UpdateUI then derives the state in GetState and applies it in SetButtonState,
 * while UpdateTime keeps the countdown going between those refreshes. When the window has no
 * University(), the node is read-only: its state comes from the window's Skills() and a tap can
 * start nothing.
 */
#include "progression/university/windows/MasteryNodeController.h"

#include <algorithm>
#include <string_view>

#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/UtilMastery.h"
#include "progression/university/windows/MasteryWinController.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

const engine::TemplateComponent<MasteryNodeController> s_masteryNode("MasteryNodeController");

constexpr engine::Color BRIGHT{1, 1, 1, 1}, GREEN{0.8f, 0.95f, 0.62f, 1}, DARK{0.56f, 0.56f, 0.56f, 1};

// The flag behind the sign of a bonus, by its picture.
constexpr std::pair<std::string_view, engine::Color> FLAG_COLORS[] = {
    {"icon_attack", {0.21f, 0.93f, 1, 1}},     {"icon_bonus", {0.42f, 0.66f, 1, 1}},
    {"icon_chance", {0.65f, 1, 0.11f, 1}},     {"icon_coin", {1, 0.9f, 0.11f, 1}},
    {"icon_duration", {0.59f, 0.54f, 1, 1}},   {"icon_food", {1, 0.76f, 0.13f, 1}},
    {"icon_health", {0.96f, 0.41f, 0.41f, 1}}, {"icon_oil", {0.33f, 0.96f, 0.8f, 1}},
    {"icon_sale", {0.86f, 0.45f, 1, 1}},       {"icon_speed", {1, 0.5f, 0.76f, 1}},
};

// A picture that is not in the table gets the colour of the first entry, so a new bonus sign still
// has a flag.
engine::Color FlagColorOf(std::string_view picture) {
    const auto found = std::ranges::find(FLAG_COLORS, picture, [](const auto& entry) { return entry.first; });
    return found == std::end(FLAG_COLORS) ? FLAG_COLORS[0].second : found->second;
}

}  // namespace

// Only pointers to the skill and the window are kept, so both must outlive the node or be replaced
// by another Init.
void MasteryNodeController::Init(const MasterySkillConfig& skill, MasteryWinController& window) {
    m_skill = &skill;
    m_window = &window;
    techLabel->SetText(skill.GetDisplayName());
    Extensions::SetUISpriteNameUsingXmlId(iconSprite, skill.spriteA);
    Extensions::SetUISpriteNameUsingXmlId(modifierIconSprite, skill.spriteB);
    laurelSprite->Object().SetActive(skill.isCapstone);
    infoPanel->SetActive(false);
    Util::OnTap(infoButton, "mastery_node_info_click", [this] { m_window->OpenInfoPanel(infoPanel); });
    Util::SetOnClick(&Object(), engine::Callback<>(this, [this] { OnClick(); }));
}

// The order of the checks decides which state wins. A running research comes before everything
// else, and an unmet requirement is reported as LOCKED even if the master is busy as well.
// GRAYED_OUT thus means that the skill itself is ready but its master is occupied.
MasteryNodeController::State MasteryNodeController::GetState() const {
    const UniversityHelper* university = m_window->University();
    if (!university) {
        // Read-only nodes know three states: absent is LOCKED, present but incomplete is ACTIVE,
        // complete is RESEARCHED.
        if (!m_window->Skills().ContainsKey(m_skill->id)) return LOCKED;
        return Util::HasCompletedMasterySkill(m_skill->id, m_window->Skills()) ? RESEARCHED : ACTIVE;
    }
    if (university->IsResearchingSkill(*m_skill)) return RESEARCHING;
    if (university->MasterySkillAtMaxLevel(*m_skill)) return RESEARCHED;
    if (!university->CheckMasterySkillRequirement(*m_skill)) return LOCKED;
    return university->IsResearchingUniversityMaster(m_skill->masterId) ? GRAYED_OUT : ACTIVE;
}

void MasteryNodeController::UpdateUI() {
    const MasterySkillInfo* info = m_window->Skills().Find(m_skill->id);
    const int level = info ? info->level : 0;
    progressLabel->SetText(std::to_string(level) + "/" + std::to_string(m_skill->maxLevel));
    // Level 2 of 5 fills 0.4 of the bar. The level is capped so that the bar can't pass 1, and a
    // maxLevel of 0 gives an empty bar in place of a division by zero.
    progressBar->SetValue(m_skill->maxLevel > 0 ? static_cast<float>(std::min(level, m_skill->maxLevel)) /
                                                      static_cast<float>(m_skill->maxLevel)
                                                : 0);
    const UniversityHelper* university = m_window->University();
    loadingWin->SetActive(university && university->IsSpeedUpInFlight(*m_skill));
    // The text keeps its old value without a university, which doesn't show because SetButtonState
    // hides the info button in that case.
    if (university) infoButtonBodyLabel->SetText(university->GetRequirementText(*m_skill));
    SetButtonState(GetState());
    UpdateTime();
}

// Sets every part that depends on the state, both on and off, so a node can go from any state to
// any other without leftovers.
void MasteryNodeController::SetButtonState(State state) {
    const bool isDark = state == LOCKED || state == GRAYED_OUT;
    const engine::Color tint = isDark ? DARK : state == RESEARCHING ? GREEN : BRIGHT;
    for (engine::Image* image : {backgroundSprite.Get(), iconSprite.Get()}) image->SetColor(tint);
    // The flag has a colour of its own by the kind of bonus. It follows the node only into the
    // dark states, not into the green of a running research.
    flagSprite->SetColor(isDark ? DARK : FlagColorOf(m_skill->spriteB));
    upgradingWin->SetActive(state == RESEARCHING);
    completedWin->SetActive(state == RESEARCHED);
    // A capstone has no bar in any state, and for the others the research or completed badge
    // replaces it.
    progressBar->Object().SetActive(state != RESEARCHED && state != RESEARCHING && !m_skill->isCapstone);
    infoButton->SetActive(state == LOCKED && m_window->University());
    // A panel opened while the skill was locked would otherwise stay up after the requirements are
    // met.
    if (state != LOCKED) infoPanel->SetActive(false);
}

// Runs on every Update, which may come before Init, hence the check of m_window. The label is
// touched only while this skill is being researched.
void MasteryNodeController::UpdateTime() {
    const UniversityHelper* university = m_window ? m_window->University() : nullptr;
    if (university && university->IsResearchingSkill(*m_skill))
        timeLeftLabel->SetText(UIMarkup::GetTimeString(std::max(0.0, university->GetResearchTimeLeft(*m_skill))));
}

void MasteryNodeController::OnClick() {
    AudioMgr::Play(TagEnum::ui_click);
    m_window->OpenInfoPanel(nullptr);
    DBG::AddEventHistory("mastery_node_click");
    UniversityHelper* university = m_window->University();
    if (!university) return OnReadOnlyClick();
    // A running or finished skill has nothing to start, so it opens the info window. Locked and
    // grayed-out skills go on to the upgrade window like active ones.
    if (university->IsResearchingSkill(*m_skill) || university->MasterySkillAtMaxLevel(*m_skill))
        WinMgr::ShowMasterySkillInfoWin(*m_skill, university->Entity());
    else
        WinMgr::ShowMasteryNodeUpgradeWin(*m_skill, university->Entity());
}

// The upgrade window is opened on the other player's skills only if this one is among them;
// otherwise a message says why nothing opens.
void MasteryNodeController::OnReadOnlyClick() {
    if (m_window->Skills().ContainsKey(m_skill->id))
        WinMgr::ShowReadOnlyMasteryNodeUpgradeWin(*m_skill, m_window->Skills());
    else
        GlobalMessage::Add(MiscMessageMgr::GetWithLoc("spy_skill_not_researched"), true);
}

}  // namespace game
