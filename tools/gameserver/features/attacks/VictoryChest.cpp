/*
 * Collects the stars of attacks in a chest and trades a full one for a reward of the player's
 * choice. AddVictoryStars fills it, GetVictoryRewards draws an offer once and stores it, and
 * ClaimVictoryReward gives one reward of that offer and empties the chest. The claim also sets a
 * reset time, before which new stars don't count. Stars, reset time and offer are stored for each
 * player, and AddChestToSync reports the first two.
 */
#include "features/attacks/VictoryChest.h"

#include <algorithm>
#include <cmath>

#include "features/GlobalSettings.h"
#include "features/Mail.h"
#include "features/Stock.h"
#include "features/Sync.h"
#include "features/attacks/Matchmaking.h"

namespace gameserver {
namespace {

constexpr const char *CHEST_STARS = "victoryStars", *CHEST_RESET_TIME = "victoryStarResetTime",
                     *CHEST_OFFER = "victoryRewards";

const JsonValue& ChestRules() {
    return Rules()["victoryChest"];
}

// Research can take some stars off, but never all.
bool IsChestFull(Call& call) {
    auto rows = call.database.Query("SELECT data FROM blobs WHERE player = ? AND type = 'model'", call.player);
    const int64_t researched =
        rows.Next() ? FromJson(rows.Text(0))["stats"]["TECH_SPOILS_VICTORY_CHEST_STARS_BONUS"].ToInt() : 0;
    // The clamp limits what research takes off: with a maximum of 50 and mostStarsOff 10, a bonus
    // of 15 still leaves 40 stars to collect, and a negative one leaves 50.
    const int64_t needed = GlobalSettings::Number("maxVictoryStarBonus") -
                           std::clamp<int64_t>(researched, 0, ChestRules()["mostStarsOff"].ToLong());
    return ReadAmount(call.database, call.player, CHEST_STARS) >= needed;
}

// An amount with a "growth" is that of the reward's first age, and rises with each later one.
int64_t GetRewardAmount(const JsonValue& reward, int64_t age) {
    if (!reward.Has("growth")) return reward["amount"].ToLong();
    const double ages = static_cast<double>(age - reward["firstAge"].ToLong());
    // Amounts with a growth are rounded to hundreds: 1000 with growth 1.1 and first age 3 gives
    // 1210 at age 5, which becomes 1200.
    return 100 * std::llround(reward["amount"].ToDouble() * std::pow(reward["growth"].ToDouble(), ages) / 100);
}

// The table's first reward is always among the choices; the others are drawn.
JsonValue RollChestRewards(Call& call) {
    const int64_t age = ReadAge(call.database, call.player);
    std::vector<JsonValue> left = ChestRules()["rewards"].Items();
    // A reward without a lastAge falls back to the player's own age and so never ends. The order
    // of the table is kept, which the first pick below relies on.
    std::erase_if(left, [age](const JsonValue& reward) {
        return reward["firstAge"].ToLong() > age || reward["lastAge"].ToLong(age) < age;
    });
    JsonValue offer = JsonValue::MakeMap();
    while (offer.Count() < ChestRules()["choices"].ToInt() && !left.empty()) {
        // The first pick is index 0 of what the age allows. Later ones are drawn evenly: a share
        // of 0.5 with 5 left gives index 2.
        const auto drawn =
            left.begin() + (offer.Count() == 0 ? 0 : static_cast<int>(DrawShare() * static_cast<double>(left.size())));
        offer.Set((*drawn)["key"].ToText(), GetRewardAmount(*drawn, age));
        // Removing the drawn reward keeps it from being offered twice. If the table runs out
        // first, the offer is shorter than the number of choices.
        left.erase(drawn);
    }
    return offer;
}

// The choices stay the same until one is claimed.
Reply GetVictoryRewards(Call& call) {
    if (!IsChestFull(call)) return Reply::Decline("the chest isn't full");
    JsonValue offer = ReadRecord(call.database, call.player, CHEST_OFFER, "");
    // An empty offer means that none has been drawn since the last claim.
    if (offer.Count() == 0) {
        offer = RollChestRewards(call);
        SetRecord(call.database, call.player, CHEST_OFFER, "", offer);
    }
    return {.data = JsonValue::MakeMap({{"rewards", std::move(offer)}})};
}

// Everything goes to the inventory, where it is safe whatever becomes of the reply.
Reply ClaimVictoryReward(Call& call) {
    const std::string key = call.body["rewardType"].ToText();
    // The amount comes from the stored offer and not from the request, and a key that isn't in the
    // offer reads as 0.
    const int64_t amount = ReadRecord(call.database, call.player, CHEST_OFFER, "")[key].ToLong();
    if (amount <= 0 || !IsChestFull(call)) return Reply::Decline("no such reward is offered");
    GiveItem(call, key, amount);
    const int64_t resetTime = call.Seconds() + GlobalSettings::Number("victoryStarBonusResetTime");
    // Emptying the offer makes a repeated claim fail and lets the next full chest draw anew. Stars
    // beyond the needed number are lost, as the count restarts at 0.
    SetRecord(call.database, call.player, CHEST_OFFER, "", JsonValue::MakeMap());
    SetAmount(call.database, call.player, CHEST_STARS, 0);
    SetAmount(call.database, call.player, CHEST_RESET_TIME, resetTime);
    return {.data = JsonValue::MakeMap({{"resetTime", resetTime}, {"mailbox", ReadInventoryMailbox(call)}})};
}

void AddChestToSync(Call& call, int64_t player, const JsonValue&, JsonValue& data) {
    data.Set("victoryStarInfoStarProgress", ReadAmount(call.database, player, CHEST_STARS));
    data.Set("victoryStarInfoResetTime", ReadAmount(call.database, player, CHEST_RESET_TIME));
}

const SyncParts CHEST_SYNC = {AddChestToSync};
const RouteTable CHEST_ROUTES = {
    {"GET", "victorybonusrewards/{player}", GetVictoryRewards},
    {"POST", "claimvictoryreward/{player}", ClaimVictoryReward, Effect::Deferrable},
};

}  // namespace

void AddVictoryStars(Call& call, int64_t player, int64_t stars) {
    // Stars won before the reset time are dropped, not kept for later.
    if (call.Seconds() >= ReadAmount(call.database, player, CHEST_RESET_TIME))
        AddAmount(call.database, player, CHEST_STARS, stars);
}

}  // namespace gameserver
