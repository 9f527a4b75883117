/*
 * Reads image entries from XML and keeps one current table, which Use replaces as a whole and both
 * Get methods search. Until Use has been called the table is empty and Get finds nothing.
 */
#include "ui/UIImageConfig.h"

#include "config/BXmlNode.h"
#include "config/Tag.h"

namespace game {
namespace {

UIImageConfig::Table& CurrentUIImages() {
    // Made on first use, so it is ready however early it is asked for.
    static UIImageConfig::Table images;
    return images;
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

void UIImageConfig::Use(Table images) {
    CurrentUIImages() = std::move(images);
}

// Gives null for an unknown id. The shared pointer keeps an image alive after Use has replaced the
// table.
std::shared_ptr<const UIImageConfig> UIImageConfig::Get(const std::string& id) {
    const auto* image = CurrentUIImages().Find(id);
    return image ? *image : nullptr;
}

std::shared_ptr<const UIImageConfig> UIImageConfig::Get(TagEnum tag) {
    return Get(std::string(Tag::GetStringFromTag(tag)));
}

}  // namespace game
