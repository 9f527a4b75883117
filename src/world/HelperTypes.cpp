/*
 * Keeps the one table that ties helper kinds to their classes and configurations. State creates it
 * and has AddAll fill it on first use, so no start-up call is needed and the order in which other
 * statics are built does not matter. HelperPlan reads the entries to decide which helpers an
 * entity gets, so a helper without a line in AddAll is not built.
 */
#include "world/HelperTypes.h"

#include "battle/AttackHistoryWinController.h"
#include "battle/TroopFactoryHelperConfig.h"
#include "battle/RotatingShooterHelperConfig.h"
#include "presentation/TKUIScaleHelper.h"
#include "progression/ArmoryHelperConfig.h"
#include "ui/ActionIconHelper.h"
#include "ui/DescriptionHelper.h"
#include "ui/GuitarPickHelper.h"
#include "ui/SelectedInfoHelper.h"
#include "world/AgeDisplayHelper.h"
#include "world/BoostHelperConfig.h"
#include "world/BuildingHelper.h"
#include "world/BuiltHelpers.h"
#include "world/CitizenHelper.h"
#include "world/CitizenHomeHelper.h"
#include "world/DebrisHelperConfig.h"
#include "world/CoalitionHelperConfig.h"
#include "world/DecorationHelper.h"
#include "world/DisplayCollectionHelperConfig.h"
#include "world/EntityController.h"
#include "world/GridCodeExclusionConfig.h"
#include "world/HarvestHelper.h"
#include "world/ItemHelperConfig.h"
#include "world/NextHelper.h"
#include "world/PurchasedCollectibleHelper.h"
#include "world/PurchasedResourceHelper.h"
#include "world/ResourceContainerHelper.h"
#include "world/RoadHelper.h"
#include "world/RoadManagementHelper.h"
#include "world/RotatableHelper.h"
#include "world/SpecialDealHelper.h"
#include "world/TendHelper.h"
#include "world/TilesetHelper.h"
#include "world/TownHallHelper.h"
#include "world/TradeHelperConfig.h"
#include "world/UpgradeConfig.h"
#include "world/WonderHelperConfig.h"

namespace game {

// Every helper that is built has one line here, with its configuration; a configuration that gives no helper has one
// with AddConfig.
void HelperTypes::AddAll() {
    Add<AgeDisplayHelper, AgeDisplayHelperConfig>();
    Add<BuildingHelper, BuildingHelperConfig>();
    Add<DecorationHelper, DecorationHelperConfig>();
    Add<DraggablePlacementHelper, DraggablePlacementHelperConfig>();
    Add<DraggablePurchaseHelper, DraggablePurchaseHelperConfig>();
    Add<EntityColorHelper, EntityColorHelperConfig>();
    Add<RoadHelper, RoadHelperConfig>();
    Add<RoadManagementHelper, RoadManagementConfig>();
    Add<RotatableHelper, RotatableConfig>();
    Add<TKUIScaleHelper, TKUIScaleHelperConfig>();
    Add<WallHelper, WallHelperConfig>();
    Add<TilesetHelper, TilesetHelperConfig>();
    Add<ActionIconHelper, ActionIconHelperConfig>();
    Add<DescriptionHelper, DescriptionHelperConfig>();
    Add<GuitarPickHelper, GuitarPickHelperConfig>();
    // Stands without a configuration because it does not depend on one: HelperPlan asks for this
    // helper for every entity.
    Add<SelectedInfoHelper>();
    Add<ExpandSelectionHelper, ExpandSelectionHelperConfig>();
    Add<NextHelper, NextHelperConfig>();
    Add<PurchasedResourceHelper, PurchasedResourceHelperConfig>();
    Add<SpecialDealHelper, SpecialDealHelperConfig>();
    Add<UpgradeHelper, UpgradeHelperConfig>();
    Add<CitizenHelper, CitizenHelperConfig>();
    Add<CitizenHomeHelper, CitizenHomeHelperConfig>();
    Add<GatherableHelper, GatherableHelperConfig>();
    Add<HarvestHelper, HarvestHelperConfig>();
    Add<ResourceContainerHelper, ResourceContainerHelperConfig>();
    Add<TendHelper, TendHelperConfig>();
    Add<TownHallHelper, TownHallHelperConfig>();
    // From here on the configurations are registered without a helper class. HelperPlan skips a
    // kind whose entry has no create function, even if an entity's configuration names it.
    AddConfig<ActivationHelperConfig>();
    AddConfig<DebrisHelperConfig>();
    AddConfig<ArmoryHelperConfig>();
    AddConfig<BoostHelperConfig>();
    AddConfig<CoalitionHelperConfig>();
    AddConfig<DisplayCollectionHelperConfig>();
    AddConfig<GridCodeExclusionConfig>();
    AddConfig<InventoryCategoryHelperConfig>();
    AddConfig<ItemHelperConfig>();
    AddConfig<PurchasedCollectibleHelperConfig>();
    AddConfig<RoadUpgradeHelperConfig>();
    AddConfig<RotatingShooterHelperConfig>();
    AddConfig<SpellFactoryHelperConfig>();
    AddConfig<TradeHelperConfig>();
    AddConfig<WonderHelperConfig>();
    AddConfig<TroopFactoryHelperConfig>();
}

// Empties the table before filling it again, so entries that AddAll does not set are gone
// afterwards. The same table object is reused, so references to it stay valid. If the table was
// not used before, State fills it first and the refill simply repeats that work.
void HelperTypes::Reset() {
    State() = {};
    AddAll();
}

HelperTypes::Table& HelperTypes::State() {
    static Table table{};
    static bool filled = false;
    if (!filled) {
        // Set before AddAll runs, so that a call to State from inside it returns the table instead
        // of starting to fill it again without end. Filling it in the initializer of the static
        // would not do, because entering that initializer a second time while it runs is undefined
        // behaviour.
        filled = true;
        AddAll();
    }
    return table;
}

}  // namespace game
