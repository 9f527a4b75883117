/*
 * Reads the reward brackets of an event's leaderboards from a server record or from XML, and finds
 * what a given rank earns. A bracket is keyed by its first rank and reaches to the key of the next
 * one, so the lookups rely on the sorted order of the map. The server reader drops brackets with a
 * rank below 1 or without items; the XML reader takes them as they are.
 */
#include "liveops/events/EventLeaderboardConfig.h"

#include <algorithm>
#include <iterator>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "liveops/events/EventConfig.h"

namespace game {
namespace {

EventLeaderboardConfig::Brackets ReadBrackets(const JsonValue& records) {
    EventLeaderboardConfig::Brackets brackets;
    for (const JsonValue& record : records.Items()) {
        const int32_t minRank = record["minRank"].ToInt();
        auto items = SaleItem::GetManyFromServer(record["rewardItems"]);
        // If two records have the same minRank, emplace keeps the first.
        if (minRank >= 1 && items && !items->empty()) brackets.emplace(minRank, std::move(*items));
    }
    return brackets;
}

EventLeaderboardConfig::Brackets ReadBrackets(const BXmlNode& board) {
    EventLeaderboardConfig::Brackets brackets;
    for (const BXmlNode& rank : board.FindChildren("rank")) {
        // Creates the bracket even if no items follow, so an empty rank still ends the one before
        // it. A repeated min adds its items to the same bracket.
        std::vector<SaleItem>& items = brackets[Util::BXmlInt(rank, "min", 0)];
        for (const BXmlNode& item : rank.FindChildren("saleItem")) items.push_back(SaleItem::GetFromXML(item));
    }
    return brackets;
}

}  // namespace

EventLeaderboardConfig EventLeaderboardConfig::GetByServer(const JsonValue& record) {
    return {.globalLeaderboardRewards = ReadBrackets(record["globalBrackets"]),
            .groupLeaderboardRewards = ReadBrackets(record["groupBrackets"]),
            .globalNumToDisplay = record["globalNumToDisplay"].ToInt(),
            .groupSize = record["groupConfig"]["groupSize"].ToInt(),
            .eventMinXP = record["eventXPMin"].ToInt()};
}

EventLeaderboardConfig EventLeaderboardConfig::GetByXml(const BXmlNode& node) {
    const BXmlNode group = node.FindChild("group");
    // Without a size the group board is disabled by the -1. The fields that aren't set here keep
    // their default of 0.
    return {.globalLeaderboardRewards = ReadBrackets(node.FindChild("global")),
            .groupLeaderboardRewards = ReadBrackets(group),
            .groupSize = Util::BXmlInt(group, "size", -1)};
}

const EventLeaderboardConfig::Brackets& EventLeaderboardConfig::GetBrackets(EventRewardSource board) const {
    // Static because the function returns a reference, which must outlive the call.
    static const Brackets NO_BRACKETS;
    if (board == EventRewardSource::GLOBAL_LEADERBOARD) return globalLeaderboardRewards;
    return board == EventRewardSource::GROUP_LEADERBOARD ? groupLeaderboardRewards : NO_BRACKETS;
}

const std::vector<SaleItem>* EventLeaderboardConfig::FindRewards(const Brackets& brackets, int32_t rank) {
    // With brackets at 1, 4 and 11, rank 5 finds 11 and steps back to 4. Rank 0 or less finds the
    // first bracket, has nothing before it and gives null. The returned pointer is into the given
    // map.
    const auto next = brackets.upper_bound(std::max(rank, 0));
    return next == brackets.begin() ? nullptr : &std::prev(next)->second;
}

SaleItem EventLeaderboardConfig::GetTopReward(EventRewardSource board) {
    const auto& event = Main::gameConfig().eventConfig;
    if (!event || !event->leaderboardConfig) return {};
    const Brackets& brackets = event->leaderboardConfig->GetBrackets(board);
    // The top reward is the first item of the bracket with the lowest key.
    return brackets.empty() || brackets.begin()->second.empty() ? SaleItem() : brackets.begin()->second.front();
}

}  // namespace game
