/*
 * Puts figures of guards and generals on a building and makes them act out its fight. The
 * configuration lists places by level and number of generals, and the figure at index n of
 * m_defenders is created for place n of that list. When the building is added or levels up, the
 * old figures are dismissed, the stats read again and the places filled anew. In battle the
 * figures turn to m_target, and FireProjectile chooses the one that shoots and returns the point
 * the shot starts from; m_attackerIndex tells the ticks which figure that was.
 */
#include "battle/defences/GarrisonedDefenderHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/defences/GeneralDefence.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/random/UtilRandom.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/grid/UtilRandomPoints.h"

namespace game {

namespace {

constexpr double SECONDS_BETWEEN_LOOKS = 5;

}  // namespace

// None and one general share the first map, two and three have their own, and entries for more are
// skipped. A missing level is stored as 0, which ForLevel never looks up.
GarrisonedDefenderHelperConfig::GarrisonedDefenderHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& level : node.Children()) {
        const int generals = Util::BXmlInt(level, "numGenerals", 0);
        if (generals > 3) continue;
        PlacementsByLevel& map = generals < 2    ? placements
                                 : generals == 2 ? placements_2_generals
                                                 : placements_3_generals;
        map.Set(Util::BXmlInt(level, "level", 0), ReadPlacements(level));
    }
}

// The order of the children counts, because figures are given their places by index.
std::vector<EntityPlacementConfig> GarrisonedDefenderHelperConfig::ReadPlacements(const BXmlNode& level) {
    std::vector<EntityPlacementConfig> list;
    for (const BXmlNode& place : level.Children())
        list.push_back({Util::BXmlTagEnumNoEdit(place, "defenderType"), Util::BXmlFloat(place, "xOffset", 0),
                        Util::BXmlFloat(place, "yOffset", 0), Util::BXmlFloat(place, "zOffset", 0)});
    return list;
}

// Goes down to the nearest lower level that has a list. With lists for levels 1 and 5, level 7
// uses that of 5 and level 4 that of 1; with none found the result is empty. The span points into
// the configuration and copies nothing.
std::span<const EntityPlacementConfig> GarrisonedDefenderHelperConfig::ForLevel(const PlacementsByLevel& placements,
                                                                                int level) {
    for (; level >= 1; --level)
        if (const auto* list = placements.Find(level)) return *list;
    return {};
}

// Has to choose the maps by the same numbers as the constructor. More than three generals give no
// places, and so no figures at all.
std::span<const EntityPlacementConfig> GarrisonedDefenderHelperConfig::PlacementsFor(int level, size_t generals) const {
    if (generals > 3) return {};
    return ForLevel(generals < 2 ? placements : generals == 2 ? placements_2_generals : placements_3_generals, level);
}

// --- figures

void GarrisonedDefenderHelper::HangOn(EntityController& building, EntityController& figure) {
    // Needs the building's display, which CreateGarrisonedDefender checks before it creates a
    // figure.
    figure.Object().SetParent(building.display->display.Get(), false);
    figure.Object().SetActive(true);
    figure.GarrisonDefenderInit();
}

// The figure must already hang on the building, because its position is relative to the parent.
// The local position is cleared first, and the offset then goes to the isobody.
void GarrisonedDefenderHelper::Place(EntityController& figure, const EntityPlacementConfig& place) {
    figure.SetEntityColor(Main::IsAtPeacefulHome() ? GlobalVars::GoodGuyColor : GlobalVars::BadGuyColor);
    figure.Object().SetLocalPosition({});
    figure.isobody->ForcePosition2({place.xOffset, place.yOffset, place.zOffset});  // it has no cell of the grid
    figure.display->UpdateShadowPosition();
}

void GarrisonedDefenderHelper::Dismiss(EntityController& figure) {
    figure.display->OnRemovedFromSimulation();
    // Detached before it goes back to the factory, so that the figure doesn't stay a child of this
    // building.
    figure.Object().SetParent(nullptr, false);
    EntityFactory::DismissObject(figure);
}

// --- the garrison

void GarrisonedDefenderHelper::OnAddedToSimulation() {
    // Without this, adding the building a second time would leave the old figures standing.
    RemoveAllTroops();
    m_isManned = true;
    m_target = nullptr;
    m_attackerIndex = 0;
    m_lastMoveTime = Main::getTime();
    // Has to come before the filling, which goes by the stored number and level.
    ReadStats();
    // A building under upgrade stays empty here; OnLevelUp mans it.
    if (!ec.IsUpgrading()) FillGarrisonWithDefenders();
}

void GarrisonedDefenderHelper::OnLevelUp(bool) {
    // A building that has not been added to the simulation yet has no garrison to renew.
    if (!m_isManned) return;
    RemoveAllTroops();  // the new level may have other figures, at other places
    ReadStats();
    FillGarrisonWithDefenders();
}

// The stats are stored, so a change of them shows only after this has run again.
void GarrisonedDefenderHelper::ReadStats() {
    m_defenderLevel = ec.GetStats().Get(TagEnum::garrisoned_level);
    m_maxDefenders = ec.GetStats().Get(TagEnum::garrisoned_number);
}

std::vector<TagEnum> GarrisonedDefenderHelper::GetGenerals() const {
    return GeneralDefence::WarGeneralsDefend() ? ec.GetWorldWarGenerals() : ec.GetActiveGenerals();
}

// Serves two purposes: the index of the next general to place, and the number of guards left when
// generals are taken off the list.
int GarrisonedDefenderHelper::CountGenerals() const {
    return static_cast<int>(
        std::ranges::count_if(m_defenders, [](const auto& figure) { return figure->HasTag(TagEnum::general); }));
}

// Only at a fort does the number of generals decide the places; other buildings use the list for
// none or one.
std::span<const EntityPlacementConfig> GarrisonedDefenderHelper::GetListForLevel() const {
    return ec.c->garrisonedDefenderHelperConfig->PlacementsFor(ec.GetLevel(),
                                                               ec.entityId == TagEnum::fort ? GetGenerals().size() : 0);
}

// Counts attempts, not successes, so the loop ends even if no figure can be made. With 5 wanted
// and 2 standing it tries three times. The signed size makes a surplus negative, which means no
// attempt.
void GarrisonedDefenderHelper::FillGarrisonWithDefenders() {
    for (auto missing = m_maxDefenders - std::ssize(m_defenders); missing > 0; --missing) CreateGarrisonedDefender();
}

// A place of type `general` stands for whichever general is next: with two standing, it is the
// third of GetGenerals. It takes the player's level for that troop, while guards take the
// garrison's level. Null means that no general is left or the entity could not be created.
EntityController* GarrisonedDefenderHelper::CreateFigure(TagEnum type) const {
    int level = m_defenderLevel;
    if (type == TagEnum::general) {
        const std::vector<TagEnum> generals = GetGenerals();
        const auto next = static_cast<size_t>(CountGenerals());
        if (next >= generals.size()) return nullptr;
        type = generals[next];
        level = ec.pm->GetTroopLevel(type);
    }
    EntityController* figure = EntityFactory::CreateEntityByConfig(type, *ec.pm);
    if (figure) figure->SetLevel(level);
    return figure;
}

// Does nothing without an owner or display, with a full garrison or with no place left. A figure
// that can't be created leaves its place open, so the next call tries the same one.
void GarrisonedDefenderHelper::CreateGarrisonedDefender() {
    const auto places = GetListForLevel();
    if (!ec.pm || !ec.display || std::ssize(m_defenders) >= m_maxDefenders || m_defenders.size() >= places.size())
        return;
    const EntityPlacementConfig& place = places[m_defenders.size()];
    EntityController* figure = CreateFigure(place.type);
    if (!figure) return;
    HangOn(ec, *figure);
    ShowIdle(*figure);
    if (figure->HasTag(TagEnum::general)) figure->display->ShowGeneralLevel(figure->GetLevel());
    Place(*figure, place);
    // Added last, so that CreateFigure counts only the generals placed before this one.
    m_defenders.emplace_back(figure);
}

// Dismisses each figure that passes the test and drops it from the list. Empty references are
// dropped too, before the test, which can therefore rely on a figure being there.
template <class Test>
void GarrisonedDefenderHelper::RemoveIf(const Test& test) {
    std::erase_if(m_defenders, [&](const engine::Ref<EntityController>& figure) {
        if (!figure) return true;
        if (!test(*figure)) return false;
        Dismiss(*figure);
        return true;
    });
}

void GarrisonedDefenderHelper::RemoveAllTroops() {
    RemoveIf([](const EntityController&) { return true; });
}

// Compares the figure's own id, since the placeholder type was replaced when it was created.
void GarrisonedDefenderHelper::RemoveGeneral(TagEnum general) {
    RemoveIf([general](const EntityController& figure) { return figure.entityId == general; });
}

void GarrisonedDefenderHelper::RemoveAllGenerals() {
    RemoveIf([](const EntityController& figure) { return figure.HasTag(TagEnum::general); });
}

// --- how they look

void GarrisonedDefenderHelper::UpdateGeneralLevels() {
    for (const auto& figure : m_defenders)
        if (figure->HasTag(TagEnum::general)) figure->display->ShowGeneralLevel(ec.pm->GetTroopLevel(figure->entityId));
}

void GarrisonedDefenderHelper::HideDefenders() {
    for (const auto& figure : m_defenders) figure->display->Hide();
}

void GarrisonedDefenderHelper::ShowDefenders() {
    for (const auto& figure : m_defenders) figure->display->Show();
}

void GarrisonedDefenderHelper::OnMoveComplete(const MoveEnd&) {
    // The map editor leaves the figures as they are after a move.
    if (!GlobalVars::inMapEditorMode) ShowDefenders();
}

void GarrisonedDefenderHelper::RefreshGarrisonedDefenderArt() {
    for (const auto& figure : m_defenders) {
        // The cached art has to go before the state is set, or the figure could show its old art
        // again.
        figure->InvalidateCachedArtset();
        ShowIdle(*figure);
    }
}

// Guards use the plain idle state. Generals have one for castles, except on the khan_building,
// where they face `se`.
void GarrisonedDefenderHelper::ShowIdle(EntityController& figure) const {
    if (!figure.HasTag(TagEnum::general))
        figure.ChangeDisplayState(TagEnum::idle);
    else if (ec.entityId == TagEnum::khan_building)
        figure.ChangeDisplayState(TagEnum::idle, TagEnum::se);
    else
        figure.ChangeDisplayState(TagEnum::idle_castle);
}

// A living target is followed in each tick. Without one the figures move only once the pause since
// the last look is over.
void GarrisonedDefenderHelper::SimTick() {
    if (m_target && !m_target->IsDead())
        FaceTarget();
    else if (Main::getTime() - m_lastMoveTime > SECONDS_BETWEEN_LOOKS)
        LookAround();
}

void GarrisonedDefenderHelper::FaceTarget() {
    // Measured from the building and not from each figure, so all of them face the same way.
    const engine::Vector3 direction = m_target->isobody->position() - ec.isobody->position();
    for (int i = 0; const auto& figure : m_defenders) {
        figure->ForceDirection(direction);
        // The figure that fired last keeps the attack state from FireProjectile; the others go
        // back to idle.
        if (i++ != m_attackerIndex) ShowIdle(*figure);
    }
}

// Each guard gets a random direction of its own, while generals keep theirs.
void GarrisonedDefenderHelper::LookAround() {
    for (const auto& figure : m_defenders) {
        if (!figure->HasTag(TagEnum::general))
            figure->ForceDirection(ec.isobody->position() - Util::GetRandomPointOnPlayableEdge());
        ShowIdle(*figure);
    }
    m_lastMoveTime = Main::getTime();
}

// Generals stand behind the guards in the list, and don't shoot unless they are alone.
engine::Vector3 GarrisonedDefenderHelper::FireProjectile() {
    // An empty garrison gives the zero vector, not a place on the building.
    if (m_defenders.empty()) return {};
    const int guards = static_cast<int>(m_defenders.size()) - CountGenerals();
    // Five figures with one general leave four guards at the front of the list, and the draw is
    // among them. If only generals stand there, the first one fires.
    m_attackerIndex = guards > 0 ? Util::RandomRangeForBattle(0, guards) : 0;
    EntityController& figure = *m_defenders[static_cast<size_t>(m_attackerIndex)];
    figure.ChangeDisplayState(TagEnum::attack);
    // The figure's position is an offset from the building, so the building's own position is
    // added to get the point on the map.
    return figure.isobody->position() + ec.isobody->position();
}

REGISTER_HELPER(GarrisonedDefenderHelper, GarrisonedDefenderHelperConfig);

}  // namespace game
