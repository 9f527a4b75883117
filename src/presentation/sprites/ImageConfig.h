#pragma once

#include <memory>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

struct BXmlNode;
struct BXmlNodeIterator;

// How the sprite of an image is made: a frame or a clip of a collection, or a template object.
struct ImageConfig {
    using Table = SmallerDictionary<std::string, std::shared_ptr<const ImageConfig>>;

    std::string id;
    TagEnum type{};  // animation, static_image or static_prefab
    std::string collection;
    std::string collectionId;

    static Table GetManyByXml(const BXmlNodeIterator& nodes);  // of several with one id the last counts
    static std::shared_ptr<const ImageConfig> GetByXml(const BXmlNode& node);
    static void Use(Table images);  // the configuration is loaded; before the entities, which look theirs up
    static std::shared_ptr<const ImageConfig> Get(const std::string& id);      // null for an unknown id
    static std::shared_ptr<const ImageConfig> Require(const std::string& id);  // the same, and logs an unknown one
};

}  // namespace game
