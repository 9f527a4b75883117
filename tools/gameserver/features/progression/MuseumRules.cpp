/*
 * Turns the museum's XML into a single set of rules that is built once and then shared. The XML is
 * read along two paths: the game's own configuration classes take it through a BXmlDocument, while
 * legends, fragment stores and technologies are read from the pugixml tree. Both start from the
 * tree after its texts have been removed. The modifiers have to be there before the legends, which
 * look theirs up in them.
 */
#include "features/progression/MuseumRules.h"

#include <pugixml.hpp>
#include <sstream>

#include "Service.h"
#include "config/bxml/BXmlDocument.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "core/io/RVGUtil.h"
#include "features/GlobalSettings.h"

namespace gameserver {
namespace {

// Texts are the client's business.
void RemoveTexts(pugi::xml_node node) {
    for (pugi::xml_attribute attribute = node.first_attribute(); attribute;) {
        // The next attribute is taken first, because a removed one can't be asked for its
        // successor.
        const pugi::xml_attribute next = attribute.next_attribute();
        const std::string_view name = attribute.name();
        if (name.starts_with("displayName") || name.starts_with("description")) node.remove_attribute(attribute);
        attribute = next;
    }
    for (const pugi::xml_node child : node.children()) RemoveTexts(child);
}

// They are found, never crafted, and always the same.
void ReadLegends(pugi::xml_node category, MuseumRules& rules) {
    for (const pugi::xml_node region : category.children("region")) {
        for (const pugi::xml_node piece : region.children("artifact")) {
            game::Artifact legend;
            legend.category = game::ArtifactCategory::LEGENDARY;
            legend.region = game::RVGUtil::ParseEnumDefault(region.attribute("enum").value(), legend.region);
            legend.quality = game::ArtifactQuality::EXCEPTIONAL;
            legend.locId = piece.attribute("locId").as_int();
            legend.isPeace = std::string_view(piece.attribute("wing").value()) == "PEACE";
            // "3,17" gives two modifiers. They are looked up in rules.modifiers, so that has to be
            // filled by now.
            std::istringstream modifiers(piece.attribute("modifiers").value());
            for (std::string id; std::getline(modifiers, id, ',');) {
                bool isKnown = false;
                legend.modifiers.push_back(
                    game::ArtifactModifier::GetFromData(std::atoi(id.c_str()), 1, isKnown, rules.modifiers));
            }
            rules.legends.Add(piece.attribute("spriteName").value(), legend);
        }
    }
}

// Each level adds to those before it.
std::vector<MuseumRules::Store> ReadFragmentStores(pugi::xml_node museum) {
    std::vector<MuseumRules::Store> stores;
    const pugi::xml_node building =
        museum.find_node([](pugi::xml_node node) { return std::string_view(node.name()) == "upgradeHelper"; });
    for (const pugi::xml_node upgrade : building.children("upgrade")) {
        // Starts from the level before, so hourly amounts of 100 and 50 give stores of 100 and
        // 150. The first upgrade is entry 0.
        MuseumRules::Store store = stores.empty() ? MuseumRules::Store() : stores.back();
        const auto amountOf = [&](const char* stat) {
            // A missing delta reads as 0, so the level keeps the values of the one before.
            return upgrade.child("nonPersistentItemDeltas")
                .find_child_by_attribute("name", stat)
                .attribute("amount")
                .as_llong();
        };
        store.perHour += amountOf("MAX_GOLD_RATE");
        store.most += amountOf("MAX_MUSEUM_FRAGMENT");
        stores.push_back(store);
    }
    return stores;
}

void ReadTechnologies(pugi::xml_node technologies, MuseumRules& rules) {
    for (const pugi::xml_node technology : technologies.children("tech")) {
        // A technology gets an entry even if none of its deltas counts. Deltas whose name yields
        // no tag are left out.
        auto& bonuses = rules.technologies.GetOrAdd(technology.attribute("id").value());
        for (const pugi::xml_node delta : technology.child("nonPersistentPlayerDeltas").children("delta")) {
            const game::TagEnum stat = game::Tag::GetTagFromString(delta.attribute("name").value(), true);
            if (stat != game::TagEnum::NULL_TAG) bonuses.emplace_back(stat, delta.attribute("amount").as_int());
        }
    }
}

MuseumRules ReadMuseumRules() {
    pugi::xml_document xml;
    const std::string_view text = MuseumXml();
    xml.load_buffer(text.data(), text.size());
    // Has to come before document.Load, which then takes over a tree without texts.
    RemoveTexts(xml);
    const pugi::xml_node museum = xml.child("museum");
    const auto setting = [](const char* name) { return static_cast<int32_t>(GlobalSettings::Number(name)); };
    game::BXmlDocument document;
    document.Load(xml);
    const game::BXmlNode root = document.Root();

    MuseumRules rules;
    const game::BXmlNode crafting = root.FindChild("artifactCrafting");
    rules.leveling = game::ArtifactLevelingConfig::GetByXml(root.FindChild("artifactLeveling"));
    rules.crafting = game::ArtifactCraftingConfig::GetByXml(crafting);
    rules.exhibitions = game::MuseumExhibitionsConfig::GetByXml(root.FindChild("museumExhibitions"));
    rules.upgrades = game::ArtifactUpgradingConfig::GetManyByXml(
        root.FindChild("artifactUpgrading").FindChild("qualities").FindChildren("quality"));
    // The file's order is kept: DrawQuality walks it and falls back to the last one.
    for (const game::BXmlNode& quality : crafting.FindChild("qualities").FindChildren("quality"))
        rules.qualities.emplace_back(game::Util::BXmlEnum(quality, "enum", game::ArtifactQuality::STANDARD),
                                     game::Util::BXmlDouble(quality, "chance", 0));
    const game::BXmlNode modifiers = root.FindChild("artifactModifiers");
    rules.modifiers = game::ArtifactModifierConfig::GetManyByXml(modifiers.FindChildren("modifier"));
    for (const game::BXmlNode& modifier : modifiers.FindChildren("modifier")) {
        // Only "PEACE" is peace; any other value counts as war.
        const bool isPeace = modifier.FindAttributeValue("wing") == "PEACE";
        (isPeace ? rules.peaceModifiers : rules.warModifiers).push_back(game::Util::BXmlInt(modifier, "modifierId", 0));
    }
    const auto display = game::ArtifactDisplayConfig::GetByXml(root.FindChild("artifactDisplayConfig"));
    // DrawOne gives each entry the same chance, so a category with more artifacts comes up more
    // often: 30 of 100 entries are drawn about 30 times in 100.
    for (const auto& [locId, piece] : display.artifacts) rules.pieces.emplace_back(piece.category, locId);
    // If the category is missing, pugixml gives an empty node and no legends are read.
    ReadLegends(museum.child("artifactDisplayConfig").child("artifacts").find_child_by_attribute("enum", "LEGENDARY"),
                rules);
    rules.fragments = ReadFragmentStores(museum.child("entity"));
    for (const pugi::xml_node list : museum.children("parentContainer")) ReadTechnologies(list, rules);
    rules.mostPlaces = setting("MaxArtifactInventoryCap");
    rules.currencyLimit = setting("CurrencyOverflowLimit");
    rules.freeCancelSeconds = setting("FREE_CANCEL_BUFFER");
    rules.videos = setting("VideoRewardArtifactWatchAmount");
    rules.videoPeriod = setting("VideoRewardArtifactRefreshTime");
    rules.discountPause = setting("ArtifactDiscountCooldownSeconds");
    return rules;
}

}  // namespace

const MuseumRules& MuseumRules::Get() {
    // A static local is initialized once, on the first call, even with several threads. The
    // reference stays good, and configuration that changes later isn't picked up until a restart.
    static const MuseumRules s_rules = ReadMuseumRules();
    return s_rules;
}

std::vector<std::pair<game::TagEnum, int32_t>> MuseumRules::UpgradeCosts(Quality quality) const {
    const auto* found = upgrades.Find(quality);
    if (!found) return {};
    const game::ArtifactUpgradingConfig& upgrade = **found;
    // The supplies are always listed, the rare currencies only if they have a tag: a shardCost of
    // 100 with a rareType at 5 and no rareType2 gives two entries. An empty list doesn't mean
    // free, but that no upgrade exists.
    std::vector<std::pair<game::TagEnum, int32_t>> costs = {{game::TagEnum::ARTIFACT_SUPPLIES, upgrade.shardCost}};
    if (upgrade.rareType != game::TagEnum::NULL_TAG) costs.emplace_back(upgrade.rareType, upgrade.rareCost);
    if (upgrade.rareType2 != game::TagEnum::NULL_TAG) costs.emplace_back(upgrade.rareType2, upgrade.rareCost2);
    return costs;
}

}  // namespace gameserver
