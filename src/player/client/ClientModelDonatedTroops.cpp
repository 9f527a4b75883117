/*
 * Handles the troops that a player has received from allies. On a visit to the peaceful home they
 * live in an entity, the town hall or else the alliance gate, while elsewhere the lists kept in
 * the model stand in for them. A donation is checked for soundness and then against the cap before
 * the entity takes it. Dropping troops in battle first records their use in
 * battleConsumptionHistory and saves, then places a marker and adds a replay command.
 */
#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "battle/army/TroopConfig.h"
#include "battle/replay/ReplayCommands.h"
#include "battle/rules/UtilTroopKinds.h"
#include "battle/session/BattleMgr.h"
#include "battle/session/MainBattle.h"
#include "battle/session/windows/WinMgrBattle.h"
#include "config/settings/AllianceSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/ServerSettings.h"
#include "core/io/UtilEncoding.h"
#include "core/log/DBG.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/display/EntityFactory.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/AllianceEvents.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilWorldQueries.h"

// Troops that allies have given: asking for them, taking them in, and leading them into battle.
namespace game {

namespace {

// The current world can belong to someone else, so a town hall counts only if its model is this
// very player. Callers must expect null.
EntityController* OwnTownHall(const PlayerModel& player) {
    EntityController* townHall = Util::GetCurrentWorldTownHall();
    return townHall && townHall->pm == &player ? townHall : nullptr;
}

EntityController* QuartersOfDonatedTroops(const PlayerModel& player) {
    if (EntityController* townHall = OwnTownHall(player)) return townHall;
    const auto gate = TagQuery::First(TagEnum::alliance_gate);
    return gate && gate->pm == &player ? gate.Get() : nullptr;
}

void LogMissingTownHall() {
    DBG::Log("Unable to find townhall for donated troops", DBG::ERROR, DBG::Player);
}

// The donation comes from another player's client, so its kind, level and size have to be checked.
bool IsSoundDonation(const TroopModel& troop) {
    // The kind is checked first and the level next, because the config lookup below needs both.
    if (!TroopConfig::ValidateType(troop.troopType)) return false;
    if (troop.level < 1 || troop.level > TroopConfig::GetMaxLevel(troop.troopType)) return false;
    const auto config = TroopConfig::GetLevelConfig(troop.troopType, troop.level);
    // The housing saved by the giver and the housing taken must add up to the configured value.
    // With a popValue of 5 and an offset of 1, numTroops must be 4. For a kind without reduction
    // the offset is ignored, so only 5 passes.
    const int32_t saved = Util::CanHaveTechPopReduction(troop.troopType) ? troop.numOffset : 0;
    return config && saved >= 0 && troop.numTroops >= 1 && troop.numTroops == config->popValue - saved;
}

void RefuseDonation(int reason, std::string_view detail) {
    DBG::Log("There was a problem accepting this donated troop {0}", DBG::ERROR, DBG::Player, reason);
    Analytics::ErrorEvent("donation_error", "AddDonatedTroops", detail);
}

// The marker lets the troops out.
void DropArmyMarker(TagEnum kind, PlayerModel& player, engine::Vector3 position) {
    EntityController* marker = EntityFactory::CreateEntityByConfig(kind, player);
    if (!marker) return;
    // The position is set before the marker joins the simulation, so it never takes part at a
    // wrong place.
    marker->ForcePosition(position);
    Main::AddToSimulation(marker);
}

}  // namespace

// Without an own town hall in the current world, the list kept from home answers. In a world war
// away from the peaceful home, an own town hall means that the war defenders count instead, and
// none recorded gives an empty list.
std::vector<TroopModel> ClientModel::GetDonatedTroops2() const {
    const EntityController* townHall = OwnTownHall(pm);
    if (!townHall) return m_donatedTroopsAtHome;
    if (Main::IsAtPeacefulHome() || !BattleMgr::IsWorldWar()) return townHall->GetDonatedTroops();
    return m_donatedWorldWarDefenders.value_or(std::vector<TroopModel>());
}

bool ClientModel::HasDonatedTroops2() const {
    if (!Main::IsAtPeacefulHome()) return !m_donatedTroopsAtHome.empty();
    const EntityController* quarters = QuartersOfDonatedTroops(pm);
    if (!quarters) LogMissingTownHall();
    return quarters && quarters->HasDonatedTroops();
}

int32_t ClientModel::GetFrenchExtraDonation() const {
    constexpr int32_t AGES_PER_STEP = 3;
    // Whole division gives one step for each three ages after the first: ages 1 to 3 give 0, age 7
    // gives (7 - 1) / 3 = 2, so a stat of 5 adds 10. The product is 64 bits wide and is capped
    // before it is narrowed.
    const int64_t extra = GetTotalStat(TagEnum::EXTRA_DONATE) * ((int64_t{GetAge()} - 1) / AGES_PER_STEP);
    return static_cast<int32_t>(std::min<int64_t>(GlobalVars::GetFrenchExtraDonationCap(), extra));
}

int32_t ClientModel::GetExtraDonationCap() const {
    const auto consulate = TagQuery::First(TagEnum::event_french_consulate);
    return (consulate ? consulate->GetEventExtraDonationCap() : 0) + GetFrenchExtraDonation() +
           GetTotalStat(TagEnum::alliance_perk_donate_cap) + GetTotalStat(TagEnum::TECH_DONATED_TROOPS_CAP_BONUS) +
           GetTotalStat(TagEnum::allied_forces_donation);
}

int64_t ClientModel::GetDonationCap() const {
    return int64_t{GetTotalStat(TagEnum::DONATE)} + GetExtraDonationCap();
}

int64_t ClientModel::GetDonatedHousing() const {
    int64_t housing = 0;
    // numTroops is the housing a troop takes, not a head count, so one troop of size 4 adds 4.
    for (const TroopModel& troop : GetDonatedTroops2()) housing += troop.numTroops;
    return housing;
}

// The cooldown is set in minutes. With 10 minutes and a request 100 seconds ago, 600 - 100 = 500
// seconds remain; zero or less means that the wait is over.
double ClientModel::GetTroopRequestTimeRemaining() const {
    return GlobalVars::troopRequestCooldown * 60 - (Main::getTime() - m_lastTroopRequestTime);
}

// A player without donated troops may always ask.
bool ClientModel::CanTroopRequestBump() const {
    return GetDonatedHousing() < std::max<int64_t>(GetDonationCap(), 1);
}

void ClientModel::SetLastTroopRequestTime(double time) {
    m_lastTroopRequestTime = time;
    Main::SavePlayerModel();
}

// No value means that no message was ever set, which differs from an empty text. Decoding here and
// encoding in SetDonateMessage hang on the same setting and have to change together.
std::optional<std::string> ClientModel::GetDonateMessage() const {
    if (!attribs.Has(ATTRIB_DONATE_TROOP_MESSAGE)) return std::nullopt;
    const std::string_view text = attribs.Get(ATTRIB_DONATE_TROOP_MESSAGE);
    return GlobalVars::BASE_64_ENCODE_CHAT ? Util::Base64Decode(text) : std::string(text);
}

void ClientModel::SetDonateMessage(const std::string& text) {
    attribs.Set(ATTRIB_DONATE_TROOP_MESSAGE, GlobalVars::BASE_64_ENCODE_CHAT ? Util::Base64Encode(text) : text);
    Main::SavePlayerModel();
}

void ClientModel::AddDonatedTroop2(const TroopModel& troop) {
    if (!Main::IsAtPeacefulHome()) return DBG::Log("Can not add troops while away", DBG::ERROR, DBG::Player);
    if (!IsSoundDonation(troop)) return RefuseDonation(1, "Troop pop mismatch");
    // The larger of entry count and housing is used, so entries without housing still take up
    // room. With a cap of 20 and 16 housed, a troop of 4 fits exactly and one of 5 is refused.
    if (std::max<int64_t>(std::ssize(GetDonatedTroops2()), GetDonatedHousing()) + troop.numTroops > GetDonationCap())
        return RefuseDonation(2, "Over donate limit");
    EntityController* quarters = QuartersOfDonatedTroops(pm);
    if (!quarters)
        return DBG::Log("Unable to find Town Hall or Alliance Gate for donated troops", DBG::ERROR, DBG::Player);

    // From here on the donation is accepted. Everything that can refuse it stands above, so
    // statistics and analytics see only troops that were housed.
    quarters->AddDonatedTroop(troop);
    Main::UpdateEntity(*quarters);
    Analytics::GetEvent<DonationEvent>().ReceivedTroopDonation(troop);
    QuestMgr::AddLifetimeStat(TagEnum::receive_troop, 1);
    WinMgr::UpdateBattlePrepWin();
}

void ClientModel::ClearDonatedTroops2() {
    if (!Main::IsAtPeacefulHome()) {
        // Away from home the list itself stays as it was; only the consumption flag is set, and
        // only in a battle that is saved.
        if (Main::ShouldSaveInBattle()) battleConsumptionHistory.donatedTroopsConsumed = true;
        return;
    }
    EntityController* townHall = OwnTownHall(pm);
    if (!townHall) return LogMissingTownHall();
    townHall->ClearDonatedTroops();
    Main::UpdateEntity(*townHall);
}

void ClientModel::DropDonatedTroops(engine::Vector3 position) {
    // The use is recorded and saved before the marker appears, so a battle cut short right
    // afterwards still has the troops down as spent. A battle that isn't saved skips this but
    // still gets the marker and the replay command.
    if (Main::ShouldSaveInBattle()) {
        ClearDonatedTroops2();
        Main::SavePlayerModel();
    }
    DropArmyMarker(TagEnum::donated_troops_marker, pm, position);
    Main::AddReplayCommand(std::make_shared<DropDonatedTroopsReplayCommand>(position));
}

void ClientModel::DropMercenaryArmy(engine::Vector3 position) {
    AudioMgr::Play(TagEnum::mercenary_army_marker, AudioClipAction::Place);
    // Mercenaries follow the same order as donated troops, with a flag of their own.
    if (Main::ShouldSaveInBattle()) {
        battleConsumptionHistory.mercsConsumed = true;
        Main::SavePlayerModel();
    }
    DropArmyMarker(TagEnum::mercenary_army_marker, pm, position);
    Main::AddReplayCommand(std::make_shared<DropMercenariesReplayCommand>(position));
}

void ClientModel::OnTroopDeployed(TagEnum troop) {
    if (!Main::ShouldSaveInBattle()) return;
    battleConsumptionHistory.UpdateTroopConsumption(troop);
    // Saving after each deployment keeps the record complete if the battle is interrupted.
    Main::SavePlayerModel();
}

}  // namespace game
