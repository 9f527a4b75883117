#include "app/Main.h"
#include "core/DBG.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "services/Analytics.h"

// The player's level follows from the experience.
namespace game {

// 100 for the second level, and each step 105 more than the one before.
int32_t ClientModel::GetTotalXPForLevel(int32_t level) {
    const int32_t passed = level - 1;
    return XP_DELTA_PER_LEVEL * passed + (XP_DELTA_PER_LEVEL + STACKING_XP_DELTA_PER_LEVEL) * passed * (passed - 1) / 2;
}

int32_t ClientModel::GetLevel(double xp) {
    int32_t level = 1;
    while (level + 1 < MAX_LEVEL && GetTotalXPForLevel(level + 1) <= xp) ++level;
    return level;
}

int32_t ClientModel::GetLevel() const {
    return GetLevel(GetTotalStat(TagEnum::XP));
}

int32_t ClientModel::GetXPTowardsNextLevel() const {
    return GetTotalStat(TagEnum::XP) - GetTotalXPForLevel(GetLevel());
}

int32_t ClientModel::GetXPForNextLevel() const {
    const int32_t level = GetLevel();
    return level + 1 >= MAX_LEVEL ? 0 : GetTotalXPForLevel(level + 1) - GetTotalXPForLevel(level);
}

void ClientModel::UpdatePlayerLevel() {
    if (IsHomePlayer() && Main::IsAtPeacefulHome() && GetLevel() > m_playerLevel) Main::SchedulePlayerLevelUpRewards();
}

void ClientModel::DoPlayerLevelUpRewards() {
    const int32_t level = GetLevel();
    if (!Main::IsSimulationRunning()) {
        DBG::Log("Trying to process player level up rewards while simulation is not running", DBG::SEVERE, DBG::Player);
        return;
    }
    m_playerLevel = level;
    Main::SavePlayerState();
    Analytics::UserEvent("event_levelup");
}

void ClientModel::ValidatePersistentXP() {
    // With only some of the sources known, the sum would take experience away.
    PENDING("army, armory and expansions: the experience that each research and each clearing gave");
}

}  // namespace game
