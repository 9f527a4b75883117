/*
 * Plays a new city by doing nothing but collecting and following the advisor, and expects the town
 * hall to be of age 2 and ready to harvest before 24 simulated hours are over. A visit repeats
 * Collect and Follow until the advice leads nowhere for a while, then the clock jumps to the next
 * one.
 */
#include "app/simulation/MainSimulation.h"
#include "gameserver/PurchasesFixture.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "progression/advisor/AdvisorModel.h"
#include "world/upgrades/UpgradeHelper.h"

// A new player who buys only what the advisor names, and comes every two hours.
namespace game {
namespace {

class AdvisedPlayerTest : public PurchasesTest {
  protected:
    // At most one quest reward is claimed per call, and the rounds of Visit get to the others.
    // Windows are closed at the end so that none is in the way of the next purchase.
    static void Collect() {
        for (const auto& entity : Main::GetSimEntitiesCopy())
            if (entity && entity->CanHarvest()) entity->DoHarvest({.single = true});
        const auto& quests = QuestMgr::GetCurrentQuests();
        const auto done = std::ranges::find_if(quests, &Quest::CanClaimReward);
        if (done != quests.end()) QuestMgr::ClaimReward((*done)->config->name);
        Pass(0.5);
        WinMgr::CloseUIs();
    }
    // False if it has to wait.
    static bool Follow(const AdvisorElement& advice) {
        const bool isBuilding = advice.m_entityID != TagEnum::NULL_TAG && advice.m_entityID != TagEnum::none;
        if (!isBuilding || Total(advice.m_resourceCostType) < advice.m_resourceCost) return false;
        if (!advice.m_bIsUpgrade) {
            Buy(advice.m_entityID);
            WinMgr::marketWin()->itemPurchaser().CancelPurchase(true);  // of one more, as walls offer it
            return true;
        }
        // The advice names the level to reach: for level 3 only a building at level 2 will do. The
        // first one that can start is taken.
        for (const auto& building : TagQuery::All(advice.m_entityID)) {
            if (building->GetLevel() + 1 != advice.m_level || building->IsUpgrading() ||
                !building->Get<UpgradeHelper>()->CanUpgrade(false))
                continue;
            building->StartUpgrade(false);
            return true;
        }
        return false;
    }
    static void Visit() {
        // Any followed advice sets idle back to 0, so a visit ends after five fruitless rounds in
        // a row. Each round moves the clock by 20 seconds, which lets short jobs finish in
        // between.
        for (int idle = 0; idle < 5;) {
            Collect();
            int followed = 0;
            for (const AdvisorElement& advice : AdvisorModel::GetElementsToBeShown()) followed += Follow(advice);
            idle = followed > 0 ? 0 : idle + 1;
            engine::Clock::Advance(20);
            Pass(1);
        }
    }
};

TEST_P(AdvisedPlayerTest, TheBronzeAgeIsReadyWithinADay) {
    const EntityController& hall = *TagQuery::FirstOfKind(TagEnum::town_hall);
    int hours = 0;
    // The hall is looked at before each visit. If it is ready at hour 22 the test passes, but if
    // the visit of hour 22 is still needed, hours reaches 24 and it fails.
    for (; hours < 24 && !(hall.GetAge() == 2 && hall.CanHarvest()); hours += 2) {
        Visit();
        engine::Clock::Advance(2 * 3600);
        Pass(2);
    }
    EXPECT_LT(hours, 24) << "age " << hall.GetAge() << ", level " << Main::pm()->GetPlayerLevel();
}

INSTANTIATE_TEST_SUITE_P(InEnglish, AdvisedPlayerTest, testing::Values("en_US"));

}  // namespace
}  // namespace game
