#include "Service.h"
#include "features/Alliances.h"
#include "features/Attacks.h"
#include "features/Batch.h"
#include "features/Battles.h"
#include "features/Content.h"
#include "features/Museum.h"
#include "features/Rewards.h"
#include "features/Sync.h"

namespace gameserver {

namespace {

// Below the version prefix.
// clang-format off
constexpr Route ROUTES[] = {
    {"POST", "users/{player}/sync",           SyncPlayer},
    {"POST", "users/{player}/batch",          ApplyBatch,           Effect::Saves},
    {"POST", "attacked/{}/batch",             ApplyAttackersBatch,  Effect::Changes},
    {"GET",  "users/{player}/mail",           GetMail},
    {"GET",  "users/{player}/attacks",        GetAttacks},
    {"POST", "users/{player}/attacks",        AddAttack,            Effect::Saves},
    {"POST", "matchmaking",                   FindOpponents,        Effect::Changes},
    {"GET",  "leagueRankings",                GetLeagueRankings},
    {"GET",  "raidmaps/{}",                   GetRaidMap},
    {"POST", "raidmaps/{}",                   SaveRaidMap,          Effect::Changes},
    {"POST", "lootTable",                     RollLootTable,        Effect::Changes},
    {"POST", "mysteryBox",                    GetMysteryBoxes},
    {"POST", "emissary/{player}",             GetUnclaimedDrops},
    {"POST", "emissary/{player}/{}",          GetAgeUpDrop,         Effect::Changes},
    {"POST", "supplydrop/{player}",           GetSupplyDrops},
    {"POST", "sales/{player}/activate",       ActivateSale,         Effect::Changes},
    {"POST", "vipstore/{player}",             BuyVipOffer,          Effect::Saves},
    {"POST", "vipretrain/{player}",           RetrainForVip,        Effect::Changes},
    {"POST", "museum",                        DoMuseumCommand,      Effect::Changes},
    {"GET",  "stronghold/{player}",           GetStronghold},
    {"POST", "alliance/{}/leave",             LeaveAlliance,        Effect::Changes},
    {"POST", "alliance/{}/warPreference",     SetWarPreference,     Effect::Changes},
    {"POST", "alliance/{}/troopRequest",      DonateTroops,         Effect::Changes},
    {"POST", "loc_filesize",                  GetTextFileInfo},
};
// clang-format on

bool MatchPath(std::string_view pattern, std::string_view path, std::vector<std::string>& parts, std::string& owner) {
    parts.clear();
    owner.clear();
    while (true) {
        const std::string_view wanted = pattern.substr(0, pattern.find('/')), found = path.substr(0, path.find('/'));
        if (wanted == "{}")
            parts.emplace_back(found);
        else if (wanted == "{player}")
            owner = found;
        else if (wanted != found)
            return false;
        if (wanted.size() == pattern.size() || found.size() == path.size()) {
            return wanted.size() == pattern.size() && found.size() == path.size();
        }
        pattern.remove_prefix(wanted.size() + 1);
        path.remove_prefix(found.size() + 1);
    }
}

}  // namespace

const Route* FindRoute(std::string_view method, std::string_view path, std::vector<std::string>& parts,
                       std::string& owner) {
    for (const Route& route : ROUTES)
        if (method == route.method && MatchPath(route.path, path, parts, owner)) return &route;
    return nullptr;
}

}  // namespace gameserver
