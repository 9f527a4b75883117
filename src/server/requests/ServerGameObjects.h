#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "server/ServerHVMREST.h"

namespace game {
class BlobDesc;
}  // namespace game

namespace game::ServerHVMREST {

// The city's objects (ServerGameObjects.cpp). Each goes to its owner's batch.
void InsertGameObject(EntityController& entity, std::string_view source = {}, Action OnComplete = {});
void UpdateGameObject(EntityController& entity, Action OnComplete = {}, std::string_view source = {});
// With the seconds that a wonder takes off the job that begins.
void UpdateGameObjectAndGetData(EntityController& entity, int32_t savedSeconds, DataAction OnComplete);
void DeleteGameObject(EntityController& entity, std::string_view source = {});
void DeleteGameObject(int32_t playerId, int32_t uniqueId);
void InsertGameObjectsOfPlayer(Entities entities);
void UpdateGameObjectsOfPlayer(Entities entities);
void DeleteAllPlayerObjects(int32_t playerId, Action OnComplete);
// Gives {"data": the records by unique id}, as text or as a map.
void LoadAllPlayerObjects(int32_t playerId, DataAction OnComplete);
void DeleteAndInsertEverything(int32_t playerId, Entities entities);
std::string GetPlayerObjectKeyFromServerBlob(const BlobDesc& blob);

}  // namespace game::ServerHVMREST
