#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Ref.h"
#include "engine/Task.h"
#include "server/PlayerID.h"
#include "server/ServerTypes.h"

namespace game {

class BlobDesc;
class EntityController;
class JsonValue;
struct ServerTransportData;
enum class TagEnum : uint16_t;

// Addresses end with a slash where a path is appended.
struct ServerSettings {
    int32_t apiVersion = 2;
    std::string applicationVersion, configVersion, buildHash;
    std::string pathPrefix;  // of this game on its server
    std::string baseAddress, chatAddress, contentAddress, worldWarAddress, replayLogAddress;
    std::string savesFile;  // for saves that wait for the server; empty: they end with the process
    bool isToolServer = false;
    std::function<void(const ServerTransportData&)> onRequest;  // sees every request before it leaves
};

struct ServerLogin {
    int32_t playerId = -1;
    std::string uniqueDeviceId;
    int32_t majorVersion = 0, minorVersion = 0;
    std::string s3Bucket, assetPool, platform, compression, quality, assetHash, language;
    int32_t locVersion = 0;
    std::string analyticsKey, overrideConfig, token, auth_info;
};

struct AttackCandidate {
    int32_t id = -1;
    std::string name;
    int32_t rating = 0;
    std::vector<int32_t> ratingDeltas;  // for one to five stars
    int32_t lossDelta = 0;
};

// The one entrance to the game server: an operation for each request.
//
// Every completion is called exactly once, on the main thread and never inside the call that asked, also when the
// server refuses or can't be reached: data is then null, a success flag false. Only ResetTransport and Close drop
// requests without a word, and a login those that save.
//
// Changes of a player's data are blob actions. They wait in a batch of their player until FlushAllBatches sends them,
// and reach the server once each, in their order, also when the game restarts meanwhile (ServerSaves). After a
// persistence error nothing more is saved until then. Operations that read something flush first.
struct ServerHVMREST {
    using Action = std::function<void()>;
    using SuccessAction = std::function<void(bool success)>;
    using DataAction = std::function<void(const JsonValue& data)>;
    using Entities = std::span<const engine::Ref<EntityController>>;

    // --- the connection (ServerHVMREST.cpp)
    static void Init(ServerSettings settings);
    static void Update();  // once a frame
    static void Close();
    static void ResetTransport();  // drops what waits; the player's saves go with the next login
    static const std::string& GetBaseURL();
    static std::string GetServerName();  // key of the profile entries that belong to this server
    static const ServerSettings& Settings();
    static float GetCPUTimeBehind();  // seconds that queued game actions have been waiting
    static int32_t GetQueueSize();
    static bool IsSyncWaiting();       // one that is still to leave: it will bring what a new one would
    static double GetMedianLatency();  // milliseconds
    static double GetLastResponseTimeMilliseconds();
    static double GetSyncDelta();  // seconds between the game's clock and the server's
    static std::string GetErrorType();
    static std::string GetErrorLog();

    // --- login and sync (ServerLogin.cpp). The statuses are those of the login reply.
    using LoginAction = std::function<void(int32_t status, std::shared_ptr<const JsonValue> reply)>;
    static void SingleLogin(const ServerLogin& login, LoginAction OnComplete);
    using SyncAction = std::function<void(const JsonValue& reply, bool isFirstSync)>;  // for good replies only
    static void SyncPlayer(int32_t playerId, SyncAction OnComplete, const JsonValue& networks, bool ignoreSaleEvents);
    static engine::Task GetAnalyticsEnrichment(std::function<void(int32_t status, const JsonValue& data)> OnComplete,
                                               int32_t delaySeconds = 0);
    static void GetLocInfo(const std::string& language, std::function<void(int64_t size, int32_t version)> OnSuccess,
                           Action OnFailure);
    static void SplunkLog(const std::string& message, Action OnSuccess,
                          std::function<void(const std::string& error)> OnFailure);

    // --- batches of blob actions (ServerBatches.cpp)
    static void FlushAllBatches(BatchType type = BatchType::NONE);
    static bool HaveBatchesBeenFlushedThisTick();
    static void ResetBatchesFlushedThisTick();
    static void CleanNonPlayerBatches();

    // --- the player's blobs (ServerPlayerBlobs.cpp)
    static void InsertPlayerBlobs(int32_t playerId, Action OnComplete);
    static void UpdatePlayerBlobs(int32_t playerId, Action OnComplete);
    static void UpdatePlayerBlob(int32_t playerId, PlayerBlobType type, const JsonValue& save, Action OnComplete = {});
    static void UpdatePlayerCampaignBlob(int32_t playerId, Action OnComplete = {});
    static void InsertPlayerStatusModel(int32_t playerId, const JsonValue& record);
    static void UpdatePlayerStatusQuery(int32_t playerId, const JsonValue& record, bool flushBatch);
    static void GetPlayerStatusData(int32_t playerId, DataAction OnComplete);
    static void ConvertedCrownsToResources(int32_t playerId, const std::string& resource, int32_t amount);
    static void ConvertedCrownsToWallet(int32_t playerId, const std::string& item, int32_t amount,
                                        Action OnComplete = {});
    static void UpdateStrongholdObject(int32_t playerId, int32_t level, int32_t worldWarLayout);

    // --- the city's objects (ServerGameObjects.cpp). Each goes to its owner's batch.
    static void InsertGameObject(EntityController& entity, std::string_view source = {});
    static void UpdateGameObject(EntityController& entity, Action OnComplete = {}, std::string_view source = {});
    static void UpdateGameObjectAndGetData(EntityController& entity, DataAction OnComplete);
    static void DeleteGameObject(EntityController& entity, std::string_view source = {});
    static void DeleteGameObject(int32_t playerId, int32_t uniqueId);
    static void InsertGameObjectsOfPlayer(int32_t playerId, Entities entities);
    static void UpdateGameObjectsOfPlayer(int32_t playerId, Entities entities);
    static void DeleteAllPlayerObjects(int32_t playerId, Action OnComplete);
    // Gives {"data": the records by unique id}, as text or as a map.
    static void LoadAllPlayerObjects(int32_t playerId, DataAction OnComplete);
    static void DeleteAndInsertEverything(int32_t playerId, Entities entities);
    static std::string GetPlayerObjectKeyFromServerBlob(const BlobDesc& blob);

    // --- items and rewards (ServerItems.cpp). Consumables: inventory key to count.
    static void GetPlayerMailInventory(int32_t playerId);
    static void MailClaim(int32_t playerId, const std::string& item, int32_t count, Action OnComplete);
    // The job's new start time in seconds; -1: refused.
    static void ApplySpeedUp(int32_t playerId, const std::string& targetType, const std::string& targetId,
                             const JsonValue& consumables, std::function<void(double startTime)> OnComplete);
    static void ApplyUpgradeManual(int32_t playerId, const std::string& targetType, const std::string& targetId,
                                   const JsonValue& consumables, std::function<void(int32_t newLevel)> OnComplete,
                                   Action OnFailure);
    static void GetLootTable(const std::string& lootTable, DataAction OnComplete);
    static void GetWorldWarBoxes(const std::vector<std::string>& boxes, DataAction OnComplete);
    static void GetAgeUpRewards(int32_t age, DataAction OnComplete);
    static void GetUnclaimedAgeUpRewards(DataAction OnComplete);
    static void GetSupplyDrops(const std::string& eventHash, DataAction OnComplete);
    static void HarvestMuseumFragments(SuccessAction OnComplete);
    // The artifacts packed in integers, eight each; none on failure.
    using ArtifactsAction = std::function<void(const std::vector<int32_t>& artifacts)>;
    static void CraftArtifact(int32_t quantity, ArtifactsAction OnComplete);
    static void CraftArtifact(const std::string& category, int32_t level, int32_t quality, int32_t quantity,
                              const std::string& museumWing, ArtifactsAction OnComplete, bool fromInventory);
    static void ActivateSale(const std::string& saleHash, SuccessAction OnComplete);
    static void ConfirmVipStorePurchase(const std::string& offer, DataAction OnComplete);
    static void RetrainWithVIPBonus();
    static void GetActiveTroopSpellsInStronghold(int32_t playerId, SuccessAction OnComplete = {});

    // --- battles (ServerBattles.cpp)
    static void FindPeopleToAttack(const std::vector<int32_t>& excluded, int32_t lowerStep, int32_t upperStep,
                                   std::function<void(const std::vector<AttackCandidate>&)> OnComplete);
    static void InsertAttackHistory(int32_t playerId, const JsonValue& record, const JsonValue& replay,
                                    DataAction OnComplete);
    // Gives the list of the records as the server keeps them.
    static void LoadFullAttackHistory(int32_t playerId, DataAction OnComplete);
    static void AHDResourceStolen(int32_t playerId, int32_t battleId, TagEnum resource, int32_t amount);
    static void AHDTradeGoodStolen(int32_t playerId, int32_t battleId, TagEnum tradeGood, int32_t count);
    static void GetLeagueRankingData(DataAction OnComplete);
    static void LoadMasterRaidMapData(const std::string& name, DataAction OnComplete);
    static void UpdateMasterRaidMapData(const std::string& name, const JsonValue& data);
    static void InsertMasterRaidMapData(const std::string& name, const JsonValue& data);

    // --- alliances (ServerAlliances.cpp)
    static void LeaveAlliance(int32_t allianceId, int32_t playerId, SuccessAction OnComplete);
    static void SetWorldWarCombatantPreference(int32_t allianceId, int32_t memberId, bool takesPart,
                                               SuccessAction OnComplete);
    struct TroopDonation {
        int32_t donorId = -1;
        std::string donorName, nation, troopType;
        int32_t level = 0, numTroops = 0, numDiff = 0;
        int32_t requesterId = -1;
        std::string requestTime;
        int32_t allianceId = -1;  // of the donor
    };
    static void TroopRequestFulfillmentSave2(const TroopDonation& donation, DataAction OnComplete);
};

}  // namespace game
