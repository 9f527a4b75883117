#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {

class AttackHistoryData;
class EntityController;
class IReplayCommand;
class ISequence;
class PlayerID;
class PlayerModel;
class PlayerStatusModel;
class Replay;
class TroopModel;
struct ChallengeMessage;
struct SpellCastConfig;
struct TroopRequest;

// The ways into a battle world and back, and the attacker's inputs.
namespace Main {

// --- entries (MainBattleEntries.cpp). They are ignored while one of them is loading.
void StartReplay(std::shared_ptr<Replay> replay, std::shared_ptr<AttackHistoryData> record, Action OnComplete = {},
                 bool isWorldWar = false, bool isFriendly = false);
void StartPredefinedMapAttack(const std::string& map);
void StartPredefinedSingleplayMapAttack_PredefinedTroops(const std::string& map, bool isCTWEvent,
                                                         const std::string& ftue);
void StartFakeMultiplayerAttack(const std::string& map, int32_t seed = 0);  // for tests: nothing is saved afterwards
// An attack on the player's own city is fought as a friendly battle: nothing is won, lost or spent.
void StartPlayerAttack(const PlayerID& opponent, std::vector<int32_t> ratingDeltas,
                       std::shared_ptr<PlayerStatusModel> status, bool isRevenge, int32_t lossRatingDelta);
void StartWorldWarPlayerAttack(const PlayerID& opponent, std::shared_ptr<PlayerStatusModel> status);
void StartPlayerVisit(const PlayerID& player, bool isWorldWar);
void StartFriendlyBattle(const PlayerID& opponent, int32_t layout, bool isWorldWar,
                         std::shared_ptr<ChallengeMessage> challenge);
void StartSequence(std::shared_ptr<ISequence> sequence);
void StopSequence();
void SetCampaign(std::string_view campaign);

// --- the way back (MainBattleReturn.cpp)
void GoHomeFromBattle(Action OnComplete = {});
void GoHomeAfterFailure(Action OnComplete);  // of a load: nothing is counted
void GoBackHome(Action OnComplete);
void CleanupFromBattle();
void DestroyBubbleTexts();
EntityController* GetExtraMapDataController();  // the entity that keeps a city's ground
void InitExtraMapDataController();

// --- the recording (MainBattleRecording.cpp)
Replay* GetReplay();           // being recorded or watched; may be null
int32_t GetCurrentReplayId();  // -1 without one
bool HasReplayAttackStarted();
bool IsWatchingSinglePlayerReplay();
void AddReplayCommand(std::shared_ptr<IReplayCommand> command);  // at the current step; nothing while watching
// The callback gets null when there is no attack to report.
void SaveReplayAndAttackResult(std::function<void(std::shared_ptr<AttackHistoryData>)> OnComplete);
bool TryShareReplay(const std::shared_ptr<AttackHistoryData>& record);  // true: the popup has opened

// --- inputs (MainBattleInputs.cpp). They take effect at one place of the next fixed step, where a replay runs its
// commands. A replay ignores the queues: it has a command for everything that the live battle took from them.
void QueueTroopRequest(TroopRequest request);
void QueueSpellCast(TagEnum spell, engine::Vector3 position, EntityController* caster, bool ignoreCooldown);
void QueueArmyDrop(TagEnum marker, engine::Vector3 position);  // donated_troops_marker or mercenary_army_marker
bool IsArmyDropQueued(TagEnum marker);
void CastMissileSpell(TagEnum missile);  // launches one after the other at its planned places
// The player's inputs are refused once the time is up, also while the battle waits for tactics that are in the air.
bool TakesBattleInputs();
void StartOffensiveMissileScan();
void RunBattleInputs();  // the fixed step calls it
void InternalCastQueuedSpellNow(SpellCastConfig cast);
// Null when the unit can't be made or may not enter.
EntityController* DeployTroopByModel(const TroopModel& model, engine::Vector3 position, PlayerModel& owner,
                                     EntityController* master = nullptr);

}  // namespace Main
}  // namespace game
