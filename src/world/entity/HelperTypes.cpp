#include "world/entity/HelperTypes.h"

#include "battle/defences/RotatingShooterHelperConfig.h"
#include "battle/replay/windows/AttackHistoryWinController.h"
#include "battle/training/TroopFactoryHelperConfig.h"
#include "liveops/offers/SpecialDealHelper.h"
#include "presentation/display/TKUIScaleHelper.h"
#include "progression/armory/ArmoryHelperConfig.h"
#include "progression/collections/CoalitionHelperConfig.h"
#include "progression/wonders/WonderHelperConfig.h"
#include "ui/info/DescriptionHelper.h"
#include "ui/overlays/ActionIconHelper.h"
#include "ui/overlays/GuitarPickHelper.h"
#include "ui/overlays/SelectedInfoHelper.h"
#include "world/boosts/BoostHelperConfig.h"
#include "world/buildings/AgeDisplayHelper.h"
#include "world/buildings/BuildingHelper.h"
#include "world/buildings/DecorationHelper.h"
#include "world/buildings/DisplayCollectionHelperConfig.h"
#include "world/buildings/NextHelper.h"
#include "world/buildings/RotatableHelper.h"
#include "world/buildings/TownHallHelper.h"
#include "world/citizens/CitizenHelper.h"
#include "world/citizens/CitizenHomeHelper.h"
#include "world/citizens/TendHelper.h"
#include "world/entity/BuiltHelpers.h"
#include "world/entity/EntityController.h"
#include "world/grid/GridCodeExclusionConfig.h"
#include "world/items/ItemHelperConfig.h"
#include "world/land/DebrisHelperConfig.h"
#include "world/land/TilesetHelper.h"
#include "world/market/PurchasedCollectibleHelper.h"
#include "world/market/PurchasedResourceHelper.h"
#include "world/production/HarvestHelper.h"
#include "world/production/ResourceContainerHelper.h"
#include "world/roads/RoadHelper.h"
#include "world/roads/RoadManagementHelper.h"
#include "world/trade/TradeHelperConfig.h"
#include "world/upgrades/UpgradeConfig.h"
#include "world/visitors/EmissaryHelperConfig.h"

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
    AddConfig<ActivationHelperConfig>();
    AddConfig<DebrisHelperConfig>();
    AddConfig<ArmoryHelperConfig>();
    AddConfig<BoostHelperConfig>();
    AddConfig<CoalitionHelperConfig>();
    AddConfig<DisplayCollectionHelperConfig>();
    AddConfig<EmissaryHelperConfig>();
    AddConfig<GridCodeExclusionConfig>();
    AddConfig<InventoryCategoryHelperConfig>();
    AddConfig<ItemHelperConfig>();
    AddConfig<PurchasedCollectibleHelperConfig>();
    AddConfig<RoadUpgradeHelperConfig>();
    AddConfig<RotatingShooterHelperConfig>();
    AddConfig<SpellFactoryHelperConfig>();
    AddConfig<SupplyDropHelperConfig>();
    AddConfig<TradeHelperConfig>();
    AddConfig<WonderHelperConfig>();
    AddConfig<TroopFactoryHelperConfig>();
}

void HelperTypes::Reset() {
    State() = {};
    AddAll();
}

HelperTypes::Table& HelperTypes::State() {
    static Table table{};
    static bool filled = false;
    if (!filled) {
        filled = true;
        AddAll();
    }
    return table;
}

}  // namespace game
