/*
 * Lets the speed-up code treat an entity's job like any other SpeedableTarget. ListRunning makes
 * one job for each upgrading entity, and the getters then read the entity through m_ec at each
 * call, so they follow its present state. If the reference is empty they answer with zero, empty
 * text or a neutral tag. The two methods that change something also need the upgrade to be still
 * running.
 */
#include "ui/speedups/EntityJob.h"

#include "config/tags/Tag.h"
#include "presentation/display/IsoBody.h"
#include "progression/wonders/WonderHelper.h"
#include "ui/speedups/JobIcon.h"
#include "ui/toolkit/UtilCamera.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperForwards.h"
#include "world/grid/UtilWorldQueries.h"
#include "world/items/Consumable.h"
#include "world/items/ConsumableConfig.h"
#include "world/market/windows/WinMgrResources.h"
#include "world/upgrades/UpgradeHelper.h"

namespace game {

// The level is the one the job leads to: an entity at level 4 is listed with 5.
EntityJob::EntityJob(EntityController& entity)
    : SpeedableTarget(entity.GetDisplayName(), entity.GetLevel() + 1, ToText(entity.entityId)), m_ec(&entity) {}

void EntityJob::ListRunning(List& jobs) {
    for (const auto& entity : Util::GetUpgradingEntities()) jobs.push_back(Make<EntityJob>(*entity));
}

std::string EntityJob::GetDescription() const {
    return m_ec ? m_ec->GetDescription() : std::string();
}

// A wonder is shown by its sprite id, and so is a job whose entity is gone.
void EntityJob::ShowIcon(JobIcon& icon) const {
    m_ec && !m_ec->IsWonder() ? icon.ShowEntity(*m_ec) : icon.ShowImage(GetSpriteId());
}

int32_t EntityJob::GetCitizenCost() const {
    return m_ec ? m_ec->NumCitizensConsumed() : 0;
}

int32_t EntityJob::GetCitizenCostOriginal() const {
    return m_ec ? m_ec->GetOriginalNumCitizens() : 0;
}

// A job that has ended reads as 0, whatever the entity would still report.
double EntityJob::ReadTimeLeft() const {
    return m_ec && m_ec->IsUpgrading() ? m_ec->GetJobTimeLeft() : 0;
}

double EntityJob::GetTotalTime() const {
    return m_ec ? m_ec->GetJobTimeTotal() : 0;
}

// Uses the rule that the entity charges by, so the price shown is the price paid.
bool EntityJob::HasFreeMinutes() const {
    return m_ec && m_ec->FreeUnderFive();
}

bool EntityJob::IsConsumableValid(const ConsumableConfig& item) const {
    return m_ec && item.IsEntityIncluded(*m_ec);
}

bool EntityJob::IsSpeedUpInFlight() const {
    return m_ec && m_ec->IsSpeedUpInFlight();
}

void EntityJob::ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) {
    // Returns without calling onSuccess.
    if (!m_ec || !m_ec->IsUpgrading()) return;
    // The lambda is generic because the three helpers differ in type. It doesn't move onSuccess,
    // as it may run more than once.
    TellEach<UpgradeHelper, WonderHelper, ExpansionHelper>(*m_ec,
                                                           [&](auto& job) { job.ApplySpeedUp(items, onSuccess); });
}

void EntityJob::DoBuyThrough() {
    if (!m_ec || !m_ec->IsUpgrading()) return;
    // Checked before the camera moves, so a player who can't pay keeps the view.
    if (!m_ec->CanBuyThrough()) return WinMgr::NotEnoughCrowns();
    Util::CenterCameraOnIsoPosition(m_ec->isobody->position());
    m_ec->DoBuyThrough();
}

// Allies can help only with the kinds that their help item fits.
SpeedableTarget::SpeedupType EntityJob::GetSpeedupType() const {
    const ConsumableConfig* help = AllianceSpeedupRequestUtility::GetConsumableConfig(SpeedupType::BUILDING);
    return help && IsConsumableValid(*help) ? SpeedupType::BUILDING : SpeedupType::UNKNOWN;
}

// The id of this one entity, not the entityId that the constructor passes on.
std::string EntityJob::GetRequestTargetId() const {
    return m_ec ? std::to_string(m_ec->uniqueId()) : std::string();
}

std::string EntityJob::GetRequestTargetType() const {
    return m_ec && m_ec->HasTag(TagEnum::wonder) ? "wonder" : "building";
}

TagEnum EntityJob::GetAssistResource() const {
    // The wonder's own helper decides, not the tag that GetRequestTargetType looks at.
    const auto* wonder = m_ec ? m_ec->Get<WonderHelper>() : nullptr;
    if (wonder) return wonder->GetContributionType();
    return m_ec ? m_ec->GetUpgradeType() : TagEnum::NULL_TAG;
}

REGISTER_SPEEDABLE_JOBS(EntityJob, Entities);

}  // namespace game
