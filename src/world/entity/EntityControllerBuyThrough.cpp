#include "liveops/expeditions/PortHelper.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "presentation/input/GameInputArbitrator.h"
#include "progression/university/UniversityHelper.h"
#include "world/entity/HelperCalls.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/rules/BuyoutCalculator.h"
#include "world/upgrades/JobSpeedUps.h"

// A timed job is finished at once, for crowns or for nothing.
namespace game {

class ExpansionHelper;
class SpellFactoryHelper;
class TroopFactoryHelper;

// Whether the last minutes of its job cost nothing.
bool EntityController::FreeUnderFive() const {
    if (RailsMgr::IsEnabled() && !RailsMgr::AllowFreeUnderFive()) return false;
    if (IsEventBuilding() || (Has<SpellFactoryHelper>() && !IsUpgrading())) return false;
    return Has<UpgradeHelper>() || Has<ExpansionHelper>() || Has<WonderHelper>();
}

int EntityController::GetJobBuyThroughCost(int numCitizens) const {
    if (!IsUpgrading()) {  // voyages and masteries have no free minutes, and only as many end as are needed
        if (PortHelper* port = Get<PortHelper>()) return port->GetBuyThroughCostByCitizens(numCitizens);
        if (UniversityHelper* university = Get<UniversityHelper>())
            return university->GetBuyThroughCostByCitizens(numCitizens);
    }
    const bool isTraining = Has<TroopFactoryHelper>() && !IsUpgrading();  // which has no free minutes either
    return BuyoutCalculator::ConvertTimeToGems(GetJobTimeLeft(), FreeUnderFive() && !isTraining);
}

bool EntityController::CanBuyThrough() const {
    return IsUpgrading() ? Ask(*this, HelperAnswers::CAN_BUY_UPGRADE, &EntityHelper::CanBuyThrough)
                         : Ask(*this, HelperAnswers::BUY_JOB, &EntityHelper::CanBuyThrough);
}

// Asks first, except new players and where it costs nothing. A building may have something else to finish once its
// upgrade has ended.
void EntityController::DoBuyThrough() {
    const auto getOffer = [self = Ref(this), isUpgrade = IsUpgrading()]() -> std::optional<WinMgr::FinishOffer> {
        if (!self || self->IsUpgrading() != isUpgrade) return {};
        const int crowns = self->GetJobBuyThroughCost();  // also chooses what CanBuyThrough answers for
        if (!self->CanBuyThrough()) return {};
        return WinMgr::FinishOffer{crowns, self->GetJobTimeLeft()};
    };
    WinMgr::AskToFinishNow(getOffer, [self = Ref(this)] {
        if (!JobSpeedUps::RefuseWhileInFlight(*self)) self->_DoBuyThrough();
    });
    GameInputArbitrator::DoUnselect(false);
}

void EntityController::_DoBuyThrough() {
    AudioMgr::Play(TagEnum::buy_through);
    if (IsUpgrading())
        Tell(*this, HelperAnswers::BUY_UPGRADE, &EntityHelper::DoJobBuyThrough);
    else
        Tell(*this, HelperAnswers::BUY_JOB, &EntityHelper::DoJobBuyThrough);
}

void EntityController::DoFreeBuyThrough(bool doRebate) {
    AudioMgr::Play(TagEnum::buy_through);
    if (IsUpgrading())
        Tell(*this, HelperAnswers::FREE_UPGRADE, &EntityHelper::DoFreeBuyThrough, doRebate);
    else
        Tell(*this, HelperAnswers::FREE_JOB, &EntityHelper::DoFreeBuyThrough, doRebate);
}

}  // namespace game
