/*
 * Applies the battle part of a sync reply to the player: it turns attack records into unseen
 * defences and quest progress, then updates the star bonus. ApplyBattles is registered as the
 * reader for ATTACKS and hands the records one by one to ApplyAttackRecord.
 */
#include "app/Main.h"
#include "app/MainContext.h"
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
    // Comes before the test of the defender, so unseen attacks made by the player are logged too.
    if (!attack->seen) DBG::Log(Util::CreateReplayLog(*attack), DBG::WARN, DBG::Player);
    if (attack->attackee.id != pm.id()) return;
    Main::Context().attackHistoryDirty = true;
    if (!attack->isWorldWar) pm.IncrementUnseenDefenseHistories();
    // A defence is won when the attacker got no star; world war battles count here, though not as
    // unseen above.
    if (attack->starsWon < 1) QuestMgr::AddLifetimeStat(TagEnum::win_multiplayer_defense, 1);
}

void ApplyBattles(const SyncReply& reply) {
    PlayerModel& pm = reply.pm;
    const JsonValue& data = reply.data;
    if (!Main::IsAtPeacefulHome() || !pm.HasBeenLoaded()) return;
    UseNews(reply, "attacks", [&pm](const JsonValue::List& records) {
        for (const JsonValue& record : records) ApplyAttackRecord(pm, record);
    });
    // The present value is the fallback, so a reply without the member changes nothing.
    pm.SetStarBonusResetTime(data["victoryStarInfoResetTime"].ToDouble(pm.GetStarBonusResetTime()));
    pm.SetStarBonusProgress(data["victoryStarInfoStarProgress"].ToInt(pm.GetStarBonusProgress()));
}

SYNC_READER(ATTACKS, &ApplyBattles);

}  // namespace
}  // namespace game
