/*
 * Keeps the embassy's list of active coalitions and shows them as flags on the building. The list
 * is filled from the player's state or, in a live world war, from the territory's data, and single
 * changes are applied locally before they are sent off. Flags are derived from the list: they take
 * the configured places in its order, and a rebuild throws them all away and creates them again.
 * The list may be longer than the row of flags, so questions about coalitions are answered from
 * the list.
 */
#include "progression/collections/EmbassyHelper.h"

#include <algorithm>
#include <string>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/bxml/UtilBXml.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "presentation/display/UtilDirections.h"
#include "progression/collections/CoalitionData.h"
#include "progression/collections/CoalitionHelper.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "progression/collections/windows/WinMgrCollections.h"
#include "social/war/WorldWarMgr.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/info/InfoBarData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"

namespace game {

EmbassyHelperConfig::EmbassyHelperConfig(const BXmlNode& node) {
    for (const BXmlNode& level : node.Children()) {
        Placements places;
        // The order of the places in the configuration is the order in which flags fill them.
        for (const BXmlNode& place : level.Children())
            places.push_back({TagEnum::coalition, Util::BXmlFloat(place, "xOffset", 0),
                              Util::BXmlFloat(place, "yOffset", 0), Util::BXmlFloat(place, "zOffset", 0)});
        placements.Set(Util::BXmlInt(level, "level", 0), std::move(places));
    }
}

const EmbassyHelperConfig::Placements& EmbassyHelperConfig::PlacementsFor(int32_t level) const {
    static const Placements none;
    // Levels without places of their own inherit from below: with places for levels 1 and 4, level
    // 3 gets those of level 1. The search ends at 1, so places stored under level 0 are never
    // used.
    for (; level >= 1; --level)
        if (const Placements* places = placements.Find(level)) return *places;
    // A static object, because the caller receives a reference that must outlive this call.
    return none;
}

// --- life

void EmbassyHelper::OnAddedToSimulation() {
    ec.SetEntityColor(Util::GetDefenderColor());
    if (!ec.pm) return;
    if (Main::IsAtPeacefulHome()) return ec.pm->sm.SyncEmbassy(ec);
    // Replays and friendly battles don't count as live, so they take the defensive coalitions from
    // the player model like ordinary battles.
    const bool isLiveWar = BattleMgr::IsWorldWar() && !Main::IsInReplay() && !Main::IsInFriendlyBattle();
    if (!isLiveWar) return SyncCoalitions(ec.pm->GetDefensiveCoalitionTypeAndLevels());
    const WorldWarDotData* territory = WorldWarMgr::GetDot(ec.pm->id());
    // Without a territory the list is synced to nothing, which also removes flags that are already
    // standing.
    SyncCoalitions(territory ? territory->GetDefensiveCoalitionsAndLevels() : TagCounts());
}

// A level may have other places for the flags.
void EmbassyHelper::OnLevelUp(bool) {
    UpdateDisplay(false);
    RefreshFlags();
}

void EmbassyHelper::UpdateDisplay(bool) {
    ec.ShowDisplayState("level_" + std::to_string(ec.GetLevel()));
}

void EmbassyHelper::RefreshWindows() {
    WinMgr::UpdateTradeWin();
    WinMgr::UpdateBattlePrepWin();
    if (WorldWarMgr::GetState() != WorldWarState::RESULTS) WinMgr::RefreshWorldWarHud();
}

// --- the coalitions

const EmbassyHelper::Coalition* EmbassyHelper::Find(TagEnum coalition) const {
    // The pointer leads into the vector and is valid only until the list next changes.
    const auto found = std::ranges::find(m_localCoalitions, coalition, &Coalition::first);
    return found == m_localCoalitions.end() ? nullptr : &*found;
}

bool EmbassyHelper::HasCoalition(TagEnum coalition) const {
    return Find(coalition) != nullptr;
}

std::vector<TagEnum> EmbassyHelper::GetActiveCoalitions() const {
    std::vector<TagEnum> coalitions;
    for (const auto& [coalition, level] : m_localCoalitions) coalitions.push_back(coalition);
    return coalitions;
}

TagCounts EmbassyHelper::GetActiveCoalitionsAndLevels() const {
    TagCounts levels;
    for (const auto& [coalition, level] : m_localCoalitions) levels.Set(coalition, level);
    return levels;
}

int32_t EmbassyHelper::GetMaxActiveCoalitions() const {
    return ec.GetMaxStats().Get(TagEnum::COALITIONS);
}

void EmbassyHelper::SyncCoalitions(const TagCounts& coalitions) {
    // A sync replaces the whole list, so during a request it could undo the change that has just
    // been made locally. It is dropped and not kept for later.
    if (CoalitionData::deviceOwnerRequestInFlight) return;
    m_localCoalitions.clear();
    for (const auto& [coalition, level] : coalitions) m_localCoalitions.emplace_back(coalition, level);
    RefreshFlags();
    UpdateDisplay(false);
    RefreshWindows();
}

// Changes the list alone: no flag is created, no window refreshed and nothing sent.
void EmbassyHelper::CreateOrSetCoalitionIfNull(TagEnum coalition, int32_t level) {
    // Find returns a pointer to const, so its distance from the start of the vector serves as the
    // index for writing.
    if (const Coalition* known = Find(coalition))
        m_localCoalitions[static_cast<size_t>(known - m_localCoalitions.data())].second = level;
    else
        m_localCoalitions.emplace_back(coalition, level);
}

void EmbassyHelper::AddCoalition(TagEnum coalition, int32_t level) {
    // Adding a coalition twice would show two flags and send the change again.
    if (HasCoalition(coalition)) return;
    // The coalition joins the list even if CreateCoalitionFlag finds no place for it.
    m_localCoalitions.emplace_back(coalition, level);
    CreateCoalitionFlag(coalition);
    RefreshWindows();
    CoalitionData::SendChange("add", *ec.pm, coalition, level, ec.GetLevel());
}

void EmbassyHelper::RemoveCoalition(TagEnum coalition) {
    if (!HasCoalition(coalition)) return;
    std::erase_if(m_localCoalitions, [coalition](const Coalition& other) { return other.first == coalition; });
    // All flags are rebuilt, so that the later ones move up. If the first of three goes, the
    // second takes place 0, and a coalition that had no place may now get one.
    RefreshFlags();
    RefreshWindows();
    CoalitionData::SendChange("remove", *ec.pm, coalition, ec.pm->GetCoalitionLevel(coalition), ec.GetLevel());
}

void EmbassyHelper::UpdateCoalition(TagEnum coalition, int32_t /*oldLevel*/, int32_t newLevel) {
    // Finished research for a coalition that isn't active here changes nothing.
    if (!HasCoalition(coalition)) return;
    CreateOrSetCoalitionIfNull(coalition, newLevel);
    // The number of flags and their places stay the same, so the standing flag is changed without
    // a rebuild.
    for (const auto& flag : m_coalitionFlags)
        if (flag && flag->entityId == coalition) flag->SetLevel(newLevel);
}

// Only the local state is emptied; no removal is sent.
void EmbassyHelper::ClearCoalitions() {
    m_localCoalitions.clear();
    ClearCoalitionFlags();
}

// --- their flags

void EmbassyHelper::RefreshFlags() {
    ClearCoalitionFlags();
    for (const auto& [coalition, level] : m_localCoalitions) CreateCoalitionFlag(coalition);
}

// Puts the flag on the next free place. If there is none, the coalition gets no flag.
void EmbassyHelper::CreateCoalitionFlag(TagEnum coalition) {
    // Flags are added without gaps, so their number is also the index of the next free place.
    const size_t placed = m_coalitionFlags.size();
    const auto& places = ec.c->embassyHelperConfig->PlacementsFor(ec.GetLevel());
    // Both the embassy's capacity and the configured places limit the flags: with a capacity of 3
    // and 2 places, the third coalition stays without one.
    if (!ec.pm || !ec.display || static_cast<int32_t>(placed) >= GetMaxActiveCoalitions() || placed >= places.size())
        return;
    EntityController* flag = EntityFactory::CreateEntityByConfig(coalition, *ec.pm);
    // Nothing is added to the list of flags, so the next coalition takes this place. A flag's
    // index therefore need not match its coalition's, which is why UpdateCoalition compares ids.
    if (!flag) return;
    flag->Object().SetParent(ec.display->display.Get(), false);
    flag->Object().SetLocalPosition({});
    flag->Object().SetActive(true);
    flag->GarrisonDefenderInit();
    flag->SetLevel(ec.pm->GetCoalitionLevel(coalition));
    const EntityPlacementConfig& place = places[placed];
    flag->isobody->ForcePosition2({place.xOffset, place.yOffset, place.zOffset});  // it has no cell of the grid
    // The shadow is updated only after the flag has been moved to its place.
    if (flag->display) flag->display->UpdateShadowPosition();
    m_coalitionFlags.emplace_back(flag);
}

void EmbassyHelper::ClearCoalitionFlags() {
    // The member is emptied before the first flag is dismissed, so the loop runs over its own
    // copy, and code called from it finds no flags that are half taken down.
    for (const auto& flag : std::exchange(m_coalitionFlags, {})) {
        if (!flag) continue;
        if (flag->display) flag->display->OnRemovedFromSimulation();
        // The flag is detached from the embassy's display before it is dismissed, so it no longer
        // hangs below the building when EntityFactory takes it back.
        flag->Object().SetParent(nullptr, false);
        EntityFactory::DismissObject(*flag);
    }
}

// --- rows

void EmbassyHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const int32_t capacity = GetMaxActiveCoalitions();
    // An embassy without capacity shows no row for it, while the effects below are listed
    // regardless.
    if (capacity >= 1)
        list.push_back({.title = std::to_string(capacity),
                        .subtitle = MiscMessageMgr::GetWithLoc("coalition_capacity"),
                        .max = 1,
                        .spriteId = "max_coalitions"});
    if (!ec.pm) return;
    for (const auto& [coalition, level] : m_localCoalitions) {
        const CoalitionHelperConfig* config = CoalitionHelperConfig::Get(coalition);
        if (!config) continue;
        // Effects are read at the level that GetCoalitionLevel gives, not at the one stored in the
        // list.
        for (const BoostEffectConfig& effect : config->GetEffects(ec.pm->GetCoalitionLevel(coalition)))
            if (effect.shouldShow)
                list.push_back(CoalitionHelper::MakeEffectRow(effect, effect.GetCoalitionBoostedAmount(*ec.pm)));
    }
}

void EmbassyHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    const int32_t capacity = GetMaxActiveCoalitions(), more = ec.GetNextLevelAmount(TagEnum::COALITIONS);
    list.push_back({.title = std::to_string(capacity),
                    .subtitle = MiscMessageMgr::GetWithLoc("coalition_capacity"),
                    .changedAmount = more > 0 ? std::to_string(more) : "",
                    .max = static_cast<float>(ec.GetMaxLevelAmount(TagEnum::COALITIONS)),
                    .current = static_cast<float>(capacity),
                    .spriteId = "max_coalitions"});
}

REGISTER_HELPER(EmbassyHelper, EmbassyHelperConfig);

}  // namespace game
