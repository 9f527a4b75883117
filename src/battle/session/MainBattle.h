#pragma once

#include <functional>
#include <memory>
#include <string_view>

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {
class AttackHistoryData;
class EntityController;
class PlayerModel;
class TroopModel;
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
inline EntityController* DeployTroopByModel(const TroopModel&, engine::Vector3, PlayerModel&) {
    return nullptr;
}
inline void QueueSpellCast(TagEnum, engine::Vector3, EntityController*, bool) {}
void SetCampaign(std::string_view campaign);

}  // namespace game::Main
