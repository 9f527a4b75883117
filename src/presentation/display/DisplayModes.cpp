/*
 * Switches an entity's objects on and off and prepares its picture for being moved by the player.
 * Show and Hide act on the display root and the objects that go with it, and the map editor adds a
 * flag that makes TryShow do nothing. OnMoveStart draws the entity in front by a depth offset,
 * while SetMoveMode builds or removes the grid of footprint cells below it.
 */
#include <algorithm>

#include "core/log/DBG.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Sprite.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/IsoTransform.h"
#include "world/entity/EntityController.h"

// Shown, hidden, dragged.
namespace game {

namespace {

void SetActive(const engine::Ref<engine::SceneObject>& object, bool active) {
    if (object) object->SetActive(active);
}

}  // namespace

void Display::Show() {
    for (const ObjectRef* object : {&display, &shadow, &auraGlow}) SetActive(*object, true);
    if (ec->IsGeneral()) SetActive(generalGlow, true);
    // The level is read from the player again each time, as it may have changed while the entity
    // was hidden.
    if (generalLevel && ec->pm) ShowGeneralLevel(ec->pm->GetTroopLevel(ec->entityId));
    // Hide releases the group's children instead of only switching them off, so they have to be
    // requested again for the current state.
    if (ec->HasGroupId(m_currentState)) ec->ShowGroupObjects(m_currentState);
    if (ec->HasTag(TagEnum::gate_base)) ec->ForcedUpdateDisplay();
}

void Display::Hide() {
    for (const ObjectRef* object : {&display, &shadow, &auraGlow, &generalGlow, &generalLevel})
        SetActive(*object, false);
    ec->ReleaseGroupChildren();
}

void Display::TryShow() {
    if (!m_hiddenForMapEditor) Show();
}

void Display::HideForMapEditor() {
    // Only TryShow asks this flag. A direct call of Show brings the entity back regardless of it.
    m_hiddenForMapEditor = true;
    Hide();
}

void Display::ShowForMapEditor() {
    m_hiddenForMapEditor = false;
    Show();
}

bool Display::IsHidden() const {
    // Without an entity or a display root there is nothing to see, which counts as hidden.
    // Otherwise one active root is enough to be visible, be it the entity's own or that of a part
    // of its group.
    if (!ec || !display) return true;
    const auto shows = [](const Display* shown) { return shown && shown->display && shown->display->IsActiveSelf(); };
    return !shows(this) &&
           std::ranges::none_of(ec->GetGroupObjects(), [&](const auto& part) { return part && shows(part->display); });
}

void Display::FullFrontal() {
    constexpr float BEFORE_EVERYTHING = -300;
    zDepthOffset = BEFORE_EVERYTHING;
    // The offset is added only when interpolatedPosition places the root, so the unchanged
    // position is set again to bring it in.
    if (ec->isobody) ec->ForcePosition(ec->isobody->position());
}

void Display::EndFullFrontal() {
    zDepthOffset = 0;
    if (ec->isobody) ec->ForcePosition(ec->isobody->position());
}

void Display::OnMoveStart() {
    FullFrontal();
    HideTerrain();
}

void Display::OnMoveComplete() {
    SetMoveMode(false);
    ShowTerrain();
}

void Display::SetMoveMode(bool on) {
    m_moveMode = on;
    // The old grid goes first even when switching on, so a repeated call builds a new one instead
    // of a second. The cells are dismissed through the factory before their parent is destroyed.
    if (m_footprint) {
        for (const auto& cell : m_footprintCells)
            if (cell) EntityFactory::DismissSprite(*cell);
        m_footprint->Destroy();
    }
    m_footprint = nullptr;
    m_footprintCells.Clear();
    if (!on || !ec->isobody) return;

    engine::SceneObject* grid = engine::SceneObject::Create("footprint_grid", display.Get());
    m_footprint = grid;
    const auto exclusions = ec->GetGridCodeExclusions(false).value_or(EntityController::Cells());
    const engine::Vector3 box = ec->isobody->box();
    for (float x = 0; x < box.x; ++x) {
        for (float y = 0; y < box.y; ++y) {
            // Excluded cells leave a hole: a box of 3 by 3 cells that excludes (1, 1) gets eight
            // cells.
            if (std::ranges::find(exclusions, engine::Vector2{x, y}) != exclusions.end()) continue;
            engine::SceneObject* cell = EntityFactory::createSpriteByConfig("cell_1x1");
            if (!cell) return;
            cell->SetParent(grid, false);
            cell->SetLocalPosition(IsoTransform::iso2Screen({x, y, 0}));
            cell->SetActive(true);
            m_footprintCells.Add(cell);
        }
    }
    // Centres the grid on the root. In a box of 3 by 3 the last cell is (2, 2), and moving the
    // grid back by half of that cell's screen position puts cell (1, 1) in the middle.
    const engine::Vector3 lastCell = IsoTransform::iso2Screen({box.x - 1, box.y - 1, 0});
    grid->SetLocalPosition({lastCell.XY() * -0.5f, GetLayerDepth(LAYER_FOOTPRINT)});
}

void Display::SetFootprintColor(engine::Color color) {
    if (m_footprint) m_footprintCells.SetColor(color);
}

void Display::DebugPlayAreaShow() {
    Show();
    SetMoveMode(true);
    // Has to follow SetMoveMode, as the colour goes to existing cells and is dropped if there is
    // no grid.
    SetFootprintColor({0, 1, 0, 1});
}

void Display::DebugPlayAreaHide() {
    Hide();
    SetMoveMode(false);
}

void Display::PlayAnimations() {
    for (engine::SceneObject* child : display->Children())
        if (auto* sprite = child->GetComponent<engine::AnimatedSprite>()) sprite->Play();
}

void Display::StopAnimations() {
    for (engine::SceneObject* child : display->Children())
        if (auto* sprite = child->GetComponent<engine::AnimatedSprite>()) sprite->Stop();
}

void Display::OnCheckDown() {
    DBG::WriteToConsole(DBG::INFO, "OnCheckclick");
}

}  // namespace game
