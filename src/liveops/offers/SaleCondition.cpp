/*
 * Reads the flags of conditions from XML into a vector indexed by condition id, and looks up the
 * flags of one condition in the game configuration.
 */
#include "liveops/offers/SaleCondition.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"

namespace game {

std::vector<SaleCondition> SaleCondition::GetManyByXml(const BXmlNodeIterator& nodes) {
    constexpr std::pair<const char*, bool SaleCondition::*> FLAGS[] = {
        {"isDuration", &SaleCondition::isLastTimeSince}, {"isExpiration", &SaleCondition::isExpiration},
        {"compareLess", &SaleCondition::compareLess},    {"compareMore", &SaleCondition::compareMore},
        {"reqExtraData", &SaleCondition::reqExtraData},  {"reqReset", &SaleCondition::reqReset},
    };
    // One slot for each id from 0 up to and including None. Ids without a node keep all flags
    // false.
    std::vector<SaleCondition> conditions(static_cast<size_t>(ConditionalID::None) + 1);
    for (const BXmlNode& node : nodes) {
        const int32_t id = Util::BXmlInt(node, "id", 0);
        // A bad id is logged and skipped, since it would index outside the vector. A node without
        // an id reads as 0 and fills slot 0.
        if (id < 0 || id >= std::ssize(conditions)) {
            DBG::Log("ERROR: There's an unaccounted for conditional id in configs!", DBG::ERROR, DBG::Main);
            continue;
        }
        SaleCondition condition;
        for (const auto& [attribute, flag] : FLAGS) condition.*flag = Util::BXmlBool(node, attribute, false);
        // Replaces the whole slot, so the last node with an id wins.
        conditions[static_cast<size_t>(id)] = condition;
    }
    return conditions;
}

const SaleCondition& SaleCondition::Get(ConditionalID condition) {
    static const SaleCondition NO_FLAGS;
    const auto& known = Main::gameConfig().saleConditions;
    const auto index = static_cast<size_t>(condition);
    // NO_FLAGS is static so that the returned reference outlives the call.
    return index < known.size() ? *known[index] : NO_FLAGS;
}

}  // namespace game
