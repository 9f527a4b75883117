/*
 * Turns each request to show an upgrade into a Subject and hands it to the panel registered for
 * that kind. Choose looks up the panel, records the selection in the window and gives the panel
 * its subject; Enter then has the window draw it. Buildings are drawn by the building panel's Show
 * instead, and a read-only mastery node by UpdateReadOnlyUniversityUI. A kind without a panel is
 * logged and leaves the earlier selection as it was.
 */
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/windows/UpgradeWinController.h"
#include "world/upgrades/windows/UpgradeWinHelperBuilding.h"

// The ways into the upgrade window: one for each sort of thing that has levels.
namespace game {

bool UpgradeWinController::Choose(TagEnum kind, const UpgradeWinPanel::Subject& subject) {
    const auto found = m_panels.find(kind);
    if (found == m_panels.end()) {
        DBG::Log("[UI] The upgrade window has no panel for {0}", DBG::INFO, DBG::Main, kind);
        return false;
    }
    m_upgradeType = kind;
    m_panel = found->second.get();
    // Set together with m_upgradeType, because GetXP follows this pointer without a check once the
    // kind is mastery_skill. Subjects without a skill reset it to null.
    m_masterySkill = subject.skill;
    m_displayOnly = subject.displayOnly;
    // SetReadOnlyMasteryNode brings no entity; ec then keeps its earlier value and need not belong
    // to the skill shown.
    if (subject.entity) ec = subject.entity;
    upgradeCaption->SetText(MiscMessageMgr::GetWithLoc("action_upgrade"));  // SetSubject may replace it
    m_panel->SetSubject(subject);
    return true;
}

bool UpgradeWinController::Enter(TagEnum kind, const UpgradeWinPanel::Subject& subject, bool displayOnly) {
    if (!Choose(kind, subject)) return false;
    UpdateUI(displayOnly);
    return true;
}

void UpgradeWinController::SetEntity(EntityController& target, bool useAlternateResource) {
    Choose(TagEnum::building, {&target});
    buildingHelper->Show(false, useAlternateResource);
}

// The list is not used: the building panel finds the group again from target, through
// ExpandSelectionHelper::OfRun.
void UpgradeWinController::SetEntities(const Entities&, EntityController& target, bool useAlternateResource) {
    Choose(TagEnum::building, {&target});
    buildingHelper->Show(true, useAlternateResource);
}

bool UpgradeWinController::SetExpansion(EntityController& target) {
    return Enter(TagEnum::expansion, {&target}, false);
}

bool UpgradeWinController::SetWonder(EntityController& target) {
    return Enter(TagEnum::wonder, {&target}, false);
}

bool UpgradeWinController::SetWonderReplace(EntityController& target, TagEnum newWonder) {
    // The second member of Subject is type, so the new wonder travels there while target stays the
    // entity.
    return Enter(TagEnum::wonder_replace, {&target, newWonder}, false);
}

bool UpgradeWinController::SetTroopNode(TagEnum type, EntityController& armory, bool displayOnly) {
    return Enter(TagEnum::troop, {.entity = &armory, .type = type, .displayOnly = displayOnly}, displayOnly);
}

bool UpgradeWinController::SetSpell(TagEnum spellType, EntityController& target, bool displayOnly) {
    return Enter(TagEnum::spell, {.entity = &target, .type = spellType, .displayOnly = displayOnly}, displayOnly);
}

bool UpgradeWinController::SetCoalition(TagEnum type, EntityController& target, bool displayOnly) {
    return Enter(TagEnum::coalition, {.entity = &target, .type = type, .displayOnly = displayOnly}, displayOnly);
}

// Its panel alone decides what there is to do.
bool UpgradeWinController::SetMasteryNode(const MasterySkillConfig& skill, EntityController& university,
                                          bool displayOnly) {
    return Enter(TagEnum::mastery_skill, {.entity = &university, .skill = &skill, .displayOnly = displayOnly}, false);
}

bool UpgradeWinController::SetReadOnlyMasteryNode(const MasterySkillConfig& skill,
                                                  const UpgradeWinPanel::MasterySkills& masterySkills) {
    if (!Choose(TagEnum::mastery_skill, {.skill = &skill, .displayOnly = true})) return false;
    UpdateReadOnlyUniversityUI(masterySkills);
    return true;
}

}  // namespace game
