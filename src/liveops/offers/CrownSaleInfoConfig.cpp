/*
 * Builds a sale of extra crowns from a server record or from the XML configuration, and decides
 * whether the player may see it. Both readers key the percentages by package tag.
 */
#include "liveops/offers/CrownSaleInfoConfig.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"

namespace game {

CrownSaleInfoConfig CrownSaleInfoConfig::GetByServer(const JsonValue& record) {
    CrownSaleInfoConfig sale;
    if (record["end"].IsInteger()) sale.endDate = FromEpochMilliseconds(record["end"].ToLong());
    for (const auto& [product, percent] : record["crownInfo"].Entries())
        if (const TagEnum package = GlobalVars::GetCrownSalePackage(product); package != TagEnum::NULL_TAG)
            sale.crownSaleInfo.Set(package, percent.ToInt());
    return sale;
}

CrownSaleInfoConfig CrownSaleInfoConfig::GetByXml(const BXmlNode& node) {
    CrownSaleInfoConfig sale;
    sale.endDate = Util::BXmlDateTime(node, "endDate");
    for (const BXmlNode& package : node.FindChildren("config"))
        sale.crownSaleInfo.Set(GlobalVars::GetCrownSalePackage(Util::BXmlString(package, "iap", "")),
                               Util::BXmlInt(package, "percent", 0));
    return sale;
}

bool CrownSaleInfoConfig::CanSeeCrownInfoSale() const {
    // The player model is tested first because IsInFTUE is called through it. A sale with exactly
    // 1 second left still shows, one with half a second left doesn't.
    return Main::pm() && !Main::pm()->IsInFTUE() && endDate - Main::GetUnwarpedDateTime() >= std::chrono::seconds(1);
}

}  // namespace game
