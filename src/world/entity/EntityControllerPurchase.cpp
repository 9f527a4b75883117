/*
 * Answers what an entity costs and carries out what follows when it is bought. OnCompletePurchase
 * either hands over the content of a package or deal, or sends a real building through
 * CompletePlacement, which adds it to the simulation, starts its upgrade and informs its helpers.
 * Costs, statistics and quests are settled afterwards. Several steps rely on the new entity not
 * yet being counted in the simulation, so they must run in the same step as the placement.
 * ReplaceWith swaps a standing entity for another kind without going through a purchase.
 */
#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "config/tags/Tag.h"
#include "liveops/offers/SpecialDealMgr.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/Display.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "services/analytics/Analytics.h"
#include "services/analytics/events/EconomyEvents.h"
#include "ui/manager/WinMgrHiding.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"
#include "world/entity/TagQuery.h"
#include "world/items/UtilInventoryBuildings.h"
#include "world/market/MarketItemConfig.h"
#include "world/market/PurchasedCollectibleHelper.h"

// A new entity has been bought, or is about to be.
namespace game {

namespace {

// The starter pack is marked as bought, so that it is no longer offered, when a player of this age or later builds a
// house beside this many others.
constexpr int AGE_WITHOUT_STARTER_PACK = 9, HOUSES_WITHOUT_STARTER_PACK = 6;
constexpr int STARTER_PACK_OUTGROWN = 23;  // the stat's value for a pack that was marked but not bought

// Not counting what was only just placed: it joins the simulation in a later step.
int CountInSimulation(TagEnum tag) {
    return TagQuery::All(tag).Count();
}

}  // namespace

TagEnum EntityController::GetCostType() const {
    return c->GetCostType();
}

float EntityController::GetBuildTime() const {
    return c->GetBuildTime();
}

int EntityController::GetStoreId() const {
    return c->GetStoreId();
}

int EntityController::GetNumRequiredCitizens() const {
    return c->GetNumRequiredCitizens();
}

TagEnum EntityController::GetResourceKey() const {
    return c->GetResourceKey();
}

int EntityController::GetResourceAmount() const {
    return c->GetResourceAmount();
}

int EntityController::GetCostAmount() const {
    // Debris and resource packages set their own price, so they are asked before the market cost
    // in the config.
    if (Has<DebrisHelper>())
        return AskFirst<DebrisHelper>(*this, 0, [](auto& debris) { return debris.GetCostAmount(); });
    if (const auto* package = Get<PurchasedResourceHelper>()) return package->GetCostAmount();
    return c->GetMarketCostAmount();
}

void EntityController::OnCompletePurchase(const PurchaseEnd& end) {
    // Exactly one branch runs. Packages and deals deliver their content without CompletePlacement,
    // so they do not become buildings here.
    if (Has<PurchasedResourceHelper>())
        TellEach<PurchasedResourceHelper>(*this, [](auto& package) { package.GiveResource(); });
    else if (Has<PurchasedCollectibleHelper>())
        TellEach<PurchasedCollectibleHelper>(*this, [](auto& package) { package.GiveCollectible(); });
    else if (Has<SpecialDealHelper>())
        TellEach<SpecialDealHelper>(*this, [](auto& deal) { deal.OnCompletePurchase(); });
    else
        CompletePlacement(end);

    // Kinds with levels have already paid for their first upgrade.
    if (!end.fromStash && !Has<UpgradeHelper>() && MarketItemConfig::HasRampingCosts(entityId)) {
        // Entities from the stash are not charged again. The price depends on the copy number, and
        // the same cost is reported to analytics and subtracted from the player.
        const auto cost = MarketItemConfig::GetRampingCost(entityId, Util::GetCopyNumber(*this));
        Analytics::GetEvent<SpendEvent>().StartBuilding(*this, cost.tag, cost.amount);
        if (pm) pm->SimSubtract(cost.tag, cost.amount);
    }
    // The new house is not in the count yet, so 6 means that it is the seventh. Testing for
    // equality keeps the stat from being added again with an eighth or ninth.
    if (pm && GetAge() >= AGE_WITHOUT_STARTER_PACK && HasTag(TagEnum::house) &&
        CountInSimulation(TagEnum::house) == HOUSES_WITHOUT_STARTER_PACK)
        pm->SimAdd(TagEnum::STAT_STARTER_PACK_PURCHASED, STARTER_PACK_OUTGROWN);
    RailsMgr::OnPurchase(entityId, 1);
    if (IsFruitTree()) QuestMgr::AddLifetimeStat(TagEnum::place_fruit_tree, 1);
    SpecialDealMgr::refreshSpecialDealsFlag = true;
}

// The object that was placed becomes a live building.
void EntityController::CompletePlacement(const PurchaseEnd& end) {
    const std::string& kind = Tag::GetStringFromTag(entityId);
    // With 5 coalesced pieces, the one that has 4 before it is the last. Pieces from the stash do
    // not count as last.
    const bool isLast = end.numPreviousAdded >= end.numCoalesced - 1 && !end.fromStash;
    const TagEnum purchases = Tag::FindByParts({"purchase_", kind});  // not all kinds are counted
    if (!end.fromStash && purchases != TagEnum::NULL_TAG) QuestMgr::AddLifetimeStat(purchases, 1);
    // The bonus must be found before FillHealth, so that it is known when the health is filled.
    if (auto* building = Get<BuildingHelper>()) building->FindHealthBonus();
    FillHealth();
    Main::AddToSimulation(this);
    ReleaseGroupChildren();  // what the preview showed

    if (auto* upgrade = Get<UpgradeHelper>()) {
        // Read before the upgrade starts and used again after it, to decide when the rebate is
        // given.
        const bool isRoad = Has<RoadHelper>();
        const auto giveRebate = [&] {
            if (end.doRebate && IsRebateAvailable())
                GiveRebate_Upgrade_SingleAndExpandedSelection(
                    {.numPreviousAdded = end.numPreviousAdded, .isLastRoad = isLast});
        };
        // Walls receive their rebate before the upgrade starts, roads after it. Other kinds get
        // none from this lambda, though doRebate is still passed on to the upgrade.
        if (Has<WallHelper>()) giveRebate();
        // A road gains a level here only if it is still at level 0; kinds without the road tag do
        // so in any case. Saving is turned off in this call, as it is for the move below.
        upgrade->StartUpgrade({.isPlacement = true,
                               .fromStash = end.fromStash,
                               .shouldLevel = !HasTag(TagEnum::road) || GetLevel() == 0,
                               .previouslyAddedThisUpdate = end.numPreviousAdded,
                               .roadPurchase = isRoad,
                               .saveEntity = false,
                               .numCoalesced = end.numCoalesced,
                               .specialDeal = end.specialDeal,
                               .doRebate = end.doRebate});
        if (isRoad) {
            // Roads refresh these stats after StartUpgrade and before their rebate; keep the three
            // steps in this order.
            upgrade->UpdateNonPersistentStats(true);
            giveRebate();
        }
    }
    TellEach<WonderHelper>(*this, [](auto& wonder) { wonder.StartConstruction(); });
    TellEach<TollHelper>(*this, [](auto& toll) { toll.SetCreationTime(); });
    TellEach<DraggablePurchaseHelper>(*this, [&end](auto& line) { line.OnCompletePurchase(end.fromStash); });
    TellEach<EventBuildingHelper>(*this, [](auto& event) { event.OnPlaced(); });
    TellEach<BoostHelper>(*this, [](auto& boost) { boost.OnPlaced(); });
    if (HasTag(TagEnum::blessing) && Main::pm()) {
        // A blessing advances two goals, one for its own kind and one for blessings of all kinds.
        Main::pm()->UpdateEventProgress(Tag::GetTagFromString("event_place_blessing_" + kind, true), 1, true);
        Main::pm()->UpdateEventProgress(TagEnum::event_place_blessings, 1, true);
    }
    OnMoveComplete({.hideRoadCircuit = true, .saveEntity = false});
    if (display) {
        // Move mode ends before the display is told that the move is complete.
        display->SetMoveMode(false);
        display->OnMoveComplete();
    }
    if (!RailsMgr::IsEnabled()) TeachAfterPurchase();
}

// The first of some kinds begins a guided sequence.
void EntityController::TeachAfterPurchase() {
    // Zero means first, because the entity just placed is not counted until it joins the
    // simulation. Called in a later step, this would find the entity itself and start no sequence.
    const auto isFirst = [this](TagEnum tag) { return HasTag(tag) && CountInSimulation(tag) == 0; };
    const char* sequence = nullptr;
    if (isFirst(TagEnum::wonder)) {
        Unselect(false);
        sequence = "wonderbase";
    } else if (isFirst(TagEnum::road)) {
        sequence = "road";
    } else if (isFirst(TagEnum::food_storage)) {
        // The variant depends on whether the other building stands already: without a market the
        // granary starts sequence 1, with one it starts sequence 2. The market branch mirrors
        // this.
        sequence = CountInSimulation(TagEnum::market) == 0 ? "finish_for_free_granary_1" : "finish_for_free_granary_2";
    } else if (isFirst(TagEnum::market)) {
        sequence =
            CountInSimulation(TagEnum::food_storage) == 0 ? "finish_for_free_market_1" : "finish_for_free_market_2";
    }
    if (!sequence) return;
    RailsMgr::Go(sequence);
    WinMgr::HideAchieveGoalsWin();
}

void EntityController::TransferCitizens(EntityController& newHome) const {
    auto *from = Get<CitizenHomeHelper>(), *to = newHome.Get<CitizenHomeHelper>();
    // Both entities must be citizen homes; otherwise the transfer is skipped and the replacement
    // goes ahead.
    if (from && to) to->AcceptCitizenTransfer(from->GetCitizensForTransfer());
}

// Another kind takes this entity's place, and its citizens.
void EntityController::ReplaceWith(TagEnum replacementName) {
    // Without a player model, or if the factory yields nothing, the method leaves before anything
    // has changed, so the old entity stays.
    EntityController* replacement = pm ? EntityFactory::CreateEntityByConfig(replacementName, *pm) : nullptr;
    if (!replacement) return;
    TransferCitizens(*replacement);
    // Citizens and position are taken over while the old entity is still there, and before the new
    // one is added, so that it enters the simulation in the right place.
    if (isobody) replacement->ForcePosition(isobody->position());
    Main::AddToSimulation(replacement);
    Main::DeleteGameObject(*this);
    Main::RemoveFromSimulation(this);
    Main::SavePlayerState();
    // The position is marked before InsertEntity is called, so the replacement is already flagged
    // when it is inserted.
    if (replacement->isobody) replacement->isobody->MarkPositionSafeForPersistence();
    Main::InsertEntity(*replacement);
}

}  // namespace game
