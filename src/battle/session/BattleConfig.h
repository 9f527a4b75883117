#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "app/MainTypes.h"
#include "core/io/JsonValue.h"
#include "engine/Ref.h"
#include "server/PlayerID.h"

namespace game {

class EntityController;
class PlayerModel;
class PlayerStatusModel;
class Replay;
struct ChallengeMessage;

// How a battle, replay or visit was entered. Main's entries fill it; BattleMgr adds the defender while it loads.
struct BattleConfig {
    JsonValue entitiesArray;    // the defender's entity records, from the load until the recording has them
    JsonValue worldObjectData;  // the same as the server sends them: {"data": records by unique id}
    JsonValue serverModelData;  // the defender's, when the server sent it

    bool isFakeMultiplayerAttack = false;  // a practice attack on a map file
    bool isReplay = false, isSinglePlayerAttack = false, isMultiplayerAttack = false, isVisiting = false;
    bool isWorldWar = false, isAttackingRealPerson = false;
    bool gatherHomeTroops = false;
    std::shared_ptr<Replay> replay;  // to play back
    std::function<void()> onReplayComplete;  // called when a streamed replay ends
    bool saveReplay = false, timedDecision = false;
    std::string localMapLoadId;
    PlayerID playerId;  // of the defender
    GamePlayState gameState = GamePlayState::Home;

    std::shared_ptr<PlayerModel> attackerModel, defenderModel;
    std::shared_ptr<PlayerStatusModel> defenderStatusModel;
    std::vector<engine::Ref<EntityController>> defenderWorldObjects;

    std::vector<int32_t> rating_deltas;  // for one to five stars; empty without a real opponent
    int32_t loss_rating_delta = 0;
    int32_t startingRandomSeed = 0;
    bool isRevenge = false, isCTWEvent = false;
    std::string ftue;  // the guided sequence to start once the map stands
    int32_t baseLayout = 0;
    std::shared_ptr<ChallengeMessage> challengeMessage;  // that a friendly battle answers

    void Reset();  // drops the players and their data; the kind of battle stays
    std::string GetDebugString() const;
    std::string GetFullDebugString() const;
};

}  // namespace game
