/*
 * Puts questions about construction, upgrades and timed jobs to the entity's helpers. Most methods
 * hand Ask or Tell a list from HelperAnswers and a member function of EntityHelper: the list
 * settles which helpers may answer, the member function what they are asked. Two do more:
 * GetJobSite enlarges the bounds it receives, and GetJobTimeLeft ranks queues, upgrade and other
 * jobs itself before it turns to a list.
 */
#include "world/entity/HelperCalls.h"

// Upgrades, and the timed jobs that citizens work at.
namespace game {

bool EntityController::IsConstructed() const {
    return Ask(*this, HelperAnswers::IS_CONSTRUCTED, &EntityHelper::IsConstructed);
}

bool EntityController::IsUpgrading() const {
    return Ask(*this, HelperAnswers::UPGRADING, &EntityHelper::IsUpgrading);
}

void EntityController::ForceReenterCurrentState() {
    Tell(*this, HelperAnswers::REENTER_STATE, &EntityHelper::ForceReenterCurrentState);
}

// Refund, original cost and discount all consult the COST list, so a kind of helper added there
// has to make sense for all three.
std::pair<TagEnum, int> EntityController::GetRefund() const {
    return Ask(*this, HelperAnswers::COST, &EntityHelper::GetRefund);
}

int EntityController::GetOriginalCostAmount() const {
    return Ask(*this, HelperAnswers::COST, &EntityHelper::GetOriginalCostAmount);
}

int EntityController::GetPercentDiscount() const {
    return Ask(*this, HelperAnswers::COST, &EntityHelper::GetPercentDiscount);
}

int EntityController::NumCitizensConsumed() const {
    return Ask(*this, HelperAnswers::JOB, &EntityHelper::NumCitizensConsumed);
}

int EntityController::GetNumCitizenUsed() const {
    return Ask(*this, HelperAnswers::JOB, &EntityHelper::GetNumCitizenUsed);
}

// Uses a list of its own, so the helper that answers here need not be one that answers the other
// questions about citizens.
int EntityController::GetOriginalNumCitizens() const {
    return Ask(*this, HelperAnswers::ORIGINAL_CITIZENS, &EntityHelper::GetOriginalCitizenAmount);
}

std::string EntityController::GetJobType() const {
    return Ask(*this, HelperAnswers::JOB, &EntityHelper::GetJobType);
}

bool EntityController::IsJobComplete() const {
    return Ask(*this, HelperAnswers::JOB, &EntityHelper::IsJobComplete);
}

// A little room around the site itself, for those who work there.
engine::Bounds EntityController::GetJobSite() const {
    engine::Bounds site = Ask(*this, HelperAnswers::JOB, &EntityHelper::GetJobSite);
    // Adds 0.25 on each axis, so extents of 1 become 1.25. The local copy is changed, not the site
    // the helper keeps.
    site.extents = site.extents + engine::Vector3{0.25f, 0.25f, 0.25f};
    return site;
}

engine::Bounds EntityController::GetWorkSite() const {
    return Ask(*this, HelperAnswers::WORK_SITE, &EntityHelper::GetWorkSite);
}

// 1, not 0, without a job: the share of time left stays defined.
double EntityController::GetJobTimeTotal(int rampingOffset) const {
    return AskOr(1, *this, HelperAnswers::JOB_TIME_TOTAL, &EntityHelper::GetJobTimeTotal, rampingOffset);
}

// While a building is upgraded that is its job, whatever else it has still to finish.
double EntityController::GetJobTimeLeft() const {
    if (!IsUpgrading())
        for (HelperKind kind : HelperAnswers::QUEUES) {
            // A queue that returns no value is passed over. A returned 0 is still an answer and
            // ends the search, so the order of QUEUES decides when several have work.
            const EntityHelper* queue = Find(kind);
            if (const auto left = queue ? queue->GetQueueTimeLeft() : std::nullopt) return *left;
        }
    // An event building skips its upgrade helper even when it has one, and its time comes from the
    // list below.
    if (const EntityHelper* upgrade = Find(HelperKind::UpgradeHelper); upgrade && !IsEventBuilding())
        return upgrade->GetJobTimeLeft();
    return Ask(*this, HelperAnswers::JOB_TIME_LEFT, &EntityHelper::GetJobTimeLeft);
}

bool EntityController::HasTimeScale() const {
    return Ask(*this, HelperAnswers::TIME_SCALE, &EntityHelper::HasTimeScale);
}

void EntityController::UpdateJobTime(double delta) {
    Tell(*this, HelperAnswers::UPDATE_JOB_TIME, &EntityHelper::UpdateJobTime, delta);
}

}  // namespace game
