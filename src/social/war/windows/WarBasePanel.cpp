/*
 * Wires and fills what the panels of a selected base have in common. InitBase connects the taps,
 * SetDot chooses the base, and the Show methods write the data of a given dot into the widgets.
 * SetDot redraws nothing by itself, so a panel calls the Show methods as well. The taps ask Dot()
 * when they happen, so they act on the base selected by then and do nothing without one.
 */
#include "social/war/windows/WarBasePanel.h"

#include "battle/replay/SpyReportUtils.h"
#include "content/texts/MiscMessageMgr.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WarUI.h"
#include "social/war/windows/WorldWarDotController.h"
#include "ui/manager/WinMgrCity.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {

void WarBasePanel::InitBase(const char* spyEvent) {
    // The slot is the pattern that ShowBuffs hands on, not an entry of its own.
    buffSlot->SetActive(false);
    WarUI::OnGuardedTap(&scoutButton->Object(), "world_war_scout_click", [this] {
        if (const WorldWarDotData* dot = Dot()) WarUI::Scout(dot->Player());
    });
    Util::OnTap(&spyButton->Object(), spyEvent, [this] {
        if (const WorldWarDotData* dot = Dot()) SpyReportUtils::OnSpyClicked(*dot);
    });
    // Both arrows share one handler; the direction is copied into it, as the loop's variables are
    // gone when a tap comes.
    for (const auto& [button, isForward] :
         {std::pair(playerCarouselNext.Get(), true), {playerCarouselBack.Get(), false}})
        Util::OnTap(button, "world_war_next_base_click", [this, isForward] {
            if (const WorldWarDotData* dot = Dot()) WarUI::StepToNeighbour(*dot, isForward);
        });
}

void WarBasePanel::SetDot(WorldWarDotController* dot) {
    selectedDotController = dot;
}

WorldWarDotData* WarBasePanel::Dot() const {
    // Looked up anew at each call, so test the result for null and don't keep it.
    return selectedDotController ? selectedDotController->GetDot() : nullptr;
}

void WarBasePanel::ShowOwner(const WorldWarDotData& dot) {
    const bool isGood = dot.IsGoodGuy();
    const WarUI::SideLook& look = WarUI::LookOf(isGood);
    nameLabel->SetText(WarUI::NameOf(dot));
    nameLabel->SetColor(WarUI::NameColor(dot));
    rankLabel->SetText(std::to_string(WorldWarMgr::GetRank(dot)));
    rankSprite->SetColor(look.rank);
    levelLabel->SetText(WarUI::LevelOf(dot.clanMember));
    ageNationLabel->SetText(WarUI::AgeAndNation(dot.clanMember.age, dot.clanMember.nation));
    colorPaneSprite->SetColor(look.pane);
    WarUI::ShowArrows(look, *nextButtonSprite, *backButtonSprite);
    // On a side with one member the neighbour is that same member, and both arrows are hidden.
    // Looking forward is enough to find this out for both directions.
    const bool hasNeighbour = WorldWarMgr::GetNeighbouringMember(dot.Player().id, true).id != dot.Player().id;
    playerCarouselNext->SetActive(hasNeighbour);
    playerCarouselBack->SetActive(hasNeighbour);
    scoutButtonLabel->SetText(MiscMessageMgr::GetWithLoc(isGood ? "alliance_visit_button" : "world_war_scout"));
}

void WarBasePanel::ShowBuffs(const WorldWarDotData& dot) {
    const auto fill = [&](engine::SceneObject& table, const std::vector<TagEnum>& coalitions) {
        WinMgr::ShowBuffs(table, *buffSlot, coalitions, dot.GetActiveCoalitionLevels(), dot.HasParliament(),
                          !dot.IsGoodGuy());
        table.Parent()->SetActive(!coalitions.empty());  // with its caption
    };
    fill(*offensiveBuffs, dot.GetOffensiveCoalitions());
    fill(*defensiveBuffs, dot.GetDefensiveCoalitions());
}

void WarBasePanel::UpdateSpyButton() {
    SpyReportUtils::UpdateSpyButton(Dot(), *spyButton);
}

}  // namespace game
