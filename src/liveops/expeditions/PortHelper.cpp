/*
 * Makes the port show what its slots say, and passes the player's actions on to Expeditions. Each
 * tick of an open port matches the citizens' jobs, the ship and the icon above the dock to the
 * slots of the player's model. m_crews holds the size of each crew that was put to work here, by
 * expedition id. GetBuyThroughCostByCitizens chooses the slots that CanBuyThrough and
 * DoJobBuyThrough then use, so it has to be called before them.
 */
#include "liveops/expeditions/PortHelper.h"

#include <algorithm>
#include <string>
#include <utility>

#include "app/Main.h"
#include "app/simulation/MainSimulation.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/CitySettings.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/SceneObject.h"
#include "liveops/expeditions/ExpeditionBoatHelper.h"
#include "liveops/expeditions/ExpeditionConfig.h"
#include "liveops/expeditions/ExpeditionData.h"
#include "liveops/expeditions/Expeditions.h"
#include "liveops/expeditions/windows/ExpeditionWinController.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "server/ServerHVMREST.h"
#include "social/leagues/LeagueMgr.h"
#include "ui/info/InfoBarData.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/GuitarPickController.h"
#include "ui/overlays/GuitarPickIcons.h"
#include "world/citizens/CitizenManager.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"
#include "world/entity/StatsHelper2.h"
#include "world/entity/TagQuery.h"
#include "world/rules/BuyoutCalculator.h"

namespace game {

void PortHelper::Reset() {
    m_crews.clear();
    m_slotsToFinish.clear();
    m_guitarPick = nullptr;
    m_boat = nullptr;
    m_hadBoat = m_isPickDismissed = false;
}

// A ship that has been told to leave isn't in m_boat any more and removes itself.
void PortHelper::OnRemovedFromSimulation() {
    if (m_boat) Main::RemoveFromSimulation(m_boat.Get());
    m_boat = nullptr;
}

// The server reads the dock's level from its save.
void PortHelper::OnLevelUp(bool) {
    ServerHVMREST::FlushAllBatches();
    Expeditions::Refresh();
}

bool PortHelper::IsOpen() const {
    return GlobalVars::EnableExpeditions && Main::IsAtPeacefulHome() && ec.GetLevel() >= 1 && !ec.IsUpgrading();
}

void PortHelper::SimTick() {
    if (!IsOpen() || !GlobalVars::isWorldFinishedPopulating) return;
    UpdateCrews();
    UpdateBoat();
    // A pick that no longer belongs to this port is let go first, so that the SetActive below
    // can't switch one shown for something else.
    if (m_guitarPick && !m_guitarPick->IsOf(ec)) m_guitarPick = nullptr;
    const auto* boat = m_boat ? m_boat->Get<ExpeditionBoatHelper>() : nullptr;
    const bool shows = CanHarvest() && boat && boat->IsAtDock() && !ec.IsSelected() && !m_isPickDismissed;
    // The icon is attached when it is first needed, and after that just switched on and off.
    if (shows && !m_guitarPick) m_guitarPick = Util::AttachGuitarpickToGameObject(ec, GuitarPick::Icon::Expedition);
    if (m_guitarPick) m_guitarPick->Object().SetActive(shows);
}

// Lets a change of the slots reach the citizens at once, without waiting for the next tick. Away
// from a peaceful home there is nothing to do.
void PortHelper::UpdateCrewsAtHome() {
    const auto dock = Main::IsAtPeacefulHome() ? TagQuery::First(TagEnum::port) : nullptr;
    if (PortHelper* port = dock ? dock->Get<PortHelper>() : nullptr) port->UpdateCrews();
}

void PortHelper::UpdateCrews() {
    constexpr auto VOYAGE = CitizenManager::TargetType::exped;
    const std::vector<ExpeditionInfo>& slots = ec.pm->sm.GetCurrentExpeditions();
    // Crews that are back are let go before new ones are sent, so their citizens can go out again
    // in the same pass. A crew is found by expedition id, because a slot may have a new offer by
    // now.
    std::erase_if(m_crews, [&](const auto& crew) {
        const auto info = std::ranges::find(slots, crew.first, &ExpeditionInfo::id);
        const bool isBack = info == slots.end() || !info->IsAway();
        if (isBack) CitizenManager::StopCitizenMultiJob(ec, crew.second, VOYAGE, crew.first);
        return isBack;
    });
    for (const ExpeditionInfo& info : slots) {
        if (!info.IsAway() || info.citizens < 1 || m_crews.contains(info.id)) continue;
        // A crew that finds too few citizens isn't entered in m_crews, so the next pass tries
        // again.
        if (CitizenManager::GetNumCitizensAvailable() < info.citizens) continue;
        if (ec.pm->sm.GetCitizenLedgerInfo(VOYAGE, info.id))
            ec.pm->sm.StopCitizenTask(VOYAGE, info.id);  // of an earlier world
        if (CitizenManager::StartCitizenMultiJob(ec, info.citizens, VOYAGE, info.id)) m_crews[info.id] = info.citizens;
    }
}

// The league's boat needs the place, too, and comes first.
void PortHelper::UpdateBoat() {
    const bool isLeagueBoatDue =
        GlobalVars::LEAGUES_ENABLED && LeagueMgr::IsInLeague() && LeagueMgr::GetTimeToNextBoat() <= 0;
    // A claimable expedition keeps the ship at the dock even while others are away: with one ship
    // back and one still out, the boat is wanted.
    const bool isWanted =
        (!IsOnExpedition() || CanHarvest()) && !isLeagueBoatDue && !TagQuery::FirstOfKind(TagEnum::leagueBoat);
    if (m_boat) {
        auto& boat = *m_boat->Get<ExpeditionBoatHelper>();
        if (!isWanted) boat.Depart();
        // Letting go at once means that a new ship can be made while the old one is still sailing
        // out.
        if (boat.IsLeaving()) m_boat = nullptr;  // it leaves and removes itself
        return;
    }
    if (!isWanted) return;
    EntityController* ship = EntityFactory::CreateEntityByConfig(TagEnum::expeditionBoat, *ec.pm);
    if (!ship) return;
    m_boat = ship;
    ship->SetLevel(ec.GetLevel());
    Main::AddToSimulation(ship);
    auto& boat = *ship->Get<ExpeditionBoatHelper>();
    // The first ship after a Reset lies at the dock from the start, and later ones sail in from
    // the sea.
    std::exchange(m_hadBoat, true) ? boat.Arrive() : boat.PutAtDock();
}

// Gives -1 if no ship is away. Of two with the same time left, the lower index wins.
int PortHelper::GetShortestExpeditionIdx() const {
    int shortest = -1;
    for (int slot = 0; const ExpeditionInfo* info = Expeditions::Slot(slot); ++slot)
        if (info->IsAway() && (shortest < 0 || info->GetTimeLeft() < Expeditions::Slot(shortest)->GetTimeLeft()))
            shortest = slot;
    return shortest;
}

// SimTick keeps the icon hidden from here on, until Reset clears the flag.
void PortHelper::DismissGuitarPick() {
    m_isPickDismissed = true;
    if (m_guitarPick && m_guitarPick->IsOf(ec)) m_guitarPick->Object().SetActive(false);
}

void PortHelper::StartExpedition(int idx) {
    Expeditions::Start(idx);
}

void PortHelper::ClaimExpedition(int idx, bool instantFinish) {
    // If the ship has come home in the meantime, a request to finish it turns into a plain claim
    // and costs nothing.
    const bool finishesNow = instantFinish && GetExpeditionTimeLeft(idx) > 0;
    finishesNow ? Expeditions::FinishNow({idx}) : Expeditions::Claim(idx);
}

// Once a voyage has started, the server's duration holds. Before that it is the mission's time
// with the player's present bonus.
double PortHelper::GetExpeditionTime(int idx) const {
    const ExpeditionInfo* info = Expeditions::Slot(idx);
    if (!info || info->startTime > 0) return info ? info->duration : 0;
    const ExpeditionConfig* mission = ExpeditionConfig::Get(info->id);
    return mission ? mission->GetTimeWithBonus(*ec.pm) : 0;
}

double PortHelper::GetExpeditionTimeLeft(int idx) const {
    const ExpeditionInfo* info = Expeditions::Slot(idx);
    return info ? info->GetTimeLeft() : 0;
}

double PortHelper::GetExpeditionTimeLeftAll() const {
    double seconds = 0;
    for (const ExpeditionInfo& info : ec.pm->sm.GetCurrentExpeditions()) seconds += info.GetTimeLeft();
    return seconds;
}

// Looks for the empty slot that is filled soonest. A refresh of 0 stands for none found, and the
// subtraction then goes below zero and is raised to 0.
double PortHelper::GetUnavailableExpeditionTime() const {
    double refresh = 0;
    for (const ExpeditionInfo& info : ec.pm->sm.GetCurrentExpeditions())
        if (info.state == "EMPTY" && (refresh == 0 || info.refreshTime < refresh)) refresh = info.refreshTime;
    return std::max(0.0, refresh - Main::getTime());
}

int PortHelper::GetUnavailableExpeditionCost() const {
    return BuyoutCalculator::ConvertTimeToGems(GetUnavailableExpeditionTime(), false);
}

// Without an empty slot that is still waiting the time is 0, so the answer is no, however many
// crowns there are.
bool PortHelper::CanActivateUnavailableExpedition() const {
    return GetUnavailableExpeditionTime() > 0 && OwnerTotal(TagEnum::GEMS) >= GetUnavailableExpeditionCost();
}

void PortHelper::ActivateUnavailableExpeditionSlot(int idx) {
    Expeditions::OfferAnother(idx);
}

void PortHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (!IsOpen()) return;
    ActionIconData& icon = list.emplace_back(ActionIconData::Make("action_expedition", "expedition_action"));
    icon.action = [] { WinMgr::ShowExpeditionWin(); };
}

void PortHelper::FillInfoBarDataList(std::vector<InfoBarData>& list, bool, bool) {
    const int slots = ec.GetMaxStats().Get(TagEnum::MISSIONS);
    list.push_back({.title = std::to_string(slots),
                    .subtitle = MiscMessageMgr::GetWithLoc("expedition_slots"),
                    .max = 1,
                    .spriteId = "expedition_action"});
}

void PortHelper::FillNextLevelDataList(std::vector<InfoBarData>& list) {
    // At the highest amount there is nothing to add, and the text for the change stays empty.
    const int slots = ec.GetMaxStats().Get(TagEnum::MISSIONS), more = ec.GetNextLevelAmount(TagEnum::MISSIONS);
    list.push_back({.title = std::to_string(slots),
                    .subtitle = MiscMessageMgr::GetWithLoc("expedition_slots"),
                    .changedAmount = more > 0 ? std::to_string(more) : "",
                    .max = static_cast<float>(ec.GetMaxLevelAmount(TagEnum::MISSIONS)),
                    .current = static_cast<float>(slots),
                    .spriteId = "expedition_action"});
}

void PortHelper::DoDoubleTapAction() {
    if (IsOpen()) WinMgr::ShowExpeditionWin();
}

bool PortHelper::CanHarvest() const {
    return IsOpen() && std::ranges::any_of(ec.pm->sm.GetCurrentExpeditions(), &ExpeditionInfo::IsClaimable);
}

// Slot gives null for the -1 of GetShortestExpeditionIdx, so no ship away means no time.
std::optional<double> PortHelper::GetQueueTimeLeft() const {
    const ExpeditionInfo* info = IsOnExpedition() ? Expeditions::Slot(GetShortestExpeditionIdx()) : nullptr;
    return info ? std::optional(info->GetTimeLeft()) : std::nullopt;
}

// Chooses the voyages to buy back until their crews cover the need, soonest home first. For 4
// citizens and crews of 3, 2 and 5 in that order, the need falls to 1 and then to -1, so the first
// two are taken. With a need below 1 the first voyage is already enough. If all crews together are
// too few, all are kept, and the price is for all of them.
int PortHelper::GetBuyThroughCostByCitizens(int numCitizens) {
    m_slotsToFinish.clear();
    // When citizens are needed, a voyage without a crew in m_crews is left out, as ending it would
    // free nobody.
    for (int slot = 0; const ExpeditionInfo* info = Expeditions::Slot(slot); ++slot)
        if (info->IsAway() && (numCitizens < 1 || m_crews.contains(info->id))) m_slotsToFinish.push_back(slot);
    std::ranges::stable_sort(m_slotsToFinish, {}, [](int slot) { return Expeditions::Slot(slot)->GetTimeLeft(); });
    // Each call lowers the need by one crew, so the slots must be visited once each and in their
    // sorted order.
    const auto isEnough = [&](int slot) {
        const auto crew = m_crews.find(Expeditions::Slot(slot)->id);
        return (numCitizens -= crew == m_crews.end() ? 0 : crew->second) < 1;
    };
    const auto last = std::ranges::find_if(m_slotsToFinish, isEnough);
    if (last != m_slotsToFinish.end()) m_slotsToFinish.erase(last + 1, m_slotsToFinish.end());
    return Expeditions::GetCrownCost(m_slotsToFinish);
}

bool PortHelper::CanBuyThrough() const {
    // The price is asked for again, as it falls while the ships sail.
    return !m_slotsToFinish.empty() && OwnerTotal(TagEnum::GEMS) >= Expeditions::GetCrownCost(m_slotsToFinish);
}

void PortHelper::DoJobBuyThrough() {
    // The choice is emptied as it is handed over, so a second call finds no slots and pays
    // nothing.
    Expeditions::FinishNow(std::exchange(m_slotsToFinish, {}));
}

REGISTER_HELPER(PortHelper, PortHelperConfig);

}  // namespace game
