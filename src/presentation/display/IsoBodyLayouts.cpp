/*
 * Stores an entity's places in two lists, one for the home layouts and one for world wars.
 * GlobalVars::useWorldWarLayout picks the list, and the player's active layout picks the entry
 * that position() reads. A place outside the map limits counts as not placed. UpdateActiveLayout
 * brings the display in line with the place that counts.
 */
#include <algorithm>
#include <cmath>

#include "config/settings/GlobalVars.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityController.h"
#include "world/grid/UtilPlacement.h"

// The places of an entity in the layouts of the base, and in those for world wars.
namespace game {

namespace {

bool IsInsideMap(engine::Vector3 position) {
    // NOT_PLACED_POSITION has 100 on both axes and so fails the limit of 90; the height isn't
    // looked at.
    return std::fabs(position.x) < IsoBody::MAP_LIMITS && std::fabs(position.y) < IsoBody::MAP_LIMITS;
}

bool HasPlace(const std::vector<engine::Vector3>& places, int index) {
    return index >= 0 && index < static_cast<int>(places.size());
}

}  // namespace

int IsoBody::ActiveLayout() const {
    return ec && ec->pm ? ec->pm->GetActiveBaseLayout() : 0;
}

const IsoBody::Places& IsoBody::ActivePlaces() const {
    return GlobalVars::useWorldWarLayout ? m_worldWarLayouts : m_layouts;
}

engine::Vector3 IsoBody::GetLayout(int layout) const {
    const Places& places = ActivePlaces();
    // An unknown index reads the first place, while SetLayout ignores it; the list must not be
    // empty.
    return places[HasPlace(places, layout) ? static_cast<size_t>(layout) : 0];
}

void IsoBody::SetLayout(int layout, engine::Vector3 position) {
    Places& places = GlobalVars::useWorldWarLayout ? m_worldWarLayouts : m_layouts;
    if (HasPlace(places, layout)) places[static_cast<size_t>(layout)] = position;
}

// Chests, boxes and gifts come by themselves. With places of their own they would make each other layout incomplete.
bool IsoBody::IsValidMultiLayout() const {
    if (!ec || ec->HasTag(TagEnum::caravan)) return false;
    if (ec->HasTag(TagEnum::building) || ec->HasTag(TagEnum::road) || ec->HasTag(TagEnum::wall)) return true;
    return ec->HasTag(TagEnum::selectable) && ec->HasTag(TagEnum::moveable) && !ec->HasTag(TagEnum::exclude_war_base);
}

bool IsoBody::IsPositionValid() const {
    return IsInsideMap(position());
}

bool IsoBody::IsLayoutValid(int layout) const {
    return HasPlace(m_layouts, layout) && IsInsideMap(m_layouts[static_cast<size_t>(layout)]);
}

bool IsoBody::IsWarLayoutValid(int layout) const {
    // Such an entity passes even without a place; IsLayoutValid makes no such exception.
    if (ec && ec->IsNonCritical()) return true;
    return HasPlace(m_worldWarLayouts, layout) && IsInsideMap(m_worldWarLayouts[static_cast<size_t>(layout)]);
}

void IsoBody::InvalidateLayout(int layout, bool toWorldWar) {
    if (!IsValidMultiLayout()) {
        DBG::Log("Trying to invalidate something's position that should not be invalidated. ec={0}", DBG::SEVERE,
                 DBG::World, ec ? ec->entityId : TagEnum::NULL_TAG);
        return;
    }
    // While the world war layouts are in use, the war list is chosen even if toWorldWar is false.
    Places& places = GlobalVars::useWorldWarLayout || toWorldWar ? m_worldWarLayouts : m_layouts;
    if (HasPlace(places, layout)) places[static_cast<size_t>(layout)] = NOT_PLACED_POSITION;
}

void IsoBody::SetInvalidLayouts() {
    if (!IsValidMultiLayout()) return InvalidateLayout(0, false);  // this call logs the error
    const int active = ActiveLayout();
    for (int i = 0; i < static_cast<int>(m_layouts.size()); ++i)
        if (i != active) m_layouts[static_cast<size_t>(i)] = NOT_PLACED_POSITION;
    // The active index is spared in the home list only.
    std::ranges::fill(m_worldWarLayouts, NOT_PLACED_POSITION);
}

void IsoBody::SyncLayouts() {
    // Read from the list in use, so in world war mode the war place is spread over the home
    // layouts too.
    const engine::Vector3 place = position();
    std::ranges::fill(m_layouts, place);
    std::ranges::fill(m_worldWarLayouts, place);
}

void IsoBody::CopyLayout(int from, int to, bool fromWorldWar, bool toWorldWar) {
    const Places& source = fromWorldWar ? m_worldWarLayouts : m_layouts;
    Places& target = toWorldWar ? m_worldWarLayouts : m_layouts;
    if (HasPlace(source, from) && HasPlace(target, to))
        target[static_cast<size_t>(to)] = source[static_cast<size_t>(from)];
}

std::vector<engine::Vector3> IsoBody::GetLayoutPositions() const {
    Places all = m_layouts;
    all.insert(all.end(), m_worldWarLayouts.begin(), m_worldWarLayouts.end());
    return all;
}

void IsoBody::SetLayoutPositions(std::vector<engine::Vector3>& positions) {
    const size_t count = m_layouts.size() + m_worldWarLayouts.size();
    if (positions.size() < count)
        return DBG::Log("Not enough layout positions for the new wonder!", DBG::SEVERE, DBG::World);
    // The list holds home places before war places, as GetLayoutPositions gives them. With 3 home
    // and 2 war layouts, entries 0 to 2 go to the home list, 3 and 4 to the war list, and these
    // five are erased, so that places for another entity may follow in the same list.
    const auto middle = positions.begin() + static_cast<std::ptrdiff_t>(m_layouts.size());
    const auto end = positions.begin() + static_cast<std::ptrdiff_t>(count);
    std::copy(positions.begin(), middle, m_layouts.begin());
    std::copy(middle, end, m_worldWarLayouts.begin());
    positions.erase(positions.begin(), end);
}

bool IsoBody::UpdateActiveLayout() {
    const int active = ActiveLayout();
    const bool hasOwnPlaces = IsValidMultiLayout();
    // Without this check GetLayout would fall back to the first layout's place.
    if (hasOwnPlaces && !HasPlace(ActivePlaces(), active)) return false;
    if (!hasOwnPlaces && !ec->HasTag(TagEnum::debris) && !ec->HasTag(TagEnum::exclude_war_base)) return true;
    // Of the things without places of their own, only debris and what is tagged exclude_war_base
    // get this far; world war layouts hide them.
    if ((!hasOwnPlaces && GlobalVars::useWorldWarLayout) || !IsPositionValid()) {
        if (ec->display) ec->display->Hide();
        return false;
    }
    ForcePosition2(GetLayout(active));
    if (ec->display) ec->display->Show();
    // Asked once the entity stands there; a refusal leaves it visible.
    return !hasOwnPlaces || Util::BuildingPlacementAllowed(*ec);
}

}  // namespace game
