/*
 * Saves, deletes and loads the objects of a city. An insert, update or delete of an entity is
 * first offered to Message::Send; only if that declines does WriteObject put the entity's record
 * into its owner's batch. UpdateGameObjectAndGetData and the calls that take just a player's id go
 * to the batch directly. The two that return data flush the batches at once, while the other calls
 * leave their actions waiting for a later flush.
 */
#include "server/requests/ServerGameObjects.h"
#include "battle/session/BattleMgr.h"
#include "config/tags/TagEnum.h"
#include "core/io/BlobDesc.h"
#include "core/io/UtilJson.h"
#include "liveops/offers/AdvancementRewardsConfig.h"
#include "server/ServerHVMREST.h"
#include "server/ServerHooks.h"
#include "server/ServerRequests.h"
#include "server/requests/ServerPlayerBlobs.h"
#include "server/transport/Message.h"
#include "world/entity/EntityController.h"

namespace game {

using ServerRequests::AddToBatch;
using ServerRequests::BlobAction;

namespace {

int32_t OwnerOf(const EntityController& entity) {
    // An object that was never saved belongs to the current player.
    const int64_t owner = entity.GetOwnerPlayerId();
    return owner > 0 ? static_cast<int32_t>(owner) : ServerRequests::Session().playerId;
}

// True means that the change has gone out as a message and must not go into the batch as well.
bool IsSentAsMessage(MessageAction action, EntityController& entity, std::string_view source) {
    return Message::Send(action, {&entity, OwnerOf(entity), std::string(source)});
}

// For another player's object, as in an attack, the battle is also told how the server answered.
BlobAction::End TellBattle(int32_t owner, const std::string& key, BlobAction::End OnEnd) {
    if (owner == ServerRequests::Session().playerId) return OnEnd;
    // The battle's id is noted now and compared when the answer comes, so an answer that arrives
    // after another battle has begun isn't reported to that one. The caller's OnEnd runs in either
    // case, if there is one.
    return [key, battle = BattleMgr::GetUniqueId(), OnEnd = std::move(OnEnd)](int32_t status, const JsonValue& data) {
        if (BattleMgr::GetUniqueId() == battle) ServerLayer().OnDefenderEntityUpdated(key, data);
        if (OnEnd) OnEnd(status, data);
    };
}

void WriteObject(EntityController& entity, const char* verb, BlobAction::End OnEnd, JsonValue data = {}) {
    const JsonValue record = entity.GetEntityRecord();
    // An entity without a record gives an empty text. The action then gets no verb, but is still
    // added, so that its OnEnd isn't lost.
    const std::string save = record.IsNull() ? std::string() : Util::JsonSerialize(record);
    // The save goes beside any fields that the caller gave, as in {"answer": true, "savedSeconds":
    // 60, "blobData": …}.
    if (!data.IsMap()) data = JsonValue::MakeMap();
    data.Set("blobData", save);
    const std::string key = std::to_string(entity.uniqueId());
    AddToBatch({.playerId = OwnerOf(entity),
                .type = PlayerBlobType::GenericObject,
                .verb = save.empty() ? nullptr : verb,
                .key = key,
                .data = std::move(data),
                .OnEnd = TellBattle(OwnerOf(entity), key, std::move(OnEnd))});
}

void WriteUnlessSent(EntityController& entity, const char* verb, BlobAction::End OnEnd, bool isSentAsMessage) {
    if (!isSentAsMessage) {
        WriteObject(entity, verb, std::move(OnEnd));
    } else if (OnEnd) {
        // The change itself went as a message, so this action has no verb and only brings OnEnd
        // into the batch. Without an OnEnd nothing needs to be added.
        AddToBatch({.verb = nullptr, .OnEnd = std::move(OnEnd)});
    }
}

}  // namespace

void ServerHVMREST::InsertGameObject(EntityController& entity, std::string_view source, Action OnComplete) {
    const bool isSent = IsSentAsMessage(MessageAction::Insert, entity, source);
    BlobAction::End end;
    // An emissary needs the answer even when no caller waits for it, since "serverCrowns" may be
    // in it. The object may be gone by then, so the reference is checked before use; OnComplete
    // runs regardless.
    if (OnComplete || entity.HasTag(TagEnum::emissary))
        end = [object = engine::Ref(&entity), OnComplete = std::move(OnComplete)](int32_t, const JsonValue& data) {
            if (object && data.Has("serverCrowns"))
                AdvancementRewardsConfig::HandleAdvancementRewardUpgrade(data["serverCrowns"].ToInt(), *object);
            if (OnComplete) OnComplete();
        };
    WriteUnlessSent(entity, "insert", std::move(end), isSent);
}

void ServerHVMREST::UpdateGameObject(EntityController& entity, Action OnComplete, std::string_view source) {
    const bool isSent = IsSentAsMessage(MessageAction::Update, entity, source);
    BlobAction::End end;
    // Wrapped only when there is something to call: a wrapper around an empty OnComplete would
    // make WriteUnlessSent add an action for nothing.
    if (OnComplete) end = [OnComplete = std::move(OnComplete)](int32_t, const JsonValue&) { OnComplete(); };
    WriteUnlessSent(entity, "update", std::move(end), isSent);
}

// Skips Message::Send, because the caller needs the data that the batch's action returns.
void ServerHVMREST::UpdateGameObjectAndGetData(EntityController& entity, int32_t savedSeconds, DataAction OnComplete) {
    const auto end = [OnComplete = std::move(OnComplete)](int32_t, const JsonValue& data) {
        if (OnComplete) OnComplete(data);
    };
    JsonValue data = JsonValue::MakeMap({{"answer", true}});
    // Zero or less means that nothing was saved, and the field is left out.
    if (savedSeconds > 0) data.Set("savedSeconds", savedSeconds);
    WriteObject(entity, "update", end, std::move(data));
    FlushAllBatches();
}

void ServerHVMREST::DeleteGameObject(EntityController& entity, std::string_view source) {
    if (!IsSentAsMessage(MessageAction::Delete, entity, source)) WriteObject(entity, "delete", {});
}

// For an object of which only the id is known. No message is tried and the battle isn't told of
// the answer.
void ServerHVMREST::DeleteGameObject(int32_t playerId, int32_t uniqueId) {
    AddToBatch({.playerId = playerId,
                .type = PlayerBlobType::GenericObject,
                .verb = "delete",
                .key = std::to_string(uniqueId)});
}

// Null entries and objects tagged should_not_persist are passed over; each of the others takes the
// same way as a single insert.
void ServerHVMREST::InsertGameObjectsOfPlayer(Entities entities) {
    for (const auto& entity : entities)
        if (entity && !entity->HasTag(TagEnum::should_not_persist)) InsertGameObject(*entity);
}

void ServerHVMREST::UpdateGameObjectsOfPlayer(Entities entities) {
    for (const auto& entity : entities)
        if (entity && !entity->HasTag(TagEnum::should_not_persist)) UpdateGameObject(*entity);
}

void ServerHVMREST::DeleteAllPlayerObjects(int32_t playerId, Action OnComplete) {
    AddToBatch({.playerId = playerId,
                .type = PlayerBlobType::GenericObject,
                .verb = "deleteAll",
                .OnEnd = [OnComplete = std::move(OnComplete)](int32_t, const JsonValue&) {
                    if (OnComplete) OnComplete();
                }});
}

void ServerHVMREST::LoadAllPlayerObjects(int32_t playerId, DataAction OnComplete) {
    AddToBatch({.playerId = playerId,
                .type = PlayerBlobType::GenericObject,
                .verb = "getAll",
                .OnEnd = [OnComplete = std::move(OnComplete)](int32_t, const JsonValue& data) {
                    // Wrapped under "data" to match the form that GetPlayerObjects gives.
                    // OnComplete is called unchecked, so it must be set.
                    OnComplete(JsonValue::MakeMap({{"data", data}}));
                }});
    FlushAllBatches();
}

// The order matters: both deletions are added before the inserts, for a "deleteAll" that came
// after them would wipe out the new records.
void ServerHVMREST::DeleteAndInsertEverything(int32_t playerId, Entities entities) {
    DeleteAllPlayerObjects(playerId, {});
    AddToBatch({.playerId = playerId, .type = PlayerBlobType::Model, .verb = "deleteAll"});
    InsertPlayerBlobs(playerId, {});
    InsertGameObjectsOfPlayer(entities);
}

std::string ServerHVMREST::GetPlayerObjectKeyFromServerBlob(const BlobDesc& blob) {
    return blob.GetBlobPropertiesJSON();
}

}  // namespace game
