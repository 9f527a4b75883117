/*
 * Reads image definitions from XML into a table by id, and looks them up in the table now in use.
 * GetManyByXml only builds a table; Get sees it once it has been handed to Use.
 */
#include "presentation/ImageConfig.h"

#include "config/BXmlNode.h"
#include "config/UtilBXml.h"

namespace game {

namespace {

ImageConfig::Table& CurrentImages() {
    static ImageConfig::Table images;
    return images;
}

}  // namespace

ImageConfig::Table ImageConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    Table images;
    for (const BXmlNode& node : nodes) {
        auto image = GetByXml(node);
        images.Set(image->id, image);
    }
    return images;
}

std::shared_ptr<const ImageConfig> ImageConfig::GetByXml(const BXmlNode& node) {
    auto image = std::make_shared<ImageConfig>();
    image->id = node.FindAttributeValue("id");
    image->type = Util::BXmlTagEnumNoEdit(node, "type");
    image->collection = node.FindAttributeValue("collection");
    image->collectionId = node.FindAttributeValue("collectionId");
    return image;
}

// Replaces the whole table. The returned reference is to the table in use, so its content changes
// with the next call.
const ImageConfig::Table& ImageConfig::Use(Table images) {
    return CurrentImages() = std::move(images);
}

// Null for an unknown id. The shared pointer keeps an image alive even after Use has replaced its
// table.
std::shared_ptr<const ImageConfig> ImageConfig::Get(const std::string& id) {
    const auto* image = CurrentImages().Find(id);
    return image ? *image : nullptr;
}

}  // namespace game
