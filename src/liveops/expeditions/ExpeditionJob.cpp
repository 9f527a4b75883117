/*
 * Presents a voyage under way as something that can be sped up or bought through. A job keeps the
 * id of its expedition and not the slot, and looks the slot up on each call, because every answer
 * of the server replaces the slots. The changes themselves go through Expeditions.
 */
#include "liveops/expeditions/ExpeditionJob.h"

#include "content/texts/MiscMessageMgr.h"
#include "liveops/expeditions/ExpeditionConfig.h"
#include "liveops/expeditions/ExpeditionData.h"
#include "liveops/expeditions/Expeditions.h"
#include "world/market/windows/ResourceNeed.h"
#include "world/market/windows/WinMgrResources.h"

namespace game {
namespace {

// -1 once it is back.
int SlotOfVoyage(int32_t id) {
    for (int slot = 0; const ExpeditionInfo* info = Expeditions::Slot(slot); ++slot)
        if (info->id == id && info->IsAway()) return slot;
    return -1;
}

// A copy, so it outlasts a reload of the slots. For a ship that is back it is a blank one, from
// which the getters below read zero.
ExpeditionInfo Voyage(int32_t id) {
    const ExpeditionInfo* info = Expeditions::Slot(SlotOfVoyage(id));
    return info ? *info : ExpeditionInfo();
}

}  // namespace

ExpeditionJob::ExpeditionJob(const ExpeditionConfig& mission)
    : SpeedableTarget(mission.GetDisplayName(), -1, mission.image),
      m_id(mission.id),
      m_originalCitizens(mission.citizens) {}

void ExpeditionJob::ListRunning(List& jobs) {
    for (int slot = 0; const ExpeditionInfo* info = Expeditions::Slot(slot); ++slot)
        if (const ExpeditionConfig* mission = info->IsAway() ? ExpeditionConfig::Get(info->id) : nullptr)
            jobs.push_back(Make<ExpeditionJob>(*mission));
}

std::string ExpeditionJob::GetDescription() const {
    return MiscMessageMgr::GetWithLoc("expedition_away");
}

int32_t ExpeditionJob::GetCitizenCost() const {
    return Voyage(m_id).citizens;
}

double ExpeditionJob::GetTotalTime() const {
    return Voyage(m_id).duration;
}

double ExpeditionJob::ReadTimeLeft() const {
    return Voyage(m_id).GetTimeLeft();
}

// There is one lock for the whole port, so a request about another slot counts as well.
bool ExpeditionJob::IsSpeedUpInFlight() const {
    return Expeditions::IsBusy();
}

void ExpeditionJob::ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) {
    // The callback holds the id and not the job, which may be gone by then. If the items have
    // brought the ship home, onSuccess isn't called.
    Expeditions::SpeedUp(SlotOfVoyage(m_id), items, [id = m_id, onSuccess = std::move(onSuccess)] {
        if (onSuccess && Voyage(id).IsAway()) onSuccess();
    });
}

void ExpeditionJob::DoBuyThrough() {
    if (!HasCrowns(Expeditions::GetCrownCost(SlotOfVoyage(m_id)))) return;
    // The offer is worked out anew on each call, as the price falls with the time left. It is
    // empty once the ship is back.
    const auto getOffer = [id = m_id]() -> std::optional<WinMgr::FinishOffer> {
        const int slot = SlotOfVoyage(id);
        if (slot < 0) return {};
        return WinMgr::FinishOffer{Expeditions::GetCrownCost(slot), Voyage(id).GetTimeLeft()};
    };
    // If the ship has come back before the player agrees, the slot is -1, and FinishNow turns that
    // down without paying.
    WinMgr::AskToFinishNow(getOffer, [id = m_id] { Expeditions::FinishNow({SlotOfVoyage(id)}); });
}

REGISTER_SPEEDABLE_JOBS(ExpeditionJob, Expeditions);

}  // namespace game
