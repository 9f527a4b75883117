/*
 * Declares the calls that queue a player's saves, status records and crown conversions in the
 * shared batch, where they wait for a flush.
 */
#pragma once

#include <cstdint>
#include <string>

#include "server/ServerHVMREST.h"

namespace game::ServerHVMREST {

// The player's blobs (ServerPlayerBlobs.cpp).
void InsertPlayerBlobs(int32_t playerId, Action OnComplete);
void UpdatePlayerBlobs(int32_t playerId, Action OnComplete);
// A null save still queues an entry, so OnComplete isn't lost.
void UpdatePlayerBlob(int32_t playerId, PlayerBlobType type, const JsonValue& save, Action OnComplete = {});
void UpdatePlayerCampaignBlob(int32_t playerId, Action OnComplete = {});
void InsertPlayerStatusModel(int32_t playerId, const JsonValue& record);
// With flushBatch, earlier entries are sent first; this record stays queued.
void UpdatePlayerStatusQuery(int32_t playerId, const JsonValue& record, bool flushBatch, Action OnRefused = {});
void GetPlayerStatusData(int32_t playerId, DataAction OnComplete);
void ConvertedCrownsToResources(int32_t playerId, const std::string& resource, int32_t amount);
void ConvertedCrownsToWallet(int32_t playerId, const std::string& item, int32_t amount, Action OnComplete = {});
void UpdateStrongholdObject(int32_t playerId, int32_t level, int32_t worldWarLayout);

}  // namespace game::ServerHVMREST
