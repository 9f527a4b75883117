/*
 * Fills cleared land and offers the actions of a plot. FinishClear calls SpawnObjects and then
 * PayRewards while the tier is still that of this plot, and has checked ec.pm, which both use
 * without a test. SpawnObjects creates the tier's objects, sorts them and lets PlaceOnLand find
 * each a spot clear of those before it, if there is one. The action icons depend on the current
 * state, and their callbacks run later, so they look again at the plot and at requests under way
 * when tapped.
 */
#include <algorithm>
#include <cmath>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "app/simulation/MainSimulation.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/display/EntityFactory.h"
#include "presentation/display/IsoBody.h"
#include "ui/overlays/ActionIconData.h"
#include "ui/overlays/BubbleText.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/boosts/UtilBoosts.h"
#include "world/entity/HelperActions.h"
#include "world/entity/TagQuery.h"
#include "world/grid/UtilPlacement.h"
#include "world/grid/UtilRandomPoints.h"
#include "world/land/ExpansionHelper.h"
#include "world/land/ExpansionsConfig.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/UtilResourceMessages.h"
#include "world/upgrades/JobSpeedUps.h"
#include "world/upgrades/UtilUpgradeCosts.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

// What the player can do with a plot, and what lies on the land that it opens.
namespace game {

namespace {

using SpawnedObjects = std::vector<EntityController*>;

// Boxes overlap only if they do so on all three axes. Shared edges count: a box that ends at x = 3
// touches one that begins there.
bool Touches(const engine::Bounds& a, const engine::Bounds& b) {
    const engine::Vector3 aMin = a.Min(), aMax = a.Max(), bMin = b.Min(), bMax = b.Max();
    return aMin.x <= bMax.x && aMax.x >= bMin.x && aMin.y <= bMax.y && aMax.y >= bMin.y && aMin.z <= bMax.z &&
           aMax.z >= bMin.z;
}

bool TryToStandAt(EntityController& object, engine::Vector3 place, const SpawnedObjects& placed) {
    // The object has to be moved first because its bounds are compared at the new place. It stays
    // there even when the answer is false, so the caller must move it on.
    object.ForcePosition(place);
    return std::ranges::none_of(placed,
                                [&](const auto* other) { return Touches(other->GetBounds(), object.GetBounds()); });
}

// Tries random places, then the first free cell. An animal just stays at the last random place.
void PlaceOnLand(EntityController& object, const engine::Bounds& land, const SpawnedObjects& placed) {
    constexpr int TRIES = 11;
    const engine::Vector3 box = object.isobody->box();
    // Keeps the centre half a size away from the edge: a size of 4 gives 2. Objects of size 1 or
    // less need no margin.
    const auto inset = [](float size) { return size > 1 ? size / 2 : 0; };
    engine::Vector3 place;
    for (int i = 0; i < TRIES; ++i) {
        place = Util::EntityClamp(object, Util::GetRandomInBounds(land, inset(box.x), inset(box.y)));
        if (TryToStandAt(object, place, placed)) return;
    }
    const engine::Vector3 margin{inset(box.x), inset(box.y)};  // beyond the land another forest may begin
    const engine::Vector3 min = land.Min() + margin, max = land.Max() - margin;
    const float middle = Util::EntityClamp(object, {}).x;  // of its cells: 0.5 for an even size
    // Finds the first cell centre at or after the edge: from 3.2 it is 3.5 with a middle of 0.5,
    // and 4 with a middle of 0.
    const auto first = [middle](float edge) { return std::ceil(edge - middle) + middle; };
    if (!object.CanHunt()) {
        for (float x = first(min.x); x <= max.x; ++x)
            for (float y = first(min.y); y <= max.y; ++y)
                if (TryToStandAt(object, {x, y}, placed)) return;
    }
    // The scan has moved the object through the cells it tried, so it is put back to the last
    // random place. It may overlap others there.
    object.ForcePosition(place);
}

// Nothing has stood on this land in the others either. Without a town hall a layout is empty, and stays so.
void StandInOtherLayouts(IsoBody& object) {
    const auto townHall = TagQuery::First(TagEnum::town_hall);
    if (!townHall || !townHall->isobody) return;
    std::vector<engine::Vector3> places = object.GetLayoutPositions();
    const std::vector<engine::Vector3> halls = townHall->isobody->GetLayoutPositions();
    // The index runs over the object's own layouts, so the town hall must list at least as many.
    // Layouts in which the hall isn't placed keep the object's former entry.
    for (size_t i = 0; i < places.size(); ++i)
        if (halls[i] != IsoBody::NOT_PLACED_POSITION) places[i] = object.position();
    object.SetLayoutPositions(places);
}

const ExpansionClearConfig* FindSpawnGroup(int tier) {
    const auto& config = Main::gameConfig().expansions;
    const ExpansionClearConfig* group = config ? config->GetExpansionClear(tier) : nullptr;
    if (!group) DBG::Log("Cleared land of tier {0} has no spawn group", DBG::ERROR, DBG::Main, tier);
    return group;
}

}  // namespace

void ExpansionHelper::SpawnObjects() {
    const ExpansionClearConfig* group = FindSpawnGroup(GetTier());
    // Without a group there are neither objects nor rewards, but FinishClear goes on and the land
    // still opens.
    if (!group) return;
    SpawnedObjects objects, placed;
    for (TagEnum kind : group->objectsSpawned)
        if (auto* object = EntityFactory::CreateEntityByConfig(kind, *ec.pm)) objects.push_back(object);
    // The largest first, and animals last: they find room everywhere.
    std::ranges::stable_sort(objects, {}, [](const EntityController* object) {
        // False sorts before true, and the negated size puts large before small: sizes 4 and 9 and
        // an animal come out as 9, 4, animal. Equal ones keep the order of the config.
        return std::pair(object->CanHunt(), -object->GetFootprintSize());
    });
    const engine::Bounds land = ec.isobody->GetBaseBounds();
    for (EntityController* object : objects) {
        // Comes before the object joins the simulation and is inserted, so both get it at its
        // final place.
        PlaceOnLand(*object, land, placed);
        // Added only now, or the object would be found to touch itself.
        placed.push_back(object);
        object->UpdateDisplay();
        Main::AddToSimulation(object);
        object->isobody->MarkPositionSafeForPersistence();
        Main::InsertEntity(*object);
        if (object->IsValidMultiLayout()) StandInOtherLayouts(*object->isobody);
    }
    for (const DeltaConfig& reward : group->rewards) {
        ec.pm->SimAdd(reward.tag, reward.GetAmount());
        if (reward.tag == TagEnum::XP)
            BubbleText::Fire(std::to_string(reward.GetAmount()) + std::string(UIMarkup::xpIcon), ec);
    }
}

void ExpansionHelper::PayRewards() {
    // The bonus pays back a share of the configured price of this tier, without the reduction that
    // GetRampingCostAmount applies: 10 percent of 2000 gives 200. A bonus above 100 counts as 100.
    const int percent = Util::GetExpansionCostDiscountBonus(*ec.pm);
    if (percent <= 0) return;
    const auto refund =
        static_cast<int>(int64_t{std::min(percent, 100)} * ExpansionsConfig::GetRampingCost(GetTier()).amount / 100);
    const TagEnum resource = GetRampingCostType();
    // The message names the amount that was actually stored, and is left out if that was nothing.
    if (const int stored = Util::AddOrWarn(*ec.pm, resource, refund); stored > 0)
        GlobalMessage::Add(
            MiscMessageMgr::GetWithLoc("expansion_refund", stored, UIMarkup::GetResourceTextIcon(resource)));
}

// --- actions

void ExpansionHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    // While a guided step is current, a plot offers no actions unless that step allows them.
    if (RailsMgr::IsEnabled() && RailsMgr::CurrentStep() && !RailsMgr::StepHas(TagEnum::allow_expansion_actions))
        return;
    // Both tests are needed for the icons to match a settled state; a plot about to leave idle no
    // longer offers to be cleared.
    if (Is(STATE_IDLE) && WillBe(STATE_IDLE)) {
        // The icon may outlive the plot, so it holds a reference that is tested when tapped.
        ActionIconData& clear = AddIcon(list, "action_clear", "clear", [self = engine::Ref(&ec)] {
            if (self) WinMgr::ShowClearExpansionWin(*self);
        });
        clear.costType = GetRampingCostType();
        clear.cost = static_cast<float>(GetRampingCostAmount());
        clear.showDiscount = GetPercentDiscount() > 0;
        clear.citizensConsumed = NumCitizensConsumed();
    }
    if (!Is(STATE_CLEARING) || !WillBe(STATE_CLEARING)) return;
    const int cost = ec.GetJobBuyThroughCost();
    // The speed-up window replaces the plain finish icon only if both conditions hold; otherwise
    // AddFinishIcon adds the usual one.
    if (OwnerTotal(TagEnum::STAT_FTUE_INITIAL_FINISHED) > 0 &&
        Util::CanShowSpeedUpActionForJob(cost, AllianceSpeedupRequestUtility::SpeedupType::UNKNOWN)) {
        AddIcon(list, "action_finish", "finish",
                ActLater<ExpansionHelper>(ec,
                                          [](ExpansionHelper& plot) {
                                              // Tested at the tap, since a request may have been
                                              // sent after the icons were made.
                                              if (!JobSpeedUps::RefuseWhileInFlight(plot.ec))
                                                  WinMgr::ShowSpeedUpUseWin(plot.ec);
                                          }))
            .title = MiscMessageMgr::GetInterned("action_speed_up");
    } else {
        AddFinishIcon(list);
    }
    if (!RailsMgr::IsEnabled())
        AddIcon(list, "action_cancel", "cancel", ActLater<ExpansionHelper>(ec, [](ExpansionHelper& plot) {
                    if (!JobSpeedUps::RefuseWhileInFlight(plot.ec)) plot.AskToCancelClear();
                }));
}

// The time for a full refund may end while the question is open.
void ExpansionHelper::AskToCancelClear() {
    // Works out the refund anew at each call, so the wording and the amount can change from full
    // to half: for 500 paid, from 500 to 250.
    const auto getQuestion = [this] {
        const auto [resource, amount] = GetRefund();
        return Util::WithRoomForRefund(
            MiscMessageMgr::GetWithLoc(HasFullRefund() ? "popup_expansion_refund_full" : "popup_expansion_refund_half",
                                       NumericFormatter::ToDelimitedString(amount),
                                       UIMarkup::GetResourceTextIcon(resource)),
            resource, amount);
    };
    // The first argument is the text for now; the second lets the text be built again later.
    AskToCancel(getQuestion(), getQuestion);
}

}  // namespace game
