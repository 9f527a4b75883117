/*
 * Switches the visible marks of an entity on and off: blinking, blips, transparency, tints, the
 * side's colour and the overlay. Blinking, transparency and tints are components put on objects
 * and later disabled or destroyed, so they reach only the objects there at the time of the call.
 * The selection circle and the side mark are sprites of their own, made when first needed and
 * remembered in a member. Selecting an entity starts the blinkers of its children, one blip and,
 * for small immovable entities, the circle.
 */
#include <algorithm>

#include "app/Main.h"
#include "engine/SceneObject.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/UtilDirections.h"
#include "presentation/effects/Blinkers.h"
#include "presentation/sprites/UtilSprites.h"
#include "world/entity/EntityController.h"

// How an entity shows that it is selected, weakened, bought or on which side it fights. Every sprite keeps its colours
// apart (SpriteLook), so none of these undoes another.
namespace game {

namespace {

// The change only has to set fields of the look, as Apply follows for each one.
template <class Change>
void ForEachLook(const engine::SceneObject& root, const Change& change) {
    std::vector<SpriteLook*> looks;
    root.GetComponentsInChildren(looks, true);
    for (SpriteLook* look : looks) {
        change(*look);
        look->Apply();
    }
}

// Returns the scale of the mark, whose picture fits a foot soldier.
float SideMarkSize(const EntityController& unit) {
    using enum TagEnum;
    // Vehicles are asked first, so a vehicle that also has one of the tags below still gets the
    // larger mark.
    if (Util::IsVehicle(unit)) return 1.9f;
    for (const TagEnum larger : {cavalry, defender_cavalry, rangedcav, batteringram, rangedsiege, lightsiege,
                                 supplywagon, merc_classical_warelephant})
        if (unit.HasTag(larger)) return 1.5f;
    return 1;
}

}  // namespace

bool Display::BrightnessResetsWhole() const {
    return ec->IsTroop() || ec->IsTower();
}

void Display::SetSelectMode(bool selected) {
    // The flag is kept even if there is no display root yet to show it.
    m_isSelected = selected;
    if (!display) return;
    for (engine::SceneObject* child : display->Children()) {
        if (!selected) {
            // Deselecting only disables blinkers that are already there and adds none to the other
            // children.
            if (auto* blinker = child->GetComponent<Blinker2>()) blinker->SetEnabled(false);
        } else if (child->Name() != "overlayContainer") {
            auto* blinker = child->GetOrAddComponent<Blinker2>();
            blinker->canResetTranformBrightness = BrightnessResetsWhole();
            blinker->SetEnabled(true);
        }
    }
    if (selected) Blip();
    if (!ShouldShowSelectionCircle()) return;
    if (selected)
        ShowSelectionCircle();
    else
        HideSelectionCircle();
}

bool Display::ShouldShowSelectionCircle() const {
    return !ec->IsMovable() && ec->GetFootprintSize() < 2;
}

void Display::ShowSelectionCircle() {
    // The circle is made once and afterwards only shown and hidden. If its sprite can't be created
    // the member stays empty, and the next selection tries again.
    if (!m_selectionCircle) {
        engine::SceneObject* circle = EntityFactory::createSpriteByConfig("selection_circle");
        if (!circle) return;
        circle->SetParent(display.Get(), false);
        circle->SetLocalPosition({0, 0, GetLayerDepth(LAYER_FOOTPRINT)});
        circle->SetLocalScale(std::min<float>(ec->GetFootprintSize(), 2));  // it is drawn for one cell
        m_selectionCircle = circle;
    }
    m_selectionCircle->SetActive(true);
}

void Display::HideSelectionCircle() {
    if (m_selectionCircle) m_selectionCircle->SetActive(false);
}

void Display::Blip() {
    SceneObjectGroup group;
    group.Add(display.Get());
    m_blipScaler.Start(std::move(group));
}

void Display::AddBlippers(SceneObjectGroup& group) {
    group.Add(display.Get());
    ec->AddBlips(group);
}

// Puts a single blinker on the root, where SetSelectMode puts one on each child. Both write
// m_isSelected, so the later call decides its value. The display root must exist.
void Display::SetCombatBlinking(bool on) {
    m_isSelected = on;
    auto* blinker = display->GetOrAddComponent<Blinker2>();
    blinker->canResetTranformBrightness = BrightnessResetsWhole();
    blinker->SetEnabled(on);
}

void Display::SetAlphaMode(bool on) {
    // The component itself is the state: switching on twice keeps the one blinker, and switching
    // off destroys it. It sits on the entity's own object, not on the display root.
    if (on)
        Object().GetOrAddComponent<AlphaBlinker>();
    else if (auto* blinker = GetComponent<AlphaBlinker>())
        Object().DestroyComponent(blinker);
}

void Display::StartTintMode(engine::Color color) {
    // A second call reuses the tint component of a child and only gives it the new colour.
    for (engine::SceneObject* child : display->Children()) child->GetOrAddComponent<ColorTint>()->SetTint(color);
}

void Display::EndTintMode() {
    for (engine::SceneObject* child : display->Children())
        if (auto* tint = child->GetComponent<ColorTint>()) child->DestroyComponent(tint);
}

void Display::EntityColor(engine::Color color) {
    entityColor = color;
    // A body sprite made later is coloured only if this flag is set, see
    // ForceUpdateCurrentBodyDisplay.
    usingEntityColor = true;
    ShowSideMark();
}

// A unit's picture doesn't show its side, so a disc on the ground below it has the side's colour.
void Display::ShowSideMark() {
    // A unit that no longer qualifies also loses the mark it already has.
    if (!ec->Moves() || ec->IsTowerTroop() || Main::IsAtPeacefulHome()) return HideSideMark();
    if (!m_sideMark) {
        // The shadow stays on the ground when a unit flies, so the mark hangs on it if there is
        // one, else on the display root.
        m_sideMark = Attach("side_mark", shadow ? *shadow : *display, true);
        if (!m_sideMark) return;
        m_sideMark->SetLocalPosition({0, 0, ShadowDepth()});
        m_sideMark->SetLocalScale(SideMarkSize(*ec));
    }
    // This runs for an existing mark too, so a change of colour reaches it without making a new
    // one.
    Util::ChangeColor(m_sideMark.Get(), entityColor);
}

void Display::HideSideMark() {
    if (m_sideMark) EntityFactory::DismissSprite(*m_sideMark);
    m_sideMark = nullptr;
}

void Display::SetOverlayColor(engine::Color color) {
    overlayColor = color;
    ForEachLook(Object(), [color](SpriteLook& look) { look.overlay = color; });
}

}  // namespace game
