/*
 * Builds the sprite choices for the lookups of ConfigMgr: a path from a unit's art name, and a
 * clip name from action and direction. KnownSprites holds the one set of caches that these lookups
 * share.
 */
#include "presentation/sprites/SpriteLookups.h"

#include "config/tags/Tag.h"
#include "core/text/TextFormat.h"
#include "presentation/display/Display.h"
#include "world/entity/EntityController.h"

namespace game {

SpriteCaches& KnownSprites() {
    static SpriteCaches caches;
    return caches;
}

TagEnum FacingOf(const EntityController& entity) {
    return entity.display->GetCurrentDirectionName();
}

std::string UnitPath(std::string_view art) {
    if (art.empty()) return {};
    // "archer" becomes "Units/archer/animation", but "archer/boat" becomes "Units/archer/boat".
    return TextFormat::Format(art.find('/') == art.npos ? "Units/{0}/animation" : "Units/{0}", art);
}

ConfigMgr::Config ClipSprite(std::optional<std::string> path, std::string clip, bool mirrored) {
    return std::make_shared<const SpriteConfig>(
        SpriteConfig{SpriteType::Animated, std::move(path), std::move(clip), mirrored});
}

ConfigMgr::Config ActionSprite(std::optional<std::string> path, TagEnum action, TagEnum direction,
                               std::initializer_list<TagEnum> withoutDirection) {
    SpriteConfig facing;
    // GetDirection returns the suffix and also fills in facing, so it has to run before the mirror
    // flag is read below. That flag counts even for a clip without a suffix.
    const std::string suffix = ConfigMgr::GetDirection(direction, facing);
    const std::string& name = Tag::GetStringFromTag(action);
    return ClipSprite(std::move(path), IsOneOf(action, withoutDirection) ? name : name + "_" + suffix,
                      facing.ShouldFlipHorizontal);
}

}  // namespace game
