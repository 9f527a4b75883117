#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "app/Main.h"

namespace game {
class AttackHistoryData;
class EntityController;
class PlayerModel;
struct SpellCastConfig;
struct TroopRequest;
}  // namespace game

namespace game::Main {

// Battles (MainBattle.cpp).
void GoHomeFromBattle(Action OnComplete = {});
void GoBackHome(Action OnComplete);
void SaveReplayAndAttackResult(std::function<void(std::shared_ptr<AttackHistoryData>)> OnComplete);
void CleanupFromBattle();
void DestroyBubbleTexts();
EntityController* GetExtraMapDataController();  // the entity that keeps a city's ground
void InitExtraMapDataController();
void StartOffensiveMissileScan();
void InternalCastQueuedSpellNow(const SpellCastConfig& cast);
void QueueTroopRequest(TroopRequest request);
EntityController* DeployTroopByModel(const TroopRequest& request, PlayerModel* owner);
void SetCampaign(std::string_view campaign);

}  // namespace game::Main
