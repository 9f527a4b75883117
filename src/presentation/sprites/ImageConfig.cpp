/*
 * Reads images from XML into a table by id and looks them up in the game configuration.
 * GetManyByXml only returns its table; Get finds those images once Use has stored it.
 */
#include "presentation/sprites/ImageConfig.h"

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"

namespace game {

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

void ImageConfig::Use(Table images) {
    // The whole table is replaced, not merged. Images handed out earlier live on, because their
    // holders share ownership.
    Main::gameConfig().images = std::move(images);
}

std::shared_ptr<const ImageConfig> ImageConfig::Get(const std::string& id) {
    const auto* image = Main::gameConfig().images.Find(id);
    return image ? *image : nullptr;
}

std::shared_ptr<const ImageConfig> ImageConfig::Require(const std::string& id) {
    auto image = Get(id);
    // A missing image is logged, but null is still returned, so callers must check.
    if (!image) DBG::Log("COULD NOT FIND {0} in config/images/image", DBG::SEVERE, DBG::System, id);
    return image;
}

}  // namespace game
