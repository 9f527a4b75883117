/*
 * Gathers general helpers: text buffers, random numbers, the starting stock of a player, raid map
 * data and native alerts. Most of them are thin layers that pass the work to Main, ServerHVMREST
 * or NativeAlert. Raid map writes first go through IsRaidMapWriteRefused, while loading is open to
 * every build. The random source is the one state kept between calls.
 */
#include "core/Util.h"

#include <random>

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"
#include "core/UtilPlatform.h"
#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "engine/NativeAlert.h"
#include "engine/Pending.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerBattles.h"

namespace game::Util {
namespace {

// Logs as well as answers, so it should be asked once per attempted write. In a ship build the
// answer is true and the caller has to drop the write.
bool IsRaidMapWriteRefused(const std::string& name) {
    if (IsShipBuild()) DBG::Log("Only developers write raid maps: {0}", DBG::ERROR, DBG::Server, name);
    return IsShipBuild();
}

}  // namespace

const std::array<TagEnum, 2> m_allBoosterTypes = {TagEnum::boost, TagEnum::player_boost};

void ClearStringBuilder(std::string& builder) {
    builder.clear();
    if (builder.capacity() <= MAX_STRING_BUILDER_CAPACITY) return;
    // clear() leaves the capacity as it is, so an oversized buffer is exchanged for a modest one.
    // The large storage ends up in the local string and is freed on return.
    std::string smaller;
    smaller.reserve(MAX_STRING_BUILDER_CAPACITY);
    builder.swap(smaller);
}

float UnseededRandomFloat() {
    // Seeded once, on the first call; later calls continue the same sequence. Results start at 0
    // and stay below 1.
    static std::minstd_rand source{std::random_device()()};
    return std::uniform_real_distribution<float>(0, 1)(source);
}

std::vector<TagEnum> GetNationKeys() {
    std::vector<TagEnum> keys;
    for (const auto& nation : Main::gameConfig().nations) keys.push_back(nation->id);
    return keys;
}

void InitPlayer() {
    PlayerModel* player = Main::pm();
    if (!player) return;
    // The reset comes before the starting amounts, which are handed to SimAdd in the order of the
    // table, those of 0 included.
    player->PlayerModelReset();
    constexpr std::pair<TagEnum, int32_t> START[] = {{TagEnum::GOLD, 500},
                                                     {TagEnum::FOOD, 500},
                                                     {TagEnum::GEMS, 200},
                                                     {TagEnum::CAMPAIGN_VICTORIES, 0},
                                                     {TagEnum::EXPANSIONS_PURCHASED, 0}};
    for (const auto& [stat, amount] : START) player->SimAdd(stat, amount);
}

// Expects the number under data, user, id. The callback runs only if it is found, so a caller
// can't count on being called back. The callback must not be empty, as it is called without a
// check.
void GetIDFromCreatePlayerCall(std::string_view replyText, const std::function<void(int32_t)>& callback) {
    const JsonValue reply = JsonDeserialize(replyText);
    const JsonValue& user = reply["data"]["user"];
    if (!user.IsMap()) return;
    // Text that isn't a number becomes -1 and shares the error path with an id that really is -1.
    const int32_t id = ParseNumber<int32_t>(user["id"].ToText()).value_or(-1);
    if (id == -1) {
        DBG::Log("Error in user data returned from server", DBG::ERROR, DBG::Server);
        return;
    }
    callback(id);
}

void LoadMasterRaidMapData(const std::string& name, std::function<void(const JsonValue&)> onComplete) {
    ServerHVMREST::LoadMasterRaidMapData(name, std::move(onComplete));
}
void UpdateMasterRaidMapData(const std::string& name, const JsonValue& data) {
    if (!IsRaidMapWriteRefused(name)) ServerHVMREST::UpdateMasterRaidMapData(name, data);
}
void InsertMasterRaidMapData(const std::string& name, const JsonValue& data) {
    if (!IsRaidMapWriteRefused(name)) ServerHVMREST::InsertMasterRaidMapData(name, data);
}

int32_t ShowNativeAlertWithMsgAndBtn(const std::string& title, const std::string& message, const std::string& button,
                                     std::function<void()> callback) {
    PENDING("the native-alert manager, which can also dismiss the alert");
    // The handler owns a copy of the callback, so it stays valid after this function returns. Only
    // the first answer triggers it, and an empty callback is allowed.
    return engine::NativeAlert::Show(title, message, {button}, [callback](engine::NativeAlert::Answer answer) {
        if (callback && answer == engine::NativeAlert::Answer::First) callback();
    });
}

}  // namespace game::Util
