/*
 * Makes the picks that stand over entities, sets their pictures and carries out a tap. The Util
 * functions get a pick from EntityFactory and hand its object to the entity's overlay. Init ties
 * the pick to its entity, and OnClick needs that tie to send a command, select the entity or
 * harvest it. GuitarPickControllerV2 shares all this but draws its icon on another image.
 */
#include "ui/overlays/GuitarPickController.h"

#include "core/log/DBG.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/Overlay.h"
#include "ui/overlays/OverlayTemplates.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"
#include "world/production/UtilHarvest.h"

namespace game {
namespace {

const engine::TemplateComponent<GuitarPickController> s_guitarPick("GuitarPickController");
const engine::TemplateComponent<GuitarPickControllerV2> s_guitarPickV2("GuitarPickControllerV2");

// InstantiateGuitarPick uses the value of an icon as the index, so the values of the enum must
// follow the order of the entries.
constexpr std::string_view PICK_TEMPLATES[] = {
#define GUITAR_PICK(icon, templateName) #templateName,
#include "ui/overlays/GuitarPicks.inc"
};

void SetPickPicture(engine::Image* picture, const std::string& id, float scale) {
    // Some images are optional in the templates, so callers pass them on without a test.
    if (!picture) return;
    Extensions::SetUISpriteNameUsingXmlId(picture, id);
    // A scale of 0 leaves the size of the image alone.
    if (scale > 0) picture->MakePixelPerfect(scale);
}

}  // namespace

GuitarPickController* GuitarPickController::InstantiateGuitarPick(EntityController& entityController,
                                                                  GuitarPick::Icon icon) {
    const auto index = static_cast<size_t>(icon);
    // A negative value becomes a huge one as a size_t, so this one test covers both ends of the
    // range.
    if (index >= std::size(PICK_TEMPLATES)) {
        DBG::Log("There is no icon {0} for entities", DBG::ERROR, DBG::Main, static_cast<int32_t>(icon));
        return nullptr;
    }
    engine::SceneObject* object = MakeOverlay(PICK_TEMPLATES[index]);
    auto* pick = object ? object->GetComponent<GuitarPickController>() : nullptr;
    if (!pick) return nullptr;
    pick->icon = icon;
    pick->Init(entityController);
    return pick;
}

void GuitarPickController::Init(EntityController& ecPickIsAttachedTo) {
    AttachToEntity(&ecPickIsAttachedTo);
    // A pick from the pool may still carry the text of its last use.
    SetShieldLabel({});
    Util::SetOnClick(&Object(), engine::Bind<&GuitarPickController::OnClick>(this));
}

void GuitarPickController::Init(EntityController& ecPickIsAttachedTo, CommandManager::CommandType action,
                                const std::string& sprite) {
    Init(ecPickIsAttachedTo);
    m_command = action;
    // This call is virtual, so a GuitarPickControllerV2 puts the picture on Sprite instead of
    // IconSprite.
    SetIcon(sprite);
}

void GuitarPickController::OnClick() {
    EntityController* entity = m_ecPickIsAttachedTo.Get();
    // A pick that is tied to no entity ignores the tap.
    if (!entity) return;
    // A configured command comes first, and harvesting isn't tried then. Without one, an entity
    // that isn't harvested by a tap gets selected instead.
    if (m_command != CommandManager::CommandType::NONE) {
        CommandManager::Instance().SendCommandImmediate(m_command, entity);
    } else if (!entity->ShouldHarvestOnTap()) {
        GameInputArbitrator::DoUnselect(false);
        GameInputArbitrator::DoSelect(*entity, false);
    } else if (Util::TryHarvestObject(*entity, true)) {
        DBG::AddEventHistory("guitar_pick_click: " + entity->Name());
    }
}

void GuitarPickController::SetIcon(const std::string& icon) {
    SetPickPicture(IconSprite, icon, 0);
}

void GuitarPickController::SetGeneralIcon(const std::string& icon) {
    SetPickPicture(IconSprite, icon, 0.75f);
    // One general has a shield of its own, and any other id gets the common one.
    SetPickPicture(ShieldBackground, icon == "general_orvane" ? "general_orvane_shield" : "shield_icon", 0);
}

void GuitarPickController::SetLeagueIcon(const std::string& icon) {
    SetPickPicture(IconSprite, icon, 0);
}

void GuitarPickController::SetShieldLabel(const std::string& message) {
    Extensions::TrySetText(ShieldLabel, message);
}

void GuitarPickController::SetBackground(bool enabled) {
    // One background is switched on as the other is switched off, so the two don't show together.
    Util::SetActive(EnabledBackground.Get(), enabled);
    Util::SetActive(DisabledBackground.Get(), !enabled);
}

GuitarPickControllerV2* GuitarPickControllerV2::InstantiateGuitarPickV2() {
    engine::SceneObject* object = MakeOverlay("GuitarPickV2");
    return object ? object->GetComponent<GuitarPickControllerV2>() : nullptr;
}

void GuitarPickControllerV2::SetIcon(const std::string& icon) {
    SetPickPicture(Sprite, icon, 0);
}

GuitarPickController* Util::AttachGuitarpickToGameObject(EntityController& entity, GuitarPick::Icon icon) {
    GuitarPickController* pick = EntityFactory::GetGuitarPick(entity, icon);
    // An entity without an overlay component still gets its pick returned, but the pick isn't
    // added to any overlay here.
    if (pick && entity.GetOverlayComponent()) entity.GetOverlayComponent()->addGuitarPick(&pick->Object());
    return pick;
}

GuitarPickControllerV2* Util::AttachGuitarpickV2ToGameObject(EntityController& entity,
                                                             CommandManager::CommandType action,
                                                             const std::string& sprite) {
    // The command and the sprite go to the factory with the request, because this kind of pick has
    // one template for all icons.
    GuitarPickControllerV2* pick = EntityFactory::GetGuitarPickV2(entity, action, sprite);
    if (pick && entity.GetOverlayComponent()) entity.GetOverlayComponent()->addGuitarPick(&pick->Object());
    return pick;
}

}  // namespace game
