/*
 * Offers the player's taps on the university: opening its window and, while something is being
 * researched, a second action that either speeds it up or finishes everything for crowns. The
 * icons' callbacks find the building anew when they are tapped and then hand over to the window,
 * OfferSpeedUp or OfferToFinishAll.
 */
#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasteryJob.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "progression/university/windows/WinMgrUniversity.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/upgrades/UtilUpgradeCosts.h"

// What the player can do with the university by taps on it.
namespace game {

void UniversityHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading() || ec.GetLevel() == 0 || !Main::IsAtPeacefulHome()) return;
    // The building may be gone when an icon is tapped, so the callback holds a Ref and does
    // nothing once the building or its helper can't be found. As act is a plain function pointer,
    // the lambdas passed in can't capture anything and get the university as their parameter.
    const auto with = [self = engine::Ref(&ec)](void (*act)(UniversityHelper&)) {
        return [self, act] {
            if (UniversityHelper* university = self ? self->Get<UniversityHelper>() : nullptr) act(*university);
        };
    };
    ActionIconData research = ActionIconData::Make("action_research", "diploma");
    research.action = with([](UniversityHelper& university) { WinMgr::ShowMasteryWin(university.ec, {}); });
    list.push_back(std::move(research));
    if (GetNumCurrentResearch() < 1) return;

    const int price = GetBuyThroughCostAll();
    ActionIconData finish = ActionIconData::Make("action_finish", "finish");
    // The second icon has two forms: one without a price that leads to speed-ups, and one that
    // shows what finishing all research costs.
    if (Util::CanShowSpeedUpActionForJob(price, AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY)) {
        finish.title = MiscMessageMgr::GetInterned("action_speed_up");
        finish.action = with([](UniversityHelper& university) {
            if (university.GetNumCurrentResearch() > 1 && Util::HasActiveArchive())
                WinMgr::ShowShowMeWin({.speedUp = true});
            else
                university.OfferSpeedUp();
        });
    } else {
        finish.cost = static_cast<float>(price);
        finish.costType = TagEnum::GEMS;
        finish.action = with([](UniversityHelper& university) { university.OfferToFinishAll(); });
    }
    list.push_back(std::move(finish));
}

// With several researches, the player picks one in the university's window.
void UniversityHelper::OfferSpeedUp() const {
    if (GetNumCurrentResearch() > 1) {
        WinMgr::ShowMasteryWin(ec, {});
        return AllianceSpeedupRequestUtility::ShowResearchSelectionPopup();
    }
    // Nothing opens when the only research is already done, because then there is no shortest one.
    if (const Skill* skill = GetShortestResearchSkill()) MasteryJob::OpenSpeedUpWindow(*skill, {});
}

void UniversityHelper::DoDoubleTapAction() {
    if (ec.IsUpgrading() || ec.GetLevel() == 0) return;
    WinMgr::ShowMasteryWin(ec, {});
    m_reminder.Restart();
}

bool UniversityHelper::CanHarvest() const {
    return Main::IsAtPeacefulHome() && ShouldHarvestOnTap();
}

}  // namespace game
