/*
 * Keeps a player's skill levels and running research, and turns the levels into stats. LoadData
 * merges a server record through LoadResearched and LoadResearching; ProcessTreeData then clamps
 * the levels, rebuilds m_modifiers and lets GiveLevels pay out. GiveLevels pays only the
 * difference between oldLevel and level, so the tree can be processed again without giving
 * anything twice. Idle skills keep collecting the modifiers that apply, while running research
 * keeps those recorded for it.
 */
#include "progression/university/MasteryData.h"

#include <algorithm>
#include <optional>
#include <utility>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/ArmySettings.h"
#include "config/settings/GlobalVars.h"
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "player/PlayerModel.h"
#include "progression/university/MasteryLevels.h"
#include "progression/university/MasterySkillConfig.h"
#include "progression/university/MasteryTags.h"
#include "progression/university/UniversityHelper.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// These discounts are added when a skill's price is computed, so they aren't applied as stats as well.
bool IsSkillDiscount(TagEnum target) {
    return target == TagEnum::TECH_UNIVERSITY_SKILL_FOOD_COST_BONUS ||
           target == TagEnum::TECH_UNIVERSITY_SKILL_GOLD_COST_BONUS ||
           target == TagEnum::TECH_UNIVERSITY_SKILL_OIL_COST_BONUS;
}

int32_t BonusOfLevel(const MasterySkillConfig& skill, int32_t level) {
    // Rounding the total of a level, not each step, keeps the sums equal: totals of 1.5 and 3.0
    // count as 1 and 3, so two steps give 1 and 2, as much as one jump to 3.
    return level < 1 ? 0 : engine::RoundTowardZero(skill.GetLevelBonus(level));
}

int32_t ExperienceOfLevels(const MasterySkillConfig& skill, int32_t after, int32_t upTo) {
    int32_t xp = 0;
    // after is excluded and upTo included: from 2 to 4 adds the rewards of levels 3 and 4. Nothing
    // is added if upTo isn't above after.
    for (int32_t level = after + 1; level <= upTo; ++level) xp += skill.GetLevelXPReward(level);
    return xp;
}

template <class T>
void AddIfMissing(std::vector<T>& list, T item) {
    if (!std::ranges::count(list, item)) list.push_back(item);
}

}  // namespace

// Adds an entry for an unknown skill, after which HasResearched is true for it. The methods that
// only ask use Find instead, so that asking changes nothing.
MasterySkillInfo& MasteryData::InfoOf(int32_t skillId) {
    if (MasterySkillInfo* info = m_skillData.Find(skillId)) return *info;
    return m_skillData.Set(skillId, MasterySkillInfo(skillId));
}

bool MasteryData::HasCompleted(int32_t skillId) const {
    const MasterySkillInfo* info = m_skillData.Find(skillId);
    return info && info->IsComplete();
}

int32_t MasteryData::GetSkillLevel(int32_t skillId) const {
    const MasterySkillInfo* info = m_skillData.Find(skillId);
    return info ? info->level : 0;
}

int32_t MasteryData::GetLevelsOfMaster(int32_t masterId) const {
    int32_t levels = 0;
    for (const auto& [id, info] : m_skillData)
        if (const MasterySkillConfig* skill = MasterySkillConfig::Get(id); skill && skill->masterId == masterId)
            levels += info.level;
    return levels;
}

bool MasteryData::IsResearching(int32_t skillId) const {
    return std::ranges::count(m_currentSkillsBeingResearched, skillId) > 0;
}

int32_t MasteryData::GetCurrentResearchByMaster(int32_t masterId) const {
    for (const int32_t id : m_currentSkillsBeingResearched)
        if (const MasterySkillConfig* skill = MasterySkillConfig::Get(id); skill && skill->masterId == masterId)
            return id;
    return 0;
}

double MasteryData::GetResearchStartTime(int32_t skillId) const {
    if (const MasterySkillInfo* info = m_skillData.Find(skillId)) return info->startTime;
    DBG::WriteToConsole(DBG::ERROR, "MasteryData m_skillData does not contain " + std::to_string(skillId));
    return MasterySkillInfo::NOT_RESEARCHING;
}

double MasteryData::GetResearchTimeLeft(const MasterySkillConfig& skill) const {
    // A start that lies ahead of the local clock counts as no time elapsed, so the time left never
    // exceeds the full research time.
    const double elapsed = std::max(0.0, Main::getUnwarpedTime() - GetResearchStartTime(skill.id));
    // The level in progress is the one after the level reached. A research of 60 that began 90 ago
    // gives -30.
    return skill.GetLevelResearchTime(GetSkillLevel(skill.id) + 1) - elapsed;
}

void MasteryData::SortCurrentResearch() {
    // The times are taken once before sorting, so that the moving clock can't change a comparison
    // halfway. A skill without configuration counts as due now, and equal times keep their order.
    std::vector<std::pair<double, int32_t>> times;
    for (const int32_t id : m_currentSkillsBeingResearched) {
        const MasterySkillConfig* skill = MasterySkillConfig::Get(id);
        times.emplace_back(skill ? GetResearchTimeLeft(*skill) : 0, id);
    }
    std::ranges::stable_sort(times, {}, &std::pair<double, int32_t>::first);
    std::ranges::transform(times, m_currentSkillsBeingResearched.begin(), &std::pair<double, int32_t>::second);
}

bool MasteryData::IsSpeedUpInFlight(int32_t skillId) const {
    const MasterySkillInfo* info = m_skillData.Find(skillId);
    return info && info->speedUpInFlight;
}

void MasteryData::SetSpeedUpInFlight(int32_t skillId, bool isInFlight) {
    // Does nothing for a skill without an entry.
    if (MasterySkillInfo* info = m_skillData.Find(skillId)) info->speedUpInFlight = isInFlight;
}

// --- bonuses

bool MasteryData::ShouldApplyBonus(int32_t skillId, TagEnum modifier, bool isLibraryTech) const {
    const MasterySkillInfo* info = m_skillData.Find(skillId);
    // Running research goes by the techs recorded for it, so a tech gained later doesn't change
    // it. Otherwise the player's present stat decides.
    if (isLibraryTech)
        return info && IsResearching(skillId) ? std::ranges::count(info->modifierTechs, modifier) > 0
                                              : pm.GetTotalStat(modifier) > 0;
    // A skill without an entry has recorded nothing yet, so the modifier applies to it. Otherwise
    // one of its recorded skills must have this modifier as its target.
    return !info || std::ranges::any_of(info->modifierIds, [modifier](int32_t id) {
        const MasterySkillConfig* skill = MasterySkillConfig::Get(id);
        return skill && skill->target == modifier;
    });
}

std::vector<const MasterySkillConfig*> MasteryData::GetModifierConfigs(TagEnum target) const {
    std::vector<const MasterySkillConfig*> skills;
    for (const int32_t id : m_modifiers)
        if (const MasterySkillConfig* skill = MasterySkillConfig::Get(id); skill && skill->target == target)
            skills.push_back(skill);
    return skills;
}

// Only adds to what is recorded, skipping duplicates, so it can run repeatedly on the same skill.
void MasteryData::RecordModifiers(MasterySkillInfo& info) const {
    for (const int32_t id : m_modifiers) AddIfMissing(info.modifierIds, id);
    const MasterySkillConfig* skill = MasterySkillConfig::Get(info.skillId);
    for (const TagEnum tech :
         {skill ? skill->GetCostBonusStat() : TagEnum::NULL_TAG, TagEnum::boost_university_research_time_bonus})
        if (tech != TagEnum::NULL_TAG && pm.GetTotalStat(tech) > 0) AddIfMissing(info.modifierTechs, tech);
}

// What is being researched keeps what it began with.
void MasteryData::ApplyLibraryDependentStats() {
    // A negative start time marks a skill that isn't being researched.
    for (auto& [id, info] : m_skillData)
        if (info.startTime < 0) RecordModifiers(info);
}

// --- the server's record

void MasteryData::LoadResearched(const JsonValue& record) {
    const auto id = record["skillId"].To<int32_t>(), level = record["level"].To<int32_t>();
    // This tests whether the values could be read, not whether they are zero: a level of 0 passes.
    if (!id || !level) return DBG::WriteToConsole(DBG::ERROR, "Malformed researched skill for university.  Skipping!");
    if (!MasterySkillConfig::Get(*id)) return;  // of another configuration
    MasterySkillInfo& info = InfoOf(*id);
    // A skill on the running list keeps the level and start time that it has here.
    if (IsResearching(*id)) return;
    info.SetLevel(*level);
    if (!info.isDirty) info.startTime = MasterySkillInfo::NOT_RESEARCHING;
}

void MasteryData::LoadResearching(const JsonValue& record) {
    const auto id = record["skillId"].To<int32_t>(), level = record["level"].To<int32_t>();
    const auto start = record["startTimeMS"].To<int64_t>();
    if (!id || !level || !start)
        return DBG::WriteToConsole(DBG::ERROR, "Malformed researching info for university.  Skipping!");
    // Skips a skill that the configuration lacks, one that is already listed, which would
    // otherwise stand there twice, and one that has ended here while the record still shows it as
    // running.
    if (!MasterySkillConfig::Get(*id) || IsResearching(*id) || std::ranges::count(m_skillsWereBeingResearched, *id))
        return;
    MasterySkillInfo& info = InfoOf(*id);
    // The record names the level being researched, so the level reached is one lower: a record
    // with 3 leaves the skill at 2.
    info.SetLevel(*level - 1);
    if (!info.isDirty) {
        // The record counts in milliseconds, the game in seconds: 1500 becomes 1.5.
        info.startTime = static_cast<double>(*start) / 1000;
        info.modifierIds.clear();
        for (const JsonValue& modifier : record["researchingModifiers"].Items())
            info.modifierIds.push_back(modifier.ToInt());
        info.modifierTechs.clear();
        for (const JsonValue& tech : record["techModifiers"].Items())
            info.modifierTechs.push_back(Tag::GetTagFromString(tech.ToText()));
    }
    // Appended without regard to order; LoadData sorts the list afterwards on both of its paths.
    m_currentSkillsBeingResearched.push_back(*id);
}

void MasteryData::LoadData(const JsonValue& record, bool shouldProcessTree) {
    for (const auto& [key, skill] : record["researchedSkills"].Entries()) LoadResearched(skill);
    for (const JsonValue& skill : record["researchingSkills"].Items()) LoadResearching(skill);
    // Without processing, new levels show but give no stats yet: oldLevel stays behind until the
    // next ProcessTreeData pays the difference.
    if (shouldProcessTree)
        ProcessTreeData();
    else
        SortCurrentResearch();
}

void MasteryData::ClampLevel(MasterySkillInfo& info, const MasterySkillConfig& skill) const {
    // Callers clamp before GiveLevels, which looks up bonus and experience by level.
    if (info.level <= skill.maxLevel) return;
    DBG::Log("Max skill level for {0} is {1}, but server has it at {2}. Resetting level to max!", DBG::ERROR, DBG::Main,
             info.skillId, skill.maxLevel, info.level);
    info.level = skill.maxLevel;
}

// The difference to the level that the player has been given before.
void MasteryData::GiveLevels(MasterySkillInfo& info, const MasterySkillConfig& skill) {
    // From level 1 to 3 this gives the bonus of 3 less that of 1, and the experience of levels 2
    // and 3. A lower level takes the same amounts back. oldLevel is updated right here, so a
    // second call finds no difference.
    const int32_t before = std::exchange(info.oldLevel, info.level);
    const auto give = [this](TagEnum stat, int32_t amount) {
        if (amount > 0) pm.AddNonPersistent(stat, amount);
        if (amount < 0) pm.SubtractNonPersistent(stat, -amount);
    };
    if (before == info.level) return;
    // A discount skill skips only its stat; its experience is still given below.
    if (!IsSkillDiscount(skill.target))
        give(skill.target, BonusOfLevel(skill, info.level) - BonusOfLevel(skill, before));
    give(TagEnum::XP, info.level > before ? ExperienceOfLevels(skill, before, info.level)
                                          : -ExperienceOfLevels(skill, info.level, before));
}

void MasteryData::ProcessTreeData() {
    // Rebuilt from nothing on each pass, so a skill whose level has dropped to 0 doesn't stay a
    // modifier.
    m_modifiers.clear();
    for (auto& [id, info] : m_skillData) {
        const MasterySkillConfig* skill = MasterySkillConfig::Get(id);
        if (!skill) continue;
        ClampLevel(info, *skill);
        if (info.level >= 1 && skill->affectsResearch) m_modifiers.push_back(id);
        if (info.level >= 1 && skill->target == MasteryTags::GeneralSkill()) GrantGeneral();
        GiveLevels(info, *skill);
    }
    SortCurrentResearch();
    // Has to wait for the end of the loop: it reads m_modifiers and the stats that GiveLevels
    // raises, and skills handled early would miss what later ones add.
    ApplyLibraryDependentStats();
    RefreshUniversity();
}

void MasteryData::LoadNonPersistentBonuses() {
    for (auto& [id, info] : m_skillData) {
        const MasterySkillConfig* skill = MasterySkillConfig::Get(id);
        if (!skill) continue;
        ClampLevel(info, *skill);
        if (info.level >= 1 && skill->target == MasteryTags::GeneralSkill()) GrantGeneral();
        // Forgetting what was given makes GiveLevels pay the full level again. If the stats hadn't
        // been cleared before, they would count double.
        info.oldLevel = 0;
        GiveLevels(info, *skill);
    }
}

void MasteryData::GrantGeneral() const {
    const bool isNew = !pm.IsTroopUnlocked(MasteryTags::GENERAL);
    if (isNew) pm.UnlockTroop(MasteryTags::GENERAL);
    int32_t level = pm.GetTroopLevel(MasteryTags::GENERAL);
    // Runs on every pass over the tree, so it stops here once the troop is unlocked and has at
    // least the starting level. Without this it would save each time.
    if (!isNew && level >= GlobalVars::TarvosStartingLevel) return;
    for (; level < GlobalVars::TarvosStartingLevel; ++level) pm.UpgradeTroopLevel(MasteryTags::GENERAL);
    // This data may belong to a model other than the current player's, for which nothing is to be
    // saved here.
    if (Main::IsOnHomeBlob() && &pm == Main::pm() && GlobalVars::isWorldFinishedPopulating) Main::SavePlayerModel();
}

void MasteryData::RefreshUniversity() {
    // ProcessTreeData also runs for replays, so the fort and the university are updated only at a
    // peaceful home whose world is populated.
    if (!Main::IsAtPeacefulHome() || !GlobalVars::isWorldFinishedPopulating) return;
    // A general may have learnt something that is introduced to the player.
    if (const auto fort = TagQuery::First(TagEnum::fort)) fort->CheckKavrelFTUE();
    if (UniversityHelper* university = UniversityHelper::AtHome()) university->UpdateLeaderResearchedCount();
    UniversityHelper::UpdateWindow();
}

// --- as battles keep it: a replay has to give the bonuses that the battle had

JsonValue MasteryData::GetSaveData() const {
    JsonValue levels = JsonValue::MakeMap();
    // Stores oldLevel, the level whose bonuses have been given, since level can be ahead of it
    // after a load without processing.
    for (const auto& [id, info] : m_skillData) levels.Set(std::to_string(id), std::to_string(info.oldLevel));
    return levels;
}

void MasteryData::SetDataForReplay(const JsonValue& levels) {
    // This also drops the record of what was given, so ProcessTreeData can't take back bonuses of
    // earlier levels.
    m_skillData.Clear();
    for (const auto& [key, level] : levels.Entries())
        if (const auto id = JsonValue(key).To<int32_t>(); id && MasterySkillConfig::Get(*id))
            InfoOf(*id).level = std::max(level.ToInt(), 0);
    ProcessTreeData();
}

}  // namespace game
