/*
 * Tracks which buildings are joined to the town hall by road, and gives their bonuses to the
 * buildings and to the owner's totals. A check compares the current road network with the stored
 * connections, undoes those that are lost and adds the new ones. Each connection stores the
 * amounts it added, so exactly these can be taken off later, even if the settings have changed
 * meanwhile. The info rows are built from the owner's totals, which makes them depend on these
 * additions and subtractions staying balanced.
 */
#include "world/buildings/TownHallHelper.h"

#include <algorithm>

#include "app/Main.h"
#include "battle/session/BattleMgr.h"
#include "config/settings/ChecksSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/log/UtilSplunk.h"
#include "core/random/UtilRandom.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "ui/info/InfoBarData.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/grid/UtilGrid.h"
#include "world/grid/UtilWorldQueries.h"

namespace game {

void TownHallHelper::InitOnceOnCreateNew() {
    m_reminder.Restart();
}

void TownHallHelper::Reset() {
    m_entitiesConnectedToTownHall.clear();
    m_donatedTroops.clear();
    m_ageUpRewards.clear();
    m_ageUpRewardsRequestInFlight = false;
}

void TownHallHelper::OnNewWorldWakeup() {
    // A difference between hall level and owner's age is only logged; neither value is changed.
    if (GlobalVars::EnableTownHallAgeMismatchLogging && ec.pm && Main::pm() && ec.GetLevel() != ec.pm->GetAge())
        Util::ForceSplunkLog(
            "TOWN HALL AGE MISMATCH for OWNER: " + std::to_string(ec.pm->id()) +
                " AGE: " + std::to_string(ec.pm->GetAge()) + " TOWNHALL: " + std::to_string(ec.GetLevel()) +
                " W/ MAIN PM: " + std::to_string(Main::pm()->id()) + " AGE: " + std::to_string(Main::pm()->GetAge()),
            true, DBG::SEVERE);
    UpdateConnections();
}

// --- roads

bool TownHallHelper::IsConnected(const EntityController& building) const {
    // Compares addresses, so a connection whose building is gone matches nothing.
    return std::ranges::any_of(m_entitiesConnectedToTownHall,
                               [&](const Connection& connection) { return connection.building.Get() == &building; });
}

int TownHallHelper::GetRoadHealthBonus() const {
    return GlobalVars::RoadNetworkHealthBonus();
}

void TownHallHelper::CheckCurrentTownHall(bool showMessages) {
    // While the world is still being populated the road network is incomplete, and a check would
    // drop or miss connections.
    const EntityController* hall = GlobalVars::isWorldFinishedPopulating ? Util::GetCurrentWorldTownHall() : nullptr;
    if (auto* helper = hall ? hall->Get<TownHallHelper>() : nullptr) helper->CheckTownHallConnections(showMessages);
}

// Brings the stored connections in line with the road network. Messages appear only at the
// peaceful home, even if the caller asks for them, and the quest statistic is written only there
// and only after a change.
void TownHallHelper::CheckTownHallConnections(bool showMessages) {
    const bool isAtHome = Main::IsAtPeacefulHome(), tells = showMessages && isAtHome;
    const auto connected = Util::GetBuildingsConnectedByRoad(ec).buildings;
    bool hasChanged = false;
    // Done first, so that kept connections carry the present value; new ones take it in Connect.
    RenewHealthBonus();
    // The test also does the undoing: erase_if calls it once for each entry, so a lost connection
    // is subtracted once and then erased. A building that no longer exists counts as lost.
    std::erase_if(m_entitiesConnectedToTownHall, [&](const Connection& connection) {
        if (connection.building && std::ranges::count(connected, connection.building) > 0) return false;
        Disconnect(connection, tells);
        return hasChanged = true;
    });
    for (const auto& building : connected) {
        // The search result can contain the hall itself, which gets no bonus. Skipping known
        // buildings keeps a repeated check from adding their amounts twice.
        if (!building || building == &ec || IsConnected(*building)) continue;
        Connect(*building, tells);
        hasChanged = true;
    }
    if (hasChanged && isAtHome)
        QuestMgr::SetLifetimeStat(TagEnum::max_builds_connected_by_road,
                                  static_cast<int64_t>(m_entitiesConnectedToTownHall.size()));
}

void TownHallHelper::Connect(EntityController& building, bool showMessages) {
    const Connection connection{&building, GlobalVars::RoadNetworkBonus, GetRoadHealthBonus()};
    building.OnRoadConnectionBuffAdd(showMessages);
    m_entitiesConnectedToTownHall.push_back(connection);
    // Without a player model the building still gets its buff and is stored; only the owner's
    // totals are left out.
    if (!ec.pm) return;
    ec.pm->AddNonPersistent(TagEnum::TOWN_HALL_TOLL_BONUS, connection.toll);
    ec.pm->AddNonPersistent(TagEnum::ROAD_HEALTH_BONUS, connection.health);
}

void TownHallHelper::Disconnect(const Connection& connection, bool showMessages) {
    if (connection.building) connection.building->OnRoadConnectionBuffRemove(showMessages);
    if (!ec.pm) return;
    // Takes off the stored amounts, not the current settings. If 5 was added and the setting is
    // now 8, subtracting 8 would leave the total 3 too low.
    ec.pm->SubtractNonPersistent(TagEnum::TOWN_HALL_TOLL_BONUS, connection.toll);
    ec.pm->SubtractNonPersistent(TagEnum::ROAD_HEALTH_BONUS, connection.health);
}

// It grows with the level of the roads.
void TownHallHelper::RenewHealthBonus() {
    const int health = GetRoadHealthBonus();
    for (Connection& connection : m_entitiesConnectedToTownHall) {
        // Swaps the old amount for the new one in the total. With three connections and a bonus
        // rising from 50 to 60, the total goes from 150 to 180.
        if (ec.pm) ec.pm->SubtractNonPersistent(TagEnum::ROAD_HEALTH_BONUS, connection.health);
        if (ec.pm) ec.pm->AddNonPersistent(TagEnum::ROAD_HEALTH_BONUS, health);
        connection.health = health;
    }
}

void TownHallHelper::CheckAndApplyWonderRoadBonus(EntityController& wonder) const {
    // Only the wonder's own buff is applied again; the connection list and the owner's totals
    // already include it and must not grow.
    if (IsConnected(wonder)) wonder.OnRoadConnectionBuffAdd(false);
}

int TownHallHelper::GetWonderRoadBonus() const {
    int sum = 0;
    for (const Connection& connection : m_entitiesConnectedToTownHall)
        if (connection.building && connection.building->HasTag(TagEnum::wonder))
            sum += connection.building->GetWonderRoadBonus(true);
    return sum;
}

// --- rows

void TownHallHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    AddNationRow(list);
    AddRoadRow(list);
}

// The nation decides which total is shown and under which texts. Other nations leave the amount at
// 0, so they get no row, and neither does a listed nation whose bonus is 0.
void TownHallHelper::AddNationRow(std::vector<InfoBarData>& list) const {
    const TagEnum nation = ec.GetNation();
    const char *title = "", *subtitle = "nation_bonus_title";
    int amount = 0;
    if (nation == TagEnum::CHINA) {
        title = "nation_bonus_china";
        amount = OwnerTotal(TagEnum::TOWN_HALL_CITIZEN_BONUS);
    } else if (nation == TagEnum::GREECE) {
        title = "nation_bonus_greece_time";
        subtitle = "nation_bonus_greece";
        // The first age adds nothing to the base. With a base of 10 and 2 for each age, age 3
        // shows 10 + 2 * 2 = 14.
        amount =
            OwnerTotal(TagEnum::boost_freeunderfifteen) + (ec.GetAge() - 1) * OwnerTotal(TagEnum::freeunderfiveperage);
    } else if (nation == TagEnum::JAPAN) {
        title = "nation_bonus_japan";
        amount = OwnerTotal(TagEnum::TECH_PEACETREATY_BONUS);
    } else if (nation == TagEnum::KOREA) {
        title = "nation_bonus_korea";
        amount = OwnerTotal(TagEnum::KOREAN_LOOT_REFUND);
    }
    if (amount <= 0) return;
    InfoBarData& row = list.emplace_back();
    row.spriteId = "icon_action_chest";
    row.subtitle = MiscMessageMgr::GetWithLoc(subtitle);
    row.title = MiscMessageMgr::GetWithLoc(title, amount);
}

void TownHallHelper::AddRoadRow(std::vector<InfoBarData>& list) const {
    // Widened before the addition, so the sum and the product below are computed in 64 bits.
    int64_t amount = int64_t{OwnerTotal(TagEnum::ROAD_HEALTH_BONUS)} + OwnerTotal(TagEnum::TECH_ROAD_HEALTH_BONUS_FLAT);
    int percent = OwnerTotal(TagEnum::TECH_ROAD_HEALTH_BONUS);
    // The war percentage counts only away from the peaceful home and in a world war.
    if (!Main::IsAtPeacefulHome() && BattleMgr::IsWorldWar())
        percent += OwnerTotal(TagEnum::TECH_WAR_ROAD_HITPOINT_BONUS);
    // The percentage applies to both flat amounts together, and the division drops the fraction:
    // 30 with 5 percent gains 150 / 100 = 1 and shows 31.
    if (percent >= 1) amount += percent * amount / 100;
    if (amount < 1) return;
    InfoBarData row;
    row.subtitle = MiscMessageMgr::GetWithLoc("info_road_health_bonus_title");
    row.title = Extensions::Colorized("+" + std::to_string(amount), UIMarkup::bonusColor);
    row.spriteId = "statHealth";
    list.push_back(std::move(row));
}

REGISTER_HELPER(TownHallHelper, TownHallHelperConfig);

}  // namespace game
