#pragma once

#include <cstdint>
#include <string_view>

namespace game {

// The parts of a player's saved data, and the records that the server keeps for the player.
enum class PlayerBlobType : int32_t {
    Achievement,
    Leaderboard,
    Campaign,
    Quest,
    Model,
    Spell,
    SpeedUp,
    PlayerStatusModel,
    AttackHistoryRedeeem,
    AttackHistoryRevenge,
    AttackHistoryData,
    ConvertedCrowns,
    WalletCrowns,
    MailClaim,
    GiftClaim,
    GiftClear,
    GiftClearAll,
    ServerDataModel,
    GenericObject,
    MerchantPurchase,
    WarLootClaim,
    ResourceSalePurchase,
    Consumable,
    AllianceResearch,
    AllianceRequest
};
inline constexpr int PLAYER_BLOB_TYPES = 25;

// Which waiting batches of blob actions are meant: NONE for all.
enum class BatchType : int32_t { NONE, CHANGE };

// Requests of one queue go one at a time, in order. Those of IMMEDIATE go at once, beside the queues.
enum class ServerQueue : uint8_t { IMMEDIATE, GAME_ACTIONS, SYNC, CHAT };
inline constexpr int SERVER_QUEUES = 4;

enum class ServerRequestType : uint8_t { GET, POST };

// How a request's body travels. FORM and TEXT are sent as they are; of the others large ones are packed.
enum class ServerBody : uint8_t { NONE, FORM, TEXT, JSON, JSON_GZIP, JSON_GZIP_BASE64 };

// The codes of the reply envelope that the client acts on.
namespace ServerStatus {
inline constexpr int32_t NO_ANSWER = 0;
inline constexpr int32_t OK = 200;
inline constexpr int32_t DECLINED = 400;  // understood, but the rules say no
inline constexpr int32_t CLIENT_OUTDATED = 310;
inline constexpr int32_t PLAYER_RESTORED = 312;  // the login goes on with the given player
inline constexpr int32_t LOGIN_AGAIN = 313;
inline constexpr int32_t FORBIDDEN = 403;
inline constexpr int32_t UNKNOWN_PLAYER = 404;  // the login names a player, but the device opens no account
inline constexpr int32_t OTHER_DEVICE = 406;
inline constexpr int32_t OUTDATED = 409;  // a save that doesn't follow the newest one
inline constexpr int32_t REGION_LOCKED = 410;
inline constexpr int32_t SERVER_ERROR = 500;
inline constexpr int32_t SERVER_EXCEPTION = 501;
inline constexpr int32_t MAINTENANCE = 506;
inline constexpr int32_t STORAGE_FAILURE = 507;  // the server can't write to its disk
inline constexpr int32_t NOT_IN_ALLIANCE = 1002;
}  // namespace ServerStatus

}  // namespace game
