/*
 * Reads the credits from the configuration: a node gives its year, with 0 as the fallback, and its
 * credits in the order of their nodes, while GetManyByXml leaves a run of such nodes to
 * ReadConfigs.
 */
#include "services/settings/CreditConfig.h"

#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"

namespace game {

CreditYearConfig CreditYearConfig::GetByXml(const BXmlNode& node) {
    CreditYearConfig year{.year = Util::BXmlInt(node, "value", 0)};
    for (const BXmlNode& credit : node.FindChildren("credit"))
        year.configs.push_back(
            {Util::BXmlString(credit, "name", ""), Util::BXmlLocID(credit, "title", "titleID", true)});
    return year;
}

std::vector<CreditYearConfig> CreditYearConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<CreditYearConfig>(nodes);
}

}  // namespace game
