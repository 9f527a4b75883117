/*
 * Sets up a player's model and answers questions that need more than one of its parts. Stats are
 * the client's total plus the server's share, and boosts are gathered from that total and from the
 * entities in the simulation into one set of bits. Entities are tied to a model by RegisterObject,
 * which GetObjectByUniqueId later relies on to tell players apart.
 */
#include "player/PlayerModel.h"

#include <algorithm>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/AnalyticsSettings.h"
#include "social/alliance/AllianceModel.h"
#include "social/laws/AllianceLawMgr.h"
#include "social/leagues/LeagueMgr.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {

// The header declares m_allianceModel before am, so it already exists when am is bound to it;
// swapping the two would bind am to nothing. Only the home player's model subscribes the law
// handlers, so a defender's or a replay's model leaves the laws alone.
PlayerModel::PlayerModel(bool isMainPm)
    : ClientModel(*this), m_allianceModel(std::make_unique<AllianceModel>(*this)), sm(*this), am(*m_allianceModel) {
    ClientModelReset();
    if (!isMainPm) return;
    AllianceLeft.Add(&AllianceLawMgr::OnLeaveAllianceHandler);
    NewlyJoinedAllianceLoaded.Add(&AllianceLawMgr::OnLoadNewlyJoinedAllianceHandler);
}

// Defined here because deleting the AllianceModel needs its full type, which the header only
// names.
PlayerModel::~PlayerModel() = default;

int32_t PlayerModel::GetTotalStat(TagEnum stat) const {
    // Summed in 64 bits and then clamped: 2,000,000,000 and 500,000,000 give 2,147,483,647 instead
    // of overflowing.
    const int64_t total = int64_t{ClientModel::GetTotalStat(stat)} + sm.GetCurrency(stat);
    return static_cast<int32_t>(std::clamp<int64_t>(total, INT32_MIN, INT32_MAX));
}

void PlayerModel::RegisterObject(EntityController& entity) {
    entity.pm = this;
}

EntityController* PlayerModel::GetObjectByUniqueId(int32_t uniqueId) const {
    // The owner is compared as well as the id, so another player's entity with the same id is
    // passed over. An entity that was not registered with this model is not found.
    for (const Main::EntityRef& entity : Main::GetObjectsInSimulation())
        if (entity && entity->uniqueId() == uniqueId && entity->pm == this) return entity.Get();
    return nullptr;
}

bool PlayerModel::PlayerQualifiesForNewUserAnalytics() {
    return engine::RoundTowardZero(GetTotalTimePlayed()) < GlobalVars::NEW_USER_ANALYTICS_CUTOFF_SECONDS;
}

std::string PlayerModel::GetLeagueSprite() const {
    if (!LeagueMgr::IsInLeague()) return "League_Empty";
    return LeagueObj::GetLeagueSprite(m_league.id, m_league.division, m_league.season);
}

int32_t PlayerModel::GetScaledEntityLevel() const {
    // Ages up to 5 give level 1, age 6 gives 2 and age 10 gives 6.
    return std::max(1, GetAge() - 4);
}

void PlayerModel::LoadNonPersistentBonuses(bool isWorldWar) {
    LoadNonPersistentNationBonuses();
    sm.LoadNonPersistentMasteryBonuses(isWorldWar);
    sm.LoadNonPersistentMuseumBonuses(isWorldWar);
    SyncAlliancePerks();
}

void PlayerModel::PrepMasteryDataForReplay(const JsonValue& data) {
    if (!data.IsNull()) sm.PrepMasteryDataForReplay(data);
}
void PlayerModel::PrepMuseumDataForReplay(const JsonValue& data) {
    if (!data.IsNull()) sm.PrepMuseumDataForReplay(data);
}
void PlayerModel::PrepLawDataForReplay(const JsonValue& data) {
    if (!data.IsNull()) am.PrepLawDataForReplay(data);
}

PlayerModel::boostFlags PlayerModel::GetPlayerBoosts() const {
    struct Boost {
        TagEnum group, entity;
        boostFlags flag;
    };
    // Several blessings share event_power_plant. The flags are joined with OR, so having two of
    // them still sets the bit once: with the hanging gardens the result is 1 + 16 = 17.
    static constexpr Boost BOOSTS[] = {
        {TagEnum::wonder, TagEnum::wonder_hanging_gardens, wonder_hanging_gardens},
        {TagEnum::blessing, TagEnum::boost_unit_training_time, boost_unit_training_time},
        {TagEnum::blessing, TagEnum::event_boost_tactics, event_boost_tactics},
        {TagEnum::blessing, TagEnum::event_power_plant, event_power_plant},
        {TagEnum::blessing, TagEnum::event_cold_war_power_plant, event_power_plant},
        {TagEnum::blessing, TagEnum::global_expiration_event_power_plant, event_power_plant},
        {TagEnum::blessing, TagEnum::global_expiration_event_cold_war_power_plant, event_power_plant},
    };
    // This boost comes from a stat and not from an entity, so it has no row in the table.
    int64_t flags = GetTotalStat(TagEnum::TECH_BLESSING_AMOUNT) >= 1 ? tech_zeal_chapter1 : 0;
    for (const TagEnum group : {TagEnum::wonder, TagEnum::blessing})
        for (const Main::EntityRef& entity : TagQuery::All(group))
            for (const Boost& boost : BOOSTS)
                if (entity && boost.group == group && boost.entity == entity->entityId) flags |= boost.flag;
    return static_cast<boostFlags>(flags);
}

}  // namespace game
