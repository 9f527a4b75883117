#include "liveops/quests/AchievementMgr.h"

#include <algorithm>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "liveops/quests/Achievement.h"

namespace game {
namespace {

std::vector<std::shared_ptr<Achievement>>& TheAchievements() {
    static auto* list = new std::vector<std::shared_ptr<Achievement>>;
    return *list;
}

}  // namespace

void AchievementMgr::Init() {
    TheAchievements().clear();
    for (const auto& config : Main::gameConfig().achievements)
        TheAchievements().push_back(std::make_shared<Achievement>(config));
}

const std::vector<std::shared_ptr<Achievement>>& AchievementMgr::achievements() {
    return TheAchievements();
}

void AchievementMgr::UpdateAchievementsByCounter(TagEnum stat) {
    for (const auto& achievement : achievements())
        if (achievement->Counts(stat)) achievement->Update();
}

int32_t AchievementMgr::GetNumCompleted() {
    int32_t count = 0;
    for (const auto& achievement : achievements()) count += achievement->GetNumTiersCompleted();
    return count;
}

int32_t AchievementMgr::GetTotalAvailable() {
    return TIERS_PER_ACHIEVEMENT * static_cast<int32_t>(achievements().size());
}

bool AchievementMgr::AchievementReadyToBeClaimed() {
    return std::ranges::any_of(achievements(),
                               [](const auto& achievement) { return achievement->GetCurrentTier().CanClaimReward(); });
}

JsonValue AchievementMgr::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap();
    for (const auto& achievement : achievements()) save.Set(achievement->GetTitle(), achievement->GetSaveData());
    return save;
}

void AchievementMgr::LoadObject(const JsonValue& save) {
    for (const auto& achievement : achievements()) {
        if (const JsonValue* saved = save.Find(achievement->GetTitle()))
            achievement->LoadData(*saved);
        else
            achievement->Reset();
        achievement->Update();
    }
}

}  // namespace game
