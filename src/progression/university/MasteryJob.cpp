/*
 * Lets the speed-up windows work on a university research. A job keeps the skill's id and looks up
 * the config and the player's masteries at each call, so its answers follow the current state.
 * Items are passed on to MasteryData, and buying the rest to UniversityHelper. The home player and
 * the skill's config must exist for as long as the job is used.
 */
#include "progression/university/MasteryJob.h"

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/UniversityHelper.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"

namespace game {

// The level handed to the base is the one being learnt: a skill at level 4 is presented as level
// 5.
MasteryJob::MasteryJob(const MasterySkillConfig& skill)
    : SpeedableTarget(skill.GetDisplayName(), Main::pm()->sm.Masteries().GetSkillLevel(skill.id) + 1, skill.spriteA),
      m_id(skill.id) {}

// Lists nothing away from home. Ids without a config are skipped, because the jobs' methods use
// the config without a null check.
void MasteryJob::ListRunning(List& jobs) {
    if (!UniversityHelper::AtHome()) return;
    for (const int32_t id : Main::pm()->sm.GetCurrentSkillsBeingResearched())
        if (const MasterySkillConfig* skill = MasterySkillConfig::Get(id)) jobs.push_back(Make<MasteryJob>(*skill));
}

// Items under way are checked first, since their reply may change the time left. A research that
// has ended or has no time left opens nothing, and no message is shown.
void MasteryJob::OpenSpeedUpWindow(const MasterySkillConfig& skill, const Action& onChange) {
    const MasteryData& masteries = Main::pm()->sm.Masteries();
    if (masteries.IsSpeedUpInFlight(skill.id))
        return GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_wait"));
    if (masteries.IsResearching(skill.id) && masteries.GetResearchTimeLeft(skill) > 0)
        WinMgr::ShowSpeedUpUseWin(Make<MasteryJob>(skill), onChange, onChange);
}

std::string MasteryJob::GetDescription() const {
    return MasterySkillConfig::Get(m_id)->GetDescription();
}

TagEnum MasteryJob::GetAssistResource() const {
    return MasterySkillConfig::Get(m_id)->GetCostType();
}

int32_t MasteryJob::GetCitizenCost() const {
    return MasterySkillConfig::Get(m_id)->GetCitizenCostWithBonus(*Main::pm());
}

int32_t MasteryJob::GetCitizenCostOriginal() const {
    return MasterySkillConfig::Get(m_id)->civilianCost;
}

// Meant for a research that is running. Once it has finished, the level after the present one is
// already the following one.
double MasteryJob::GetTotalTime() const {
    return MasterySkillConfig::Get(m_id)->GetLevelResearchTimeWithBonus(
        *Main::pm(), Main::pm()->sm.Masteries().GetSkillLevel(m_id) + 1);
}

// Answers 0 for a research that is no longer running, whatever start time its record holds.
double MasteryJob::ReadTimeLeft() const {
    const MasteryData& masteries = Main::pm()->sm.Masteries();
    return masteries.IsResearching(m_id) ? masteries.GetResearchTimeLeft(*MasterySkillConfig::Get(m_id)) : 0;
}

bool MasteryJob::IsSpeedUpInFlight() const {
    return Main::pm()->sm.Masteries().IsSpeedUpInFlight(m_id);
}

// If the research has ended by now, MasteryData sends nothing and onSuccess isn't called.
void MasteryJob::ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) {
    Main::pm()->sm.Masteries().ApplySpeedUp(items, m_id, std::move(onSuccess));
}

// Does nothing away from home, where there is no helper to make the offer.
void MasteryJob::DoBuyThrough() {
    if (UniversityHelper* university = UniversityHelper::AtHome())
        university->OfferToFinish(*MasterySkillConfig::Get(m_id));
}

REGISTER_SPEEDABLE_JOBS(MasteryJob, University);

}  // namespace game
