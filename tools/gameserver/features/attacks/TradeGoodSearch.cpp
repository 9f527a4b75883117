/*
 * Decides by chance whether damaging a building yields a trade good, and remembers the outcome for
 * each building. FindsTradeGood looks up the open ranked battle, takes the chance and limit for
 * the level at which the general was deployed, and draws once. The result goes into a single
 * record of the attacker, which a new battle replaces. CountFoundTradeGoods reads the total back
 * from that record, so it has to be asked before the attacker's next battle overwrites it.
 */
#include "features/attacks/TradeGoodSearch.h"

#include <algorithm>
#include <pugixml.hpp>
#include <vector>

#include "features/Loot.h"
#include "features/Stock.h"

namespace gameserver {
namespace {

constexpr const char* SEARCHER = "general_orvane";
// A record of the attacker's last battle with her: its id, how many goods were found, and the buildings searched.
constexpr std::string_view SEARCH = "tradeGoodSearch";

struct SearchSkill {
    double chance;  // in each building
    int64_t most;   // in a battle
};

std::vector<SearchSkill> ReadSearchSkills() {
    pugi::xml_document document;
    const std::string_view xml = TroopsXml();
    document.load_buffer(xml.data(), xml.size());
    std::vector<SearchSkill> skills;
    for (const pugi::xml_node level :
         document.first_child().find_child_by_attribute("troop", "name", SEARCHER).children("config")) {
        const pugi::xml_node goods = level.child("bonusNtgs");
        // The file gives percent and DrawShare is compared with a share, so 25 becomes 0.25.
        skills.push_back(
            {goods.attribute("percentChance").as_double() / 100, goods.attribute("capPerBattle").as_int()});
    }
    return skills;
}

SearchSkill SkillAtLevel(int64_t level) {
    // The XML is parsed once, at the first call, and the skills are kept while the server runs.
    static const std::vector<SearchSkill> s_skills = ReadSearchSkills();
    if (level < 1 || s_skills.empty()) return {0, 0};
    // Level 1 is entry 0. Levels beyond the table use its last entry: with 10 entries, level 12
    // gives min(12, 10) - 1 = 9.
    return s_skills[std::min(static_cast<size_t>(level), s_skills.size()) - 1];
}

// 0 while she isn't deployed.
int64_t ReadSearcherLevel(Call& call, int64_t battle) {
    auto rows = call.database.Query("SELECT data FROM battle_events WHERE battle = ? AND instr(data, ?)", battle,
                                    std::string_view(SEARCHER));
    while (rows.Next()) {
        const JsonValue event = FromJson(rows.Text(0));
        // The SQL filter finds the name anywhere in the event's text, so the troop type itself is
        // checked here.
        if (event["troop"]["troopType"].ToText() == SEARCHER) return event["troop"]["level"].ToLong();
    }
    return 0;
}

}  // namespace

bool FindsTradeGood(Call& call, int64_t defender, int64_t building) {
    auto rows =
        call.database.Query("SELECT id FROM battles WHERE attacker = ? AND defender = ? AND ranked = 1 AND NOT settled",
                            call.player, defender);
    if (!rows.Next()) return false;
    const int64_t battle = rows.Number(0);
    const SearchSkill skill = SkillAtLevel(ReadSearcherLevel(call, battle));
    if (skill.most < 1 || ReadLevelOfKind(call, call.player, "embassy") < 1) return false;

    JsonValue search = ReadRecord(call.database, call.player, SEARCH, "");
    // A record of another battle, or none at all, starts over with no goods and no searched
    // buildings.
    if (search["battle"].ToLong(-1) != battle)
        search = JsonValue::MakeMap({{"battle", battle}, {"found", 0}, {"searched", JsonValue::MakeMap()}});
    const std::string key = std::to_string(building);
    // A building that was searched before is turned away even if nothing was found, so repeated
    // damage gives no second draw.
    if (search["found"].ToLong() >= skill.most || search["searched"].Has(key)) return false;
    const bool isFound = DrawShare() < skill.chance;
    // A miss is stored as well, because the presence of the key is what marks a building as
    // searched.
    search.Entry("searched").Set(key, isFound);
    search.Set("found", search["found"].ToLong() + isFound);
    SetRecord(call.database, call.player, SEARCH, "", search);
    return isFound;
}

int64_t CountFoundTradeGoods(Call& call, int64_t attacker, int64_t battle) {
    const JsonValue search = ReadRecord(call.database, attacker, SEARCH, "");
    // The record covers one battle, so any other battle counts as 0.
    return search["battle"].ToLong(-1) == battle ? search["found"].ToLong() : 0;
}

}  // namespace gameserver
