/*
 * Keeps two lists of tagged amounts, one held and one pending, and reports 0 for a tag without an
 * entry. A load from the server matches amounts to tags by their position in a fixed table and
 * overwrites the entries, while the Sim methods change the same entries locally. War loot touches
 * both lists: what fits is added to the held amount and taken from the pending one.
 */
#include <algorithm>

#include "config/settings/AllianceSettings.h"
#include "config/settings/CitySettings.h"
#include "engine/Math.h"
#include "player/PlayerModel.h"

// Amounts that the server holds.
namespace game {

namespace {
// The server sends them as one list.
struct ServerCurrency {
    TagEnum tag;
    bool isPending, ofAlliances;
};
// A row's position is its index in the server's list, so inserting or moving a row would put
// amounts under the wrong tags. Index 0 is the held RUBIES, index 1 the pending ones.
constexpr ServerCurrency SERVER_CURRENCIES[] = {
    {TagEnum::RUBIES, false, true},
    {TagEnum::RUBIES, true, true},
    {TagEnum::MYSTERIOUS_FRAGMENT, false, false},
    {TagEnum::ARTIFACT_SUPPLIES, false, false},
    {TagEnum::ARTIFACT_UNLOCK1, false, false},
    {TagEnum::ARTIFACT_UNLOCK2, false, false},
    {TagEnum::ARTIFACT_LEVELUP1, false, false},
    {TagEnum::ADVANCEMENT_REWARDS, false, false},
};
}  // namespace

const ServerAuthStat* ServerModel::FindStat(const Stats& stats, TagEnum tag) {
    const auto found = std::find_if(stats.begin(), stats.end(), [tag](const auto& stat) { return stat.tag == tag; });
    return found == stats.end() ? nullptr : &*found;
}

ServerAuthStat* ServerModel::FindStat(Stats& stats, TagEnum tag) {
    return const_cast<ServerAuthStat*>(FindStat(std::as_const(stats), tag));
}

int32_t ServerModel::GetCurrency(TagEnum tag) const {
    const ServerAuthStat* stat = GetCurrencyInfo(tag);
    return stat ? stat->amount : 0;
}

int32_t ServerModel::GetCurrencyPending(TagEnum tag) const {
    const ServerAuthStat* stat = GetPendingCurrencyInfo(tag);
    return stat ? stat->amount : 0;
}

void ServerModel::SimAdd(TagEnum tag, int32_t value) {
    const int64_t current = GetCurrency(tag);
    // The sum is 64 bits wide and can't overflow. With a cap of 1000 and 950 held, adding 80
    // becomes 50; with 1020 held, the value becomes -20.
    if (tag == TagEnum::RUBIES && current + value > GlobalVars::RUBIES_HARD_CAP)
        value = static_cast<int32_t>(std::max<int64_t>(GlobalVars::RUBIES_HARD_CAP - current, INT32_MIN));
    if (ServerAuthStat* stat = FindStat(m_currency, tag)) return stat->SimAdd(value);
    ServerAuthStat& stat = m_currency.emplace_back();
    stat.tag = tag;
    stat.Set(value);
}

void ServerModel::SimSub(TagEnum tag, int32_t value) {
    if (ServerAuthStat* stat = FindStat(m_currency, tag)) stat->SimSub(value);
}

void ServerModel::SimSubPending(TagEnum tag, int32_t value) {
    if (ServerAuthStat* stat = FindStat(m_pendingCurrency, tag)) stat->SimSub(value);
}

int32_t ServerModel::SimAddWarLoot(TagEnum tag, int32_t value) {
    if (tag != TagEnum::RUBIES) return 0;
    // Only what storage has room for moves: with room for 300 and loot of 500, 300 is moved and
    // returned. Above the maximum, the room counts as 0.
    const int32_t moved = std::min(value, std::max(0, pm.GetTotalMaxStat(tag) - GetCurrency(tag)));
    SimAdd(tag, moved);
    SimSubPending(tag, moved);
    return moved;
}

TagEnum ServerModel::GetCurrencyTagEnumFromIndex(int32_t index, bool& isPending) {
    const bool isKnown = index >= 0 && index < std::ssize(SERVER_CURRENCIES);
    isPending = isKnown && SERVER_CURRENCIES[index].isPending;
    return isKnown ? SERVER_CURRENCIES[index].tag : TagEnum::NULL_TAG;
}

void ServerModel::LoadCurrency(const JsonValue& data) {
    const auto& amounts = data["currency"].Items();
    for (size_t i = 0; i < std::min(amounts.size(), std::size(SERVER_CURRENCIES)); ++i) {
        const ServerCurrency& currency = SERVER_CURRENCIES[i];
        // A skipped row still uses up its index, so the later amounts stay with their tags.
        if (currency.ofAlliances && !GlobalVars::EnableAllianceCurrency) continue;
        Stats& list = currency.isPending ? m_pendingCurrency : m_currency;
        ServerAuthStat* stat = FindStat(list, currency.tag);
        if (!stat) {
            stat = &list.emplace_back();
            stat->tag = currency.tag;
        }
        stat->Set(amounts[i].ToInt(stat->amount));
    }
}

}  // namespace game
