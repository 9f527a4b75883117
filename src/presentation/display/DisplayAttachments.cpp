/*
 * Makes, places and exchanges what accompanies an entity whatever its state: shadow, vehicle dust,
 * fill, glows and a general's badge. OnAddedToSimulation attaches what the definition asks for,
 * mostly through Attach, which leaves a sprite at its parent's origin. The position methods
 * therefore have to follow, and they take the place from the entity's body and the depth from the
 * layer. When the level changes, InvalidateDisplay exchanges the shadow and the dust if their
 * images differ. Badges come from overlay templates instead, one for town and one for combat, and
 * InitGeneralsDisplay chooses between them.
 */
#include "app/Main.h"
#include "core/UtilScene.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Particles.h"
#include "engine/ui/Image.h"
#include "engine/ui/Label.h"
#include "engine/ui/WorldWidgets.h"
#include "presentation/display/Display.h"
#include "presentation/display/DisplayConfig.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "presentation/sprites/UtilSprites.h"
#include "ui/overlays/OverlayTemplates.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "world/entity/EntityController.h"

// Attachments that are independent of an entity's state: shadow, dust, fill, glows, a general's level.
namespace game {

// An empty id is a normal case, meaning that the definition has no such image, so it gives null
// without a message. Callers store the result and test it before use.
engine::SceneObject* Display::Attach(const std::string& imageId, engine::SceneObject& parent, bool active) {
    if (imageId.empty()) return nullptr;
    engine::SceneObject* sprite = EntityFactory::createSpriteByConfig(imageId);
    if (!sprite) return nullptr;
    sprite->SetActive(active);
    sprite->SetParent(&parent, false);
    sprite->SetLocalPosition({});
    return sprite;
}

// May run again on a reused object: glow, shadow sprite and dust are made if missing, while the
// fill is chosen each time. The positions are set at the end, once everything is attached.
void Display::OnAddedToSimulation() {
    if (!config) return;
    if (config->hasGeneralGlow && !generalGlow) {
        generalGlow = Attach(config->glowType.empty() ? "FX_General_Glow" : config->glowType, *display, true);
        ShowGeneralGlow();
        if (ec->IsGeneral()) InitGeneralsDisplay();
    }
    if (config->hasShadow && !shadowSprite) {
        // The holder outlives its sprite, as DismissSprites clears only the sprite. It is switched
        // on again because HideShadow may have left it off.
        if (!shadow) shadow = engine::SceneObject::Create("shadow", &Object());
        shadow->SetActive(true);
        m_shadowImage = ShadowImage();
        shadowSprite = Attach(m_shadowImage, *shadow, true);
        if (m_sideMark) {  // an aircraft's mark is on the ground, like its shadow
            // Made anew now that the shadow exists, as the old mark was created without it.
            HideSideMark();
            ShowSideMark();
        }
    }
    if (config->hasVehicleDust && !vehicleDust)
        vehicleDust = Attach(config->GetVehicleDust(ec->GetLevel()), Object(), false);
    if (config->isFillable) AttachFill();
    if (config->hasShadow) UpdateShadowPosition();
    if (config->hasVehicleDust) UpdateVehicleDustPosition();
    m_hasLoggedError = false;
}

// The dust object stays attached for a later use; its emitters are stopped, and the side mark is
// removed.
void Display::OnDeath() {
    if (HasVehicleDust() && vehicleDust) engine::ParticleEmitter::StopAll(*vehicleDust);
    HideSideMark();
}

// --- shadow

bool Display::HasShadow() const {
    return config && config->hasShadow;
}

void Display::ShowShadow() {
    if (shadow) shadow->SetActive(true);
}

void Display::HideShadow() {
    if (shadow) shadow->SetActive(false);
}

// Outside an attack the home shadow takes precedence, whatever the level. During one, or without a
// home shadow, the level decides, so the image can change with the game's state as well.
std::string Display::ShadowImage() const {
    if (!Main::IsInAttackState() && !config->homeShadowAsset.empty()) return config->homeShadowAsset;
    return config->GetShadow(ec->GetLevel());
}

float Display::ShadowDepth() const {
    // Between OBJECT at 400 and OBJECT_SUB3 at 403, so the shadow lies just behind the body.
    constexpr float UNDER_BODY = 402;
    // The order matters: a tower troop or general that is also an air unit gets 402. Other air
    // units get 200, before the objects at 400, so their shadow falls on buildings; at a peaceful
    // home they get 450 like ground units.
    return ec->IsTowerTroop() || ec->IsGeneral()          ? UNDER_BODY
           : ec->IsAirUnit() && !Main::IsAtPeacefulHome() ? GetLayerDepth(LAYER_AIR_SHADOW)
                                                          : GetLayerDepth(LAYER_SHADOW);
}

// Without a body the shadow stays where it was.
void Display::UpdateShadowPosition() {
    if (ec->isobody) UpdateShadowPosition(ec->isobody->position());
}

void Display::UpdateShadowPosition(engine::Vector3 isoPosition) {
    if (!shadow) return;
    shadow->SetLocalPosition(IsoTransform::iso2Screen(isoPosition));
    // The holder carries the place and the parts beneath it the depth. Each part is also moved to
    // x 0 and y 0, so an offset of its own would be lost.
    Util::ApplyToChildrenRecursive(*shadow, [depth = ShadowDepth()](engine::SceneObject& part) {
        part.SetLocalPosition({0, 0, depth});
    });
}

void Display::InvalidateDisplay() {
    InvalidateShadow();
    InvalidateVehicleDust();
}

// Does nothing without a shadow sprite. If the new image cannot be attached, the sprite stays null
// and later calls do nothing until OnAddedToSimulation tries again.
void Display::InvalidateShadow() {
    if (!shadowSprite) return;
    const std::string image = ShadowImage();
    if (image == m_shadowImage) return;
    m_shadowImage = image;
    EntityFactory::DismissSprite(*shadowSprite);
    shadowSprite = Attach(image, *shadow, true);
    // The new sprite is at depth 0, before all the listed layers, until this puts it back behind
    // the body.
    UpdateShadowPosition();
}

// --- dust

bool Display::HasVehicleDust() const {
    return config && config->hasVehicleDust;
}

void Display::InvalidateVehicleDust() {
    if (!HasVehicleDust()) return;
    const std::string image = config->GetVehicleDust(ec->GetLevel());
    // Relies on the dust object being named after its image. A level without a dust image keeps
    // the dust of the level before.
    if (image.empty() || (vehicleDust && vehicleDust->Name() == image)) return;
    if (vehicleDust) vehicleDust->DestroyNow();
    // Attached inactive, so the new dust appears with the next ShowVehicleDust.
    vehicleDust = Attach(image, Object(), false);
    UpdateVehicleDustPosition();
}

void Display::ShowVehicleDust() {
    if (!HasVehicleDust() || !vehicleDust) return;
    vehicleDust->SetActive(true);
    engine::ParticleEmitter::PlayAll(*vehicleDust);
}

void Display::HideVehicleDust() {
    if (!HasVehicleDust() || !vehicleDust) return;
    engine::ParticleEmitter::StopAll(*vehicleDust);
    // A scout has emitters under its root too, so these are stopped along with the dust.
    if (ec->HasTag(TagEnum::scout)) engine::ParticleEmitter::StopAll(*display);
}

void Display::UpdateVehicleDustPosition() {
    if (!vehicleDust || !ec->isobody) return;
    // The body's height is dropped, so the dust stays on the ground beneath a raised body.
    const engine::Vector3 ground = IsoTransform::iso2Screen({ec->isobody->position().XY(), 0});
    vehicleDust->SetLocalPosition(ground + engine::Vector3{0, 0, GetLayerDepth(LAYER_VEHICLE_DUST)});
}

// --- fill

void Display::AttachFill() {
    // Chosen anew each time: the object may have been another level's.
    const auto choose = [this](ObjectRef& object, const DisplayAssetConfig* asset) {
        if (object) EntityFactory::DismissSprite(*object);
        // Starts hidden until SetShowFill. A level without an asset leaves the reference null, and
        // UpdateFillPosition accepts that.
        object = asset ? Attach(asset->assetName, *display, false) : nullptr;
        UpdateFillPosition(object.Get(), asset);
    };
    choose(fill, config->GetFillAssetConfig(ec->GetLevel()));
    choose(fillBack, config->GetFillBack(ec->GetLevel()));
}

void Display::SetShowFill(bool on) {
    // The front decides for both: without fill, fillBack is not switched either.
    if (!config || !config->isFillable || !fill) return;
    fill->SetActive(on);
    if (fillBack) fillBack->SetActive(on);
}

void Display::UpdateFillPosition(engine::SceneObject* fillObject, const DisplayAssetConfig* asset) {
    if (fillObject) fillObject->SetLocalPosition({0, 0, asset ? GetZFromConfig(*asset) : 0});
}

// --- glows

void Display::ShowOrManuallySetupAuraGlow(const std::string& imageId) {
    // The first image stays: a later call with another imageId shows the glow that was made
    // before.
    if (!auraGlow) auraGlow = Attach(imageId, *display, true);
    if (!auraGlow) return;
    auraGlow->SetActive(true);
    engine::ParticleEmitter::PlayAll(*auraGlow);
}

void Display::HideAuraGlow() {
    if (auraGlow) auraGlow->SetActive(false);
}

void Display::ShowGeneralGlow() {
    if (!generalGlow) return;
    generalGlow->SetActive(true);
    engine::ParticleEmitter::PlayAll(*generalGlow);
}

void Display::HideGeneralGlow() {
    if (generalGlow) generalGlow->SetActive(false);
}

// --- level of a general

namespace {

// This general's badge has the general's own shield.
constexpr TagEnum SHIELDED_GENERAL = TagEnum::general_orvane;

// Leaves the badge as it is if the foreground, its image or the sprite is missing.
void ShowOwnShield(const engine::SceneObject& badge) {
    constexpr float SHAPE = 0.94f;
    const engine::SceneObject* foreground = badge.FindChild("Foreground");
    auto* shield = foreground ? foreground->GetComponent<engine::Image>() : nullptr;
    if (!shield || !Extensions::SetUISpriteNameUsingXmlId(shield, "general_orvane_shield")) return;
    shield->MakePixelPerfect();
    // The width follows from the height that MakePixelPerfect has just set, so the order counts: a
    // height of 100 gives a width of 94.
    shield->SetWidth(shield->Height() * SHAPE);
}

}  // namespace

float Display::GeneralLevelHeight() const {
    constexpr float OVER_OWN_SHIELD = 190;
    // The shield of this general is in the combat badge's place at 190 instead of 180; in town the
    // general has the usual height.
    return ec->IsInAttackMode() && ec->entityId == SHIELDED_GENERAL ? OVER_OWN_SHIELD : DEFAULT_GENERAL_LEVEL_Y;
}

// Makes the badge for the present mode on first need and keeps it, so later calls switch between
// the two. Reset and ShowGeneralLevel call it because the mode may have changed since.
void Display::InitGeneralsDisplay() {
    const bool fights = ec->IsInAttackMode();
    // A reference, so that the badge made below is stored in the member for this mode.
    ObjectRef& badge = fights ? generalLevel_Combat : generalLevel_InTown;
    if (!badge) {
        badge = MakeOverlay(fights ? "generalLevel" : "generalLevelGuitarPick");
        // generalLevel then keeps its earlier value, which may be null, so callers test it.
        if (!badge) return;
        badge->SetLayer(0, true);  // cameras of the world show it
        badge->AddComponent<engine::WorldWidgets>();
        badge->SetParent(display.Get(), false);
        if (ec->entityId == SHIELDED_GENERAL) ShowOwnShield(*badge);
    }
    generalLevel = badge;
    generalLevel->SetLocalPosition({0, GeneralLevelHeight(), 0});
}

void Display::ShowGeneralLevel(int level) {
    InitGeneralsDisplay();
    if (!generalLevel) return;
    // Hides the other mode's badge, which may still be on from before the mode changed.
    for (const ObjectRef& badge : {generalLevel_InTown, generalLevel_Combat})
        if (badge) badge->SetActive(badge == generalLevel);
    // The two templates name their label differently. If it is not found, the badge is shown with
    // its text unchanged.
    const engine::SceneObject* text = generalLevel->FindChild(ec->IsInAttackMode() ? "LevelLabel" : "Label");
    if (auto* label = text ? text->GetComponent<engine::Label>() : nullptr) label->SetText(std::to_string(level));
}

void Display::HideGeneralLevel() {
    if (generalLevel) generalLevel->SetActive(false);
}

}  // namespace game
