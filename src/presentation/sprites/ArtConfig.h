#pragma once

#include <map>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "presentation/sprites/ConfigMgr.h"

namespace game {

struct BXmlNode;

// Which pictures the configuration gives a kind of unit by level and art set.
class ArtConfig {
  public:
    struct LevelConfig {
        SmallerDictionary<TagEnum, std::string> supportedNations;  // paths; MED is the one for all others
    };
    struct EntityArtData {
        TagEnum entityId{};
        std::map<int, LevelConfig> levels;
        SmallerDictionary<TagEnum, std::string> actionOverrides;  // whole names of clips
    };

    static ArtConfig GetManyByXml(const BXmlNode& artConfigs);  // logs duplicates; the last one counts
    static void Use(ArtConfig config);                          // the configuration is loaded
    static const ArtConfig& Current();

    ConfigMgr::Config SetupSpriteConfig(int level, TagEnum kind, TagEnum artSet, TagEnum action, TagEnum direction,
                                        SpriteType type = SpriteType::Animated) const;
    ConfigMgr::Config SetupAirSpriteConfig(int level, TagEnum kind, TagEnum artSet, TagEnum action, TagEnum direction,
                                           TagEnum bankDirection, SpriteType type = SpriteType::Animated) const;

    SmallerDictionary<TagEnum, EntityArtData> entityArts;

  private:
    ConfigMgr::Config Setup(int level, TagEnum kind, TagEnum artSet, TagEnum action, TagEnum direction,
                            const std::string& clipFormat, SpriteType type) const;
};

}  // namespace game
