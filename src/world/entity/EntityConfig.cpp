/*
 * Reads the definitions of entity kinds from XML and gives access to the table in use. GetByXml
 * makes one definition and hands its controller component to InitHelpers, which fills one field
 * per helper. The finished table becomes current through Use, and Share looks kinds up in it. A
 * definition's helper plan is only made when first asked for.
 */
#include "world/entity/EntityConfig.h"

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/IsoBodyConfig.h"
#include "world/entity/ExtraXmlConfig.h"
#include "world/entity/HelperPlan.h"
#include "world/entity/HelperTypes.h"
#include "world/market/MarketDataHelperConfig.h"
#include "world/upgrades/UpgradeConfig.h"

namespace game {

// Constructor and destructor are defined here because the header only declares HelperPlan, and the
// unique_ptr needs the complete class to delete it.
EntityConfig::EntityConfig() = default;
EntityConfig::~EntityConfig() = default;

// Replaces the whole table. A definition from the old one lives on only while somebody shares it,
// so a plain pointer from Get must not be kept across this call.
void EntityConfig::Use(Table entities) {
    Main::gameConfig().entities = std::move(entities);
}

const EntityConfig::Table& EntityConfig::All() {
    return Main::gameConfig().entities;
}

std::shared_ptr<const EntityConfig> EntityConfig::Share(TagEnum kind) {
    const auto* found = All().Find(kind);
    return found ? *found : nullptr;
}

EntityConfig::Table EntityConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Table entities;
    for (const BXmlNode& node : nodes) {
        std::shared_ptr<const EntityConfig> entity = GetByXml(node);
        entities.Set(entity->tag, entity);
    }
    return entities;
}

std::shared_ptr<EntityConfig> EntityConfig::GetByXml(const BXmlNode& node) {
    auto entity = std::make_shared<EntityConfig>();
    entity->tag = Util::BXmlTagEnumNoEdit(node, "id");
    entity->displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    entity->displayNamePluralID = Util::BXmlLocID(node, "displayNamePlural", "displayNamePluralID", true);
    // Without a plural of its own a kind uses its singular name, so GetDisplayNamePlural needs no
    // fallback.
    if (entity->displayNamePluralID == LocID::NONE) entity->displayNamePluralID = entity->displayNameID;

    // Components of other types are passed over without a message.
    for (const BXmlNode& component : node.FindChild("components").FindChildren("component")) {
        const std::string_view type = component.FindAttributeValue("type");
        if (type == "Tag")
            entity->tagConfig = std::make_shared<const TagConfig>(component.FindChild("tags").FindChildren("tag"));
        else if (type == "ExtraXML")
            entity->extraXMLConfig = std::make_shared<const ExtraXmlConfig>(component);
        else if (type == "EntityController")
            entity->InitHelpers(component);
        else if (type == "I2" || type == "IsoBody")
            entity->isoBodyConfig = std::make_shared<const IsoBodyConfig>(component);
        else if (type == "Display")
            entity->displayConfig = std::make_shared<const DisplayConfig>(component);
    }
    // HasTag uses tagConfig without a null check, so an empty one must be in place before the
    // store check below calls it.
    if (!entity->tagConfig) {
        entity->tagConfig = std::make_shared<const TagConfig>(TagList());
        DBG::Log("EntityConfigError (Missing Tags):" + Tag::GetStringFromTag(entity->tag), DBG::WARN);
    }
    // Resources are spread over all stores, and those with the tag "storage" are saved.
    for (const TagEnum store : {TagEnum::gold_store, TagEnum::food_store, TagEnum::oil_store})
        if (entity->HasTag(store) && !entity->HasTag(TagEnum::storage))
            DBG::Log("{0} has the tag {1}: expected the tag storage, too, or it forgets what it holds", DBG::ERROR,
                     DBG::Main, entity->tag, store);
    return entity;
}

// Matches each child node by name against the list in HelperConfigs.inc and stores what the
// helper's reader returns. An unknown name is logged and skipped.
void EntityConfig::InitHelpers(const BXmlNode& component) {
    const auto read = []<class Config>(const BXmlNode& node, HelperConfigRef<Config>& field) {
        field.m_config = HELPER_CONFIG_READER<Config>(node);
    };
    for (const BXmlNode& node : component.Children()) {
        const std::string_view name = node.Name();
// The list expands to one such test per helper; the continue keeps a known node from reaching the
// error message after the list.
#define HELPER_CONFIG(nodeName, Class, field) \
    if (name == #nodeName) {                  \
        read(node, field);                    \
        continue;                             \
    }
#include "world/entity/HelperConfigs.inc"
#undef HELPER_CONFIG
        DBG::Log("<{0}>: there is no such helper", DBG::ERROR, DBG::World, name);
    }
    // Done after the loop, since the upgrade node may stand anywhere among the children. Without a
    // first level there is no market data.
    const UpgradeHelperConfig* upgrades = upgradeHelperConfig.Get();
    if (const UpgradeConfig* firstLevel = upgrades ? upgrades->TryGetUpgradeConfigLevel(1) : nullptr)
        InitMarketDataHelper({upgradeHelperConfig.m_config, firstLevel});  // shares ownership of all levels
}

void EntityConfig::InitMarketDataHelper(const std::shared_ptr<const UpgradeConfig>& firstLevel) {
    auto marketData = std::make_shared<MarketDataHelperConfig>();
    marketData->SetConfig(firstLevel);
    marketDataHelperConfig = std::move(marketData);
}

// The plan is built at the first call and kept, so moves counts only then. It is made from the
// fields as they are at that time, so the definition must be complete.
const HelperPlan& EntityConfig::GetHelperPlan(bool moves) const {
    if (!m_helperPlan) m_helperPlan = std::make_unique<const HelperPlan>(*this, moves);
    return *m_helperPlan;
}

}  // namespace game
