#include "core/io/UtilJson.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "world/CityFixture.h"

namespace game {
namespace {

using QuestMgrTest = SampleCityTest;

// The first goal counted from 87 roads, which left no room for ten more; the second asked for two technologies.
TEST_F(QuestMgrTest, GoalsOfAnEarlierVersionAskForWhatTheyAskForNow) {
    QuestMgr::LoadData(Util::JsonDeserialize(R"({"currentQuests": [
        {"name": "quest_roads", "startingAmount": 87, "currentAmount": 87, "totalAmount": 97},
        {"name": "quest_technology", "startingAmount": 0, "currentAmount": 1, "totalAmount": 2}]})"));
    ASSERT_EQ(QuestMgr::GetCurrentQuests().size(), 2u);
    for (const auto& quest : QuestMgr::GetCurrentQuests()) EXPECT_EQ(quest->GetTotalAmount(), quest->config->amount);
}

}  // namespace
}  // namespace game
