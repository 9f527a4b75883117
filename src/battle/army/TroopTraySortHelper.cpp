/*
 * Assigns each deployable kind to a tray group and lists the kinds in the order of those groups.
 * AddItemToGroups classifies a kind once and stores it with its group; GetSortedItems later picks
 * the stored items group by group. A group that the configured order leaves out therefore doesn't
 * appear in the result, even if items were added for it.
 */
#include "battle/army/TroopTraySortHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/tactics/SpellConfig.h"
#include "battle/training/TroopFactoryHelperConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "world/entity/EntityConfig.h"

namespace game {
namespace {

bool TagNameContains(TagEnum kind, std::string_view part) {
    return ToText(kind).find(part) != std::string::npos;
}

bool HelpIsEventGroundTroop(TagEnum kind) {
    const SpellConfig* spell = SpellConfig::Get(kind);
    return Util::IsEventTroop(kind) || (spell && spell->summonTroops);
}

// A kind counts as a general if the fort's factory configuration lists it. If either configuration
// is missing, an error is logged and the answer is no, so the kind goes on to the later tests in
// FindGroup.
bool HelpIsCastleGeneral(TagEnum kind) {
    const EntityConfig* fort = EntityConfig::Get(TagEnum::fort);
    const TroopFactoryHelperConfig* factory = fort ? fort->troopFactoryHelperConfig.Get() : nullptr;
    if (!factory)
        DBG::Log(fort ? "Fort config's troopFactoryHelperConfig is null" : "Could not find configs for fort",
                 DBG::ERROR);
    return factory && std::ranges::count(factory->troopTypes, kind) > 0;
}

}  // namespace

// The first match wins, so the order of the tests is part of the rule: an air unit that also has
// the mercenary tag lands in Planes, not in MercFlags.
ETroopTrayGroup TroopTraySortHelper::FindGroup(TagEnum kind) {
    using enum ETroopTrayGroup;
    if (kind == TagEnum::perpetual_rally || kind == TagEnum::radial_rally) return Rally;
    if (kind == TagEnum::offensive_missile) return BigRedButton;
    if (TagNameContains(kind, "wonder_")) return WonderTactics;
    if (Util::IsAirUnit(kind)) return Planes;
    if (TagNameContains(kind, "event_spellfactory") || Util::IsWarAcademyTactic(kind)) return WarTactics;
    if (Util::IsBarracksUnit(kind) || Util::IsFactoryUnit(kind)) return MainLineGroundTroops;
    if (HelpIsEventGroundTroop(kind)) return EventGroundTroops;
    if (HelpIsCastleGeneral(kind)) return CastleGenerals;
    if (Util::KindHasTag(kind, TagEnum::mercenary)) return MercFlags;
    if (Util::KindHasTag(kind, TagEnum::donated_troop)) return AllianceFlags;
    return kind == TagEnum::summon_coalition_army ? CoalitionFlags : None;
}

void TroopTraySortHelper::AddItemToGroups(TagEnum kind, std::optional<TroopModel> model) {
    const ETroopTrayGroup group = FindGroup(kind);
    if (group != ETroopTrayGroup::None && group != ETroopTrayGroup::AllianceFlags)
        m_items.push_back({group, {kind, std::move(model)}});
}

std::vector<TroopTrayGroupItem> TroopTraySortHelper::GetSortedItems() const {
    const auto& configured = Main::gameConfig().troopTray;
    // This local copy must outlive the loop below, because GetOrder can return a reference into
    // it. Without a configured tray, the empty config yields the default order.
    const TroopTrayConfig config = configured ? *configured : TroopTrayConfig();
    std::vector<TroopTrayGroupItem> sorted;
    // Adding plane A, rally B and plane C gives B, A, C in the default order.
    for (const ETroopTrayGroup wanted : config.GetOrder())
        for (const auto& [group, item] : m_items)
            if (group == wanted) sorted.push_back(item);
    return sorted;
}

}  // namespace game
