/*
 * Works out what an entity is: its level, nation, art set, gender and names, and the groups its
 * tags put it in. The level comes from whichever helper or field matches first in a fixed order,
 * the nation from an override or else from the player model. The art set builds on both and is
 * kept after the first request. Road levels above the configured maximum are capped on reading,
 * while a delayed correction of the roads is scheduled.
 */
#include <algorithm>

#include "app/Main.h"
#include "battle/army/TroopConfig.h"
#include "core/flow/UtilWaits.h"
#include "engine/Clock.h"
#include "player/PlayerModel.h"
#include "player/nations/NationConfig.h"
#include "world/buildings/AgeDisplayHelper.h"
#include "world/citizens/CitizenHelper.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperCalls.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/UpgradeConfig.h"

// An entity's kind and name.
namespace game {

// Declarations are enough here, since Has only asks whether these helpers are present and no
// member of them is used.
class CaravanHelper;
class EmissaryGuardHelper;
class EmissaryHelper;
class TurtleShipHelper;

namespace {

bool HasAnyTag(const EntityController& entity, std::initializer_list<TagEnum> tags) {
    return std::any_of(tags.begin(), tags.end(), [&entity](TagEnum tag) { return entity.HasTag(tag); });
}

TagEnum FindArtset(const EntityController& entity) {
    struct NationArtset {
        std::string_view prefix;
        TagEnum artset;
    };
    // Prefixes are compared as a whole, so "e" does not match "ne" and the order of the rows does
    // not matter.
    static constexpr NationArtset ARTSETS[] = {
        {"m", TagEnum::MED},    {"ne", TagEnum::NEURO},  {"a", TagEnum::ASIA},    {"j", TagEnum::JAPAN},
        {"c", TagEnum::CHINA},  {"e", TagEnum::ENGLAND}, {"d", TagEnum::GERMANY}, {"r", TagEnum::ROME},
        {"f", TagEnum::FRANCE}, {"g", TagEnum::GREECE},  {"k", TagEnum::KOREA},
    };
    // Tested before anything else, so these troops get the default set whatever their nation.
    if (entity.IsMercenary() || entity.IsGeneral() || entity.IsEventTroop()) return TagEnum::DEFAULT;
    // The lookup is made only once the configuration is known to have this nation and level; other
    // troops go on to the prefix below.
    if (entity.IsTroop() && TroopConfig::HasNation(entity.entityId, entity.GetNation(), entity.GetLevel()))
        return TroopConfig::GetNationConfigLookup(entity.entityId, entity.GetNation(), entity.GetLevel());
    const std::string prefix = NationConfig::GetArtSetPrefix(entity);
    for (const auto& [known, artset] : ARTSETS)
        if (known == prefix) return artset;
    return TagEnum::DEFAULT;
}

// Saves may hold roads of a level that the configuration no longer has. All are corrected some seconds later, once for
// however many ask meanwhile.
int WithinRoadLevels(const EntityController& road, int level) {
    constexpr double SECONDS_TO_CORRECTION = 10;
    static double s_correctionTime = 0;
    const UpgradeHelperConfig* config = road.c->upgradeHelperConfig.Get();
    // Without a configuration -1 lets each level through unchanged. With a maximum of 20, a road
    // saved at 23 is reported as 20.
    const int highest = config ? config->GetMaxLevel() : -1;
    if (highest < 0 || level <= highest) return level;
    const double now = engine::Clock::RealTime();
    // Only roads of the current player set off a correction. A first request at second 100 stores
    // 110, and requests before 110 schedule nothing. The second test covers a clock that started
    // again: at second 5 a stored 110 lies beyond 15, so it is out of date and a new correction is
    // scheduled.
    if (road.pm && road.pm == Main::pm() &&
        (now >= s_correctionTime || s_correctionTime > now + SECONDS_TO_CORRECTION)) {
        s_correctionTime = now + SECONDS_TO_CORRECTION;
        Util::WaitSeconds(SECONDS_TO_CORRECTION, [] {
            // Checked when the wait ends, because the player may have left home by then. In that
            // case nothing is corrected, and a later request can schedule it again.
            if (Main::IsAtPeacefulHome()) Util::FixRoadLevels();
        });
    }
    return highest;
}

}  // namespace

int EntityController::OwnerTotal(TagEnum stat) const {
    return pm ? pm->GetTotalStat(stat) : 0;
}

// An entity without a player model counts as age 1, while OwnerTotal gives 0 for it.
int EntityController::GetAge() const {
    return pm ? pm->GetAge() : 1;
}

// The first match decides, so the order of the tests is part of the rule: a tower troop reports
// its own field even if it also has a troop helper.
int EntityController::GetLevel() const {
    if (IsTowerTroop()) return m_towerTroopLevel;
    if (Has<CitizenHelper>()) return GetAge();
    if (const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper)) {
        const int level = upgrade->GetLevel();
        if (entityId == TagEnum::road) return WithinRoadLevels(*this, level);
        // A caravan at level 0 is reported as 1; other entities may show 0.
        return level == 0 && Has<CaravanHelper>() ? 1 : level;
    }
    if (const EntityHelper* troop = Find(HelperKind::TroopHelper)) return troop->GetLevel();
    // Ages 1 and 2 give level 1, later ages level 2.
    if (Has<EmissaryHelper>() || Has<EmissaryGuardHelper>()) return GetAge() < 3 ? 1 : 2;
    return AskOr(Has<TurtleShipHelper>() ? 1 : 0, *this, HelperAnswers::LEVEL, &EntityHelper::GetLevel);
}

void EntityController::SetLevel(int level) {
    // GetLevel reads only this field for a tower troop, but the helpers are told the new level as
    // well.
    if (IsTowerTroop()) m_towerTroopLevel = level;
    Tell(*this, HelperAnswers::SET_LEVEL, &EntityHelper::SetLevel, level);
}

TagEnum EntityController::GetNation() const {
    // A separate flag marks the override, so even DEFAULT can be forced on an entity whose player
    // has another nation.
    if (m_isNationOverriden) return m_nationOverride;
    return pm ? pm->GetNation() : TagEnum::DEFAULT;
}

void EntityController::OverrideNation(TagEnum nation) {
    m_nationOverride = nation;
    m_isNationOverriden = true;
}

TagEnum EntityController::GetArtset() const {
    // NULL_TAG means not yet determined. Once found, the set is kept, so a nation or level set
    // afterwards does not by itself change the answer.
    if (m_cachedArtset == TagEnum::NULL_TAG) m_cachedArtset = FindArtset(*this);
    return m_cachedArtset;
}

TagEnum EntityController::GetGender() const {
    const auto* citizen = Get<CitizenHelper>();
    return citizen ? citizen->GetGender() : TagEnum::Male;
}

bool EntityController::IsNationSpecific() const {
    const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper);
    return (upgrade && upgrade->IsNationSpecific()) ||
           (c->ageDisplayHelperConfig && c->ageDisplayHelperConfig->nationSpecific);
}

std::string EntityController::GetDisplayName() const {
    return c->GetDisplayName(this);
}

std::string EntityController::GetDisplayNamePlural() const {
    return c->GetDisplayNamePlural();
}

std::string EntityController::GetDescription() const {
    return c->GetDescription(this);
}

bool EntityController::IsMilitaryBuilding() const {
    return HasAnyTag(*this, {TagEnum::troop_factory, TagEnum::troop_camp, TagEnum::armory});
}

bool EntityController::IsNonCritical() const {
    return HasAnyTag(*this, {TagEnum::exclude_war_base, TagEnum::shipment, TagEnum::fruit_tree, TagEnum::mine,
                             TagEnum::blessing, TagEnum::debris});
}

bool EntityController::ShouldWarpIn() const {
    if (HasAnyTag(*this, {TagEnum::air_unit, TagEnum::heavytank, TagEnum::merc_industrial_heavytank,
                          TagEnum::defender_merc_industrial_heavytank}))
        return false;
    // Cavalry warps in up to level 5 and no longer from level 6 on.
    if (HasTag(TagEnum::cavalry) && GetLevel() > 5) return false;
    if (HasTag(TagEnum::general) && TroopConfig::IsTankGeneral(entityId, GetLevel())) return false;
    return !HasTag(TagEnum::decoy);
}

}  // namespace game
