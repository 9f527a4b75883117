/*
 * Reads the art configuration from XML into a table by kind of unit and turns entries of that
 * table into sprite configurations. Use puts a loaded table into the game configuration, where
 * Current finds it, and then drops the sprites built so far. Both public sprite methods hand Setup
 * a clip name format, and Setup settles the folder, the mirroring and the clip. Gaps in the data
 * are logged while reading, and a lookup still returns a configuration, if need be with an empty
 * path.
 */
#include "presentation/sprites/ArtConfig.h"

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/text/TextFormat.h"

namespace game {

namespace {

ArtConfig::LevelConfig ReadArtOfLevel(const BXmlNode& node, TagEnum kind, int level) {
    ArtConfig::LevelConfig art;
    for (const BXmlNode& nation : node.FindChildren("nation")) {
        const TagEnum artSet = Util::BXmlTagEnumNoEdit(nation, "tag");
        // Tested before Set, because afterwards the art set would be found in any case.
        if (art.supportedNations.ContainsKey(artSet))
            DBG::Log("The art of {0} has {1} twice at level {2}", DBG::ERROR, DBG::System, kind, artSet, level);
        art.supportedNations.Set(artSet, std::string(nation.FindAttributeValue("path")));
    }
    // SpritePath falls back to MED, so without it each art set that the level doesn't list ends
    // with an empty path.
    if (!art.supportedNations.ContainsKey(TagEnum::MED))
        DBG::Log("The art of {0} has no path for MED at level {1}", DBG::ERROR, DBG::System, kind, level);
    return art;
}

ArtConfig::EntityArtData ReadEntityArt(const BXmlNode& node) {
    ArtConfig::EntityArtData art;
    art.entityId = Util::BXmlTagEnumNoEdit(node, "entityId");
    for (const BXmlNode& action : node.FindChildren("action"))
        art.actionOverrides.Set(Util::BXmlTagEnumNoEdit(action, "tag"),
                                std::string(action.FindAttributeValue("animationName")));
    for (const BXmlNode& levelNode : node.FindChildren("level")) {
        const int level = Util::BXmlInt(levelNode, "level", 0);
        // The second value is false if the level was there already; by then the later node has
        // replaced the earlier one.
        if (!art.levels.insert_or_assign(level, ReadArtOfLevel(levelNode, art.entityId, level)).second)
            DBG::Log("The art of {0} has level {1} twice", DBG::ERROR, DBG::System, art.entityId, level);
    }
    if (art.levels.empty()) DBG::Log("The art of {0} has no levels", DBG::ERROR, DBG::System, art.entityId);
    return art;
}

// A level without pictures of its own uses those of the highest level.
std::string SpritePath(const ArtConfig::EntityArtData& art, int level, TagEnum artSet) {
    // The step below dereferences rbegin, which needs at least one level.
    if (art.levels.empty()) return {};
    const auto own = art.levels.find(level);
    // The map is sorted, so rbegin is the highest level: with levels 1, 2 and 5, a request for 3
    // takes the paths of 5. A level that exists but lacks the art set stays with its own MED path.
    const auto& paths = (own == art.levels.end() ? *art.levels.rbegin() : *own).second.supportedNations;
    const std::string* path = paths.Find(artSet);
    if (!path) path = paths.Find(TagEnum::MED);
    return path ? *path : std::string();
}

}  // namespace

void ArtConfig::Use(ArtConfig config) {
    // The table is replaced before the known sprites are forgotten, so that those built next read
    // the new one.
    Main::gameConfig().artConfigs = std::make_shared<const ArtConfig>(std::move(config));
    ConfigMgr::StaticInit();
}

const ArtConfig& ArtConfig::Current() {
    // Stands in until a table is loaded; lookups then log a missing kind instead of dereferencing
    // null.
    static const ArtConfig NONE;
    const auto& config = Main::gameConfig().artConfigs;
    return config ? *config : NONE;
}

ArtConfig ArtConfig::GetManyByXml(const BXmlNode& artConfigs) {
    ArtConfig config;
    for (const BXmlNode& node : artConfigs.FindChildren("artConfig")) {
        EntityArtData art = ReadEntityArt(node);
        const TagEnum kind = art.entityId;
        config.entityArts.Set(kind, std::move(art));
    }
    return config;
}

ConfigMgr::Config ArtConfig::Setup(int level, TagEnum kind, TagEnum artSet, TagEnum action, TagEnum direction,
                                   const std::string& clipFormat, SpriteType type) const {
    auto config = std::make_shared<SpriteConfig>();
    config->Type = type;
    const EntityArtData* art = entityArts.Find(kind);
    config->Path = art ? SpritePath(*art, level, artSet) : std::string();
    if (!art) {
        DBG::Log("[ArtConfig] Missing entity ({0}) art config.  Did you add to artConfig.xml?", DBG::ERROR, DBG::System,
                 kind);
        // An unknown kind yields a configuration with its type but no path or clip, not null.
        return config;
    }
    // Needed even where an override ignores the suffix, since this call also sets the mirroring.
    const std::string suffix = ConfigMgr::GetDirection(direction, *config);
    const std::string* own = art->actionOverrides.Find(action);
    config->Animation = own ? *own : TextFormat::Format(clipFormat, suffix);
    return config;
}

ConfigMgr::Config ArtConfig::SetupSpriteConfig(int level, TagEnum kind, TagEnum artSet, TagEnum action,
                                               TagEnum direction, SpriteType type) const {
    // The {0} stays open here and Setup fills it with the direction's suffix.
    return Setup(level, kind, artSet, action, direction, Tag::GetStringFromTag(action) + "_{0}", type);
}

ConfigMgr::Config ArtConfig::SetupAirSpriteConfig(int level, TagEnum kind, TagEnum artSet, TagEnum action,
                                                  TagEnum direction, TagEnum bankDirection, SpriteType type) const {
    return Setup(level, kind, artSet, action, direction, ConfigMgr::GetAirUnitAnimationFormat(action, bankDirection),
                 type);
}

}  // namespace game
