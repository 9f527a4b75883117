/*
 * Reads picture descriptions from XML into a table by id and looks them up in the game's
 * configuration. Entries are shared and constant; a lookup whose sprite name holds the age
 * placeholder answers with a copy filled in for the player's present age.
 */
#include "ui/toolkit/UIImageConfig.h"

#include <fmt/format.h>

#include <algorithm>
#include <string_view>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"

namespace game {
namespace {

// Placeholder for the player's age, for buildings whose picture depends on it.
constexpr std::string_view AGE = "{age}";

void PutAgeIn(std::string& name) {
    // Without a player, or with an age below 1, age 1 is used.
    const int age = Main::pm() ? std::max(Main::pm()->GetAge(), 1) : 1;
    // Replaces the first placeholder, with at least two digits: age 3 becomes "03".
    if (const size_t place = name.find(AGE); place != std::string::npos)
        name.replace(place, AGE.size(), fmt::format("{:02}", age));
}

}  // namespace

UIImageConfig::Table UIImageConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Table images;
    for (const BXmlNode& node : nodes) {
        auto image = GetByXml(node);
        images.Set(image->id, image);
    }
    return images;
}

std::shared_ptr<const UIImageConfig> UIImageConfig::GetByXml(const BXmlNode& node) {
    auto image = std::make_shared<UIImageConfig>();
    image->id = node.FindAttributeValue("id");
    image->collection = node.FindAttributeValue("collection");
    image->spriteName = node.FindAttributeValue("spriteName");
    image->tkSpriteName = node.FindAttributeValue("tkSpriteName");
    return image;
}

std::shared_ptr<const UIImageConfig> UIImageConfig::Get(const std::string& id) {
    const auto* image = Main::gameConfig().uiImages.Find(id);
    if (!image) return nullptr;
    if ((*image)->spriteName.find(AGE) == std::string::npos) return *image;
    // The table's entry keeps its placeholder, so a later call can fill in another age.
    auto ofAge = std::make_shared<UIImageConfig>(**image);
    PutAgeIn(ofAge->collection);
    PutAgeIn(ofAge->spriteName);
    return ofAge;
}

std::shared_ptr<const UIImageConfig> UIImageConfig::Get(TagEnum tag) {
    const std::string name(Tag::GetStringFromTag(tag));
    // A tag without a name gives null, without a lookup.
    return name.empty() ? nullptr : Get(name);
}

}  // namespace game
