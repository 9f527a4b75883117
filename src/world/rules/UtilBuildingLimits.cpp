/*
 * Compares the buildings that stand in a city with the player's limits, deletes what is too much,
 * and answers questions about the highest levels and amounts. ValidateBuildingCounts fills a
 * BuildingSurplus with the excess of each kind it finds, and RepairBuildingCounts takes that to
 * delete buildings, though only of the kinds that the settings list for correction. Both rely on
 * SortByLevel, one to find the highest town hall and the other to give up the lowest buildings.
 */
#include "world/rules/UtilBuildingLimits.h"

#include <algorithm>
#include <vector>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/text/TextFormat.h"
#include "player/PlayerModel.h"
#include "progression/library/TechConfig.h"
#include "services/analytics/Analytics.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game::Util {

namespace {

using Buildings = std::vector<engine::Ref<EntityController>>;

// Returns a list of its own, so buildings can be removed from the simulation while a caller loops
// over it. Without a simulation the city counts as empty.
Buildings StandingOfKind(TagEnum kind) {
    return TagQuery::simulation ? TagQuery::simulation->GetByEntityId(kind) : Buildings();
}

Buildings Standing(TagEnum tag) {
    Buildings all;
    for (const auto& building : TagQuery::All(tag)) all.push_back(building);
    return all;
}

// Gathers the findings of one validation: the surplus for the repair, the lines for the report,
// and whether there was a surplus at all. A suspicious limit alone adds a line but is no surplus.
class BuildingCountCheck {
  public:
    // Whether to log must be read before the report gets its text, since afterwards it has one in
    // either case. Note relies on that text being there.
    BuildingCountCheck(const PlayerModel& player, BuildingSurplus& surplus, std::optional<std::string>& report)
        : m_player(player), m_surplus(surplus), m_report(report), m_logs(report.has_value()) {
        if (!m_logs) m_report.emplace();
    }

    bool HasSurplus() const { return m_hasSurplus; }

    void AddSurplus(TagEnum kind, int tooMany, int count, const std::string& line) {
        int& known = m_surplus.GetOrAdd(kind);  // a kind may be found twice
        known = std::max(known, tooMany);
        m_hasSurplus = true;
        Note(line);
        Analytics::ErrorEvent("invalid_building_count", Tag::GetStringFromTag(kind), std::to_string(count));
    }

    // With 5 buildings, a limit of 4 and an expected number of 3, the surplus is 2 if the player's
    // limits are validated as well, otherwise 1.
    void CheckKind(TagEnum kind) {
        const int count = static_cast<int>(StandingOfKind(kind).size());
        const int expected = GlobalVars::GetExpectedBuildingAmount(m_player.GetAge(), kind);
        int limit = m_player.GetTotalStat(kind);
        const auto reportLimit = [&] {
            Analytics::ErrorEvent("invalid_building_limit", Tag::GetStringFromTag(kind), std::to_string(limit));
        };
        // If the expected number is unknown, a limit of 0 probably comes from damaged player data, not from a wrong
        // city.
        if (limit <= 0 && (expected >= 1 || (expected < 0 && count > 0))) {
            Note(TextFormat::Format("BUILDING LIMIT ERROR: limit of 0 detected for {0}, expected is {1}, has {2}", kind,
                                    expected, count));
            // Leaves before the count is compared. Against a limit of 0 every building would be
            // surplus, and the repair could delete them all.
            return reportLimit();
        }
        std::string line =
            TextFormat::Format("BUILDING LIMIT ERROR: player has {0} {1}, limit is {2}", count, kind, limit);
        if (GlobalVars::validate_player_model_counts && expected >= 0 && limit > expected) {
            line += TextFormat::Format(", expected limit is {0}", expected);
            // Reports the limit by reference, so this must run before the limit is lowered, or the
            // event would carry the expected number instead of the player's.
            reportLimit();
            limit = expected;
        }
        if (count > limit) AddSurplus(kind, count - limit, count, line);
    }

  private:
    void Note(const std::string& line) {
        m_report->append(line).append("\n");
        if (m_logs) DBG::Log(line, DBG::SEVERE, DBG::World);
    }

    const PlayerModel& m_player;
    BuildingSurplus& m_surplus;
    std::optional<std::string>& m_report;
    const bool m_logs;
    bool m_hasSurplus = false;
};

// Lowest level first. Buildings of the same level keep their order, so the choice among them
// doesn't depend on the sort.
void SortByLevel(Buildings& buildings) {
    std::ranges::stable_sort(buildings, {}, [](const auto& building) { return building->GetLevel(); });
}

}  // namespace

// Passes a report that has a text, which turns logging on, and then drops it.
bool ValidateBuildingCounts(BuildingSurplus& buildingOverCount) {
    std::optional<std::string> result = std::string();
    return ValidateBuildingCounts(buildingOverCount, result);
}

bool ValidateBuildingCounts(BuildingSurplus& buildingOverCount, std::optional<std::string>& result) {
    buildingOverCount.Clear();
    PlayerModel* player = Main::pm();
    // Nothing can be checked without a player; the surplus was cleared above, so a repair that
    // follows does nothing.
    if (!player) return true;
    BuildingCountCheck check(*player, buildingOverCount, result);
    Buildings townHalls = Standing(TagEnum::town_hall);
    const int halls = static_cast<int>(townHalls.size());
    if (GlobalVars::validate_town_hall && halls > 1) {
        check.AddSurplus(TagEnum::town_hall, halls - 1, halls,
                         TextFormat::Format("BUILDING LIMIT ERROR: player has {0} town_hall, limit is 1", halls));
        // After sorting, the last hall has the highest level, and the player's age is set to that
        // level and saved.
        SortByLevel(townHalls);
        player->attribs.Set(ClientModel::ATTRIB_AGE, std::to_string(townHalls.back()->GetLevel()));
        Main::SavePlayerModel();
    }
    for (const TagEnum kind : GlobalVars::validate_building_report_list) check.CheckKind(kind);
    return !check.HasSurplus();
}

void RepairBuildingCounts(const BuildingSurplus& buildingOverCount) {
    for (const auto& [kind, surplus] : buildingOverCount) {
        if (std::ranges::count(GlobalVars::validate_building_correct_list, kind) == 0) continue;
        Buildings buildings = StandingOfKind(kind);
        SortByLevel(buildings);
        // For levels 1, 1, 3, 4 and 4 with a surplus of 2, the two of level 1 remain in the list
        // and are deleted. The smaller number is taken because resize would otherwise append empty
        // references, which the loop below can't follow.
        buildings.resize(std::min(buildings.size(), static_cast<size_t>(std::max(surplus, 0))));
        for (const auto& building : buildings) {
            Main::DeleteGameObject(*building);
            Main::RemoveFromSimulation(building.Get());
        }
        DBG::Log("BUILDING LIMIT ERROR: removed {0} {1}", DBG::SEVERE, DBG::World, buildings.size(), kind);
        Analytics::ErrorEvent("invalid_building_removed", Tag::GetStringFromTag(kind),
                              std::to_string(buildings.size()));
    }
}

// The list of upgrades counts from level 0: 11 entries give 10, and none give -1.
int GetMaxBuildingLevel(TagEnum building) {
    return static_cast<int>(UpgradeConfigsOf(building).size()) - 1;
}

int GetMaxBuildingLimit(TagEnum building) {
    const auto townHall = TagQuery::First(TagEnum::town_hall);
    const auto* levels = townHall ? townHall->Get<UpgradeHelper>() : nullptr;
    if (!levels) return 0;
    int limit = levels->GetMaxLevelAmount(building);
    // Adds up every tech in the configuration, whether the player has it or not, as this is the
    // highest limit that can be reached.
    for (const auto& [id, tech] : Main::gameConfig().techs) limit += tech->GetAmount(building);
    return limit;
}

int GetMaxLevelBuilding(TagEnum tag) {
    int highest = 1;
    // Event buildings are left out for mercenary camps only; for other tags they count like the
    // rest.
    for (const auto& entity : TagQuery::All(tag))
        if (tag != TagEnum::mercenary_camp || !entity->IsEventBuilding())
            highest = std::max(highest, entity->GetLevel());
    return highest;
}

int GetNumberOfBuildingsOfTypeInList(std::span<const engine::Ref<EntityController>> buildings, TagEnum tag) {
    return static_cast<int>(
        std::ranges::count_if(buildings, [tag](const auto& building) { return building && building->HasTag(tag); }));
}

}  // namespace game::Util
