/*
 * Declares the operations through which the rest of the program requests saves of entities and of
 * the player. Most of them only note the request, and FlushPersistenceQueues has to run for it to
 * reach the server. Whether a save is allowed is mostly decided inside, so callers needn't ask
 * ShouldPersist first.
 */
#pragma once

#include <cstdint>
#include <functional>
#include <span>
#include <string_view>
#include <vector>

#include "app/Main.h"

namespace game {
class BlobDesc;
class EntityController;
class JsonValue;
class PlayerModel;
struct ServerTransportData;
}  // namespace game

namespace game::Main {

// Saving (MainPersistence.cpp, MainSavePlayer.cpp).
bool ShouldPersist(bool fromPlayerModel = false);
bool ShouldQueuePersist();
void InsertEntity(EntityController& entity, std::string_view source = {});
void UpdateEntity(EntityController& entity, Action OnComplete = {}, std::string_view source = {});
void SqueezeBase();  // puts all buildings close together
void QueueEntityUpdate(EntityController& entity);
void SendQueuedUpdate(EntityController& entity);  // call it before the entity returns to its pool
void UpdateEntityAndGetData(EntityController& entity, std::function<void(const JsonValue&)> OnComplete);
void InsertEntitiesOfPlayer(std::span<const EntityRef> entities);
void UpdateEntitiesOfPlayer(std::span<const EntityRef> entities);
void DeleteGameObject(EntityController& entity, std::string_view source = {});
// Has to be called regularly: flags, queued updates and marks wait for it.
void FlushPersistenceQueues();
void SaveWorld();
void SaveEverything();
void DeleteAndInsertEverything();
// Takes entities, not tags, and builds their records without sending them.
std::vector<BlobDesc> CreateBulkSaveItemsFromTags(std::span<const EntityRef> entities);
void GetSaveData(std::function<void(JsonValue)> OnComplete, bool savePlayerId);
JsonValue GetPlayAreaSaveData();
void InternalSaveDataCallback(const ServerTransportData& request);
void DisablePersistence();
void SavePlayerState();
// The shared part of the full saves; on false the caller must not add its entities.
bool SavePlayerCommon();
void SavePlayerEventState();
void SavePlayerEventProgressState();
void SavePlayerModel();
// Sends the given model at once, unlike the overload without a parameter, which waits for the
// flush.
void SavePlayerModel(PlayerModel& model);
void SavePlayerModelImmediate();
void SavePlayerModelImmediate_Defender();
void SaveCampaignData();
void OnStoragesChanged();  // at home: they are saved with the next flush at the latest
void OnHarvestSave(EntityController& entity);
void ProcessOnHarvestSave();
void DebugSavePlayerState();
int32_t IncrementPaidResourceTotal(TagEnum resource, int32_t gemCost, int32_t amount);
int32_t GetPaidResourceAmount(TagEnum resource, int32_t gemCost, int32_t amount);  // without counting it

}  // namespace game::Main
