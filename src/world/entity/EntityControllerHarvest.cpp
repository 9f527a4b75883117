/*
 * Decides whether an entity has something to collect, what collecting sets off and how much its
 * generators hold. CanHarvest and DoHarvest both let the FTUEHelper go first and then walk lists
 * of helper kinds from HelperAnswers, where the order of the kinds affects the outcome. In those
 * walks the upgrade helper counts only for a town hall, and news in a museum holds back its
 * fragments. The getters for food, gold, oil and fragments share one template that gives 0 when
 * the generator makes something else.
 */
#include <algorithm>

#include "player/PlayerModel.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/wonders/windows/WinMgrWonders.h"
#include "world/entity/HelperCalls.h"
#include "world/entity/HelperForwards.h"
#include "world/grid/UtilPlacement.h"

// Collecting from an entity.
namespace game {

namespace {

// The last helper in the list that the entity has decides.
bool LastCanHarvest(const EntityController& entity, std::span<const HelperKind> kinds) {
    // Each helper found overwrites the answer of the one before. If the first says true and the
    // second false, the result is false, so reordering a list can change the outcome. With none of
    // the kinds present the answer stays false.
    bool can = false;
    for (HelperKind kind : kinds) {
        const EntityHelper* helper = entity.Find(kind);
        // UpgradeHelper counts only for a town hall, where a tap collects the new age.
        if (helper && (kind != HelperKind::UpgradeHelper || entity.HasTag(TagEnum::town_hall)))
            can = helper->CanHarvest();
    }
    return can;
}

bool CanHarvestNow(const EntityController& entity, HelperKind kind) {
    const EntityHelper* helper = entity.Find(kind);
    return helper && helper->CanHarvest();
}

// The museum shows its news before it gives fragments. Returns false if there is no news.
bool ShowMuseumNews(const EntityController& entity) {
    return AskFirst<MuseumHelper>(entity, false, [](auto& museum) {
        // This case ends the call, so upgraded artifacts that wait as well are not shown in the
        // same harvest.
        if (museum.MeetsUpgradeFtueRequirements()) {
            GameInputArbitrator::DoUnselect(false);
            museum.ReadyMuseumFTUE();
            return true;
        }
        if (museum.Entity().pm->sm.GetUpgradedArtifacts().empty()) return false;
        museum.ShowUpgrades();
        return true;
    });
}

// Shows nothing while the player holds the wonder over an invalid place.
void ShowFinishedWonder(EntityController& wonder) {
    if (Util::BuildingPlacementAllowed(wonder)) WinMgr::ShowWonderComplete(wonder);
}

}  // namespace

// GetHarvestResourceType returns either the resource or the kind of building that makes it.
template <class Generator, class Question>
static int AskGeneratorOf(const EntityController& entity, TagEnum resource, TagEnum kind, const Question& question) {
    // Either tag is accepted, so a food generator matches whether it reports FOOD or food_mine.
    // Any other type gives 0, just like an entity without the helper. The cast cuts off a
    // fraction, so 12.9 would become 12.
    return AskFirst<Generator>(entity, 0, [&](auto& generator) {
        const TagEnum type = generator.GetHarvestResourceType();
        return type == resource || type == kind ? static_cast<int>(question(generator)) : 0;
    });
}

// These two are the questions handed to AskGeneratorOf: the available getters ask the first and
// the cap getters the second.
static constexpr auto WHAT_WAITS = [](auto& generator) { return generator.GetHarvestResourceAvailable(); };
static constexpr auto WHAT_IT_HOLDS = [](auto& generator) { return generator.GetMaxResourceAmount(); };

int EntityController::GetFoodAvailableInGenerator() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::FOOD, TagEnum::food_mine, WHAT_WAITS);
}

int EntityController::GetGoldAvailableInGenerator() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::GOLD, TagEnum::caravan, WHAT_WAITS);
}

int EntityController::GetOilAvailableInGenerator() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::OIL, TagEnum::oil_mine, WHAT_WAITS);
}

int EntityController::GetGeneratorFoodCap() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::FOOD, TagEnum::food_mine, WHAT_IT_HOLDS);
}

int EntityController::GetGeneratorGoldCap() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::GOLD, TagEnum::caravan, WHAT_IT_HOLDS);
}

int EntityController::GetGeneratorOilCap() const {
    return AskGeneratorOf<HarvestHelper>(*this, TagEnum::OIL, TagEnum::oil_mine, WHAT_IT_HOLDS);
}

// Fragments are asked of the ServerHarvestHelper, unlike food, gold and oil, which belong to the
// HarvestHelper.
int EntityController::GetFragmentAvailable() const {
    return AskGeneratorOf<ServerHarvestHelper>(*this, TagEnum::MYSTERIOUS_FRAGMENT, TagEnum::museum, WHAT_WAITS);
}

int EntityController::GetFragmentCap() const {
    return AskGeneratorOf<ServerHarvestHelper>(*this, TagEnum::MYSTERIOUS_FRAGMENT, TagEnum::museum, WHAT_IT_HOLDS);
}

// The result is -1 without a generator, which keeps that case apart from a generator with 0 time
// left.
double EntityController::GetTimeUntilCap() const {
    constexpr double NO_GENERATOR = -1;
    constexpr TagEnum FILLING[] = {TagEnum::GOLD,    TagEnum::FOOD,      TagEnum::OIL,
                                   TagEnum::caravan, TagEnum::food_mine, TagEnum::oil_mine};
    const auto* generator = Get<HarvestHelper>();
    // Both the resources and their kinds of building are listed, since the helper may report
    // either. A HarvestHelper with another type does not answer here, and the ServerHarvestHelper
    // is tried instead.
    if (generator && std::ranges::count(FILLING, generator->GetHarvestResourceType()) > 0)
        return generator->GetTimeUntilCap();
    return AskFirst<ServerHarvestHelper>(*this, NO_GENERATOR, [](auto& served) { return served.GetTimeUntilCap(); });
}

TagEnum EntityController::GetHarvestResourceType() const {
    return Ask(*this, HelperAnswers::HARVEST_TYPE, &EntityHelper::GetHarvestResourceType);
}

bool EntityController::ShouldHarvestOnTap() const {
    const EntityHelper* firstTimeStep = Find(HelperKind::FTUEHelper);
    // Only a yes ends the search here; a no from this helper leaves the decision to the others.
    if (firstTimeStep && firstTimeStep->ShouldHarvestOnTap()) return true;
    // From here on the helper found decides alone: if it says no, the ones below are not asked.
    if (const EntityHelper* helper = FirstOf(HelperAnswers::HARVEST_ON_TAP_FIRST)) return helper->ShouldHarvestOnTap();
    // A town hall is settled in this block, so nothing further down can make it harvest on a tap.
    if (HasTag(TagEnum::town_hall)) {
        const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper);
        return upgrade && upgrade->ShouldHarvestOnTap();
    }
    if (const EntityHelper* helper = FirstOf(HelperAnswers::HARVEST_ON_TAP)) return helper->ShouldHarvestOnTap();
    const EntityHelper* museum = Find(HelperKind::MuseumHelper);
    const EntityHelper* generator = Find(HelperKind::ServerHarvestHelper);
    // Either of the two is enough, because a museum can have news to show while its generator has
    // nothing, or the other way round.
    return (museum && museum->ShouldHarvestOnTap()) || (generator && generator->ShouldHarvestOnTap());
}

bool EntityController::CanHarvest() const {
    if (CanHarvestNow(*this, HelperKind::FTUEHelper)) return true;
    const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper);
    // Without an upgrade helper the plain list decides, and the museum gets no separate say.
    if (!upgrade) return LastCanHarvest(*this, HelperAnswers::CAN_HARVEST);
    const bool museumCan = CanHarvestNow(*this, HelperKind::MuseumHelper);
    // Outside an upgrade the museum can only add a yes: if the list says false and the museum
    // true, the entity can be harvested.
    if (!upgrade->IsUpgrading()) return LastCanHarvest(*this, HelperAnswers::CAN_HARVEST_UPGRADABLE) || museumCan;
    // During an upgrade the museum's own answer replaces the list, so a museum that says no is not
    // overruled by another helper.
    return Find(HelperKind::MuseumHelper) ? museumCan
                                          : LastCanHarvest(*this, HelperAnswers::CAN_HARVEST_WHILE_UPGRADING);
}

void EntityController::DoHarvest(HarvestOptions options) {
    if (CanHarvestNow(*this, HelperKind::FTUEHelper)) {
        // The entity is unselected before the helper acts, and the return then keeps all other
        // helpers out of this harvest.
        GameInputArbitrator::DoUnselect(false);
        return Find(HelperKind::FTUEHelper)->DoHarvest(options);
    }
    // Set at the museum and read at the ServerHarvestHelper, so the museum has to come earlier in
    // DO_HARVEST. The other way round it would still be false, and the fragments would be
    // collected along with the news.
    bool keepsFragments = false;
    for (HelperKind kind : HelperAnswers::DO_HARVEST) {
        EntityHelper* helper = Find(kind);
        if (!helper || (kind == HelperKind::UpgradeHelper && !HasTag(TagEnum::town_hall))) continue;
        // The museum and an unfinished wonder do not get DoHarvest at all; they show something
        // instead. A constructed wonder is harvested like the rest.
        if (kind == HelperKind::MuseumHelper)
            keepsFragments = ShowMuseumNews(*this);
        else if (kind == HelperKind::WonderHelper && !helper->IsConstructed())
            ShowFinishedWonder(*this);
        else if (kind != HelperKind::ServerHarvestHelper || !keepsFragments)
            helper->DoHarvest(options);
    }
}

// The cap and both harvest times below consult this same list, so a helper added to it has to
// answer all four questions.
int EntityController::GetHarvestAmount() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestAmount);
}

int EntityController::GetHarvestCapUnBoosted() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestCapUnBoosted);
}

float EntityController::GetHarvestTime() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestTime);
}

float EntityController::GetHarvestTimeUnBoosted() const {
    return Ask(*this, HelperAnswers::HARVEST_AMOUNT, &EntityHelper::GetHarvestTimeUnBoosted);
}

void EntityController::SetHideGuitarPick(bool hide) {
    Tell(*this, HelperAnswers::HIDE_GUITAR_PICK, &EntityHelper::SetHideGuitarPick, hide);
}

void EntityController::SetHideDisabledPick(bool hide) {
    Tell(*this, HelperAnswers::HIDE_DISABLED_PICK, &EntityHelper::SetHideDisabledPick, hide);
}

}  // namespace game
