#pragma once

#include <cstdint>
#include <functional>
#include <vector>

namespace game {

class JsonValue;
class Player;
class PlayerModel;

struct SyncReply {
    const JsonValue& data;
    Player& player;
    PlayerModel& pm;
    bool isFirst;  // since the login
};

// The readers of a sync reply, in the order in which they run. A missing key changes nothing.
enum class SyncPlace : uint8_t {
    ACCOUNTS,
    RATING,
    EMISSARY,
    ALLIANCE,
    LEAGUE,
    ALLIANCE_CHANGE,  // reports changes in what ALLIANCE has read
    ATTACKS,
    COMMAND_POST,
    WAR_LOOT,
    MERCHANT_LOGINS,
    MAIL,
    UPDATE,
    GIFTS,
    REFUSED_PAYMENTS,
    RECRUITS,
    EVENTS,
    SUPPLY_DROP,
    TREASURE_PASSES,
    OFFERS,
    COOLDOWNS,
    VIDEO_REWARDS,
    MERCHANT_VISIT,
    SERVER_MODEL,
    ADS,
    SYSTEM_MESSAGES,
    COUNT,
};

// Notices come with each sync until the player has had them, at home, and that is saved. `use` gets those that are new.
void UseNews(const SyncReply& reply, const char* key,
             const std::function<void(const std::vector<JsonValue>& news)>& use);

class SyncReaders {
  public:
    using Reader = void (*)(const SyncReply& reply);

    static bool Add(SyncPlace place, Reader reader);
    static void Run(const SyncReply& reply);
    static bool Has(SyncPlace place);
};

}  // namespace game

// A feature registers its reader in its own source file: SYNC_READER(LEAGUE, ApplyLeague);
#define SYNC_READER(place, reader) \
    [[maybe_unused]] static const bool isReaderOf##place = SyncReaders::Add(SyncPlace::place, reader)
