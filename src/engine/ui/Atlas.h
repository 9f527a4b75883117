#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>

#include "engine/graphics/SpriteCollection.h"

namespace engine {

// The pictures that widgets show by name.
struct Atlas {
    std::string name;
    SpriteCollectionPtr sprites;
    int refCount = 0;  // counted by whoever manages its memory

    const SpriteFrame* Find(std::string_view frame) const;  // missing: none
};
using AtlasPtr = std::shared_ptr<Atlas>;

namespace Atlases {
void Add(AtlasPtr atlas);
AtlasPtr Loaded(std::string_view name);              // may be missing
AtlasPtr Find(std::string_view name);                // asks the loader when it isn't known; may be missing
void AddAlias(std::string name, std::string frame);  // another name for a picture, in whichever atlas it is
AtlasPtr WithSprite(std::string_view frame);         // the first one added that has it; may be missing
void SetLoader(std::function<AtlasPtr(const std::string& name)> loader);
void Clear();
}  // namespace Atlases

// A picture that labels show inside a text as [name].
struct TextSymbol {
    AtlasPtr atlas;  // none: the first one that has the picture
    std::string frame;
    float scale = 1;  // of the line's height

    AtlasPtr FindAtlas() const { return atlas ? atlas : Atlases::WithSprite(frame); }
};
void RegisterTextSymbol(std::string name, TextSymbol symbol);
const TextSymbol* FindTextSymbol(std::string_view name);

}  // namespace engine
