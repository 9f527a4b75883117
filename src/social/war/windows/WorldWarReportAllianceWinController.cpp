/*
 * Fills the report on one side of a war: a row for each participant with defenses and attacks, and
 * buttons to visit, scout or attack. UpdateUI copies the side's participants and has the grid fill
 * its rows, each of which passes its attacks on to a set of cells. The list remembers which
 * participant is open, and rows read that while they are filled. A tap therefore changes the
 * remembered id and updates the grid again, which moves the buttons.
 */
#include "social/war/windows/WorldWarReportAllianceWinController.h"

#include <utility>

#include "battle/replay/AttackHistoryData.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/text/NumericFormatter.h"
#include "engine/ui/Templates.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WorldWarWinController.h"
#include "ui/manager/WinMgr.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<WarAttackCell> s_warAttackCell("WarAttackCell");
const engine::TemplateComponent<WorldWarReportAllianceSlotController> s_reportAllianceSlot(
    "WorldWarReportAllianceSlotController");
const engine::TemplateComponent<WorldWarReportAllianceWinController> s_reportAllianceWin(
    "WorldWarReportAllianceWinController");

// The decision is left to the map window, so without one nobody can be attacked.
bool CanAttackNow(const WorldWarDotData& participant) {
    const WorldWarWinController* map = WinMgr::worldWarWin(Load::Never);
    return map && map->CanAttack(&participant);
}

}  // namespace

// A null attack stands for one not yet used: the cell shows its label for that and leaves the rest
// unread.
void WarAttackCell::Show(const AttackHistoryData* attack, engine::Color nameColor) {
    usedWin->SetActive(attack != nullptr);
    notUsedLabel->SetActive(!attack);
    if (!attack) return;
    nameLabel->SetText(BattleUI::SafeName(attack->attackee.name));
    nameLabel->SetColor(nameColor);
    damageLabel->SetText(NumericFormatter::ToPercentString(attack->damage));
    timerLabel->SetText(UIMarkup::GetTimeString(attack->attackLength));
    WarUI::ShowStars(stars, attack->starsWon);
    const WorldWarDotData* target = WorldWarMgr::GetDot(attack->attackee.id);
    // A target who is not found among the war's participants gets rank 0 and the badge of the bad
    // side.
    rankLabel->SetText(std::to_string(target ? WorldWarMgr::GetRank(*target) : 0));
    rankSprite->SetColor(WarUI::LookOf(target && target->IsGoodGuy()).badge);
}

// --- a row

void WorldWarReportAllianceSlotController::Init(const WorldWarDot& participant, int index,
                                                WorldWarReportAllianceWinController& list) {
    const WorldWarDotData& dot = *participant;
    const bool isGood = dot.IsGoodGuy();
    slotNumber->SetText(std::to_string(index + 1));
    rankSprite->SetColor(WarUI::LookOf(isGood).rank);
    playerName->SetText(WarUI::NameOf(dot));
    playerName->SetColor(WarUI::NameColor(dot));
    ageNationLabel->SetText(WarUI::AgeAndNation(dot.clanMember.age, dot.clanMember.nation));
    level->SetText(WarUI::LevelOf(dot.clanMember));
    defensesCount->SetText(std::to_string(dot.successfulDefenses) + "/" + std::to_string(dot.totalDefenses));
    for (size_t i = 0; i < attacks.size(); ++i) {
        // Cells beyond the number of attacks allowed are hidden, and allowed ones not yet made get
        // null. With three cells, two attacks allowed and one made, the first shows the attack,
        // the second is marked as unused and the third is hidden. The name color is that of the
        // opposite side, where the targets are.
        Util::SetActive(attacks[i], std::cmp_less(i, WorldWarMgr::GetAttacksOfEach()));
        attacks[i]->Show(i < dot.attacksDone.size() ? dot.attacksDone[i].get() : nullptr, WarUI::LookOf(!isGood).name);
    }
    visitLabel->SetText(MiscMessageMgr::GetWithLoc(isGood ? "alliance_visit_button" : "world_war_scout"));

    // The list is captured by reference and so must outlive its rows, while the participant is
    // copied into the handler.
    Util::OnTap(&Object(), "world_war_report_player_click", [&list, participant] { list.OnRowTapped(*participant); });
    for (engine::SceneObject* button : {visitButton.Get(), scoutButton.Get()})
        Util::OnTap(button, "world_war_report_scout_click", [participant] { WarUI::Scout(participant->Player()); });
    Util::OnTap(attackButton, "world_war_report_attack_click",
                [participant] { WarUI::PrepareAttack(participant->Player()); });
    // CanAttackNow is asked only for the open row. That row shows exactly one of the two
    // containers, and a closed row shows neither.
    const bool isOpen = list.OpenPlayer() == dot.Player().id, canAttack = isOpen && CanAttackNow(dot);
    visitContainer->SetActive(isOpen && !canAttack);
    attackContainer->SetActive(canAttack);
}

// --- the list

void WorldWarReportAllianceWinController::Init() {
    constexpr int BUFFERED_ROWS = 10;
    for (size_t i = 0; i < attackHeads.size(); ++i)
        attackHeads[i]->SetText(MiscMessageMgr::GetWithLoc("worldwar_report_header_attack", static_cast<int>(i) + 1));
    infScroller.OnCellActivated = [this](int index, engine::SceneObject& row) {
        // Passes the list itself along, since a row needs it to learn who is open and to report
        // taps.
        if (static_cast<size_t>(index) < players.size())
            row.GetComponent<WorldWarReportAllianceSlotController>()->Init(players[static_cast<size_t>(index)], index,
                                                                           *this);
    };
    infScroller.Init(*grid, *playerSlot, BUFFERED_ROWS, 0, "WorldWarReportAlliance");
}

void WorldWarReportAllianceWinController::UpdateUI(bool isOwnSide) {
    players = WorldWarMgr::GetGuys(isOwnSide);
    // Closes any open row, and must come before the grid's update because the rows read this value
    // there.
    m_openPlayer = -1;
    // Uses the same limit as the cells in the rows, so that no heading stands over a hidden
    // column.
    for (size_t i = 0; i < attackHeads.size(); ++i)
        Util::SetActive(attackHeads[i], std::cmp_less(i, WorldWarMgr::GetAttacksOfEach()));
    infScroller.SetNumTotalCells(static_cast<int>(players.size()));
    infScroller.Update();
}

// The actions of one participant at a time. There are none for the player, nor when the war is over.
void WorldWarReportAllianceWinController::OnRowTapped(const WorldWarDotData& participant) {
    if (participant.IsPlayer() || WorldWarMgr::GetState() == WorldWarState::RESULTS) return;
    // The value -1 means that nobody is open. With 12 open, a tap on 12 gives -1, and a tap on 15
    // closes 12 and opens 15 in one step.
    m_openPlayer = m_openPlayer == participant.Player().id ? -1 : participant.Player().id;
    // The participants are unchanged, but the rows must be filled again for the buttons to appear
    // or vanish.
    infScroller.Update(false);
}

}  // namespace game
