#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasteryJob.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "ui/manager/WinMgrShowing.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/upgrades/UtilUpgradeCosts.h"

// What the player can do with the university by taps on it.
namespace game {

void UniversityHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (ec.IsUpgrading() || ec.GetLevel() == 0 || !Main::IsAtPeacefulHome()) return;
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
    if (Util::CanShowSpeedUpActionForJob(price, AllianceSpeedupRequestUtility::SpeedupType::UNIVERSITY)) {
        finish.title = MiscMessageMgr::GetInterned("action_speed_up");
        finish.action = with([](UniversityHelper& university) { university.SpeedUpOrChoose(); });
    } else {
        finish.cost = static_cast<float>(price);
        finish.costType = TagEnum::GEMS;
        finish.action = with([](UniversityHelper& university) {
            if (university.Masteries().IsRequestInFlight())
                GlobalMessage::Add(MiscMessageMgr::GetWithLoc("university_instant_wait"));
            else if (university.CanBuyThroughAll())
                university.AskToBuyThroughAll();
            else if (university.IsResearching())
                WinMgr::NotEnoughCrowns();
        });
    }
    list.push_back(std::move(finish));
}

// Several are listed for a choice.
void UniversityHelper::SpeedUpOrChoose() const {
    const std::vector<const Skill*> running = RunningSkills();
    if (running.empty()) return;
    if (running.size() > 1)
        return Util::HasActiveArchive() ? WinMgr::ShowShowMeWin({.speedUp = true}) : WinMgr::ShowMasteryWin(ec, {});
    MasteryJob::OpenSpeedUpWindow(*running.front(), {});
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
