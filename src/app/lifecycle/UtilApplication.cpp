/*
 * Offers application helpers around the player, the nations, raid map data and native alerts. They
 * keep no state of their own: data comes from Main, and requests go on to ServerHVMREST or
 * NativeAlert. Both ways of writing a raid map ask IsRaidMapWriteRefused first; loading doesn't.
 */
#include "core/Util.h"

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "content/gameconfig/GameConfig.h"
#include "core/UtilPlatform.h"
#include "core/io/JsonValue.h"
#include "core/log/DBG.h"
#include "engine/NativeAlert.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "server/ServerHVMREST.h"
#include "server/requests/ServerBattles.h"

namespace game::Util {
namespace {

// True means that the caller must skip the request. The refusal is logged with the map's name,
// since the writing functions return nothing that could tell of it.
bool IsRaidMapWriteRefused(const std::string& name) {
    if (IsShipBuild()) DBG::Log("Only developers write raid maps: {0}", DBG::ERROR, DBG::Server, name);
    return IsShipBuild();
}

}  // namespace

const std::array<TagEnum, 2> m_allBoosterTypes = {TagEnum::boost, TagEnum::player_boost};

// The keys keep the order of the nations in the game's configuration.
std::vector<TagEnum> GetNationKeys() {
    std::vector<TagEnum> keys;
    for (const auto& nation : Main::gameConfig().nations) keys.push_back(nation->id);
    return keys;
}

void InitPlayer() {
    PlayerModel* player = Main::pm();
    // Without a player model there is nothing to fill, so the call ends quietly.
    if (!player) return;
    player->PlayerModelReset();
    constexpr std::pair<TagEnum, int32_t> START[] = {{TagEnum::GOLD, 500},
                                                     {TagEnum::FOOD, 500},
                                                     {TagEnum::GEMS, 200},
                                                     {TagEnum::CAMPAIGN_VICTORIES, 0},
                                                     {TagEnum::EXPANSIONS_PURCHASED, 0}};
    for (const auto& [stat, amount] : START) player->SimAdd(stat, amount);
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
    // Whichever answer arrives, the callback runs, as the answer itself isn't looked at. An empty
    // callback just lets the alert close without further effect.
    return engine::NativeAlert::Show(title, message, {button}, [callback](engine::NativeAlert::Answer) {
        if (callback) callback();
    });
}

}  // namespace game::Util
