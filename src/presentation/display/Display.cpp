/*
 * Turns the states of a display definition into sprites under an entity's root object, and gives
 * the sprites back when a state ends. changeState finds the named child, swaps the entity's group
 * objects, and returns early if the child already shows the wanted state. Otherwise it empties the
 * child, and BuildState sends the state's assets one by one through ProcessAssetConfig, which
 * makes the sprite, and InitAsset, which places it. InitOnceOnCreateNew has to run before Reset or
 * any state change, because it sets the controller, the definition, the root and the state helper.
 * Terrain sprites are also listed in m_allTerrain and must leave that list before they are
 * dismissed.
 */
#include "presentation/display/Display.h"

#include "app/Main.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/DisplayStateHelper.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/display/RenderComponents.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/effects/Blinkers.h"
#include "presentation/sprites/ImageConfig.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"

// The states of an entity, built from its kind's display definition.
namespace game {

bool Display::m_hasLoggedError = false;

Display::Display() = default;
// A clone starts without controller, definition or root, so the check in InitDisplay lets it build
// a root of its own.
Display::Display(const Display&) : Display() {}
Display::~Display() = default;

// Reset does not read the definition again, so a pooled object keeps the one it got here.
void Display::InitOnceOnCreateNew(EntityController& entity) {
    ec = &entity;
    config = entity.c->displayConfig;
    InitDisplay();
}

// A second call logs an error and keeps the first root and helper, since children and attachments
// already hang on that root.
void Display::InitDisplay() {
    if (display) return DBG::Log("Initing display twice detect", DBG::ERROR);
    engine::SceneObject* root = engine::SceneObject::Create("display", &Object());
    root->SetLocalPosition({});
    display = root;
    displayStateHelper = std::make_unique<ChangeDisplayStateHelper>(*this);
}

// Prepares a pooled object for its next entity. It uses the helper, the controller and the root
// without a check, so InitOnceOnCreateNew must have run.
void Display::Reset() {
    m_bankingAngle = 0;
    bankDirection = m_lastBankDirection = TagEnum::BANK_NONE;
    m_localDirection = {};
    m_lastDirectionName = m_currentDirectionName = TagEnum::se;
    displayMode = TagEnum::display_mode_a;
    displayStateHelper->Reset();
    ec->ReleaseGroupChildren();
    ec->InitRangeRadiusGraphic();
    SetSelectMode(false);
    // The previous entity of this pooled object may have been hidden in the layout editor, or dragged.
    m_hiddenForMapEditor = false;
    zDepthOffset = 0;
    display->SetActive(true);
    SetMoveMode(false);
    m_currentState.clear();
    // Without this, changeState below could find "default" recorded as shown and return early,
    // although DismissSprites or the previous entity left other sprites or none.
    for (Child& child : m_displayChildren) child.state.clear();
    HideVehicleDust();
    // The badge depends on whether the entity is in attack mode, which may differ from the last
    // use, so it is chosen again.
    if (generalLevel) InitGeneralsDisplay();
    if (generalGlow) generalGlow->SetLocalPosition({});
    if (HasState("default")) changeState("default");
    engine::Tween::StopAll(display.Get());  // the previous entity may have been removed during a warp
    // Comes after the tweens are stopped, so that a warp still running cannot overwrite the scale.
    // An entity that does not move keeps the scale it has.
    if (ec->Moves()) display->SetLocalScale(1);
}

// --- children

Display::Child* Display::FindChild(std::string_view name) {
    for (Child& child : m_displayChildren) {
        // A null object ends the search, even if the wanted child comes later in the list. Callers
        // therefore have to check for nullptr, although a missing child is normally created.
        if (!child.object) {
            DBG::Log("GetDisplayChild failed because a child was null", DBG::ERROR);
            return nullptr;
        }
        if (child.object->Name() == name) return &child;
    }
    if (!display) {
        DBG::Log("GetDisplayChild failed because display was null", DBG::ERROR);
        return nullptr;
    }
    engine::SceneObject* object = engine::SceneObject::Create(std::string(name), display.Get());
    return &m_displayChildren.emplace_back(Child{object, {}});
}

engine::SceneObject* Display::GetDisplayChild(std::string_view name) {
    const Child* child = FindChild(name);
    return child ? child->object.Get() : nullptr;
}

// Clears the child's record along with its sprites, so the next changeState with the same state
// builds it again. m_currentState keeps its value. A child that does not exist yet is created
// empty.
void Display::RemoveCurrentState(std::string_view childName) {
    Child* child = FindChild(childName);
    if (!child) return;
    child->state.clear();
    // Runs from the last to the first, so the indices still to come stay right if DismissSprite
    // takes a sprite out of the child.
    for (int i = child->object->ChildCount() - 1; i >= 0; --i) {
        engine::SceneObject& sprite = *child->object->Child(i);
        // Has to come before the dismissal. Otherwise HideTerrain and ShowTerrain would go on
        // switching a sprite that may by then serve another entity.
        m_allTerrain.Remove(sprite);
        EntityFactory::DismissSprite(sprite);
    }
    child->object->DestroyChildren();  // destroys the children that have no pool
}

void Display::DismissSprites() {
    RemoveCurrentState("default");
    RemoveCurrentState("secondary");
    displayStateHelper->RemoveCurrentState();
    if (shadowSprite) EntityFactory::DismissSprite(*shadowSprite);
    // OnAddedToSimulation attaches a shadow sprite when this is null, so clearing it is what
    // brings the shadow back on the next use.
    shadowSprite = nullptr;
    HideSideMark();
}

// --- states

bool Display::HasState(std::string_view state) const {
    return config && config->states.ContainsKey(std::string(state));
}

const std::vector<std::shared_ptr<DisplayAssetConfig>>& Display::GetStateAssets(std::string_view state) const {
    // Static because the function returns a reference. A missing definition or an unknown state
    // gives this empty list, and loops over it do nothing.
    static const DisplayConfig::Assets NONE;
    const DisplayConfig::Assets* assets = config ? config->states.Find(std::string(state)) : nullptr;
    return assets ? *assets : NONE;
}

// Shows a state in one child. The group objects are dealt with before the early return, so they
// change even when the sprites can stay. A different depthOffset alone does not cause a rebuild;
// that takes forceRebuild.
void Display::changeState(std::string_view childName, const std::string& state, const StateChange& change) {
    const Child* child = FindChild(childName);
    if (!child) return;
    if (ec) {
        // The old group goes first, because a release after ShowGroupObjects would take the new
        // one away as well.
        if (change.releasePreviousGroup) ec->ReleaseGroupChildren();
        if (ec->HasGroupId(state)) ec->ShowGroupObjects(state);
    }
    if (state == child->state && !change.forceRebuild && change.mirrored == child->mirrored) {
        // Another child may have been changed since, so the name is set even though nothing is
        // built.
        m_currentState = state;
        return;
    }
    // Must be set before BuildState, which records it in the child, and ProcessAssetConfig, which
    // flips the sprites by it.
    m_horizontallyFlipped = change.mirrored;
    m_currentState = state;
    RemoveCurrentState(childName);
    // An unknown state leaves the child empty with a cleared record, while GetState still returns
    // the unknown name. The next call with it tries again and logs again.
    if (!HasState(state)) {
        DBG::Log("Display.changeState:error for entity: {0} displayname: {1} state: {2} curstate: {3} exception: {4}",
                 DBG::ERROR, DBG::Main, ec ? ToText(ec->entityId) : "unknown", childName, state, m_currentState,
                 "the definition has no such state");
        return;
    }
    BuildState(childName, state, change.depthOffset);
    // Follows the build, so that the new sprites exist when the colour is set.
    if (usingEntityColor && ec) ec->SetEntityColor(Util::GetDefenderColor());
    // A dead entity has nothing lying over it. This also removes a secondary state that was built
    // just above.
    if (ec && ec->IsDead()) RemoveCurrentState("secondary");
}

// Adds sprites without removing old ones, so the caller empties the child first. The state and
// mirroring recorded here are what the next changeState compares.
void Display::BuildState(std::string_view childName, const std::string& state, float depthOffset) {
    Child* child = FindChild(childName);
    if (!child) return;
    child->state = state;
    child->mirrored = m_horizontallyFlipped;
    engine::SceneObject& object = *child->object;
    for (const auto& asset : GetStateAssets(state)) ProcessAssetConfig(*asset, object, depthOffset);
}

// Keeps the group objects of the main state and rebuilds even the same state. As the options leave
// mirrored false, m_horizontallyFlipped is false afterwards.
void Display::ChangeSecondaryState(const std::string& state) {
    m_currentSecondaryState = state;
    changeState("secondary", state, {.forceRebuild = true, .releasePreviousGroup = false});
}

// --- one sprite

void Display::ProcessAssetConfig(const DisplayAssetConfig& asset, engine::SceneObject& child, float depthOffset) {
    if (!asset.hasImage) return;
    // Repeated for every image, because a child created while the entity is selected has no
    // blinker yet.
    KeepBlinking();
    engine::SceneObject* sprite = EntityFactory::createSpriteByConfig(asset.assetName);
    if (!sprite) return;
    // The start frame is the low six bits of the unique id times 3: id 70 gives 6 * 3 = 18, and
    // the highest possible is 63 * 3 = 189.
    if (auto* animated = sprite->GetComponent<engine::AnimatedSprite>()) {
        // Different start frames keep neighbouring buildings from smoking in sync.
        if (asset.imageConfig) animated->PlayFrom(asset.imageConfig->collectionId, ec ? (ec->uniqueId() & 63) * 3 : 0);
        animated->SetMeshFlipped(m_horizontallyFlipped);
    } else if (auto* still = sprite->GetComponent<engine::Sprite>()) {
        // The two flips do not cancel out: a flipH asset in a mirrored state is still drawn with
        // -1. An animated sprite follows the state's mirroring alone.
        still->SetScale({asset.flipH || m_horizontallyFlipped ? -1.0f : 1.0f, 1});
    }
    // InitAsset sets local positions and puts a footprint grid under the sprite's parent, so the
    // parent must be set before it.
    sprite->SetParent(&child);
    InitAsset(asset, *sprite, depthOffset);
}

// Gives the root's children a running blinker while the entity is selected. Otherwise it switches
// off those that exist and creates none.
void Display::KeepBlinking() {
    for (engine::SceneObject* child : display->Children()) {
        if (m_isSelected) {
            auto* blinker = child->GetOrAddComponent<Blinker2>();
            blinker->canResetTranformBrightness = BrightnessResetsWhole();
            blinker->SetEnabled(true);
        } else if (auto* blinker = child->GetComponent<Blinker2>()) {
            blinker->SetEnabled(false);
        }
    }
}

// Clears the position and scale left from a pooled sprite's last use, then picks the object that
// gets the layer and depth. For a footprint grid that is the new grid beside the sprite, not the
// sprite itself.
void Display::InitAsset(const DisplayAssetConfig& asset, engine::SceneObject& sprite, float depthOffset) {
    sprite.SetActive(true);
    sprite.SetLocalPosition({});
    sprite.SetLocalScale(1);
    engine::SceneObject* object = &sprite;
    if (asset.type == "footprint_grid") {
        object = MakeFootprintGrid(asset);
        object->SetParent(sprite.Parent(), false);
    } else if (asset.type == "static") {
        object->SetLocalPosition(IsoTransform::iso2Screen({asset.offset.x, asset.offset.y, 0}));
    }
    int layer = 0;
    if (asset.layer == LAYER_TERRAIN) {
        object->GetOrAddComponent<Asset>();
        m_allTerrain.Add(object);
    } else if (asset.layer == LAYER_OBJECT || asset.layer == LAYER_OBJECT_SUB1 || asset.layer == LAYER_ADDON01 ||
               asset.layer == LAYER_ADDON02) {
        layer = Main::OBJECTS_LAYER;
    }
    object->SetLayer(layer, true);
    // Keeps x and y from above and replaces z. In layer OBJECT with a depthSortOffset of 50 and a
    // depthOffset of 10, z is 400 - 0.5 - 10 = 389.5.
    object->SetLocalPosition({object->LocalPosition().XY(), GetZFromConfig(asset) - depthOffset});
}

engine::SceneObject* Display::MakeFootprintGrid(const DisplayAssetConfig& asset) const {
    engine::SceneObject* grid = engine::SceneObject::Create("footprint_grid");
    // Covers 2 * size + 1 cells each way around the centre: size 1 gives 9 cells, size 0 gives one
    // and a negative size none.
    for (int i = -asset.size; i <= asset.size; ++i) {
        for (int j = -asset.size; j <= asset.size; ++j) {
            engine::SceneObject* cell = EntityFactory::createSpriteByConfig("cell_1x1");
            // Returns the cells made so far, so the caller gets a grid, perhaps an empty one, and
            // needs no null check.
            if (!cell) return grid;
            cell->SetParent(grid, false);
            cell->SetLocalPosition(IsoTransform::iso2Screen({static_cast<float>(i), static_cast<float>(j), 0}));
            cell->SetActive(true);
        }
    }
    return grid;
}

// A larger depth lies farther back: terrain at 820 is behind objects at 400, and projectiles at
// 300 are before both.
float Display::GetLayerDepth(std::string_view layer) {
    // clang-format off
    static constexpr std::pair<std::string_view, float> DEPTHS[] = {
        {LAYER_OBJECT, 400}, {LAYER_TERRAIN, 820}, {LAYER_BACKGROUND, 840}, {LAYER_OUTERWORLD, 800},
        {LAYER_DECORATION_SPLAT, 780}, {LAYER_BUILDING_SPLAT, 760}, {LAYER_NO_TROOPS_ZONE, 600},
        {LAYER_OBJECT_SPLAT, 520}, {LAYER_TOP_SPLAT, 500}, {LAYER_FOOTPRINT, 460}, {LAYER_SHADOW, 450},
        {LAYER_VEHICLE_DUST, 440}, {LAYER_OBJECT_SUB1, 420}, {LAYER_OBJECT_SUB2, 405}, {LAYER_OBJECT_SUB3, 403},
        {LAYER_OBJECT_OFFSET3, 396}, {LAYER_OBJECT_OFFSET2, 393}, {LAYER_OBJECT_OFFSET4, 392.2f},
        {LAYER_OBJECT_OFFSET1, 390}, {LAYER_ADDON01, 370}, {LAYER_ADDON02, 330}, {LAYER_PROJECTILES, 300},
        {LAYER_AIR_SHADOW, 200}};
    // clang-format on
    for (const auto& [name, depth] : DEPTHS)
        if (name == layer) return depth;
    // Layers outside the table, such as PARTICLES or BUBBLE_TEXT, end up here and so before all
    // listed ones. A misspelt layer does too, without a message.
    return 0;
}

// A higher sort offset brings an asset nearer, by one unit of depth per 100. An offset of 300
// moves OBJECT_SUB3 from 403 to 400, level with OBJECT, so large offsets can cross into another
// layer.
float Display::GetZFromConfig(const DisplayAssetConfig& asset) {
    return GetLayerDepth(asset.layer) - 0.01f * asset.depthSortOffset;
}

}  // namespace game
