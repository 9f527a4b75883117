#pragma once

#include <memory>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"

namespace game {

class Achievement;

// The home player's achievements. The progress hook (QuestMgr::AddLifetimeStat) feeds them.
struct AchievementMgr {
    static constexpr int32_t TIERS_PER_ACHIEVEMENT = 3;

    static void Init();  // with the definitions of the current configuration
    static const std::vector<std::shared_ptr<Achievement>>& achievements();
    static void UpdateAchievementsByCounter(TagEnum stat);

    static int32_t GetNumCompleted();  // tiers
    static int32_t GetTotalAvailable();
    static bool AchievementReadyToBeClaimed();

    static JsonValue GetSaveObject();
    static void LoadObject(const JsonValue& save);  // an achievement that the save lacks is unclaimed
};

}  // namespace game
