/*
 * Applies the effects of researched technologies to the player and answers what can be researched
 * next. Learn is the central step: it records a new id in m_researchedTechs, adds the technology's
 * deltas to ec.pm and reports progress to the quests, while ProcessCurrentTechs replays the deltas
 * of ids already in the set. The checks further down combine that set with the requirements in the
 * configuration and the level of the library's entity. Artifact storage flags are file-level state
 * shared by all helpers, and the statuses at the end record which bookcase scenes have played.
 */
#include <algorithm>
#include <array>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "liveops/quests/QuestMgr.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryConfig.h"
#include "progression/library/LibraryHelper.h"
#include "progression/library/TechConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

// What researched technologies give, and what has to be there before others can be researched.
namespace game {

namespace {

constexpr std::string_view LEVEL_NEEDED = "LEVEL", TECH_NEEDED = "TECH", BUILDING_NEEDED = "BUILDING";
constexpr std::string_view SPOILS_OF_WAR = "ep_global_x";

struct ArtifactStorageTech {
    std::string_view id;
    TagEnum bonus;
};
// The position of a row is the index that callers pass for both the flag and the bonus tag, so
// moving a row changes what an index means. ARTIFACT_STORAGE_TECHS bounds both lookups and has to
// equal the number of rows.
constexpr ArtifactStorageTech ARTIFACT_STORAGE[] = {
    {"ep_archaeology_c", TagEnum::TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_1},
    {"ep_archaeology_c_02", TagEnum::TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_2},
    {"ep_archaeology_c_03", TagEnum::TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_3},
    {"ep_archaeology_c_04", TagEnum::TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_4},
    {"ep_archaeology_c_05", TagEnum::TECH_ARTIFACT_STORAGE_BONUS_ARCHIVES_5},
    {"ep_space_x", TagEnum::TECH_ARTIFACT_STORAGE_BONUS_1},
    {"ep_space_x_03", TagEnum::TECH_ARTIFACT_STORAGE_BONUS_2},
};
constinit std::array<bool, LibraryHelper::ARTIFACT_STORAGE_TECHS> s_artifactStorageFlags{};

// Stats for achievements that count the technologies of one library level.
constexpr std::pair<int32_t, TagEnum> RESEARCH_STATS_BY_LEVEL[] = {
    {8, TagEnum::global_library_research},
    {6, TagEnum::industrial_library_research},
};

// A value that can't be parsed counts as level 0, so such a requirement holds for a library of any
// level from 0 up.
int32_t LevelValue(const TechConfig::Requirement& needed) {
    return ParseNumber<int32_t>(needed.value).value_or(0);
}

// One match is enough: with requirements A and B, having B alone gives true. A technology without
// a TECH requirement gives false, so a caller that wants to let those pass has to ask NeedsTech
// first.
bool HasAnyTechNeeded(const TechConfig& tech, const std::set<std::string>& researched) {
    return std::ranges::any_of(tech.requirements, [&researched](const TechConfig::Requirement& needed) {
        return needed.type == TECH_NEEDED && researched.contains(needed.value);
    });
}

bool NeedsTech(const TechConfig& tech) {
    return std::ranges::count(tech.requirements, TECH_NEEDED, &TechConfig::Requirement::type) > 0;
}

// Other kinds of requirement are passed over, so a technology without a LEVEL requirement reaches
// any level. With LEVEL 5, level 4 fails and level 5 passes.
bool ReachesLevels(const TechConfig& tech, int32_t level) {
    return std::ranges::all_of(tech.requirements, [level](const TechConfig::Requirement& needed) {
        return needed.type != LEVEL_NEEDED || LevelValue(needed) <= level;
    });
}

}  // namespace

// --- what they give

void LibraryHelper::ProcessCurrentTechs() {
    // The exchange sets the flag and returns its old value, so a second call leaves here and the
    // deltas aren't added twice.
    if (std::exchange(m_techsProcessed, true) || !ec.pm) return;
    // Ids that the current configuration lacks are skipped, but stay in the set.
    for (const std::string& id : m_researchedTechs)
        if (const TechConfig* tech = TechConfig::TryGet(id)) ProcessNonPersistentLevelDelta(*tech, false);
}

// XP goes through AddExperience only when showMsg is true, that is from Learn. The replay in
// ProcessCurrentTechs passes false, as it would otherwise grant the same experience again.
void LibraryHelper::ProcessNonPersistentLevelDelta(const TechConfig& tech, bool showMsg) {
    for (const DeltaConfig& delta : tech.nonPersistentDeltas) {
        ec.pm->AddNonPersistent(delta.tag, delta.GetAmount());
        if (showMsg && delta.tag == TagEnum::XP) AddExperience(delta.GetAmount());
    }
}

void LibraryHelper::Learn(const TechConfig& tech) {
    if (!ec.pm) return;
    // Has to run before the insert. If the new id were already in the set, the replay would add
    // its deltas and the call below would add them a second time.
    ProcessCurrentTechs();
    m_researchedTechs.insert(tech.id);
    ProcessNonPersistentLevelDelta(tech, true);
    // Blessings and wonders give more with some technologies.
    for (const TagEnum dependent : {TagEnum::blessing, TagEnum::wonder})
        for (const auto& entity : TagQuery::All(dependent))
            if (entity) entity->ApplyLibraryDependentStats();
    if (tech.validateMarbleBags)
        for (const TagEnum source : {TagEnum::combat, TagEnum::combat_4stars, TagEnum::combat_5stars})
            ec.pm->ResetLuckyMarbleBag(source);
    // Compares the level that the technology requires, not the library's own: one that requires
    // level 8 adds to global_library_research, one that requires 7 adds to neither stat.
    for (const auto& [level, stat] : RESEARCH_STATS_BY_LEVEL)
        if (GetLevelReq(tech) == level) QuestMgr::AddLifetimeStat(stat, 1);
    ec.pm->UpdateEventProgress(TagEnum::event_library_research, 1);
    QuestMgr::AddLifetimeStat(TagEnum::library_research, 1);
    SetLocalArtifactStorageBonusFlag(tech.id);
}

// --- what is known

bool LibraryHelper::HasResearchedTech(const TechConfig& tech) const {
    return m_researchedTechs.contains(tech.id);
}

// Walks the chapters from 1 upwards, so the ids come out in chapter order. Each id is moved into
// the result only after it has been checked.
std::vector<std::string> LibraryHelper::GetSpoilsOfWarTechs() const {
    std::vector<std::string> techs;
    for (int32_t chapter = 1; chapter <= LibraryTreeConfig::CHAPTERS_PER_BOOK; ++chapter)
        if (std::string id = LibraryConfig::ChapterOf(SPOILS_OF_WAR, chapter); HasResearchedTech(id))
            techs.push_back(std::move(id));
    return techs;
}

std::pair<int32_t, int32_t> LibraryHelper::GetLibraryTreeProgress(const LibraryTreeConfig& tree) const {
    return tree.GetLibraryTreeProgress(m_researchedTechs);
}

// Level 0 returns the technologies without a LEVEL requirement, because GetLevelReq gives 0 for
// them.
std::vector<std::string> LibraryHelper::GetTechUnlocks(int32_t level) {
    std::vector<std::string> techs;
    for (const auto& [id, tech] : Main::gameConfig().techs)
        if (GetLevelReq(*tech) == level) techs.push_back(id);
    return techs;
}

// Only the first LEVEL requirement counts here, while ReachesLevels checks them all.
int32_t LibraryHelper::GetLevelReq(const TechConfig& tech) {
    const auto needed = std::ranges::find(tech.requirements, LEVEL_NEEDED, &TechConfig::Requirement::type);
    return needed == tech.requirements.end() ? 0 : LevelValue(*needed);
}

// --- what may be researched

bool LibraryHelper::CanStartLibraryResearch(const TechConfig& tech) const {
    // Levels and buildings must all be met, but the TECH requirements are alternatives: a
    // technology that lists two can start once either is researched. The price isn't part of this
    // check.
    return !ec.IsUpgrading() && ReachesLevels(tech, ec.GetLevel()) && FindMissingBuildings(tech).empty() &&
           (!NeedsTech(tech) || HasAnyTechNeeded(tech, m_researchedTechs));
}

// Keeps the order of the requirements, which the bookcase window uses for its list. A building
// that exists but isn't constructed yet counts as missing.
std::vector<TagEnum> LibraryHelper::FindMissingBuildings(const TechConfig& tech) {
    std::vector<TagEnum> missing;
    for (const TechConfig::Requirement& needed : tech.requirements) {
        if (needed.type != BUILDING_NEEDED) continue;
        const TagEnum kind = Tag::GetTagFromString(needed.value, true);
        const auto building = TagQuery::First(kind);
        if (!building || !building->IsConstructed()) missing.push_back(kind);
    }
    return missing;
}

bool LibraryHelper::CanStartAnyLibraryResearch(const LibraryTreeConfig& tree) const {
    for (const LibraryBranchConfig& branch : tree.branches)
        for (const std::string& book : branch.techs)
            if (const TechConfig* tech = TechConfig::TryGet(book); tech && CanStartLibraryResearch(*tech)) return true;
    return false;
}

bool LibraryHelper::CanResearchCapstone(const TechConfig& tech) const {
    const LibraryTreeConfig* tree = LibraryConfig::Current().GetByCapstone(tech.id);
    // An id that is no bookcase's capstone has no tree and can't be researched this way.
    if (!tree || ec.IsUpgrading()) return false;
    const auto [done, total] = GetLibraryTreeProgress(*tree);
    return done >= total;
}

bool LibraryHelper::CanAffordTech() const {
    return ec.pm && std::ranges::any_of(Main::gameConfig().techs, [this](const auto& entry) {
               const TechConfig& tech = *entry.Value();
               if (!HasAnyTechNeeded(tech, m_researchedTechs) || !ReachesLevels(tech, ec.GetAge())) return false;
               // Compares with the price after discounts: a base price of 1000 at 25 percent off
               // needs a stock of 750.
               const auto [resource, cost] = tech.GetCostWithBonus();
               return ec.pm->GetTotalStat(resource) >= cost;
           });
}

bool LibraryHelper::TechAvailable() const {
    return std::ranges::any_of(Main::gameConfig().techs, [this](const auto& entry) {
        const TechConfig& tech = *entry.Value();
        // GetLevelReq gives 0 when there is no LEVEL requirement, and the test for more than 0
        // leaves those technologies out.
        const int32_t level = GetLevelReq(tech);
        return !HasResearchedTech(tech) && level > 0 && level <= ec.GetLevel();
    });
}

bool LibraryHelper::HasMoreToResearch() const {
    return std::ranges::any_of(Main::gameConfig().techs, [this](const auto& entry) {
        const std::string& id = entry.Value()->id;
        // Research that is under way no longer counts as something left to choose, although its id
        // isn't in the researched set yet.
        return !HasResearchedTech(id) && !IsBeingResearched(id);
    });
}

// --- room for artifacts

void LibraryHelper::SetLocalArtifactStorageBonusFlag(const std::string& techId) {
    // An id outside the table changes nothing, so Learn can pass every technology without checking
    // it first.
    const auto tech = std::ranges::find(ARTIFACT_STORAGE, techId, &ArtifactStorageTech::id);
    if (tech != std::end(ARTIFACT_STORAGE))
        s_artifactStorageFlags[static_cast<size_t>(tech - std::begin(ARTIFACT_STORAGE))] = true;
}

bool LibraryHelper::HasLocalArtifactStorageBonusFlag(int32_t index) {
    // An index out of range reads as an unset flag and isn't logged, unlike in the tag lookup
    // below.
    return index >= 0 && index < ARTIFACT_STORAGE_TECHS && s_artifactStorageFlags[static_cast<size_t>(index)];
}

TagEnum LibraryHelper::GetArtifactStorageBonusTagByIndex(int32_t index) {
    if (index >= 0 && index < ARTIFACT_STORAGE_TECHS) return ARTIFACT_STORAGE[index].bonus;
    DBG::Log("GetArchiveArtifactStorageBonusByIndex: Archive artifact storage bonus {0} not found", DBG::WARN,
             DBG::World, index);
    return TagEnum::NULL_TAG;
}

void LibraryHelper::ResetLocalArtifactStorageBonusFlags() {
    // Away from the peaceful home the call does nothing and the flags keep their values.
    if (Main::IsAtPeacefulHome()) s_artifactStorageFlags = {};
}

// --- the bookcases' scenes

bool LibraryHelper::GetEventStatus(const std::string& key) const {
    // A key that was never set reads as false, so a scene counts as not yet played.
    const bool* status = m_animationEventStatuses.Find(key);
    return status && *status;
}

void LibraryHelper::SetEventStatus(const std::string& key, bool status) {
    m_animationEventStatuses.Set(key, status);
    Main::UpdateEntity(ec);
}

void LibraryHelper::ClearEventStatuses() {
    // Forgets every key at once, after which each scene can play again.
    m_animationEventStatuses = {};
    Main::UpdateEntity(ec);
}

}  // namespace game
