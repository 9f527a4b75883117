#pragma once

#include <memory>

#include "app/MainTypes.h"
#include "engine/Pending.h"

namespace game {

class PlayerModel;
struct ChallengeMessage;

// How the current battle, replay or visit was entered.
struct BattleConfig {
    PENDING("battles: the rest of their configuration");
    GamePlayState gameState = GamePlayState::Home;
    bool isReplay = false, isVisiting = false, isAttackingRealPerson = false, isWorldWar = false;
    std::shared_ptr<PlayerModel> attackerModel, defenderModel;
    std::shared_ptr<const ChallengeMessage> challengeMessage;  // that a friendly battle answers
};

}  // namespace game
