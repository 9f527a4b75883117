/*
 * Keeps the facing of an entity for each base layout, turns it on request and saves it. City and
 * world war layouts have separate lists, and a global flag decides which one reads and writes go
 * to; the player's active layout selects the slot. A turn is written to the slot at once, and the
 * facing before the first turn is kept so that it can be restored until the entity is unselected.
 * Reads replace an unset facing with e.
 */
#include "world/buildings/RotatableHelper.h"

#include <algorithm>
#include <string>

#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/tags/Tag.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/io/JsonValue.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "presentation/input/GameInputArbitrator.h"
#include "ui/overlays/ActionIconData.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilGrid.h"

namespace game {

namespace {

constexpr const char *LAYOUT_KEY = "layout", *WAR_LAYOUT_KEY = "world_war_layout", *ORIENTATION_KEY = "orientation";

bool HasSlot(const std::vector<TagEnum>& layouts, int index) {
    return index >= 0 && index < static_cast<int>(layouts.size());
}

// Each slot gets a key of its own: two city layouts are saved as "layout0" and "layout1", each a
// map with an orientation. Unset slots are written too, with the name of NULL_TAG.
void SaveFacings(JsonValue& save, const std::string& key, const std::vector<TagEnum>& layouts) {
    for (size_t i = 0; i < layouts.size(); ++i)
        save.Set(key + std::to_string(i), JsonValue::MakeMap({{ORIENTATION_KEY, Tag::GetStringFromTag(layouts[i])}}));
}

void LoadFacings(const JsonValue& save, const std::string& key, std::vector<TagEnum>& layouts) {
    // The loop follows the current number of slots, not the save. A slot without a saved text
    // keeps its value, and saved slots beyond the list are ignored.
    for (size_t i = 0; i < layouts.size(); ++i)
        if (const std::string* facing = save[key + std::to_string(i)][ORIENTATION_KEY].AsText())
            layouts[i] = Tag::GetTagFromString(*facing);
}

}  // namespace

// The slot counts are read here once; later changes to the global numbers don't resize the lists.
RotatableHelper::RotatableHelper(EntityController& entity)
    : EntityHelper(entity),
      m_layouts(static_cast<size_t>(GlobalVars::numLayouts)),
      m_worldWarLayouts(static_cast<size_t>(GlobalVars::numWorldWarLayouts)) {}

void RotatableHelper::Reset() {
    std::ranges::fill(m_layouts, TagEnum::NULL_TAG);
    std::ranges::fill(m_worldWarLayouts, TagEnum::NULL_TAG);
    m_isRotating = false;
}

// The lists are mutable so that this one const method can serve both the const readers and the
// setter.
RotatableHelper::Layouts& RotatableHelper::LayoutsInForce() const {
    return GlobalVars::useWorldWarLayout ? m_worldWarLayouts : m_layouts;
}

// Needs a player model; callers test ec.pm first.
int RotatableHelper::GetActiveSlot() const {
    return ec.pm->GetActiveBaseLayout();
}

TagEnum RotatableHelper::GetLayoutOrientation() const {
    const TagEnum orientation = ec.pm ? GetLayout(GetActiveSlot()) : TagEnum::NULL_TAG;
    return orientation != TagEnum::NULL_TAG ? orientation : TagEnum::e;
}

void RotatableHelper::SetLayoutOrientation(TagEnum orientation) {
    // Writing is stricter than reading: an index outside the list changes nothing here, while
    // GetLayout falls back to slot 0.
    if (ec.pm && HasSlot(LayoutsInForce(), GetActiveSlot()))
        LayoutsInForce()[static_cast<size_t>(GetActiveSlot())] = orientation;
}

TagEnum RotatableHelper::GetLayout(int index) const {
    const Layouts& layouts = LayoutsInForce();
    // With three slots, index 5 or -1 reads slot 0. An empty list has no slot 0 and gives
    // NULL_TAG.
    return layouts.empty() ? TagEnum::NULL_TAG : layouts[HasSlot(layouts, index) ? static_cast<size_t>(index) : 0];
}

// Copies the raw value, so an unset source makes the target unset as well. If either index has no
// slot, nothing is copied.
void RotatableHelper::CopyOrientation(int fromIndex, int toIndex, bool fromIsWorldWar, bool toIsWorldWar) {
    const Layouts& from = fromIsWorldWar ? m_worldWarLayouts : m_layouts;
    Layouts& to = toIsWorldWar ? m_worldWarLayouts : m_layouts;
    if (HasSlot(from, fromIndex) && HasSlot(to, toIndex))
        to[static_cast<size_t>(toIndex)] = from[static_cast<size_t>(fromIndex)];
}

void RotatableHelper::Rotate() {
    const TagEnum current = GetLayoutOrientation();
    // Only the first turn records the facing. After n, e, s a step back must lead to n, not to e.
    if (!m_isRotating) m_previousOrientation = current;
    m_isRotating = true;
    const auto* place = std::ranges::find(ORIENTATION_ORDERING, current);
    // The index is that of the following facing: n is at 0 and gives 1, which is e; w gives 4,
    // which the remainder turns into 0, again n. A facing outside the table also starts at n.
    const auto next = place == std::end(ORIENTATION_ORDERING) ? 0 : place - std::begin(ORIENTATION_ORDERING) + 1;
    SetLayoutOrientation(ORIENTATION_ORDERING[next % 4]);
    if (ec.display) ec.display->SetMoveMode(true);
    GameInputArbitrator::DoSelect(ec, false);
    // The turn is handled as a move to the spot where the entity already stands, so it goes
    // through the same input path as a real move.
    if (ec.isobody) GameInputArbitrator::DoMove(ec.isobody->position(), false, true);
    ec.UpdateDisplay(true);
}

void RotatableHelper::MoveSelectionBack() {
    if (m_isRotating) SetLayoutOrientation(m_previousOrientation);
    ec.UpdateDisplay(true);
}

std::vector<engine::Vector2> RotatableHelper::RotateCoordinates(const std::vector<engine::Vector2>& cells) const {
    const TagEnum orientation = GetLayoutOrientation();
    // Cells are stored as they lie when facing n, so that facing needs no work.
    if (orientation == TagEnum::n || !ec.isobody) return cells;
    std::vector<engine::Vector2> rotated;
    // The x side of the box is the only length passed on, so the turn assumes a square footprint.
    for (engine::Vector2 cell : cells)
        rotated.push_back(Util::RotatePointWithinGridSpace(orientation, cell.x, cell.y, ec.isobody->box().x));
    return rotated;
}

void RotatableHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    ActionIconData icon = ActionIconData::Make("action_rotate", "rotate");
    icon.showOnMove = true;
    icon.action = [entity = engine::Ref(&ec)] {
        if (entity) entity->Get<RotatableHelper>()->Rotate();
    };
    list.push_back(std::move(icon));
}

JsonValue RotatableHelper::GetSaveObject() {
    JsonValue save = JsonValue::MakeMap();
    SaveFacings(save, LAYOUT_KEY, m_layouts);
    SaveFacings(save, WAR_LAYOUT_KEY, m_worldWarLayouts);
    return save;
}

void RotatableHelper::LoadObject(const JsonValue& save) {
    LoadFacings(save, LAYOUT_KEY, m_layouts);
    LoadFacings(save, WAR_LAYOUT_KEY, m_worldWarLayouts);
    if (!ec.HasTag(TagEnum::bastion)) return;
    // Must follow the loading of the facings, because the name contains the facing: level 2 facing
    // s asks for "level_2_s".
    const std::string group = "level_" + std::to_string(ec.GetLevel()) + "_" + Tag::GetStringFromTag(GetOrientation());
    if (ec.HasGroupId(group)) ec.ShowGroupObjects(group);  // none while the first level is being built
}

REGISTER_HELPER(RotatableHelper, RotatableConfig);

}  // namespace game
