#include "Alliances.h"
#include "Batch.h"
#include "Battles.h"
#include "Content.h"
#include "Museum.h"
#include "Rewards.h"
#include "Service.h"
#include "Sync.h"

namespace gameserver {

// Below the version prefix.
std::span<const Route> Routes() {
    // clang-format off
    static constexpr Route ROUTES[] = {
        {"POST", "users/{player}/sync",              SyncPlayer},
        {"POST", "users/{player}/batch",             ApplyBatch,           true},
        {"GET",  "users/{player}/mail",              GetMail},
        {"GET",  "users/{player}/attacks",           GetAttacks},
        {"POST", "users/{player}/attacks",           AddAttack,            true},
        {"POST", "matchmaking",                      FindOpponents},
        {"GET",  "leagueRankings",                   GetLeagueRankings},
        {"GET",  "raidmaps/{}",                      GetRaidMap},
        {"POST", "raidmaps/{}",                      SaveRaidMap,          true},
        {"POST", "lootTable",                        RollLootTable,        true},
        {"POST", "mysteryBox",                       GetMysteryBoxes},
        {"POST", "emissary/{player}",                GetUnclaimedDrops},
        {"POST", "emissary/{player}/{}",             GetAgeUpDrop,         true},
        {"POST", "supplydrop/{player}",              GetSupplyDrops},
        {"POST", "sales/{player}/activate",          ActivateSale,         true},
        {"POST", "vipstore/{player}",                BuyVipOffer,          true},
        {"POST", "vipretrain/{player}",              RetrainForVip,        true},
        {"POST", "museum",                           DoMuseumCommand,      true},
        {"GET",  "stronghold/{player}",              GetStronghold},
        {"POST", "alliance/{}/leave",                LeaveAlliance,        true},
        {"POST", "alliance/{}/warPreference",        SetWarPreference,     true},
        {"POST", "alliance/{}/troopRequest",         DonateTroops,         true},
        {"POST", "loc_filesize",                     GetTextFileInfo},
    };
    // clang-format on
    return ROUTES;
}

}  // namespace gameserver
