/*
 * Builds the scrollable tree of one master: rows of skill nodes, the lines between them and labels
 * where a higher university level begins. Show clears the old tree, groups the master's cells into
 * rows and lets AddRow place each one, with m_height as the running distance from the top.
 * UpdateUI later refreshes texts and colours without rebuilding anything. ScrollToNextSkill relies
 * on the rows that Show has filled, so it has to come after it.
 */
#include "progression/university/windows/MasteryTreeController.h"

#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "progression/university/MasterConfig.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/UtilMastery.h"
#include "progression/university/windows/MasteryNodeController.h"
#include "progression/university/windows/MasteryWinController.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<MasteryTreeController> s_masteryTree("MasteryTreeController");

// A row takes 158 + 46 = 204, so the rows start at 0, 204, 408 and so on below the top.
constexpr float NODE_HEIGHT = 158, ROOM_BETWEEN_ROWS = 46, LINE_WIDTH = 6;
// Distances of a row's skills from the middle, by their number.
const std::vector<float> NODE_PLACES[] = {{0}, {-92, 92}, {-176, 0, 176}};
constexpr engine::Color REACHED{0.29f, 0.48f, 0.23f, 1}, MISSING{0.62f, 0.25f, 0.2f, 1};

}  // namespace

void MasteryTreeController::Show(const MasterConfig& master, MasteryWinController& window) {
    // Has to precede the assignments below, since it resets m_master and the height that the rows
    // are counted from.
    Clear();
    m_master = &master;
    m_window = &window;
    Extensions::SetUISpriteNameUsingXmlId(characterSprite, master.sprite);
    characterNameLabel->SetText(master.GetDisplayedName());
    characterTechLabel->SetText(master.GetTechDescription());
    Util::OnTap(infoButton, "university_info_button_click", [this] { m_window->ShowDescription(*m_master); });

    std::vector<const MasterySkillConfig*> skills;
    // Places the collected skills and moves on by one row. Doing nothing when there are none
    // matters for the first cell, which always looks like a change of row, and for a master
    // without usable cells.
    const auto endRow = [&] {
        if (skills.empty()) return;
        AddRow(skills, m_height);
        m_height += NODE_HEIGHT + ROOM_BETWEEN_ROWS;
        skills.clear();
    };
    // Cells come in reading order. Their ids end with the row.
    std::string row;
    for (const MasteryNodeConfig& cell : master.nodeConfigs) {
        const MasterySkillConfig* config = cell.skillID != 0 ? MasterySkillConfig::Get(cell.skillID) : nullptr;
        if (!config) continue;
        // Everything after the first character names the row, so A2 and B2 stand together and A3
        // opens the next one. The limit on the start keeps substr from throwing on an empty id.
        if (const std::string itsRow = cell.cellID.substr(std::min<size_t>(1, cell.cellID.size())); itsRow != row) {
            endRow();
            row = itsRow;
        }
        skills.push_back(config);
    }
    // No further cell follows to close the last row, so it is placed here.
    endRow();
    // The last row has no gap below it, so that is taken off again: three rows give 612 - 46 + 12
    // = 578. The floor covers a tree without rows.
    content->GetComponent<engine::Widget>()->SetHeight(std::max(m_height - ROOM_BETWEEN_ROWS, 0.0f) + 12);
}

// Needs at least one skill, as the index into NODE_PLACES is the size less one; endRow sees to
// that. A row holds three nodes at most.
void MasteryTreeController::AddRow(const std::vector<const MasterySkillConfig*>& skills, float top) {
    Row row;
    const std::vector<float>& places = NODE_PLACES[std::min(skills.size(), std::size(NODE_PLACES)) - 1];
    for (size_t i = 0; i < std::min(skills.size(), places.size()); ++i) {
        engine::SceneObject* object = engine::AddChild(*content, *skill);
        // Heights run downwards as negative y, and a node is placed by its middle: the second row,
        // with a top of 204, lies at -283.
        const engine::Vector3 place{places[i], -top - NODE_HEIGHT / 2, 0};
        object->SetName("skill" + std::to_string(skills[i]->id));
        object->SetLocalPosition(place);
        object->SetActive(true);
        auto* button = object->GetComponent<MasteryNodeController>();
        button->Init(*skills[i], *m_window);
        row.push_back({skills[i], button, place});
    }
    // The first skill speaks for its whole row when levels are compared.
    const int required = skills.front()->reqUnivLevel;
    const int before = m_rows.empty() ? 0 : m_rows.back().front().skill->reqUnivLevel;
    // The lines need the row above, which is still the last in m_rows here, so the new row may
    // only be added at the end.
    if (!m_rows.empty()) AddLines(m_rows.back(), row);
    // The label sits in the middle of the gap above the row: for a top of 204 that is -181,
    // between -158 and -204. The first row gets none.
    if (required > before && !m_rows.empty()) AddLevelLabel(required, -top + ROOM_BETWEEN_ROWS / 2);
    m_rows.push_back(std::move(row));
}

// A capstone needs all of its master's skills, so it hangs on the whole row above.
void MasteryTreeController::AddLines(const Row& upper, const Row& lower) {
    for (const Node& below : lower)
        for (const Node& above : upper) {
            if (!below.skill->isCapstone && !below.skill->requirements.ContainsKey(above.skill->id)) continue;
            const float from = above.place.y - NODE_HEIGHT / 2, to = below.place.y + NODE_HEIGHT / 2;
            const float middle = (from + to) / 2;
            AddLine({above.place.x, from, 0}, {above.place.x, middle, 0});
            AddLine({above.place.x, middle, 0}, {below.place.x, middle, 0});
            AddLine({below.place.x, middle, 0}, {below.place.x, to, 0});
        }
}

// Works for upright and level lines alike, as it spans the box between the two points. The added
// width gives the line its thickness and lets pieces overlap at the corners; a piece of no length
// becomes a 6 by 6 square.
void MasteryTreeController::AddLine(engine::Vector3 from, engine::Vector3 to) {
    engine::SceneObject* object = engine::AddChild(*content, *line);
    object->SetLocalPosition((from + to) * 0.5f);
    object->GetComponent<engine::Widget>()->SetSize(std::abs(to.x - from.x) + LINE_WIDTH,
                                                    std::abs(to.y - from.y) + LINE_WIDTH);
    object->SetActive(true);
}

void MasteryTreeController::AddLevelLabel(int universityLevel, float y) {
    engine::SceneObject* object = engine::AddChild(*content, *levelLabel);
    object->SetLocalPosition({-250, y, 0});
    object->SetActive(true);
    auto* label = object->GetComponentInChildren<engine::Label>(true);
    label->SetText(MiscMessageMgr::GetWithLoc("mastery_node_branch_level_label", universityLevel));
    // Kept with its level so that UpdateUI can colour it again when the university grows.
    m_levelLabels.emplace_back(universityLevel, label);
}

void MasteryTreeController::UpdateUI() {
    // Before the first Show there is no master and no window to ask.
    if (!m_master) return;
    const UniversityHelper* university = m_window->University();
    // Asked apart from the counts below, since those are capped and read 10 of 10 even before the
    // capstone is learnt.
    const bool isDone = university ? university->HasCompletedSkillTree(m_master->id)
                                   : Util::HasCompletedSkillTree(m_master->id, m_window->Skills());
    const auto [cur, max] = Util::GetMasterySkillCountsByMaster(m_master->id, m_window->Skills());
    researchLevelLabel->SetText(isDone ? MiscMessageMgr::GetWithLoc("profile_win_completed")
                                       : MiscMessageMgr::GetWithLoc("university_research_level_label", cur, max));
    for (const Row& row : m_rows)
        for (const Node& node : row)
            if (node.button) node.button->UpdateUI();
    for (const auto& [level, label] : m_levelLabels)
        if (label) label->SetColor(m_window->UniversityLevel() >= level ? REACHED : MISSING);
}

// Aims at the row with the running research, or else at the first row with a skill not yet
// completed; a finished tree shows its last row. Without a university the target stays the first
// row.
void MasteryTreeController::ScrollToNextSkill() {
    const UniversityHelper* university = m_window->University();
    const MasterySkillConfig* current = university ? university->GetCurrentResearchByMaster(m_master->id) : nullptr;
    size_t target = 0;
    if (university && university->HasCompletedSkillTree(m_master->id))
        target = m_rows.size() - 1;
    else if (university)
        target = static_cast<size_t>(
            std::ranges::find_if(m_rows,
                                 [&](const Row& row) {
                                     return std::ranges::any_of(row, [&](const Node& node) {
                                         return current ? node.skill == current
                                                        : !university->HasCompletedMasterySkill(*node.skill);
                                     });
                                 }) -
            m_rows.begin());
    scrollView->ResetPosition();
    // Row 2 of 5, counted from 0, gives a share of 2 / 4 = 0.5. The checks avoid dividing by zero
    // for a single row and drop a target past the end, which comes up when no row matches or the
    // tree is empty.
    if (m_rows.size() > 1 && target < m_rows.size())
        scrollView->SetShare(0, static_cast<float>(target) / static_cast<float>(m_rows.size() - 1));
}

// The rows and labels point into the children destroyed here, so the lists must be emptied along
// with them. A null m_master then marks the tree as empty for UpdateUI.
void MasteryTreeController::Clear() {
    if (content) Util::DestroyChildren(*content, true);
    m_rows.clear();
    m_levelLabels.clear();
    m_height = 0;
    m_master = nullptr;
}

}  // namespace game
