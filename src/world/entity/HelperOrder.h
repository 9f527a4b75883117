/*
 * Fixes the sequence in which an entity's helpers run their hooks, turn by turn, and in which
 * their entries are saved and loaded. The HelperPlan constructor walks BY_TURN and keeps the kinds
 * that the entity has and whose class overrides the hook of that turn. An entry here thus only
 * gives a position, while a class that overrides a hook but is missing from the list gets no place
 * in that turn. BY_TURN must follow the order of the Turn enum, which indexes it. INIT and
 * INIT_LATE share one hook, as do REMOVED_FIRST and REMOVED, so a kind in both lists of a pair
 * would get two calls.
 */
#pragma once

#include <span>

#include "world/entity/HelperKinds.h"
#include "world/entity/HelperTurn.h"

// In which order an entity calls its helpers. These orders show: in battles, in saves and on the screen.
namespace game::HelperOrder {

using H = HelperKind;

// clang-format off
// InitOnceOnCreateNew, when the entity has just been composed.
inline constexpr HelperKind INIT[] = {
    H::ArmoryHelper, H::UniversityHelper, H::TroopHelper, H::CannonHelper, H::UpgradeHelper, H::BuildingHelper,
    H::CaravanHelper, H::CitizenHelper, H::DebrisHelper, H::GoldMineHelper, H::GoodyHutHelper,
    H::GoodyCampHelper, H::TrapHelper, H::LibraryHelper, H::TroopFactoryHelper, H::SpellFactoryHelper,
    H::TroopSpellContainerHelper, H::GatherableHelper, H::FaunaHelper, H::DefenderFactoryHelper,
    H::NationSelecterHelper, H::ReplaceOnBuiltHelper, H::HuntableHelper, H::ExpansionHelper, H::WonderHelper,
    H::RotatingShooterHelper, H::TradeHelper, H::ResourceContainerHelper, H::EmissaryHelper,
    H::EmissaryGuardHelper, H::BoostHelper, H::HarvestHelper, H::TollCollectorHelper, H::CaravanLootHelper,
    H::FTUEHelper, H::ShipmentHelper, H::GeneralHelper, H::GeneralDefenderHelper, H::SpellMarkerHelper,
    H::DonatedDefendersHelper, H::TownHallHelper, H::TradeGoodContainerHelper, H::PowerPlantHelper,
    H::LeagueBoatHelper, H::LeagueDockHelper, H::PortHelper, H::TurtleShipHelper, H::ExpeditionBoatHelper,
    H::CrownPassBoatHelper, H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper,
    H::EventPresentWorkshopV2Helper, H::EventFillableBuildingHelper, H::EventSpellFactoryHelper,
    H::TroopContainerHelper, H::DecoyTroopHelper, H::ThreatHelper, H::SupplyDropSpawnerHelper,
};
// The same for those that follow once the display has left its select mode.
inline constexpr HelperKind INIT_LATE[] = {
    H::SupplyDropHelper, H::EventHarvestHelper, H::DecoyTrapHelper, H::CrownDockHelper, H::RotatableHelper,
    H::RoadManagementHelper,
};
// Reset, before each use. FTUEHelper has two turns.
inline constexpr HelperKind RESET[] = {
    H::ResourceContainerHelper, H::TradeHelper, H::RotatingShooterHelper, H::BuildingHelper, H::HarvestHelper,
    H::ServerHarvestHelper, H::EmissaryHelper, H::EmissaryGuardHelper, H::HuntableSpawnerHelper,
    H::NationSelecterHelper, H::FaunaHelper, H::CaravanHelper, H::UpgradeHelper, H::TownHallHelper,
    H::DonatedTroopsMarkerHelper, H::MercenaryArmyMarkerHelper, H::TerraCottaArmyMarkerHelper,
    H::SummonArmyMarkerHelper, H::TroopCampHelper, H::TroopContainerHelper, H::TroopFactoryHelper,
    H::SpellFactoryHelper, H::TroopSpellContainerHelper, H::ExpansionHelper, H::GoldMineHelper,
    H::GatherableHelper, H::GoodyHutHelper, H::GoodyCampHelper, H::CitizenHelper, H::DebrisHelper,
    H::CannonHelper, H::DoDamageAoEHelper, H::TroopHelper, H::CitizenHomeHelper, H::HuntableHelper,
    H::DefenderFactoryHelper, H::BoostHelper, H::DebrisSpawnerHelper, H::GoodySpawnerHelper,
    H::ReinforcementHelper, H::CaravanLootHelper, H::LibraryHelper, H::ArmoryHelper, H::UniversityHelper,
    H::MuseumHelper, H::TrapHelper, H::WonderHelper, H::FTUEHelper, H::RoadLootHelper, H::VaultHelper,
    H::TerraCottaCampModel, H::GeneralHelper, H::GeneralDefenderHelper, H::SpellMarkerHelper,
    H::DonatedDefendersHelper, H::FTUEHelper, H::TradeGoodContainerHelper, H::LeagueBoatHelper, H::PortHelper,
    H::ExpeditionBoatHelper, H::TurtleShipHelper, H::CrownPassBoatHelper, H::TreatyHelper, H::HealthBarHelper,
    H::ActivationHelper, H::PowerPlantHelper, H::EventBuildingHelper, H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper,
    H::EventPresentWorkshopV2Helper, H::EventSpellFactoryHelper, H::EventFillableBuildingHelper,
    H::EmbassyHelper, H::DecoyTroopHelper, H::PartisanHelper, H::TollCollectorHelper, H::GateControlHelper,
    H::TravelingMerchantHelper, H::ThreatHelper, H::SupplyDropSpawnerHelper, H::SupplyDropHelper,
    H::DecoyTrapHelper, H::EventHarvestHelper, H::CrownDockHelper,
    // Reset what the previous entity of this object may have left: rotation, dragging, help from allies, selection.
    H::PurchasedResourceHelper, H::RoadHelper, H::DraggablePurchaseHelper, H::ExpandSelectionHelper, H::TendHelper,
    H::RotatableHelper, H::RoadManagementHelper,
    H::ReplaceOnBuiltHelper,
};
// OnPreAddedToSimulation
inline constexpr HelperKind PRE_ADDED[] = {
    H::UpgradeHelper,
};
// OnAddedToSimulation
inline constexpr HelperKind ADDED[] = {
    H::UpgradeHelper, H::DecorationHelper, H::FaunaHelper, H::GateHelper, H::WallHelper, H::AgeDisplayHelper,
    H::WonderHelper, H::BuildingHelper, H::AllianceGateHelper, H::EmbassyHelper, H::RoadHelper, H::DebrisHelper,
    H::GarrisonedDefenderHelper, H::GoldMineHelper, H::GoodyHutHelper, H::GoodyCampHelper, H::HuntableHelper,
    H::TroopHelper, H::GatherableHelper, H::CitizenHomeHelper, H::ReplaceOnBuiltHelper, H::AmmoBarHelper,
    H::TollCollectorHelper, H::RotatingShooterHelper, H::TrapHelper, H::CannonHelper, H::DoDamageAoEHelper,
    H::BoostHelper, H::CaravanLootHelper, H::TroopCampHelper, H::DonatedTroopsMarkerHelper,
    H::MercenaryArmyMarkerHelper, H::TerraCottaArmyMarkerHelper, H::SummonArmyMarkerHelper, H::GeneralHelper,
    H::GeneralDefenderHelper, H::SpellMarkerHelper, H::DonatedDefendersHelper, H::LeagueBoatHelper,
    H::LeagueDockHelper, H::TurtleShipHelper, H::UniversityHelper, H::MuseumHelper, H::ExpeditionBoatHelper,
    H::CrownPassBoatHelper, H::CrownPassBoatContainerHelper, H::TroopZoneHelper, H::EmissaryHelper,
    H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper, H::EventPresentWorkshopV2Helper,
    H::EventSpellFactoryHelper, H::EventHarvestHelper, H::LibraryHelper, H::ArmoryHelper, H::TradeHelper,
    H::DecoyTroopHelper, H::ActivationHelper, H::TroopSpellContainerHelper, H::TravelingMerchantHelper, H::ThreatHelper,
    H::SupplyDropHelper, H::DecoyTrapHelper, H::CrownDockHelper, H::WorldWarLootHelper,
    H::ExpansionHelper,
};
// OnPostAddedToSimulation
inline constexpr HelperKind POST_ADDED[] = {
    H::BuildingHelper, H::DefenderFactoryHelper,
};
// OnRemovedFromSimulation, before the overlay leaves.
inline constexpr HelperKind REMOVED_FIRST[] = {
    H::HealthBarHelper,
};
// The same for the others, after it.
inline constexpr HelperKind REMOVED[] = {
    H::BuildingHelper, H::TroopContainerHelper, H::TroopHelper, H::GroupHelper, H::AmmoBarHelper,
    H::CitizenHomeHelper, H::GarrisonedDefenderHelper, H::GatherableHelper, H::TerraCottaCampModel,
    H::SpellMarkerHelper, H::RoadHelper, H::TrapHelper, H::WonderHelper, H::EventBuildingHelper,
    H::EventGeneralBuildingHelper, H::EventSpellFactoryHelper, H::TollCollectorHelper, H::HarvestHelper,
    H::ArmoryHelper, H::UniversityHelper, H::MuseumHelper, H::ServerHarvestHelper, H::EmissaryHelper,
    H::EventPresentWorkshopHelper, H::EventPresentWorkshopV2Helper, H::LeagueBoatHelper, H::PortHelper,
    H::TurtleShipHelper, H::LibraryHelper, H::UpgradeHelper, H::VaultHelper, H::ActivationHelper,
    H::GeneralDefenderHelper, H::SupplyDropHelper, H::EventHarvestHelper, H::DecoyTrapHelper,
    H::CrownDockHelper, H::ArchiveHelper, H::WorldWarLootHelper,
    // A unit that leaves closes the gate behind itself; a plot takes its mark along.
    H::GateControlHelper, H::ExpansionHelper, H::GoodyCampHelper,
};
// OnNewWorldWakeup, after a world load.
inline constexpr HelperKind WAKEUP[] = {
    H::TownHallHelper, H::ExpansionDisplayHelper, H::ExpansionHelper, H::DebrisHelper, H::GatherableHelper,
    H::GoldMineHelper, H::GoodyCampHelper, H::GoodyHutHelper, H::HuntableHelper, H::UpgradeHelper,
    H::WonderHelper, H::CaravanHelper, H::LibraryHelper, H::TroopContainerHelper, H::GateHelper, H::TrapHelper,
    H::EventSpellFactoryHelper, H::UniversityHelper, H::MuseumHelper, H::PortHelper,
    H::TroopSpellContainerHelper, H::CrownDockHelper,
};
// OnSoftReset
inline constexpr HelperKind SOFT_RESET[] = {
    H::ReplaceOnBuiltHelper,
};
// SimTick, in every fixed step.
inline constexpr HelperKind TICK[] = {
    H::UpgradeHelper, H::BuildingHelper, H::CaravanHelper, H::CaravanLootHelper, H::CitizenHelper,
    H::CitizenHomeHelper, H::DebrisHelper, H::CannonHelper, H::DoDamageAoEHelper, H::RotatingShooterHelper,
    H::ExpansionHelper, H::GoldMineHelper, H::GoodyHutHelper, H::GoodyCampHelper, H::HuntableHelper,
    H::WonderHelper, H::TrapHelper, H::TroopHelper, H::ArmoryHelper, H::UniversityHelper, H::MuseumHelper,
    H::ServerHarvestHelper, H::HarvestHelper, H::LibraryHelper, H::RoadHelper, H::WallHelper, H::GateHelper,
    H::GatherableHelper, H::FaunaHelper, H::TroopFactoryHelper, H::TroopCampHelper, H::SpellFactoryHelper,
    H::TroopSpellContainerHelper, H::DefenderFactoryHelper, H::GarrisonedDefenderHelper,
    H::NationSelecterHelper, H::ReplaceOnBuiltHelper, H::HuntableSpawnerHelper, H::DebrisSpawnerHelper,
    H::GoodySpawnerHelper, H::TollCollectorHelper, H::TradeHelper, H::EmissaryHelper, H::EmissaryGuardHelper,
    H::DonatedTroopsMarkerHelper, H::MercenaryArmyMarkerHelper, H::TerraCottaArmyMarkerHelper,
    H::SummonArmyMarkerHelper, H::BoostHelper, H::ReinforcementHelper, H::FTUEHelper, H::ShipmentHelper,
    H::GeneralHelper, H::GeneralDefenderHelper, H::SpellMarkerHelper, H::DonatedDefendersHelper,
    H::TownHallHelper, H::LeagueBoatHelper, H::PortHelper, H::ExpeditionBoatHelper, H::CrownPassBoatHelper,
    H::CrownPassBoatContainerHelper, H::VaultHelper, H::GateControlHelper, H::EventBuildingHelper,
    H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper, H::EventPresentWorkshopV2Helper,
    H::EventSpellFactoryHelper, H::HealthBarHelper, H::ActivationHelper, H::PartisanHelper,
    H::TravelingMerchantHelper, H::TravelingMerchantDebrisHelper, H::ThreatHelper, H::SupplyDropSpawnerHelper,
    H::SupplyDropHelper, H::EventHarvestHelper, H::DecoyTrapHelper, H::CrownDockHelper, H::TurtleShipHelper,
    H::ArchiveHelper, H::GroupHelper, H::WorldWarLootHelper,
};
// RenderTick, in every frame.
inline constexpr HelperKind FRAME[] = {
    H::HuntableHelper, H::DebrisHelper, H::ExpansionHelper, H::GatherableHelper, H::GoldMineHelper,
    H::GoodyHutHelper, H::GoodyCampHelper, H::ArmoryHelper, H::LibraryHelper, H::UpgradeHelper,
    H::WonderHelper, H::LeagueDockHelper, H::TreatyHelper, H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper,
    H::EventPresentWorkshopV2Helper, H::EventSpellFactoryHelper, H::CrownDockHelper,
};
// clang-format on

// The lists above, indexed by turn.
inline constexpr std::span<const HelperKind> BY_TURN[TURN_COUNT] = {
    INIT, INIT_LATE, RESET, PRE_ADDED, ADDED, POST_ADDED, REMOVED_FIRST, REMOVED, WAKEUP, SOFT_RESET, TICK, FRAME,
};

// clang-format off
// Whose entries a saved entity holds, in the order in which they are written.
struct SavedHelper {
    // Stands once in SAVE and once in LOAD, which hold the same 47 kinds. A kind added to one list
    // needs an entry in the other, or it would be written and not read, or the reverse. Being
    // listed says nothing about a particular entity: HelperPlan::PlaceOf gives -1 for a kind that
    // its entities don't have, and HelperType::saves tells whether the class overrides
    // GetSaveObject at all.
    HelperKind kind;
    // Usually the class name with a small first letter, as "goldMineHelper" for GoldMineHelper,
    // but three differ: TownHallHelper has "townhallHelper", FTUEHelper has "ftueHelper" and
    // EventGeneralBuildingHelper has "eventGeneralHelper". The key therefore can't be derived from
    // the kind and has to be looked up in SAVE, as LOAD holds kinds alone. A changed key no longer
    // matches the entries in saves that were written with the old one. The pointer is to a string
    // literal, which lives as long as the program.
    const char* key;
};
// The position here says nothing about the position in LOAD: TownHallHelper is written first and
// read 32nd, EventBuildingHelper is written 36th and read 12th, and TroopContainerHelper is
// written after TroopFactoryHelper but read before it. A helper whose loading builds on what
// another has loaded depends on the order of LOAD, not on this one. Moving a line here changes
// where an entry is written, so the two lists can be reordered independently as long as they keep
// the same kinds.
inline constexpr SavedHelper SAVE[] = {
    {H::TownHallHelper, "townhallHelper"},
    {H::TilesetHelper, "tilesetHelper"},
    {H::UpgradeHelper, "upgradeHelper"},
    {H::NationSelecterHelper, "nationSelecterHelper"},
    {H::DebrisHelper, "debrisHelper"},
    {H::ExpansionHelper, "expansionHelper"},
    {H::GoldMineHelper, "goldMineHelper"},
    {H::GoodyHutHelper, "goodyHutHelper"},
    {H::GoodyCampHelper, "goodyCampHelper"},
    {H::HuntableHelper, "huntableHelper"},
    {H::ArmoryHelper, "armoryHelper"},
    {H::HarvestHelper, "harvestHelper"},
    {H::LibraryHelper, "libraryHelper"},
    {H::TroopFactoryHelper, "troopFactoryHelper"},
    {H::SpellFactoryHelper, "spellFactoryHelper"},
    {H::GatherableHelper, "gatherableHelper"},
    {H::TroopContainerHelper, "troopContainerHelper"},
    {H::ReplaceOnBuiltHelper, "replaceOnBuiltHelper"},
    {H::HuntableSpawnerHelper, "huntableSpawnerHelper"},
    {H::DebrisSpawnerHelper, "debrisSpawnerHelper"},
    {H::GoodySpawnerHelper, "goodySpawnerHelper"},
    {H::WonderHelper, "wonderHelper"},
    {H::TradeHelper, "tradeHelper"},
    {H::EmissaryHelper, "emissaryHelper"},
    {H::TrapHelper, "trapHelper"},
    {H::TendHelper, "tendHelper"},
    {H::BoostHelper, "boostHelper"},
    {H::FTUEHelper, "ftueHelper"},
    {H::VaultHelper, "vaultHelper"},
    {H::GeneralHelper, "generalHelper"},
    {H::GeneralDefenderHelper, "generalDefenderHelper"},
    {H::LeagueBoatHelper, "leagueBoatHelper"},
    {H::TreatyHelper, "treatyHelper"},
    {H::PowerPlantHelper, "powerPlantHelper"},
    {H::ActivationHelper, "activationHelper"},
    {H::EventBuildingHelper, "eventBuildingHelper"},
    {H::EventGeneralBuildingHelper, "eventGeneralHelper"},
    {H::EventPresentWorkshopHelper, "eventPresentWorkshopHelper"},
    {H::EventPresentWorkshopV2Helper, "eventPresentWorkshopV2Helper"},
    {H::EventSpellFactoryHelper, "eventSpellFactoryHelper"},
    {H::UniversityHelper, "universityHelper"},
    {H::PortHelper, "portHelper"},
    {H::ExpeditionBoatHelper, "expeditionBoatHelper"},
    {H::SupplyDropHelper, "supplyDropHelper"},
    {H::EventHarvestHelper, "eventHarvestHelper"},
    {H::RotatableHelper, "rotatableHelper"},
    {H::RoadManagementHelper, "roadManagementHelper"},
};
// The same helpers in the order in which they are read.
inline constexpr HelperKind LOAD[] = {
    H::UpgradeHelper, H::NationSelecterHelper, H::DebrisHelper, H::ExpansionHelper, H::GoldMineHelper,
    H::GoodyHutHelper, H::GoodyCampHelper, H::HuntableHelper, H::ArmoryHelper, H::HarvestHelper,
    H::LibraryHelper, H::EventBuildingHelper, H::TroopContainerHelper, H::TroopFactoryHelper,
    H::GatherableHelper, H::ReplaceOnBuiltHelper, H::HuntableSpawnerHelper, H::DebrisSpawnerHelper,
    H::GoodySpawnerHelper, H::WonderHelper, H::TilesetHelper, H::TradeHelper, H::EmissaryHelper, H::TrapHelper,
    H::TendHelper, H::BoostHelper, H::SpellFactoryHelper, H::FTUEHelper, H::VaultHelper, H::GeneralHelper,
    H::GeneralDefenderHelper, H::TownHallHelper, H::LeagueBoatHelper, H::TreatyHelper, H::PowerPlantHelper,
    H::ActivationHelper, H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper,
    H::EventPresentWorkshopV2Helper, H::EventSpellFactoryHelper, H::UniversityHelper, H::PortHelper,
    H::ExpeditionBoatHelper, H::SupplyDropHelper, H::EventHarvestHelper, H::RotatableHelper,
    H::RoadManagementHelper,
};
// clang-format on

}  // namespace game::HelperOrder
