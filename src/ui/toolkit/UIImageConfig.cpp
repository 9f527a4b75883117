#include "ui/toolkit/UIImageConfig.h"

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"

namespace game {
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
    return image ? *image : nullptr;
}

std::shared_ptr<const UIImageConfig> UIImageConfig::Get(TagEnum tag) {
    const std::string name(Tag::GetStringFromTag(tag));
    return name.empty() ? nullptr : Get(name);
}

}  // namespace game
