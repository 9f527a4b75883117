#pragma once

#include <gtest/gtest.h>

#include "app/Main.h"
#include "player/PlayerModel.h"
#include "support/BattleStage.h"
#include "world/entity/EntityController.h"

namespace game {

using tests::BattleStage;

// A battle at age 3 on an empty map. No test may log an error, unless it takes it out of Errors().
class FightTest : public ::testing::Test, protected BattleStage {
  protected:
    explicit FightTest(int age = 3) : BattleStage(age) {}
    void TearDown() override {
        GoHome();
        EXPECT_EQ(Errors(), std::vector<std::string>());
    }
    using BattleStage::Run;
};

}  // namespace game
