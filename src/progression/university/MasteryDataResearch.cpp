/*
 * Alters the local record of a skill's research at once, tells the server, and then merges the
 * server's record or, after a refusal, puts it in place of the local one. The requests that start,
 * finish or cancel a research take their reply handler from OnAnswer, which counts the requests in
 * flight. Speed-ups take another way: their reply brings a new start time, and the research ends
 * if that leaves it overdue. Replies can come after a change of player, so they look the masteries
 * up again by player id and keep no pointer to them.
 */
#include <algorithm>
#include <utility>

#include "app/Main.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "liveops/offers/ConditionalID.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryData.h"
#include "progression/university/MasteryLevels.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/MasteryTags.h"
#include "progression/university/UniversityHelper.h"
#include "server/requests/ServerUniversity.h"
#include "ui/popups/GlobalMessage.h"
#include "ui/speedups/WinMgrSpeedUps.h"
#include "ui/toolkit/UIMarkup.h"
#include "world/entity/EntityController.h"
#include "world/upgrades/JobSpeedUps.h"

// Changes of the research. The server hears of each, and its record is merged afterwards.
namespace game {
namespace {

// Null once somebody else has logged in.
MasteryData* MasteriesOf(int32_t playerId) {
    // There may be no home player at all when a reply arrives, hence the null check before the id
    // is compared.
    PlayerModel* home = Main::pm();
    return home && home->id() == playerId ? &home->sm.Masteries() : nullptr;
}

// Bonuses aren't changed during a battle; they are recomputed when the player returns home.
void LoadAnswer(const JsonValue& data, bool shouldProcessTree) {
    // Main::pm() isn't checked here. The reply handlers call MasteriesOf first and come here only
    // if it found the player.
    Main::pm()->sm.LoadUniversityData(data, shouldProcessTree && Main::IsAtPeacefulHome());
}

// A sum of 0, which GetUpgradeXP gives for a level without a row, shows no bubble.
void ShowExperience(EntityController& university, int32_t xp) {
    if (xp > 0) university.AddBubbleText(NumericFormatter::ToDelimitedString(xp) + std::string(UIMarkup::xpIcon));
}

// Adds up the percentages as they stand now, for a research that is about to begin. Stats of 20,
// 10 and 5 make 35. A skill paid in oil has no time stat of its own, so NULL_TAG is skipped. The
// clamp keeps a negative sum from moving the start into the future, and a large one from passing
// the cap.
int32_t TotalSpeedBonus(const PlayerModel& pm, const MasterySkillConfig& skill) {
    int32_t percent = 0;
    for (const TagEnum stat :
         {MasteryTags::Time(), TagEnum::boost_university_research_time_bonus,
          TagEnum::TECH_UNIVERSITY_SKILL_RESEARCH_TIME_BONUS, TagEnum::artifactMod_ResearchTime_University,
          TagEnum::university_time_reduction, skill.GetTimeBonusStat()})
        if (stat != TagEnum::NULL_TAG) percent += pm.GetTotalStat(stat);
    return std::clamp(percent, 0, MasteryTags::MOST_TIME_BONUS);
}

// The names go with an instant finish, so that the request states which boost was active. The list
// is empty when the stat is 0 or less.
std::vector<std::string> BoostsInForce(const PlayerModel& pm) {
    constexpr TagEnum BOOST = TagEnum::boost_university_research_time_bonus;
    return pm.GetTotalStat(BOOST) > 0 ? std::vector{ToText(BOOST)} : std::vector<std::string>();
}

// Called from the callbacks given to OnAnswer, so progress is counted after the server has
// accepted, and while the home player is known to exist.
void CountResearches(PlayerModel& pm, size_t count) {
    pm.UpdateEventProgress(TagEnum::event_university_research, static_cast<int32_t>(count), true);
}

}  // namespace

// The server's answer to a change. When it refuses, its record takes the place of this one.
std::function<void(bool)> MasteryData::OnAnswer(bool shouldProcessTree, Action then) {
    // The count goes up as the handler is made, not when the request leaves. Each handler must
    // therefore go to exactly one request, or the count stays too high.
    ++m_requestsInFlight;
    return [playerId = pm.id(), shouldProcessTree, then = std::move(then)](bool isAccepted) {
        MasteryData* masteries = MasteriesOf(playerId);
        if (!masteries) return;
        masteries->m_requestsInFlight = std::max(masteries->m_requestsInFlight - 1, 0);
        if (!isAccepted) {
            DBG::Log("The server has refused a change of the university's research", DBG::ERROR, DBG::Server);
            return masteries->TakeServersRecord();
        }
        // Runs before the fresh record is fetched, and not at all after a refusal or a change of
        // player. Callbacks may thus use Main::pm() and MasteriesOf without a null check.
        if (then) then();
        ServerHVMREST::GetUniversityData(playerId, [playerId, shouldProcessTree](const JsonValue& data) {
            if (MasteriesOf(playerId)) LoadAnswer(data, shouldProcessTree);
        });
    };
}

// Wipes the local research state before loading, because loading merges: a skill that the reply
// doesn't mention would otherwise keep the level or the research that the server refused. The wipe
// waits for a reply that has a "university" part, so a reply without one leaves the record as it
// was.
void MasteryData::TakeServersRecord() {
    ServerHVMREST::GetUniversityData(pm.id(), [playerId = pm.id()](const JsonValue& data) {
        MasteryData* masteries = MasteriesOf(playerId);
        if (!masteries || !data.Has("university")) return;
        for (auto& [id, info] : masteries->m_skillData) {
            info.level = 0;
            info.isDirty = true;
            info.EndResearch();
        }
        masteries->m_currentSkillsBeingResearched.clear();
        masteries->m_skillsWereBeingResearched.clear();
        LoadAnswer(data, true);
        if (UniversityHelper* university = UniversityHelper::AtHome()) university->Resume();
        UniversityHelper::UpdateWindow();
    });
}

// The request to start a research carries the techs as text, in the order of modifierTechs.
std::vector<std::string> MasteryData::GetResearchedTechs(const MasterySkillInfo& info) const {
    std::vector<std::string> names;
    for (const TagEnum tech : info.modifierTechs) names.push_back(ToText(tech));
    return names;
}

// Begins the research of the level after the present one; an unknown skill or one already under
// research is ignored. With isInstant the local record alone changes, and the caller must go on to
// finish the research.
void MasteryData::StartResearchSkill(int32_t skillId, int32_t buildingId, bool isInstant, const JsonValue& spend) {
    const MasterySkillConfig* skill = MasterySkillConfig::Get(skillId);
    if (!skill || IsResearching(skillId)) return;
    MasterySkillInfo& info = InfoOf(skillId);
    m_currentSkillsBeingResearched.push_back(skillId);
    // The number tells one research of this skill from the next; ApplySpeedUp compares it when its
    // reply arrives.
    ++info.research;
    const int64_t time = skill->GetLevelResearchTime(info.level + 1);
    // The bonus is granted by moving the start back: 25 percent of 36000 seconds starts the
    // research 9000 seconds ago. The time is held in 64 bits because the product can outgrow 32:
    // 80 times 30,000,000 is 2.4 billion. The division drops fractions of a second.
    info.startTime = Main::getUnwarpedTime() - static_cast<double>(TotalSpeedBonus(pm, *skill) * time / 100);
    RecordModifiers(info);
    if (isInstant) return;  // the finish that follows tells the server

    constexpr double SECONDS_PER_HOUR = 3600;
    // Worked out now and captured by value, since the level and the bonuses may be different when
    // the reply comes.
    const auto hours =
        engine::SaturatingCast<int32_t>(skill->GetLevelResearchTimeWithBonus(pm, info.level + 1) / SECONDS_PER_HOUR);
    const double startTime = info.startTime;
    const std::vector<std::string> techs = GetResearchedTechs(info);
    SortCurrentResearch();
    ServerHVMREST::RequestUniversitySkill(
        pm.id(), skillId, startTime, buildingId, techs, spend, OnAnswer(false, [playerId = pm.id(), skillId, hours] {
            Main::pm()->UpdateComparisonConditional(ConditionalID::ResearchUpgradeLength, hours);
            // EndResearch and CancelResearchSkill add an entry each time a research ends. An
            // accepted new start takes one entry for the skill out again.
            std::vector<int32_t>& ended = MasteriesOf(playerId)->m_skillsWereBeingResearched;
            if (const auto found = std::ranges::find(ended, skillId); found != ended.end()) ended.erase(found);
        }));
}

// Moves the skill from the current list to the ended one and returns the experience earned. The
// level must be updated first, as the reward is looked up by the level just reached: reaching
// level 4 pays the xpReward of the fourth row.
int32_t MasteryData::EndResearch(int32_t skillId) {
    std::erase(m_currentSkillsBeingResearched, skillId);
    m_skillsWereBeingResearched.push_back(skillId);
    MasterySkillInfo& info = InfoOf(skillId);
    info.UpdateLevel();
    info.EndResearch();
    return MasterySkillCostConfig::GetUpgradeXP(skillId, info.level);
}

// Ends one research in one of three ways. An instant finish goes through the batch request with a
// single id. A sped-up one sends no request from here and processes the tree directly. An ordinary
// one is reported, and the tree is processed when the server's answer is loaded.
void MasteryData::FinishResearchSkill(int32_t skillId, EntityController& university, bool isInstant, bool isSpedUp,
                                      const JsonValue& spend) {
    if (!IsResearching(skillId))
        return DBG::Log("Tried to finish research a university skill that hadn't started!", DBG::ERROR);
    if (isInstant) return FinishResearchSkillMultiple(university, {skillId}, spend);
    ShowExperience(university, EndResearch(skillId));
    if (isSpedUp) return ProcessTreeData();
    ServerHVMREST::FinishUniversitySkill(pm.id(), skillId, OnAnswer(true, [] { CountResearches(*Main::pm(), 1); }));
}

// Takes the ids as being under research; FinishResearchSkill checks that before it comes here. The
// experience is summed into one bubble, so rewards of 100 and 250 show as 350.
void MasteryData::FinishResearchSkillMultiple(EntityController& university, const std::vector<int32_t>& skills,
                                              const JsonValue& spend) {
    std::vector<ServerHVMREST::FinishedSkill> finished;
    int32_t xp = 0;
    for (const int32_t id : skills) {
        // Read before EndResearch closes the record, whereas the level sent below is read after it
        // and is the new one.
        const double startTime = InfoOf(id).startTime;
        xp += EndResearch(id);
        finished.push_back({id, GetSkillLevel(id), startTime});
    }
    ShowExperience(university, xp);
    ServerHVMREST::FinishUniversitySkillInstant(
        pm.id(), finished, BoostsInForce(pm), university.uniqueId(), spend,
        OnAnswer(true, [count = skills.size()] { CountResearches(*Main::pm(), count); }));
}

// Ends the research without UpdateLevel and without experience. The request goes out even if
// nothing is being researched locally.
void MasteryData::CancelResearchSkill(int32_t skillId, const JsonValue& spend) {
    if (IsResearching(skillId)) {
        std::erase(m_currentSkillsBeingResearched, skillId);
        m_skillsWereBeingResearched.push_back(skillId);
        MasterySkillInfo& info = InfoOf(skillId);
        info.EndResearch();
        RecordModifiers(info);
    }
    ServerHVMREST::CancelUniversitySkillResearchBatch(pm.id(), skillId, spend, OnAnswer(false));
}

// Flags the skill until the reply, so that OpenSpeedUpWindow can turn further attempts away. The
// number of the research travels with the request: if number 4 was cancelled and number 5 started
// meanwhile, the new start time isn't applied to number 5.
void MasteryData::ApplySpeedUp(const Consumable::Counts& items, int32_t skillId, Action onComplete) {
    if (!IsResearching(skillId)) return;
    MasterySkillInfo& info = InfoOf(skillId);
    info.speedUpInFlight = true;
    JobSpeedUps::Send(
        pm.id(), "university", std::to_string(skillId), items,
        [playerId = pm.id(), skillId, research = info.research, onComplete = std::move(onComplete)](double startTime) {
            MasteryData* masteries = MasteriesOf(playerId);
            if (!masteries) return;
            MasterySkillInfo& sped = masteries->InfoOf(skillId);
            sped.speedUpInFlight = false;
            // If another research runs by now, or none, the reply doesn't concern it.
            if (sped.research == research && !masteries->TrySetResearchStartTime(skillId, startTime, onComplete))
                GlobalMessage::Add(MiscMessageMgr::GetWithLoc("speed_up_item_apply_failed",
                                                              MasterySkillConfig::Get(skillId)->GetDisplayName()));
            UniversityHelper::UpdateWindow();
        });
}

// Returns false for a negative start time, an unknown skill or one not under research, and
// ApplySpeedUp then shows its message of failure. While time is left, the new start is kept and
// onComplete runs.
bool MasteryData::TrySetResearchStartTime(int32_t skillId, double startTime, const Action& onComplete) {
    const MasterySkillConfig* skill = MasterySkillConfig::Get(skillId);
    if (startTime < 0 || !skill || !IsResearching(skillId)) return false;
    InfoOf(skillId).startTime = startTime;
    if (GetResearchTimeLeft(*skill) >= 0) {
        if (onComplete) onComplete();
        return true;
    }
    // The new start has put the end in the past. The research is finished through the helper,
    // which exists at home only, and onComplete isn't called on this path.
    if (UniversityHelper* university = UniversityHelper::AtHome()) university->FinishMasteryResearch(*skill, true);
    WinMgr::UpdateShowMeSpeedUp();
    return true;
}

}  // namespace game
