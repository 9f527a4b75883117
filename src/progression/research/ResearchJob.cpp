/*
 * Presents one research of a building as a target for speed-ups. Name, id and slot number are
 * taken when the job is made, while times and actions are asked of the helper on each call. All of
 * these calls go through Researcher(), so a job that outlives its research reports no time and
 * does nothing.
 */
#include "progression/research/ResearchJob.h"

#include "progression/research/ResearchHelper.h"
#include "world/entity/EntityController.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {

ResearchJob::ResearchJob(ResearchHelper& researcher, bool firstSlot, int32_t level, std::string spriteId,
                         std::string description)
    : SpeedableTarget(researcher.GetItemBeingResearchedDisplayName(firstSlot), level, std::move(spriteId)),
      m_building(&researcher.Entity()),
      m_researcher(&researcher),
      m_number(researcher.GetSlot(firstSlot).number),
      m_firstSlot(firstSlot),
      m_id(researcher.GetSlot(firstSlot).id),
      m_description(std::move(description)) {}

ResearchHelper* ResearchJob::Researcher() const {
    // The building is tested first, since m_researcher is a plain pointer that may be followed
    // only while the building exists. A different number means that the slot is free or holds
    // later research.
    return m_building && m_researcher->GetSlot(m_firstSlot).number == m_number ? m_researcher : nullptr;
}

double ResearchJob::ReadTimeLeft() const {
    const ResearchHelper* researcher = Researcher();
    return researcher ? researcher->GetResearchTimeLeft(m_firstSlot) : 0;
}

double ResearchJob::GetTotalTime() const {
    const ResearchHelper* researcher = Researcher();
    return researcher ? researcher->GetResearchTime(m_firstSlot) : 0;
}

bool ResearchJob::IsSpeedUpInFlight() const {
    const ResearchHelper* researcher = Researcher();
    return researcher && researcher->IsSpeedUpInFlight(m_firstSlot);
}

void ResearchJob::ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) {
    if (ResearchHelper* researcher = Researcher()) researcher->ApplySpeedUpResearch(items, m_id, std::move(onSuccess));
}

void ResearchJob::DoBuyThrough() {
    ResearchHelper* researcher = Researcher();
    if (!researcher) return;
    if (!researcher->CanBuyThrough(m_firstSlot)) return WinMgr::NotEnoughCrowns();
    researcher->AskToBuyThrough(m_firstSlot);
}

}  // namespace game
