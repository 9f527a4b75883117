/*
 * Runs the game alone, frame by frame, until its world is populated, and lets a test add entities
 * to that city at a chosen level. New entities pass through the simulation's queue, which is
 * emptied at once, so they take part as soon as Build returns. Teardown resets the static state
 * that would otherwise reach the next test.
 */
#pragma once

#include "app/MainFixture.h"
#include "app/simulation/MainSimulation.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

// The sample game's first city, running without a server.
class SampleCityTest : public MainTest {
  protected:
    void SetUp() override {
        MainTest::SetUp();
        StartAlone();
        // The limit of 200 frames keeps a world that never finishes from hanging the test.
        for (int i = 0; i < 200 && !GlobalVars::isWorldFinishedPopulating; ++i) Frame();
    }
    void TearDown() override {
        MainTest::TearDown();
        CitizenManager::Reset();
        GlobalVars::Reset();
        GlobalVars::isWorldFinishedPopulating = false;
    }
    // Each stands on a place of its own, finished at that level.
    EntityController& Build(TagEnum kind, int level = 0) {
        EntityController* entity = EntityFactory::CreateEntityByConfig(kind, *Main::pm());
        EXPECT_TRUE(entity);
        // The counter gives each building a spot 5 further along y: -14, then -9, then -4.
        entity->ForcePosition({-14, -14 + 5.0f * static_cast<float>(m_built++)});
        Main::AddToSimulation(entity);
        Main::ProcessAddToSimulationQueueNow();
        for (int i = entity->GetLevel(); i < level; ++i) entity->LevelUp({.instantUpgrade = true, .doRebate = false});
        return *entity;
    }
    static int32_t Total(TagEnum stat) { return Main::pm()->GetTotalStat(stat); }

  private:
    int m_built = 0;
};

}  // namespace game
