/*
 * Draws an entity's icon in one of two ways: as a single named picture, or as copies of the
 * sprites that the entity shows in the city. Both SetUISprite versions first destroy the copies of
 * the previous call, then bundle their arguments into an EntityIcon and ask IsDrawnAsInTheCity
 * which way to take. DrawCityIcon puts its copies into the caller's IconSprites, so the caller has
 * to pass the same list each time. When it produces nothing, the plain picture takes over.
 * FitUISprite comes after either way and shrinks the result to a given room.
 */
#include "ui/UtilEntityIcons.h"

#include <algorithm>
#include <map>

#include "app/Main.h"
#include "config/GlobalVars.h"
#include "config/Tag.h"
#include "core/DBG.h"
#include "engine/Pending.h"
#include "engine/ui/Image.h"
#include "player/PlayerModel.h"
#include "presentation/Display.h"
#include "presentation/DisplayConfig.h"
#include "presentation/ImageConfig.h"
#include "presentation/IsoBodyConfig.h"
#include "presentation/UtilSprites.h"
#include "ui/ExtensionsWidgets.h"
#include "ui/UIImageConfig.h"
#include "world/EntityConfig.h"
#include "world/EntityController.h"
#include "world/UtilItemKinds.h"
#include "world/UtilSpriteNames.h"

namespace game::Util {
namespace {

// The references point at the caller's objects, so an EntityIcon is made for one call and not
// kept. The config may be null here; IsDrawnAsInTheCity rules that out before DrawCityIcon reads
// it.
struct EntityIcon {
    engine::Image& sprite;
    engine::SceneObject& parent;
    IconSprites& clones;
    const EntityConfig* config;
    std::string kind;  // the tag's name
    float scale;
};

void DrawPlainIcon(const EntityIcon& icon, const std::string& imageId) {
    // An earlier call may have hidden this sprite in favour of copies, so it has to be switched on
    // again.
    icon.sprite.Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(&icon.sprite, imageId);
    icon.sprite.MakePixelPerfect(icon.scale);
}

// Besides choosing the way to draw, this guards DrawCityIcon, which reads config and displayConfig
// without a test of its own. A level 1 building keeps its plain picture, except that a
// citizen_home changes over once its owner reaches age 2.
bool IsDrawnAsInTheCity(const UIImageConfig* image, const EntityConfig* config, int level, int age) {
    if (!image || image->tkSpriteName.empty() || !GlobalVars::EnableKit2dUI || !config || !config->displayConfig)
        return false;
    return level >= 2 || (age >= 2 && config->HasTag(TagEnum::citizen_home));
}

// A wide kind has to fit where a house does.
float IconScaleFor(const EntityConfig& config, float scale) {
    constexpr float WIDEST_AT_FULL_SIZE = 3;
    if (!config.isoBodyConfig) return scale;
    // With a box.x of 5 and a padding of 1 the footprint is 6, so a scale of 1 becomes 1 * 3 / 6 =
    // 0.5. A footprint of exactly 3 keeps its scale, so there is no jump at the limit.
    const float footprint = config.isoBodyConfig->box.x + config.isoBodyConfig->touchExtraPadding;
    return footprint > WIDEST_AT_FULL_SIZE ? scale * WIDEST_AT_FULL_SIZE / footprint : scale;
}

// Returns null when the asset has no picture to show, and the caller then goes on with the next
// asset. Nothing is added to the scene before a frame has been found, so a null leaves no empty
// copy behind.
engine::Image* AddIconSprite(const EntityIcon& icon, const DisplayAssetConfig& asset, float scale) {
    const auto image = ImageConfig::Get(asset.assetName);
    if (image && image->collection == "effects") return nullptr;  // smoke doesn't stand still
    const engine::SpriteCollectionPtr sprites = image ? FindSprites(image->collection) : nullptr;
    const int clip = sprites ? sprites->FindClip(image->collectionId) : -1;
    // The id may name an animation or a single frame. An animation is tried first and stands still
    // on its first frame; -1 means that neither was found.
    const int frameId = clip >= 0 ? sprites->Clip(clip).frames.front()
                        : sprites ? sprites->FindFrame(image->collectionId)
                                  : -1;
    if (frameId < 0) return nullptr;
    const engine::SpriteFrame& frame = sprites->Frame(frameId);
    // The copy is made from the icon's own sprite object, which is why that object is still needed
    // even when the copies replace it on screen.
    engine::SceneObject* object = engine::AddChild(icon.parent, icon.sprite.Object());
    auto* clone = object->GetComponent<engine::Image>();
    clone->SetAtlas(std::make_shared<engine::Atlas>(engine::Atlas{image->collection, sprites}));
    clone->SetSpriteName(frame.name);
    clone->SetSize(frame.size * scale);
    clone->SetFlipped(asset.flipH);
    // The picture's own zero comes to the icon's place.
    const engine::Vector2 center = frame.area.Center() * scale;
    // Mirroring a picture also mirrors the offset of its center: a center at x = 4 goes to -4 when
    // flipped, while y stays as it is.
    object->SetLocalPosition({asset.flipH ? -center.x : center.x, center.y, 0});
    object->SetActive(true);
    // Being in this list is what lets the next SetUISprite call find the copy and destroy it.
    icon.clones.emplace_back(clone);
    return clone;
}

// The nearest sprite of the city is drawn last; those at one depth share a place.
void OrderIconSprites(const EntityIcon& icon, const std::map<float, std::vector<engine::Image*>>& byDepth) {
    // The map runs from the smallest z upwards, so the smallest gets the highest depth. With a
    // sprite depth of 10 and three different z values, the depths are 13, 12 and 11, all above the
    // icon's own sprite.
    int depth = icon.sprite.Depth() + static_cast<int>(byDepth.size());
    for (const auto& [z, clones] : byDepth) {
        for (engine::Image* clone : clones) clone->SetDepth(depth);
        --depth;
    }
}

// Returns whether at least one copy was made. A state without assets returns before anything has
// changed; assets that yield no copy leave the plain sprite hidden, which DrawPlainIcon undoes
// when the caller falls back on it.
bool DrawCityIcon(const EntityIcon& icon, const std::string& state) {
    const auto* assets = state.empty() ? nullptr : icon.config->displayConfig->states.Find(state);
    if (!assets || assets->empty()) return false;
    std::map<float, std::vector<engine::Image*>> byDepth;
    const float scale = IconScaleFor(*icon.config, icon.scale);
    for (const auto& asset : *assets) {
        // The splat on the ground is left out of an icon, unless the kind has the tag that asks
        // for it.
        const bool isGround = asset->layer == "OBJECT_SPLAT" && !icon.config->HasTag(TagEnum::show_kit2d_splat);
        if (asset->assetName.empty() || isGround) continue;
        if (engine::Image* clone = AddIconSprite(icon, *asset, scale))
            byDepth[Display::GetZFromConfig(*asset)].push_back(clone);
    }
    PENDING("icons as in the city: rotating guns, the parts of groups and garrisoned soldiers");
    OrderIconSprites(icon, byDepth);
    icon.sprite.Object().SetActive(false);
    icon.parent.SetActive(true);
    return !byDepth.empty();
}

// Never enlarges: a size of 200 by 100 in a room of 100 by 100 gives min(0.5, 1, 1) = 0.5, and a
// smaller picture gives 1. A size with a zero side also gives 1, which avoids dividing by zero.
float ScaleToFit(engine::Vector2 size, engine::Vector2 room) {
    return size.x > 0 && size.y > 0 ? std::min({room.x / size.x, room.y / size.y, 1.0f}) : 1;
}

void ForgetIconSprites(IconSprites& clones) {
    // The exchange empties the caller's list before the first object is destroyed, so the list
    // holds no destroyed copies afterwards. Entries that no longer refer to an image are skipped.
    for (const auto& clone : std::exchange(clones, {}))
        if (clone) clone->Object().Destroy();
}

}  // namespace

void SetUISprite(const EntityController& ec, engine::Image& iconSprite, engine::SceneObject& iconParent,
                 IconSprites& iconSprites, const UIImageConfig* imageNode, float scalefactor, bool forceSimulation) {
    ForgetIconSprites(iconSprites);
    const EntityConfig* config = EntityConfig::Get(ec.entityId);
    const EntityIcon icon{iconSprite, iconParent, iconSprites, config, Tag::GetStringFromTag(ec.entityId), scalefactor};
    const PlayerModel* owner = ec.pm;
    // An entity without an owner counts as age 1, so only its level can qualify it. The order of
    // the two conditions matters, because DrawCityIcon relies on the first one having passed.
    if (IsDrawnAsInTheCity(imageNode, config, ec.GetLevel(), owner ? owner->GetAge() : 1) &&
        DrawCityIcon(icon, ec.GetUIDisplayState(forceSimulation)))
        return;
    std::string imageId = icon.kind;
    CheckArtifactTokenSpriteName(imageId);
    DrawPlainIcon(icon, imageId);
}

// Draws a kind that need not exist as an entity, so the level comes from the caller and the age
// from the current player. The state is built from the level, as in "level_3" for 3, and a missing
// one is logged before the plain picture is used.
void SetUISprite(TagEnum entityId, int level, engine::Image& iconSprite, engine::SceneObject& iconParent,
                 IconSprites& iconSprites, const UIImageConfig* imageNode, float size) {
    ForgetIconSprites(iconSprites);
    const EntityConfig* config = EntityConfig::Get(entityId);
    const EntityIcon icon{iconSprite, iconParent, iconSprites, config, Tag::GetStringFromTag(entityId), size};
    const PlayerModel* player = Main::pm();
    if (IsDrawnAsInTheCity(imageNode, config, level, player ? player->GetAge() : 1)) {
        const std::string state = "level_" + std::to_string(level);
        if (DrawCityIcon(icon, state)) return;
        DBG::Log(
            "Unable to find DisplayAssetConfig for level {0} {1} with state: {2}. Will not use KIT2D for this sprite.",
            DBG::WARN, DBG::Main, level, icon.kind, state);
    }
    DrawPlainIcon(icon, icon.kind);
}

void FitUISprite(engine::Image& iconSprite, engine::SceneObject& iconParent, engine::Vector2 room) {
    iconSprite.SetSize(iconSprite.Size() * ScaleToFit(iconSprite.Size(), room));
    // The scale of an earlier fit would distort the measurement below, so it is reset first.
    iconParent.SetLocalScale(1);
    const engine::Bounds sprites = engine::WidgetBounds(iconParent);
    const float scale = ScaleToFit({sprites.Size().x, sprites.Size().y}, room);
    iconParent.SetLocalScale(scale);
    // The bounds were measured at scale 1, so their center has to be scaled too. A center at x =
    // 10 with a scale of 0.5 moves the parent by -5, which puts the middle of the group on the
    // place of the icon's sprite.
    iconParent.SetLocalPosition(iconSprite.Object().LocalPosition() - sprites.center * scale);
}

// Changes the string in place, and only when it contains "artifact".
void CheckArtifactTokenSpriteName(std::string& keyString) {
    if (keyString.find("artifact") != std::string::npos) keyString = GetArtifactTokenSpriteName(keyString);
}

std::string GetImageId(const std::string& keyString) {
    // These have one picture for all their levels.
    const TagEnum kind = Tag::GetTagFromString(keyString, true);
    if (!IsEventTroop(kind) && !IsTroopSpell(kind)) return keyString;
    const size_t end = keyString.find("_level");
    if (end == std::string::npos) DBG::Log("The image {0} names no level", DBG::WARN, DBG::Main, keyString);
    // Cuts from "_level" onwards, so a key like "name_level_2" becomes "name". Without that part,
    // end is npos and substr returns the whole key, so the warning is the only effect.
    return keyString.substr(0, end);
}

}  // namespace game::Util
