#pragma once

#include <cstdint>
#include <memory>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;
class Quest;

// Chooses the next timed quest. A score of claimed minus dismissed quests decides the difficulty; within it the quests
// come in a shuffled order, and each rests for some days after it was handed out.
struct TimedQuestMgr {
    static constexpr int32_t m_mediumThreshhold = 3, m_hardThreshhold = 6;  // of the score
    static constexpr double NEVER = -1.001;                                 // as a saved time

    static void Init();  // after QuestMgr::Init: its delta quests continue the chains
    static void Reset();

    static std::shared_ptr<Quest> FindNewTimedQuest();  // null: none of this difficulty is available
    static std::shared_ptr<Quest> FindNewTimedQuestByName_DEBUG(TagEnum name);
    static void TryIntroduction();  // of the first one, once the city shows without a window
    static void CompletedTimedQuest();
    static void FailedTimedQuest();

    static bool IsTimedQuestValid(TagEnum name);
    static double GetStartTime(TagEnum name);  // from when it may be handed out again, or NEVER
    static int32_t GetCompletedPoints();
    static void SetCompletedPoints(int32_t points);

    // Its entries of the quest blob.
    static void WriteTo(JsonValue& blob);
    static void ReadFrom(const JsonValue& blob);
};

}  // namespace game
