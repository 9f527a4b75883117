#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "battle/replay/AttackHistoryData.h"
#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/SyncReaders.h"

namespace game {
namespace {

// Only the player's own defences count.
void ApplyAttackRecord(PlayerModel& pm, const JsonValue& record) {
    const auto attack = AttackHistoryData::FromServer(record);
    if (!attack) return;
    if (!attack->seen) DBG::Log(Util::CreateReplayLog(*attack), DBG::WARN, DBG::Player);
    if (attack->attackee.id != pm.id()) return;
    if (!attack->isWorldWar) {
        pm.IncrementUnseenDefenseHistories();
        Main::SavePlayerModel();
    }
    if (attack->starsWon < 1) QuestMgr::AddLifetimeStat(TagEnum::win_multiplayer_defense, 1);
}

void ApplyBattles(PlayerModel& pm, const JsonValue& data) {
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded()) return;
    for (const JsonValue& record : data["attacks"].Items()) ApplyAttackRecord(pm, record);
    pm.SetStarBonusResetTime(data["victoryStarInfoResetTime"].ToDouble(pm.GetStarBonusResetTime()));
    pm.SetStarBonusProgress(data["victoryStarInfoStarProgress"].ToInt(pm.GetStarBonusProgress()));
}

SYNC_READER(ATTACKS, [](const SyncReply& reply) { ApplyBattles(reply.pm, reply.data); });

}  // namespace
}  // namespace game
