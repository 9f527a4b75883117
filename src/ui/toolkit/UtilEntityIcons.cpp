/*
 * Draws the picture of an entity, or of a kind at a level, into a slot. Both forms of SetUISprite
 * first destroy the copies left by the previous call, then gather the slot and its settings in an
 * EntityIcon and, if settings and level allow, try DrawCityIcon. That collects copies by depth in
 * an IconLayers map, orders them, hides iconSprite and shows iconParent. Otherwise DrawPlainIcon
 * puts a single picture on iconSprite. FitUISprite measures what is already there, so it has to
 * come after SetUISprite.
 */
#include "ui/toolkit/UtilEntityIcons.h"

#include <algorithm>
#include <map>
#include <optional>
#include <utility>

#include "app/Main.h"
#include "battle/defences/RotatingShooterHelperConfig.h"
#include "config/settings/PresentationSettings.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "engine/ui/Image.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/IsoBodyConfig.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/TKUIScaleHelper.h"
#include "presentation/sprites/ConfigMgr.h"
#include "presentation/sprites/ConvertedUISprite.h"
#include "presentation/sprites/ImageConfig.h"
#include "presentation/sprites/SpriteConfig.h"
#include "presentation/sprites/SpriteConversionMgr.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "ui/manager/WinMgrOpenings.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIImageConfig.h"
#include "ui/toolkit/UtilEntityStates.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/rules/UtilItemKinds.h"
#include "world/rules/UtilSpriteNames.h"

namespace game::Util {
namespace {

// What the helpers need for one drawing. It holds references to the caller's objects, so it must
// not outlive the call. A copy of it still fills the same clones vector.
struct EntityIcon {
    engine::Image& sprite;
    engine::SceneObject& parent;
    IconSprites& clones;
    // Can be null. Code past IsDrawnAsInTheCity may use it freely, as that test rules null out.
    const EntityConfig* config;
    std::string kind;  // the tag's name
    float scale;
    std::optional<engine::Vector2> offset = {};  // in cells; replaces the sprites' own places
    bool showsGround = true;
    std::optional<int> turretLevel = {};  // of a building that shows one
};
using IconLayers = std::map<float, std::vector<engine::Image*>>;  // by depth in the city

// Switches the image on first, because an earlier DrawCityIcon may have hidden it in the same
// slot.
void DrawPlainIcon(const EntityIcon& icon, const std::string& imageId) {
    icon.sprite.Object().SetActive(true);
    Extensions::SetUISpriteNameUsingXmlId(&icon.sprite, imageId);
    icon.sprite.MakePixelPerfect(icon.scale);
}

// A true result also promises that config and its displayConfig exist, which DrawCityIcon relies
// on. Level 1 keeps the plain picture, except for homes from age 2 on: a citizen_home of level 1
// is drawn from city sprites at age 2, but not at age 1.
bool IsDrawnAsInTheCity(const UIImageConfig* image, const EntityConfig* config, int level, int age) {
    if (!image || image->tkSpriteName.empty() || !GlobalVars::EnableKit2dUI || !config || !config->displayConfig)
        return false;
    return level >= 2 || (age >= 2 && config->HasTag(TagEnum::citizen_home));
}

// A wide kind has to fit where a house does.
float IconScaleFor(const EntityConfig& config, float scale) {
    constexpr float WIDEST_AT_FULL_SIZE = 3;
    if (!config.isoBodyConfig) return scale;
    const float footprint = config.isoBodyConfig->box.x + config.isoBodyConfig->touchExtraPadding;
    // A box of 3.5 with a padding of 0.5 gives a footprint of 4, so a scale of 1 becomes 0.75. Up
    // to 3 the scale stays as it is.
    return footprint > WIDEST_AT_FULL_SIZE ? scale * WIDEST_AT_FULL_SIZE / footprint : scale;
}

// Adds an image, or the sprite of a configuration, at a place of the ground.
void AddIconSprite(const EntityIcon& icon, const auto& picture, bool isFlipped, engine::Vector3 isoPlace, float z,
                   IconLayers& layers) {
    engine::SceneObject* object = engine::SceneObject::Create(icon.sprite.Object().Name(), &icon.parent);
    auto* clone = object->AddComponent<ConvertedUISprite>();
    clone->UsesKitMesh(true);
    // Without a picture the new object goes at once, before it enters clones or layers. Empty
    // layers therefore mean that nothing was drawn.
    if (!SpriteConversionMgr::GetUISprite(picture, *clone)) return object->DestroyNow();
    clone->SetColor(icon.sprite.GetColor());
    object->SetLayer(icon.sprite.Object().Layer());
    // A negative width mirrors the sprite around its own origin; its place is not mirrored.
    object->SetLocalScale({isFlipped ? -icon.scale : icon.scale, icon.scale, 1});
    // The place shrinks by the same factor as the sprite, or the pieces would drift apart at
    // scales other than 1.
    object->SetLocalPosition(IsoTransform::iso2Screen(isoPlace).XY() * icon.scale);
    icon.clones.emplace_back(clone);
    layers[z].push_back(clone);
}

void AddIconAssets(const EntityIcon& icon, const DisplayConfig::Assets& assets, engine::Vector3 isoPlace,
                   IconLayers& layers) {
    // The offset takes the place of the part's position, but the asset's own offset is still added
    // below.
    if (icon.offset) isoPlace = *icon.offset;
    for (const auto& asset : assets) {
        const auto image = asset ? ImageConfig::Get(asset->assetName) : nullptr;
        if (!image || image->collection == "effects") continue;  // smoke doesn't stand still
        if (asset->layer == "OBJECT_SPLAT" && !icon.showsGround) continue;
        // The depth comes from the asset's configuration, not from where the part stands.
        AddIconSprite(icon, asset->assetName, asset->flipH, isoPlace + asset->offset, Display::GetZFromConfig(*asset),
                      layers);
    }
}

// Unlike for assets, the icon's offset is added to the soldier's place, so several soldiers stay
// apart. The depth is the z of the place before that shift.
void AddIconSoldier(const EntityIcon& icon, const SpriteConfig* soldier, engine::Vector3 isoPlace, IconLayers& layers) {
    if (!soldier) return;
    const engine::Vector3 moved = isoPlace + engine::Vector3(icon.offset.value_or(engine::Vector2()));
    AddIconSprite(icon, *soldier, soldier->ShouldFlipHorizontal, moved, isoPlace.z, layers);
}

// Needs a config with a rotatingShooterHelperConfig, so turretLevel may be set only for such
// kinds.
void AddIconTurret(const EntityIcon& icon, int level, IconLayers& layers) {
    // Layers with a smaller z than this end up in front of the turret, those with a larger one
    // behind it.
    constexpr float TURRET_Z = 370;
    const RotatingShooterHelperConfig& shooter = *icon.config->rotatingShooterHelperConfig;
    const auto turret =
        ConfigMgr::GetRotatingShooterSpriteConfig(icon.config->tag, level, TagEnum::idle, TagEnum::sw, &shooter);
    AddIconSprite(icon, *turret, turret->ShouldFlipHorizontal, shooter.GetSourceOffset(level), TURRET_Z, layers);
}

// Orders the sprites by their depth in the city, the nearest on top. Pieces of road keep the order in which they were
// laid.
void OrderIconSprites(const EntityIcon& icon, const IconLayers& layers) {
    // The map runs from the smallest z up, and the smallest gets the highest depth. With
    // iconSprite at 10 and layers at z 100, 200 and 370, the depths are 13, 12 and 11. Sprites of
    // equal z share a depth.
    int depth = icon.sprite.Depth() + static_cast<int>(layers.size());
    for (const auto& [z, clones] : layers) {
        for (engine::Image* clone : clones) clone->SetDepth(depth);
        --depth;
    }
    if (icon.config->tag != TagEnum::road) return;
    // Replaces the depths given above. Four pieces over a base of 10 get 13, 12, 11 and 10, so the
    // piece laid first lies on top.
    depth = icon.sprite.Depth() + static_cast<int>(icon.clones.size());
    for (const auto& clone : icon.clones) clone->SetDepth(--depth);
}

// Returns false before it touches iconSprite or iconParent, so the caller can still draw the plain
// picture. The icon is passed by value: the reduced scale set here doesn't reach that fallback.
bool DrawCityIcon(EntityIcon icon, const std::string& state, const EntityController::PartDisplays& parts,
                  const EntityController::SoldierDisplays& soldiers) {
    const auto* assets = state.empty() ? nullptr : icon.config->displayConfig->states.Find(state);
    // Parts, turret and soldiers are additions to the main state; without assets for that state
    // they aren't drawn either.
    if (!assets || assets->empty()) return false;
    icon.scale = IconScaleFor(*icon.config, icon.scale);
    IconLayers layers;
    AddIconAssets(icon, *assets, {}, layers);
    if (icon.turretLevel) AddIconTurret(icon, *icon.turretLevel, layers);
    for (const auto& [place, partAssets] : parts) AddIconAssets(icon, partAssets, place, layers);
    for (const auto& [place, soldier] : soldiers) AddIconSoldier(icon, soldier.get(), place, layers);
    // Happens when the assets were skipped as effects or ground, or their images weren't found.
    if (layers.empty()) return false;
    OrderIconSprites(icon, layers);
    icon.sprite.Object().SetActive(false);
    icon.parent.SetActive(true);
    return true;
}

float ScaleToFit(engine::Vector2 size, engine::Vector2 room) {
    // A size of 200 by 100 in a room of 100 by 100 gives 0.5; one of 50 by 50 stays at 1. A size
    // of zero also gives 1, which avoids a division by zero.
    return size.x > 0 && size.y > 0 ? std::min({room.x / size.x, room.y / size.y, 1.0f}) : 1;
}

void ForgetIconSprites(IconSprites& clones) {
    // The caller's vector is emptied before the objects are destroyed, so it is ready for new
    // copies.
    for (const auto& clone : std::exchange(clones, {}))
        if (clone) clone->Object().Destroy();
}

}  // namespace

void SetUISprite(EntityController& ec, engine::Image& iconSprite, engine::SceneObject& iconParent,
                 IconSprites& iconSprites, const UIImageConfig* imageNode, float scalefactor, bool forceSimulation,
                 int ageOffset) {
    ForgetIconSprites(iconSprites);
    const EntityConfig* config = EntityConfig::Get(ec.entityId);
    EntityIcon icon{iconSprite, iconParent, iconSprites, config, Tag::GetStringFromTag(ec.entityId), scalefactor};
    if (ec.UsesTKUIOffsets()) icon.offset = ec.GetTKUIOffsets();
    // The offset raises the turret's level alone; the building's state still follows the entity's
    // real level.
    if (ec.IsRotatingShooter()) icon.turretLevel = ec.GetLevel() + ageOffset;
    const PlayerModel* owner = ec.pm;
    // Without an owner the age counts as 1, so a home of level 1 keeps its plain picture.
    const bool isFromCity = IsDrawnAsInTheCity(imageNode, config, ec.GetLevel(), owner ? owner->GetAge() : 1);
    if (isFromCity && DrawCityIcon(icon, ec.GetUIDisplayState(forceSimulation), ec.GetGroupUIDisplays(forceSimulation),
                                   ec.GetGarrisonedSoldierUIDisplays()))
        return;
    std::string imageId = icon.kind;
    // Marks the plain picture of a building whose turret depends on a technology. The suffix is
    // left out if city sprites were allowed but DrawCityIcon drew nothing.
    if (!isFromCity && icon.turretLevel && config->rotatingShooterHelperConfig->requiresTech != TagEnum::NULL_TAG)
        imageId += "_cannon";
    CheckArtifactTokenSpriteName(imageId);
    DrawPlainIcon(icon, imageId);
}

void SetUISprite(TagEnum entityId, int level, engine::Image& iconSprite, engine::SceneObject& iconParent,
                 IconSprites& iconSprites, const UIImageConfig* imageNode, float size) {
    ForgetIconSprites(iconSprites);
    const EntityConfig* config = EntityConfig::Get(entityId);
    EntityIcon icon{iconSprite, iconParent, iconSprites, config, Tag::GetStringFromTag(entityId), size};
    const PlayerModel* player = Main::pm();
    if (IsDrawnAsInTheCity(imageNode, config, level, player ? player->GetAge() : 1)) {
        const TKUIScaleHelperConfig* scales = config->tkUIScaleHelperConfig.Get();
        if (scales && scales->useOffsets) icon.offset = scales->offsets;
        // Here the ground is hidden unless the kind's tag asks for it, whereas the form for an
        // entity leaves it on.
        icon.showsGround = config->HasTag(TagEnum::show_kit2d_splat);
        const std::string state = GetEntityDisplayState(entityId, level);
        if (IsRotatingShooter(config)) icon.turretLevel = level;
        if (DrawCityIcon(icon, state, GetEntityGroupDisplayState(entityId, level),
                         GetGarrisonedSoldierDisplays(entityId, level)))
            return;
        // Logs a state that was chosen but has no entry. An empty state is a normal answer and
        // falls through to the plain picture silently.
        if (!state.empty() && !config->displayConfig->states.Find(state))
            DBG::Log(
                "Unable to find DisplayAssetConfig for level {0} {1} with state: {2}. Will not use KIT2D for this "
                "sprite.",
                DBG::WARN, DBG::Main, level, icon.kind, state);
    }
    DrawPlainIcon(icon, icon.kind);
}

void FitUISprite(engine::Image& iconSprite, engine::SceneObject& iconParent, engine::Vector2 room) {
    // Both the single image and the copies are fitted, as either may be the one on show.
    iconSprite.SetSize(iconSprite.Size() * ScaleToFit(iconSprite.Size(), room));
    // Measured at scale 1, or the result of an earlier call would be multiplied into the new one.
    iconParent.SetLocalScale(1);
    // Includes inactive objects, as the icon's parent may still be hidden.
    const engine::Bounds sprites = engine::WidgetBounds(iconParent, true);
    const float scale = ScaleToFit({sprites.Size().x, sprites.Size().y}, room);
    iconParent.SetLocalScale(scale);
    // Puts the middle of the copies on iconSprite's place. With a centre at x 40 and a scale of
    // 0.5, the parent moves 20 to the left of it.
    iconParent.SetLocalPosition(iconSprite.Object().LocalPosition() - sprites.center * scale);
}

// A texture has a column for each artifact of a category and a row for each quality, the lowest on top.
void SetArtifactTexture(engine::TextureView& texture, const Artifact& artifact, int qualityOffset) {
    constexpr int QUALITIES = 6;
    const ArtifactDisplay* display = artifact.Display();
    if (!display || display->atlas.empty()) return;
    Extensions::SetArtifactTexture(texture, display->atlas);
    const auto& image = texture.GetTexture();
    if (!image || image->Height() < QUALITIES) return;
    // Cells are square in pixels. A texture of 1024 by 768 has rows of 128 pixels, so a cell is
    // 0.125 wide and there is room for 8 columns.
    const float height = 1.0f / QUALITIES,
                width = height * static_cast<float>(image->Height()) / static_cast<float>(image->Width());
    // An offset beyond either end stays on the first or last row.
    const int row = std::clamp(static_cast<int>(artifact.quality) + qualityOffset, 0, QUALITIES - 1);
    // The v coordinate counts from the bottom, hence the subtraction: row 0 starts at 5/6, row 5
    // at 0.
    texture.SetUv({width * static_cast<float>(display->cell), 1 - height * static_cast<float>(row + 1), width, height});
}

void CheckArtifactTokenSpriteName(std::string& keyString) {
    if (keyString.find("artifact") != std::string::npos) keyString = GetArtifactTokenSpriteName(keyString);
}

std::string GetImageId(const std::string& keyString) {
    // These have one picture for all their levels.
    const TagEnum kind = Tag::GetTagFromString(keyString, true);
    if (!IsEventTroop(kind) && !IsTroopSpell(kind)) return keyString;
    // Cuts at the first match, so "x_level_3" becomes "x". A key that begins with "_level" is
    // returned whole, with a warning, rather than cut to nothing.
    const size_t end = keyString.find("_level");
    if (end != std::string::npos && end > 0) return keyString.substr(0, end);
    DBG::Log("Tried to get image id from a key string that doesn't contain '_level'! {0}", DBG::WARN, DBG::Main,
             keyString);
    return keyString;
}

}  // namespace game::Util
