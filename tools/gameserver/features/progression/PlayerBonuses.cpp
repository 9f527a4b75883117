/*
 * Sums what a stat gains for one player from nation, technologies, alliance perks and alliance
 * laws. The nation and perk tables are parsed from XML on first use and kept as rows, while what
 * the player has is read from the database at each call. SumOf goes through either table, with a
 * test that says which rows count. BonusOf puts the parts together.
 */
#include "features/progression/PlayerBonuses.h"

#include <pugixml.hpp>
#include <string>
#include <vector>

#include "config/tags/Tag.h"
#include "features/alliances/Alliances.h"
#include "features/alliances/Laws.h"
#include "features/progression/MuseumCollection.h"

namespace gameserver {
namespace {

using game::TagEnum;

TagEnum TagOf(const pugi::xml_attribute& name) {
    return game::Tag::GetTagFromString(name.value(), true);
}

// Each row is found by its key and says how much it adds to which stat.
template <class Key>
struct StatBonus {
    Key key;
    TagEnum stat;
    int32_t amount;
};

// The test gets the row's key: a nation has to be equal, a perk's level only reached.
template <class Key>
int32_t SumOf(const std::vector<StatBonus<Key>>& rows, TagEnum stat, const auto& holds) {
    int32_t sum = 0;
    for (const auto& row : rows)
        if (row.stat == stat && holds(row.key)) sum += row.amount;
    return sum;
}

int32_t BonusOfNation(Call& call, int64_t player, TagEnum stat) {
    static const std::vector<StatBonus<std::string>> s_bonuses = [] {
        std::vector<StatBonus<std::string>> bonuses;
        pugi::xml_document xml;
        xml.load_buffer(NationsXml().data(), NationsXml().size());
        for (const pugi::xml_node nation : xml.child("nations").children("nation"))
            for (const pugi::xml_node delta : nation.child("nonPersistentPlayerDeltas").children("delta"))
                bonuses.push_back({nation.attribute("id").value(), TagOf(delta.attribute("name")),
                                   delta.attribute("amount").as_int()});
        return bonuses;
    }();
    // json_valid keeps models that can't be read out of the lookup, and only the first row counts.
    auto rows = call.database.Query(
        "SELECT data ->> '$.attribs.nation' FROM blobs WHERE player = ? AND type = 'model' AND json_valid(data)",
        player);
    const std::string own = rows.Next() ? rows.Text(0) : std::string();
    return SumOf(s_bonuses, stat, [&own](const std::string& nation) { return nation == own; });
}

int32_t BonusOfPerks(Call& call, int64_t alliance, TagEnum stat) {
    static const std::vector<StatBonus<int32_t>> s_perks = [] {
        std::vector<StatBonus<int32_t>> perks;
        pugi::xml_document xml;
        xml.load_buffer(AlliancePerksXml().data(), AlliancePerksXml().size());
        for (const pugi::xml_node perk : xml.child("alliancePerks").children("alliancePerk"))
            perks.push_back({perk.attribute("level").as_int(), TagOf(perk.attribute("effectKey")),
                             perk.attribute("effectAmount").as_int()});
        return perks;
    }();
    const int32_t reached = LevelOfAlliance(call.database, alliance);
    // Perks of lower levels go on counting: with 5 at each of levels 1 to 3, an alliance at level
    // 2 gets 10.
    return SumOf(s_perks, stat, [reached](int32_t level) { return level <= reached; });
}

}  // namespace

int32_t BonusOf(Call& call, int64_t player, TagEnum stat) {
    // Builds a whole MuseumCollection for the technologies' share, which reads record and library
    // each time but stores nothing.
    const int32_t own = BonusOfNation(call, player, stat) + MuseumCollection(call, player).Bonus(stat);
    const Membership membership = MembershipOf(call.database, player);
    // Without an alliance there are neither perks nor laws.
    if (!membership.IsIn()) return own;
    return own + BonusOfPerks(call, membership.alliance, stat) + BonusOfLaws(call.database, membership.alliance, stat);
}

}  // namespace gameserver
