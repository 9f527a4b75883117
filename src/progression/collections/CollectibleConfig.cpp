/*
 * Reads trade goods from the configuration and answers questions about them by tag. Whether a good
 * is original or national isn't stored with it but follows from its position in the list, so the
 * order of the configuration matters.
 */
#include "progression/collections/CollectibleConfig.h"

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"

namespace game {

CollectibleConfig CollectibleConfig::GetByXml(const BXmlNode& node) {
    CollectibleConfig good;
    good.tag = Util::BXmlTagEnumNoEdit(node, "id");
    good.nameID = Util::BXmlLocID(node, "name", "nameID", true);
    good.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    good.crownValue = Util::BXmlInt(node, "crownValue", 0);
    return good;
}

const CollectibleConfig* CollectibleConfig::Get(TagEnum tag) {
    return FindConfig(Main::gameConfig().collectibles, &CollectibleConfig::tag, tag);
}

bool CollectibleConfig::IsOriginalTradeGood(TagEnum tag) {
    const auto& goods = Main::gameConfig().collectibles;
    // The second bound covers a configuration with fewer goods than NumOriginalCollectibles.
    for (size_t i = 0; i < goods.size() && i < NumOriginalCollectibles; ++i)
        if (goods[i]->tag == tag) return true;
    return false;
}

std::vector<TagEnum> CollectibleConfig::GetTags(bool national) {
    std::vector<TagEnum> tags;
    // The comparison picks one group or the other, in the order of the configuration. Of 8 goods,
    // false returns the first 5 and true the last 3.
    for (const auto& good : Main::gameConfig().collectibles)
        if (IsOriginalTradeGood(good->tag) != national) tags.push_back(good->tag);
    return tags;
}

std::string CollectibleConfig::NameOf(TagEnum tag) {
    const CollectibleConfig* good = Get(tag);
    // An unknown tag is tolerated here, so messages can ask for a name without checking the good
    // first.
    return good ? good->GetDisplayName() : std::string();
}

std::string CollectibleConfig::GetDisplayName() const {
    return LocMgr::Get(nameID);
}

std::string CollectibleConfig::GetDescription() const {
    return LocMgr::Get(descriptionID);
}

}  // namespace game
