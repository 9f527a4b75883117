/*
 * Reads nation definitions from XML and answers questions about them, mainly which prefix the
 * names of pictures get. For a prefix, nation and age are taken from an entity or from the home
 * player and bundled in a Belonging, which then decides between the common prefix and the one in
 * the nation's definition. Definitions are looked up in the game config by tag, and the lookups
 * here answer a missing one with an empty text, zero or a general default.
 */
#include "player/nations/NationConfig.h"

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/FindConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"

namespace game {

namespace {

struct Belonging {
    // These defaults also stand in for a missing home player. At age 1 the common prefix doesn't
    // apply, so Prefix goes to the definition of DEFAULT.
    TagEnum nation = TagEnum::DEFAULT;
    int age = 1;

    // True if the pictures show an age but no nation.
    bool IsCommon() const {
        return age >= NationConfig::FIRST_AGE && (nation == TagEnum::NULL_TAG || nation == TagEnum::DEFAULT);
    }
    // Takes the field as a member pointer, so troops and buildings share one rule. The age test
    // comes first: without a nation, age 4 gives "m" for either field, while age 3 gives whatever
    // the definition of DEFAULT holds.
    std::string Prefix(std::string NationConfig::*field) const {
        if (IsCommon()) return "m";
        const NationConfig* config = NationConfig::Get(nation);
        return config ? config->*field : std::string();
    }
};

Belonging Of(const EntityController& entity) {
    return {entity.GetNation(), entity.GetAge()};
}

Belonging OfHomePlayer() {
    const PlayerModel* player = Main::pm();
    return player ? Belonging{player->GetNation(), player->GetAge()} : Belonging{};
}

std::string TextOf(LocID id) {
    return id == LocID::NONE ? std::string() : LocMgr::Get(id);
}

}  // namespace

NationConfig NationConfig::GetByXml(const BXmlNode& node) {
    NationConfig config;
    config.id = Util::BXmlTagEnumNoEdit(node, "id");
    config.displayNameID = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    config.descriptionID = Util::BXmlLocID(node, "description", "descriptionID", true);
    config.shortDescID = Util::BXmlLocID(node, "shortDesc", "shortDescID", true);
    config.unitBonusDescID = Util::BXmlLocID(node, "unitBonusDesc", "unitBonusDescID", true);
    config.artprefix = Util::BXmlString(node, "artprefix", "");
    config.buildingartprefix = Util::BXmlString(node, "buildingartprefix", "");
    config.nonPersistentPlayerDeltas =
        DeltaConfig::GetManyByXml(node.FindChild("nonPersistentPlayerDeltas").FindChildren("delta"));
    const BXmlNode troops = node.FindChild("bonusTroops");
    config.bonusTroops = DeltaConfig::Get(Util::BXmlTagEnumNoEdit(troops, "type"), Util::BXmlInt(troops, "amount", 0));
    config.uniqueUnit = Util::BXmlTagEnum(node, "uniqueUnit", TagEnum::NULL_TAG);
    // NULL_TAG marks a nation without a defender of its own; GetUniqueDefender tests for it.
    config.uniqueDefender = Util::BXmlTagEnum(node, "uniqueDefender", TagEnum::NULL_TAG);
    return config;
}

std::vector<NationConfig> NationConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadConfigs<NationConfig>(nodes);
}

const NationConfig* NationConfig::Get(TagEnum nation) {
    return FindConfig(Main::gameConfig().nations, &NationConfig::id, nation);
}

std::string NationConfig::GetDisplayName(TagEnum nation) {
    const NationConfig* config = Get(nation);
    return config ? TextOf(config->displayNameID) : std::string();
}

std::string NationConfig::GetShortDesc() const {
    return TextOf(shortDescID);
}
std::string NationConfig::GetDescription() const {
    return TextOf(descriptionID);
}
std::string NationConfig::GetUnitBonusDesc() const {
    return TextOf(unitBonusDescID);
}

std::string NationConfig::GetArtSetPrefix(const EntityController& entity) {
    const Belonging owner = Of(entity);
    // Korean citizens are drawn with the prefix of their nation's buildings; other entities use
    // that of the troops.
    const bool looksLikeBuildings = owner.nation == TagEnum::KOREA && entity.HasTag(TagEnum::citizen);
    return owner.Prefix(looksLikeBuildings ? &NationConfig::buildingartprefix : &NationConfig::artprefix);
}

std::string NationConfig::GetArtSetPrefix() {
    return OfHomePlayer().Prefix(&NationConfig::artprefix);
}

std::string NationConfig::GetBuildingArtSetPrefix(const EntityController& entity) {
    return Of(entity).Prefix(&NationConfig::buildingartprefix);
}

std::string NationConfig::GetBuildingArtSetPrefix(bool nextAge) {
    Belonging owner = OfHomePlayer();
    // Changes only the local copy, to tell how buildings will look after the next age. A player
    // without a nation at age 3 is treated as age 4 here and gets "m".
    if (nextAge) ++owner.age;
    return owner.Prefix(&NationConfig::buildingartprefix);
}

std::string NationConfig::GetStateName(const EntityController& building, const std::string& state) {
    const std::string prefix = GetBuildingArtSetPrefix(building);
    if (prefix.empty()) return state;
    std::string own = prefix + "_" + state;
    // With prefix "m" and state "idle" this looks for "m_idle". A building that has no display, or
    // whose display lacks that state, keeps the plain name, so callers can pass any state.
    return building.display && building.display->HasState(own) ? own : state;
}

TagEnum NationConfig::GetUniqueDefender(TagEnum nation) {
    const NationConfig* config = Get(nation);
    // An unknown nation and one without its own defender both get the general one.
    return config && config->uniqueDefender != TagEnum::NULL_TAG ? config->uniqueDefender
                                                                 : TagEnum::defender_unique_soldier;
}

int32_t NationConfig::GetNationPowerBonusAmount(TagEnum nation, TagEnum bonus) {
    if (const NationConfig* config = Get(nation))
        for (const DeltaConfig& delta : config->nonPersistentPlayerDeltas)
            if (delta.tag == bonus) return delta.amount;
    // Reached for an unknown nation as well as for one without this bonus. If several deltas carry
    // the same tag, only the first counts.
    return 0;
}

}  // namespace game
