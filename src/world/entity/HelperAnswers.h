/*
 * Holds constant lists of helper kinds, one for each question or order, which decide which of an
 * entity's helpers receive it. Ask and AskOr put a question to the first helper found, so an
 * earlier kind outranks a later one; Tell walks the whole list and calls each helper present. The
 * lists do not enforce their rule: the caller has to pick the function that fits the comment above
 * the group, and a few groups have a rule of their own. A kind that is left out gets no call
 * through that list, so a new helper must be entered wherever it has to take part.
 */
#pragma once

#include "world/entity/HelperKinds.h"

// Which helpers answer for an entity. "First of": the first that the entity has answers alone. "Each of": all that it
// has are called, in this order.
namespace game::HelperAnswers {

using H = HelperKind;

// clang-format off

// --- health and battle
// First of.
inline constexpr HelperKind HEALTH[] = {
    H::BuildingHelper, H::TroopHelper, H::HuntableHelper, H::GoodyHutHelper, H::CaravanLootHelper,
};
// Differs from HEALTH in one kind: FaunaHelper stands here in place of HuntableHelper. An entity
// with only a HuntableHelper therefore has a health but gets the caller's fallback here.
inline constexpr HelperKind IS_DEAD[] = {
    H::BuildingHelper, H::TroopHelper, H::FaunaHelper, H::GoodyHutHelper, H::CaravanLootHelper,
};
// For an entity with neither helper the fallback decides, which is false for a bool asked through
// Ask.
inline constexpr HelperKind CAN_BE_ATTACKED[] = {H::BuildingHelper, H::TroopHelper};
// Order is precedence: UpgradeHelper is last, so it gives the range only if no other kind of this
// list is present. An entity with a CannonHelper and an UpgradeHelper gets the cannon's range.
inline constexpr HelperKind RANGE[] = {
    H::DoDamageAoEHelper, H::CannonHelper, H::DefenderFactoryHelper, H::GeneralHelper, H::GeneralDefenderHelper,
    H::BoostHelper, H::TrapHelper, H::WonderHelper, H::SpellMarkerHelper, H::DonatedDefendersHelper,
    H::PowerPlantHelper, H::TroopHelper, H::EventGeneralBuildingHelper, H::DecoyTrapHelper, H::BastionHelper,
    H::UpgradeHelper,
};
// A list of one keeps the same form of call as the others; without a CannonHelper the answer is
// the fallback, 0 for a number asked through Ask.
inline constexpr HelperKind MIN_RANGE[] = {H::CannonHelper};
inline constexpr HelperKind DAMAGE_RANGE[] = {H::CannonHelper, H::TrapHelper};
// CannonHelper comes before DoDamageAoEHelper here but after it in RANGE, so an entity with both
// is answered by a different helper for each question.
inline constexpr HelperKind CONNECTED_TO_TOWN_HALL[] = {H::CannonHelper, H::DoDamageAoEHelper, H::WonderHelper};
inline constexpr HelperKind SLOW[] = {H::TrapHelper, H::WonderHelper, H::BastionHelper};
// Asked first of, so a CannonHelper hides a TroopHelper, while TAUNT calls both.
inline constexpr HelperKind CAN_BE_TAUNTED[] = {H::CannonHelper, H::TroopHelper};
// Each of; lockdown is also asked first of.
inline constexpr HelperKind SET_MAX_HEALTH[] = {H::CaravanLootHelper, H::TroopHelper};
// HealthBarHelper comes last, after the helpers that answer for HEALTH. HuntableHelper answers
// there but is not told of updates here.
inline constexpr HelperKind UPDATE_HEALTH[] = {
    H::BuildingHelper, H::TroopHelper, H::GoodyHutHelper, H::CaravanLootHelper, H::HealthBarHelper,
};
// Shares no kind with DEATH, so a helper that needs both calls has to be entered in both lists.
inline constexpr HelperKind DEATH_BEFORE_DISPLAY[] = {
    H::BuildingHelper, H::TroopHelper, H::GateControlHelper, H::AmmoBarHelper,
};
inline constexpr HelperKind DEATH[] = {
    H::WallHelper, H::GateHelper, H::FaunaHelper, H::HealthBarHelper, H::GarrisonedDefenderHelper,
    H::RotatingShooterHelper, H::PowerPlantHelper, H::PartisanHelper, H::DecoyTroopHelper, H::DecoyTrapHelper,
    H::EventGeneralBuildingHelper,
};
inline constexpr HelperKind DAMAGE_DEALT[] = {H::CannonHelper, H::DoDamageAoEHelper, H::TrapHelper};
// The order matters for the question only: asked first of, a CannonHelper speaks for the whole
// entity, while as an order the lockdown reaches each helper present.
inline constexpr HelperKind LOCKDOWN[] = {
    H::CannonHelper, H::DoDamageAoEHelper, H::DefenderFactoryHelper, H::GeneralHelper, H::GeneralDefenderHelper,
    H::DonatedDefendersHelper, H::EventGeneralBuildingHelper,
};
// Each kind here also stands in LOCKDOWN, but not the reverse: the general, donated defender and
// event general building helpers get no call from this list.
inline constexpr HelperKind SUPPRESS[] = {H::CannonHelper, H::DefenderFactoryHelper, H::DoDamageAoEHelper};
inline constexpr HelperKind TAUNT[] = {H::CannonHelper, H::TroopHelper};

// --- display
// First of.
inline constexpr HelperKind MAIN_DISPLAY[] = {
    H::RotatingShooterHelper, H::AllianceGateHelper, H::EmbassyHelper, H::MuseumHelper, H::TrapHelper,
    H::UpgradeHelper,
};
// Each of.
inline constexpr HelperKind DISPLAY[] = {
    H::AgeDisplayHelper, H::WonderHelper, H::GatherableHelper, H::EventFillableBuildingHelper,
    H::ReplaceOnBuiltHelper, H::GoldMineHelper, H::CaravanHelper, H::LeagueDockHelper, H::TravelingMerchantHelper,
    H::SupplyDropHelper, H::CrownDockHelper,
};
inline constexpr HelperKind WALLS_AND_ROADS[] = {H::RoadHelper, H::WallHelper, H::GateHelper};
// The kinds of WALLS_AND_ROADS and BastionHelper, with RoadHelper moved behind walls and gates.
inline constexpr HelperKind FORCED_DISPLAY[] = {H::WallHelper, H::GateHelper, H::RoadHelper, H::BastionHelper};
// UpgradeHelper and RotatingShooterHelper are in MAIN_DISPLAY too. There one of them at most
// answers, with the shooter ahead; here both are called, the upgrade first.
inline constexpr HelperKind SECONDARY_DISPLAY[] = {
    H::UpgradeHelper, H::RotatingShooterHelper, H::ResourceContainerHelper, H::TradeGoodContainerHelper,
    H::TroopContainerHelper, H::TroopSpellContainerHelper, H::ActivationHelper, H::ThreatHelper,
    H::PowerPlantHelper,
};
inline constexpr HelperKind HIDE_GUITAR_PICK[] = {
    H::TollCollectorHelper, H::HarvestHelper, H::ServerHarvestHelper, H::MuseumHelper, H::VaultHelper,
    H::GuitarPickHelper,
};
// The kinds of HIDE_GUITAR_PICK without GuitarPickHelper. A new helper that shows both picks
// belongs in both lists.
inline constexpr HelperKind HIDE_DISABLED_PICK[] = {
    H::HarvestHelper, H::ServerHarvestHelper, H::TollCollectorHelper, H::VaultHelper, H::MuseumHelper,
};

// --- selection and moving
// Each of.
inline constexpr HelperKind SELECT[] = {
    H::CitizenHelper, H::CannonHelper, H::GoldMineHelper, H::GoodyHutHelper, H::TrapHelper, H::TroopHelper,
    H::TroopCampHelper, H::GatherableHelper, H::FaunaHelper, H::RoadHelper, H::ExpansionDisplayHelper,
    H::BoostHelper, H::WonderHelper, H::AllianceGateHelper, H::TreatyHelper, H::PowerPlantHelper, H::CaravanHelper,
    H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper, H::EventPresentWorkshopV2Helper,
    H::EventSpellFactoryHelper, H::ExpandSelectionHelper, H::TravelingMerchantDebrisHelper, H::SupplyDropHelper,
    H::EventHarvestHelper, H::CrownDockHelper, H::ResourceContainerHelper, H::GuitarPickHelper,
};
// Not the mirror of SELECT. LeagueDockHelper and RotatableHelper are told only here, while
// CitizenHelper, CannonHelper, TroopCampHelper and some others are told only of the selection, so
// whatever those set up there is not undone through this list.
inline constexpr HelperKind UNSELECT[] = {
    H::GoldMineHelper, H::GoodyHutHelper, H::TroopHelper, H::GatherableHelper, H::FaunaHelper, H::RoadHelper,
    H::ExpandSelectionHelper, H::ExpansionDisplayHelper, H::BoostHelper, H::WonderHelper, H::LeagueDockHelper,
    H::TreatyHelper, H::PowerPlantHelper, H::CaravanHelper, H::EventGeneralBuildingHelper,
    H::EventPresentWorkshopHelper, H::EventPresentWorkshopV2Helper, H::EventSpellFactoryHelper,
    H::EventHarvestHelper, H::TrapHelper, H::CrownDockHelper, H::RotatableHelper, H::ResourceContainerHelper,
};
inline constexpr HelperKind MOVE_START[] = {
    H::ExpandSelectionHelper, H::DraggablePurchaseHelper, H::RoadHelper, H::WallHelper, H::BastionHelper,
    H::GateHelper, H::BuildingHelper, H::GatherableHelper, H::GroupHelper, H::GarrisonedDefenderHelper,
    H::EventGeneralBuildingHelper, H::TroopCampHelper,
};
// DraggablePlacementHelper moves only while it is enabled.
inline constexpr HelperKind MOVING[] = {
    H::ExpandSelectionHelper, H::DraggablePurchaseHelper, H::DraggablePlacementHelper, H::GroupHelper,
};
// DraggablePurchaseHelper is the only kind of MOVE_START that is missing here. Six kinds, such as
// CaravanHelper and WonderHelper, hear only of the end of a move. ExpandSelectionHelper goes first
// at the start but ninth here, after roads, walls, gates, groups and buildings.
inline constexpr HelperKind MOVE_COMPLETE[] = {
    H::RoadHelper, H::WallHelper, H::GateHelper, H::GroupHelper, H::BuildingHelper, H::GarrisonedDefenderHelper,
    H::EventGeneralBuildingHelper, H::TroopCampHelper, H::ExpandSelectionHelper, H::CaravanHelper,
    H::GatherableHelper, H::GoodyHutHelper, H::GoldMineHelper, H::BoostHelper, H::WonderHelper,
    H::SupplyDropHelper, H::BastionHelper,
};
inline constexpr HelperKind START_PURCHASE[] = {
    H::DraggablePurchaseHelper, H::WallHelper, H::GateHelper, H::RoadHelper,
};
// Shorter than START_PURCHASE: WallHelper and RoadHelper hear of the start but not of a cancel
// through this list.
inline constexpr HelperKind CANCEL_PURCHASE[] = {H::DraggablePurchaseHelper, H::GateHelper};
// First of.
inline constexpr HelperKind CAN_BE_SELECTED[] = {
    H::CannonHelper, H::DoDamageAoEHelper, H::CitizenHelper, H::GoldMineHelper, H::GoodyHutHelper, H::TrapHelper,
    H::TroopHelper, H::TroopCampHelper, H::GatherableHelper, H::HuntableHelper, H::BuildingHelper,
};
// An alliance gate takes part only once it is constructed.
inline constexpr HelperKind DOUBLE_TAP[] = {
    H::ExpandSelectionHelper, H::VaultHelper, H::TroopFactoryHelper, H::SpellFactoryHelper, H::LibraryHelper,
    H::TroopSpellContainerHelper, H::ArmoryHelper, H::TradeHelper, H::AllianceGateHelper, H::UniversityHelper,
    H::MuseumHelper, H::PortHelper, H::ArchiveHelper, H::TravelingMerchantHelper,
    H::TravelingMerchantDebrisHelper, H::DescriptionHelper, H::SupplyDropHelper, H::CrownDockHelper,
};

// --- the action bar and the info windows; each of
// After description, expanded selection, tolls and the upgrade's own icons.
inline constexpr HelperKind ACTION_ICONS[] = {
    H::DebrisHelper, H::ExpansionHelper, H::GoldMineHelper, H::GoodyHutHelper, H::GoodyCampHelper,
    H::HuntableHelper, H::WonderHelper, H::ArmoryHelper, H::HarvestHelper, H::ServerHarvestHelper,
    H::LibraryHelper, H::UniversityHelper, H::MuseumHelper, H::TroopFactoryHelper, H::SpellFactoryHelper,
    H::GatherableHelper, H::TroopSpellContainerHelper, H::ReplaceOnBuiltHelper, H::TollCollectorHelper,
    H::TradeHelper, H::NextHelper, H::TrapHelper, H::VaultHelper, H::ShipmentHelper, H::AllianceGateHelper,
    H::TownHallHelper, H::NationSelecterHelper, H::TreatyHelper, H::PortHelper, H::LeagueDockHelper,
    H::PowerPlantHelper, H::ActivationHelper, H::WorldWarLootHelper, H::EventPresentWorkshopHelper,
    H::EventPresentWorkshopV2Helper, H::EventSpellFactoryHelper, H::GeneralDefenderHelper,
    H::TravelingMerchantHelper, H::SupplyDropHelper, H::EventBuildingHelper, H::CrownDockHelper, H::ArchiveHelper,
    H::ActionIconHelper, H::RotatableHelper,
};
// These rows stand above STORAGE_ROWS and INFO_ROWS. No kind is in both this list and INFO_ROWS;
// one entered in both would be called twice for the same window.
inline constexpr HelperKind INFO_ROWS_FIRST[] = {
    H::BuildingHelper, H::TownHallHelper, H::ActivationHelper, H::CannonHelper, H::DoDamageAoEHelper,
    H::GoldMineHelper, H::GoodyHutHelper, H::ItemHelper,
};
// The order of the list is the order of the calls, so moving a kind moves its rows in the window.
inline constexpr HelperKind INFO_ROWS[] = {
    H::TollHelper, H::TroopContainerHelper, H::TradeHelper, H::PortHelper, H::WonderHelper,
    H::DefenderFactoryHelper, H::TrapHelper, H::GoodyCampHelper, H::GeneralHelper, H::GeneralDefenderHelper,
    H::AllianceGateHelper, H::SpellFactoryHelper, H::TroopSpellContainerHelper, H::TradeGoodContainerHelper,
    H::HuntableHelper, H::GatherableHelper, H::VaultHelper, H::PowerPlantHelper, H::EventBuildingHelper,
    H::BoostHelper, H::EventGeneralBuildingHelper, H::EventSpellFactoryHelper, H::EventDonateBuildingHelper,
    H::EmbassyHelper, H::CoalitionHelper, H::TroopHelper, H::EventHarvestHelper, H::MuseumHelper,
    H::PartisanHelper, H::BastionHelper, H::TroopDamageReductionHelper, H::ParliamentHelper,
};
inline constexpr HelperKind NEXT_LEVEL_ROWS_FIRST[] = {H::CannonHelper, H::DoDamageAoEHelper};
// Close to INFO_ROWS but kept apart from it. ActivationHelper stands here among the later rows,
// though it belongs to the first ones in the info window, and TroopFactoryHelper has rows only
// here.
inline constexpr HelperKind NEXT_LEVEL_ROWS[] = {
    H::TollHelper, H::TradeHelper, H::TroopContainerHelper, H::DefenderFactoryHelper, H::TrapHelper,
    H::AllianceGateHelper, H::VaultHelper, H::SpellFactoryHelper, H::TroopSpellContainerHelper,
    H::TradeGoodContainerHelper, H::EmbassyHelper, H::ActivationHelper, H::PortHelper, H::TroopFactoryHelper,
    H::MuseumHelper, H::BastionHelper, H::ParliamentHelper,
};
// Between the first and the others, unless the entity has a HarvestHelper, which then stands there alone.
inline constexpr HelperKind STORAGE_ROWS[] = {H::ResourceContainerHelper, H::ServerHarvestHelper};

// --- levels and upgrades
// First of.
inline constexpr HelperKind LEVEL[] = {
    H::LeagueBoatHelper, H::CoalitionHelper, H::ExpeditionBoatHelper, H::CrownPassBoatHelper, H::BoostHelper,
    H::CrownDockHelper,
};
// ExpansionHelper is not asked, though it answers for UPGRADING and COST, so the fallback decides
// for an expansion without the other two helpers.
inline constexpr HelperKind IS_CONSTRUCTED[] = {H::UpgradeHelper, H::WonderHelper};
inline constexpr HelperKind UPGRADING[] = {H::UpgradeHelper, H::WonderHelper, H::ExpansionHelper};
// The same kinds as UPGRADING, but with ExpansionHelper ahead of WonderHelper; this matters only
// for an entity that has both and no UpgradeHelper.
inline constexpr HelperKind COST[] = {H::UpgradeHelper, H::ExpansionHelper, H::WonderHelper};
// Each of.
inline constexpr HelperKind SET_LEVEL[] = {
    H::UpgradeHelper, H::TroopHelper, H::CoalitionHelper, H::ExpeditionBoatHelper, H::CrownPassBoatHelper,
    H::BoostHelper, H::CrownDockHelper,
};
// UpgradeHelper goes first, so the armory, library and university helpers are called once it has
// re-entered its state.
inline constexpr HelperKind REENTER_STATE[] = {
    H::UpgradeHelper, H::ArmoryHelper, H::LibraryHelper, H::UniversityHelper,
};
// The three level-up lists share no kind, so a helper gets a call from at most one of them.
inline constexpr HelperKind LEVEL_UP_FIRST[] = {
    H::GateHelper, H::WallHelper, H::GarrisonedDefenderHelper, H::RoadHelper, H::HarvestHelper,
    H::ServerHarvestHelper, H::MuseumHelper,
};
inline constexpr HelperKind LEVEL_UP_SELECTED[] = {H::EmbassyHelper, H::PortHelper};
inline constexpr HelperKind LEVEL_UP_LAST[] = {H::TrapHelper, H::TroopSpellContainerHelper, H::ParliamentHelper};
// UpgradeHelper itself is not told through this list; it reaches only helpers that collect or pay
// out beside it.
inline constexpr HelperKind START_UPGRADE[] = {H::HarvestHelper, H::ServerHarvestHelper, H::TollHelper};

// --- timed jobs
// First of.
inline constexpr HelperKind JOB[] = {
    H::UpgradeHelper, H::DebrisHelper, H::ExpansionHelper, H::GoldMineHelper, H::GoodyHutHelper,
    H::GoodyCampHelper, H::HuntableHelper, H::WonderHelper, H::GatherableHelper,
};
// The same nine kinds as JOB in another order: ExpansionHelper and WonderHelper come before
// DebrisHelper. An entity with a wonder and debris has its job from the debris but its citizens
// from the wonder.
inline constexpr HelperKind ORIGINAL_CITIZENS[] = {
    H::UpgradeHelper, H::ExpansionHelper, H::WonderHelper, H::DebrisHelper, H::GoldMineHelper, H::GoodyHutHelper,
    H::GoodyCampHelper, H::HuntableHelper, H::GatherableHelper,
};
inline constexpr HelperKind WORK_SITE[] = {H::UpgradeHelper, H::WonderHelper};
// DebrisHelper and GatherableHelper are in JOB_TIME_LEFT but not here. For them a time left can
// come with the fallback as the total, so do not divide by the total unchecked.
inline constexpr HelperKind JOB_TIME_TOTAL[] = {
    H::UpgradeHelper, H::ExpansionHelper, H::GoldMineHelper, H::GoodyHutHelper, H::GoodyCampHelper,
    H::HuntableHelper, H::WonderHelper,
};
// A citizen answers for the target of its job.
inline constexpr HelperKind JOB_TIME_LEFT[] = {
    H::DebrisHelper, H::ExpansionHelper, H::GoldMineHelper, H::GoodyHutHelper, H::GoodyCampHelper,
    H::HuntableHelper, H::WonderHelper, H::GatherableHelper, H::CitizenHelper,
};
// The first with an answer.
inline constexpr HelperKind QUEUES[] = {
    H::TroopFactoryHelper, H::ArmoryHelper, H::UniversityHelper, H::SpellFactoryHelper, H::LibraryHelper,
    H::PortHelper, H::EventSpellFactoryHelper, H::CrownDockHelper,
};
// UpgradeHelper stands before ArmoryHelper, so an armory's upgrade is considered ahead of its own
// work.
inline constexpr HelperKind TIME_SCALE[] = {
    H::UpgradeHelper, H::WonderHelper, H::ExpansionHelper, H::ArmoryHelper,
};
// Each of.
inline constexpr HelperKind UPDATE_JOB_TIME[] = {H::UpgradeHelper, H::WonderHelper, H::ExpansionHelper};

// --- jobs that are finished at once, by state: while it upgrades, or else
// First of.
inline constexpr HelperKind CAN_BUY_UPGRADE[] = {H::WonderHelper, H::UpgradeHelper, H::ExpansionHelper};
// Each of.
inline constexpr HelperKind BUY_UPGRADE[] = {H::UpgradeHelper, H::WonderHelper, H::ExpansionHelper};
// BUY_UPGRADE without WonderHelper: a wonder can be finished by purchase but is not reached by
// this order.
inline constexpr HelperKind FREE_UPGRADE[] = {H::UpgradeHelper, H::ExpansionHelper};
// First of, and each of.
inline constexpr HelperKind BUY_JOB[] = {
    H::ArmoryHelper, H::LibraryHelper, H::DebrisHelper, H::GoldMineHelper, H::GoodyHutHelper, H::GoodyCampHelper,
    H::HuntableHelper, H::GatherableHelper, H::EventSpellFactoryHelper, H::TroopFactoryHelper, H::SpellFactoryHelper,
    H::PortHelper, H::UniversityHelper,
};
// A subset of BUY_JOB that leaves out GoodyCampHelper and the kinds listed in QUEUES.
inline constexpr HelperKind FREE_JOB[] = {
    H::DebrisHelper, H::GoldMineHelper, H::GoodyHutHelper, H::HuntableHelper, H::GatherableHelper,
};

// --- harvest and loot
// First of, after a first-time step.
inline constexpr HelperKind HARVEST_ON_TAP_FIRST[] = {
    H::EmissaryHelper, H::HarvestHelper, H::TollCollectorHelper, H::WonderHelper,
};
// Shares no kind with HARVEST_ON_TAP_FIRST. Here too the order decides: an entity with a
// LibraryHelper and an ArchiveHelper is answered by the library.
inline constexpr HelperKind HARVEST_ON_TAP[] = {
    H::LibraryHelper, H::ExpansionHelper, H::ArmoryHelper, H::LeagueBoatHelper, H::PortHelper, H::TrapHelper,
    H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper, H::EventPresentWorkshopV2Helper,
    H::EventSpellFactoryHelper, H::CrownDockHelper, H::UniversityHelper, H::EventHarvestHelper, H::ArchiveHelper,
    H::TravelingMerchantHelper,
};
inline constexpr HelperKind HARVEST_TYPE[] = {
    H::HarvestHelper, H::TollCollectorHelper, H::WonderHelper, H::EventHarvestHelper,
};
// HarvestHelper leads both this list and HARVEST_TYPE, so type and amount come from the same
// helper when it is present. Otherwise they may not: TollCollectorHelper gives a type but no
// amount, and ServerHarvestHelper an amount but no type.
inline constexpr HelperKind HARVEST_AMOUNT[] = {
    H::HarvestHelper, H::ServerHarvestHelper, H::GatherableHelper, H::HuntableHelper,
};
inline constexpr HelperKind INITIAL_LOOT[] = {
    H::HarvestHelper, H::ResourceContainerHelper, H::CaravanLootHelper,
};
// Unlike INITIAL_LOOT, this leaves out HarvestHelper. An entity with a HarvestHelper and a
// ResourceContainerHelper has its initial loot from the first and its loot from the second.
inline constexpr HelperKind LOOT[] = {H::ResourceContainerHelper, H::CaravanLootHelper};
// CaravanLootHelper comes before ResourceContainerHelper here, the reverse of INITIAL_LOOT.
inline constexpr HelperKind STEAL[] = {H::HarvestHelper, H::CaravanLootHelper, H::ResourceContainerHelper};
// The last that the entity has answers.
inline constexpr HelperKind CAN_HARVEST_WHILE_UPGRADING[] = {
    H::LibraryHelper, H::ArmoryHelper, H::UniversityHelper, H::PortHelper,
};
// UpgradeHelper answers for a town hall only.
inline constexpr HelperKind CAN_HARVEST_UPGRADABLE[] = {
    H::HarvestHelper, H::ServerHarvestHelper, H::LibraryHelper, H::ArmoryHelper, H::UpgradeHelper, H::TrapHelper,
    H::WorldWarLootHelper, H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper,
    H::EventPresentWorkshopV2Helper, H::EventSpellFactoryHelper, H::UniversityHelper, H::PortHelper,
    H::EventHarvestHelper, H::ArchiveHelper,
};
// Each kind here is also in DO_HARVEST, which carries the harvest out; a kind added here alone
// could report a harvest that this order never reaches. EventHarvestHelper is the only one that is
// in CAN_HARVEST_UPGRADABLE as well.
inline constexpr HelperKind CAN_HARVEST[] = {
    H::TollCollectorHelper, H::WonderHelper, H::ExpansionHelper, H::EmissaryHelper, H::LeagueBoatHelper,
    H::EventHarvestHelper, H::CrownDockHelper, H::TravelingMerchantHelper,
};
// Each of. UpgradeHelper takes part for a town hall only.
inline constexpr HelperKind DO_HARVEST[] = {
    H::EmissaryHelper, H::HarvestHelper, H::MuseumHelper, H::ServerHarvestHelper, H::TollCollectorHelper,
    H::WonderHelper, H::UpgradeHelper, H::LibraryHelper, H::ExpansionHelper, H::ArmoryHelper, H::LeagueBoatHelper,
    H::EventGeneralBuildingHelper, H::EventPresentWorkshopHelper, H::EventPresentWorkshopV2Helper,
    H::EventSpellFactoryHelper, H::CrownDockHelper, H::UniversityHelper, H::PortHelper, H::EventHarvestHelper,
    H::ArchiveHelper, H::TravelingMerchantHelper,
};

// clang-format on

}  // namespace game::HelperAnswers
