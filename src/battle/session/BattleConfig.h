#pragma once

#include <memory>

#include "app/MainTypes.h"
#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

class PlayerModel;
struct ChallengeMessage;

// How the current battle, replay or visit was entered.
struct BattleConfig {
    PENDING("battles: the rest of their configuration");
    GamePlayState gameState = GamePlayState::Home;
    bool isReplay = false, isVisiting = false, isAttackingRealPerson = false, isWorldWar = false;
    int32_t playerId = -1;  // of the defender
    int32_t startingRandomSeed = 0;
    JsonValue serverModelData;  // the defender's, when the server sent it
    std::shared_ptr<PlayerModel> attackerModel, defenderModel;
    std::shared_ptr<const ChallengeMessage> challengeMessage;  // that a friendly battle answers
};

}  // namespace game
