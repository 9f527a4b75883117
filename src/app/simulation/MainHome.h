#pragma once

#include <cstdint>
#include <memory>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "app/Main.h"
#include "engine/Task.h"

namespace game {
class AttackHistoryData;
class EntityConfig;
class JsonValue;
class PlayerModel;
enum class PlayerBlobType : int32_t;
}  // namespace game

namespace game::Main {

// Player load and home world (MainPlayerLoad.cpp, MainHome*.cpp, MainNewWorld*.cpp).
engine::Task LoadPlayer(int32_t playerId, bool newUser, std::shared_ptr<const JsonValue> reply);
JsonValue GetBatchedBlobObject(const JsonValue& blobs, std::string_view key);  // null: none
JsonValue GetBatchedBlobObject(const JsonValue& blobs, PlayerBlobType type);
void PreparePlayerWithExistingWorld();
void InsertNewPlayerState(Action OnComplete);
void LoadAttackAndDefenseHistory(Action OnComplete);
const std::vector<std::shared_ptr<AttackHistoryData>>& getPlayerAttackHistory();
const std::vector<std::shared_ptr<AttackHistoryData>>& getPlayerDefenseHistory();
bool IsAttackHistoryDirty();
void PreparePlayerWorld(std::shared_ptr<const JsonValue> blobs, bool newUser);
void OfferRestartWithoutGameData();
bool ShouldDeleteEntityOnLoad(TagEnum kind);
bool IsMadeAnew(const EntityConfig& kind);  // at each start: citizens, troops and others that are never saved
Entities GetPersistentObjectsFromList(std::span<const EntityRef> entities);
bool IsDeleted(const EntityController& entity);  // from the saved city; it may still fade out of the one that is shown
void CacheHomeObjects();
void RestoreHomeObjects(EntitiesAction OnComplete);
void FTUEOnGoHome();
void InitializeNewWorld(std::shared_ptr<PlayerModel> model, Entities entities, Action OnComplete);
void InitializeNewWorldComplete(std::shared_ptr<PlayerModel> model, Action OnComplete);
void LiftLoadingScreens();
void PrepareNewPlayer();
void StartTrackingLoadTime(const std::string& eventType, bool isPvp, bool useSequence);
void FinishTrackingLoadTime();
void DetectAndRecoverBrokenFTUE();

}  // namespace game::Main
