/*
 * Reads the alliance laws from configuration and answers what a contribution costs, which level a
 * law's points reach and which effects that level brings. AllianceLawDataConfig::GetByXml reads
 * prices, multipliers and layouts, then the branches with their laws, and finally logs what
 * doesn't fit together. Laws and branches are stored at the place of their enumeration value, and
 * looking up one that isn't there gives an empty entry instead of failing. Levels count from 1 but
 * are stored from 0, so level 0 means that none is reached yet.
 */
#include "social/laws/AllianceLawConfig.h"

#include <algorithm>
#include <numeric>

#include "app/Main.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "core/log/DBG.h"
#include "core/text/ExtensionsText.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "world/buildings/Age.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"
#include "world/items/ConsumableConfig.h"

namespace game {
namespace {

// The first three are placeholders in texts. The two prefixes turn the name of a speed-up stat
// into the name of its item.
constexpr std::string_view TOWN_HALL = "{town_hall}", SPEEDUP_AMOUNT = "{speedup_amount}", AMOUNT = "{amount}";
constexpr std::string_view SPEEDUP_LEVEL_PREFIX = "alliance_speedup_level_", SPEEDUP_PREFIX = "alliance_speedup_";

// The search goes on behind the inserted text, so a replacement that contains the search text
// isn't replaced again without end. The search text must not be empty, as that would match
// forever.
std::string ReplaceEvery(std::string text, std::string_view search, std::string_view replacement) {
    for (size_t at = text.find(search); at != text.npos; at = text.find(search, at + replacement.size()))
        text.replace(at, search.size(), replacement);
    return text;
}

// The text keeps its placeholder if no town hall is found. Texts without the placeholder return
// before the query is made.
std::string NameTownHall(std::string text) {
    if (text.find(TOWN_HALL) == text.npos) return text;
    const auto townHall = TagQuery::First(TagEnum::town_hall);
    return townHall ? ReplaceEvery(std::move(text), TOWN_HALL, townHall->GetDisplayName()) : text;
}

// The minutes that one ally's help is worth.
std::string NameSpeedUpTime(const std::string& text, const std::vector<BoostEffectConfig>& effects) {
    for (const BoostEffectConfig& effect : effects) {
        const std::string& stat = ToText(effect.type);
        if (!stat.starts_with(SPEEDUP_LEVEL_PREFIX)) continue;
        // Swaps the longer prefix for the shorter, so a stat "alliance_speedup_level_x" leads to
        // the item "alliance_speedup_x".
        const std::string item = std::string(SPEEDUP_PREFIX) + stat.substr(SPEEDUP_LEVEL_PREFIX.size());
        const ConsumableConfig* help = ConsumableConfig::Get(Tag::GetTagFromString(item, true));
        if (!help) {
            DBG::Log(
                "[AllianceLawLevelConfig] Unable to find ConsumableConfig with ID: {0}. Law level description will not "
                "be formatted properly.",
                DBG::ERROR, DBG::World, item);
            return text;
        }
        constexpr float SECONDS_TO_MINUTES = 0.016666668f;
        // The effect's amount is not a time but the level at which the item is looked up; the item
        // then gives the seconds.
        const auto seconds = static_cast<float>(help->GetLevelAmount(effect.amount));
        // The factor is slightly above 1/60, so whole minutes don't lose one to truncation: 120
        // seconds give 2, and 90 give 1. The first matching effect settles the text.
        return ReplaceEvery(text, SPEEDUP_AMOUNT,
                            std::to_string(engine::RoundTowardZero(seconds * SECONDS_TO_MINUTES)));
    }
    return text;
}

template <class Config>
std::vector<Config> ReadLawList(const BXmlNodeIterator& nodes) {
    std::vector<Config> list;
    for (const BXmlNode& node : nodes) list.push_back(Config::GetByXml(node));
    return list;
}

// The entry at an enumeration's value, or an empty one.
template <class List, class E>
const auto& LawEntryAt(const List& list, E index) {
    // Static, so that the returned reference stays valid after the call.
    static const typename List::value_type s_none{};
    // A negative value such as NONE becomes a huge unsigned number, so one comparison covers both
    // ends of the list.
    const auto place = static_cast<size_t>(index);
    return place < list.size() ? list[place] : s_none;
}

}  // namespace

// --- levels

AllianceLawLevelConfig AllianceLawLevelConfig::GetByXml(const BXmlNode& node, LocID defaultDescription) {
    AllianceLawLevelConfig level{Util::BXmlInt(node, "pointCostDelta", 0),
                                 BoostEffectConfig::GetManyByXml(node.FindChildren("effect")),
                                 Util::BXmlLocID(node, "description", "descriptionID", true)};
    // A level without a text of its own shares the one given for all levels of the law.
    if (level.m_descriptionLocId == LocID::NONE) level.m_descriptionLocId = defaultDescription;
    return level;
}

std::vector<AllianceLawLevelConfig> AllianceLawLevelConfig::GetManyByXml(const BXmlNodeIterator& nodes,
                                                                         LocID defaultDescription) {
    std::vector<AllianceLawLevelConfig> levels;
    for (const BXmlNode& node : nodes) levels.push_back(GetByXml(node, defaultDescription));
    return levels;
}

// Fills in the town hall or else the speed-up time, never both, and then the amount of the first
// effect. Without effects there is no amount to insert, and the text is returned as it stands.
std::string AllianceLawLevelConfig::GetDescription() const {
    std::string text = LocMgr::Get(m_descriptionLocId);
    if (Effects.empty()) return text;
    text = text.find(TOWN_HALL) != text.npos        ? NameTownHall(std::move(text))
           : text.find(SPEEDUP_AMOUNT) != text.npos ? NameSpeedUpTime(text, Effects)
                                                    : std::move(text);
    return ReplaceEvery(std::move(text), AMOUNT, NumericFormatter::ToDelimitedString(Effects.front().amount));
}

// A missing id or level is read as NONE or 0, both of which CheckReferences reports later.
AllianceLawPrereqConfig AllianceLawPrereqConfig::GetByXml(const BXmlNode& node) {
    return {Util::BXmlEnum(node, "id", AllianceLaw::NONE), Util::BXmlByte(node, "level", 0)};
}

std::vector<AllianceLawPrereqConfig> AllianceLawPrereqConfig::GetManyByXml(const BXmlNodeIterator& nodes) {
    return ReadLawList<AllianceLawPrereqConfig>(nodes);
}

// --- a law

AllianceLawConfig AllianceLawConfig::GetByXml(const BXmlNode& node, AllianceBranch branch) {
    AllianceLawConfig law;
    law.Resource = Util::BXmlEnum(node, "resource", ResourceEnum::FOOD);
    law.m_descriptionLocId = Util::BXmlLocID(node, "description", "descriptionID", true);
    law.m_displayNameLocId = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    law.m_spriteId = Util::BXmlString(node, "sprite", "");
    law.LawId = Util::BXmlEnum(node, "id", AllianceLaw::NONE);
    law.Prerequisites = AllianceLawPrereqConfig::GetManyByXml(node.FindChild("prereqs").FindChildren("prereq"));
    const BXmlNode levels = node.FindChild("levels");
    // The description on the enclosing node is the fallback for levels that have none.
    law.m_levels = AllianceLawLevelConfig::GetManyByXml(levels.FindChildren("level"),
                                                        Util::BXmlLocID(levels, "description", "descriptionID", true));
    law.BranchId = branch;
    return law;
}

std::string AllianceLawConfig::GetDisplayName() const {
    return LocMgr::Get(m_displayNameLocId);
}

std::string AllianceLawConfig::GetDescription() const {
    return NameTownHall(LocMgr::Get(m_descriptionLocId));
}

// Level 1 is stored at place 0. Level 0 and levels above the highest give an empty text.
std::string AllianceLawConfig::GetLevelDescription(int32_t level) const {
    return level > 0 && level <= GetMaxLevel() ? m_levels[static_cast<size_t>(level - 1)].GetDescription()
                                               : std::string();
}

// Each PointCostDelta is the price of one step, not a running total. With steps of 10, 20 and 30,
// 35 points leave 25, then 5, then fall below zero, which makes level 2. Exactly 30 points also
// make level 2, and points beyond the last step change nothing.
int32_t AllianceLawConfig::GetLevelBasedOnTotalPoints(int64_t points) const {
    int32_t level = 0;
    for (const AllianceLawLevelConfig& next : m_levels) {
        points -= next.PointCostDelta;
        if (points < 0) break;
        ++level;
    }
    return level;
}

int32_t AllianceLawConfig::GetLevelBasedOnTotalPoints(int64_t points, bool& isMaxLevel) const {
    const int32_t level = GetLevelBasedOnTotalPoints(points);
    // A law without levels counts as being at its maximum, since both sides are 0.
    isMaxLevel = level == GetMaxLevel();
    return level;
}

// Finds the first running total above the progress. With steps of 10, 20 and 30, a progress of 35
// stops at 60 and returns 25; a progress of 30 has just completed level 2 and returns 30. When all
// steps are paid the result is 0.
int32_t AllianceLawConfig::GetPointsUntilNextLevel(int64_t progress) const {
    int64_t sum = 0;
    for (const AllianceLawLevelConfig& level : m_levels) {
        sum += level.PointCostDelta;
        if (sum > progress) return engine::SaturatingCast(static_cast<double>(sum - progress));
    }
    return 0;
}

// Sums the steps up to and including the given level: with 10, 20 and 30, level 2 gives 30. Levels
// out of range are clamped, so a negative one gives 0 and one too high gives the full price.
int32_t AllianceLawConfig::GetCumulativePointTotalUntilThisLevel(int32_t currentLevel) const {
    const auto reached = m_levels.begin() + std::clamp(currentLevel, 0, GetMaxLevel());
    return std::accumulate(m_levels.begin(), reached, 0,
                           [](int32_t sum, const AllianceLawLevelConfig& level) { return sum + level.PointCostDelta; });
}

int32_t AllianceLawConfig::GetPointTotalForThisLevel(int32_t currentLevel) const {
    if (currentLevel < 0 || currentLevel >= GetMaxLevel()) return -1;
    // The level reached is also the place of the step after it, so this is the price of going on:
    // level 0 gives the cost of level 1. At the highest level there is no such step, hence the -1
    // above.
    return m_levels[static_cast<size_t>(currentLevel)].PointCostDelta;
}

int32_t AllianceLawConfig::GetPointsContributedToLevel(int32_t totalLawProgress, int32_t lawLevel) const {
    // A negative level asks for it to be worked out from the progress. With steps of 10, 20 and
    // 30, 35 points are level 2 and leave 5 towards level 3.
    if (lawLevel < 0) lawLevel = GetLevelBasedOnTotalPoints(totalLawProgress);
    return totalLawProgress - GetCumulativePointTotalUntilThisLevel(lawLevel);
}

const std::vector<BoostEffectConfig>& AllianceLawConfig::GetLevelEffects(int32_t level) const {
    // Level 0 becomes place -1, which LawEntryAt answers with an empty entry and so with no
    // effects.
    return LawEntryAt(m_levels, level - 1).Effects;
}

// A later level replaces an effect of the same type and doesn't add to it: 5 at level 1 and 8 at
// level 2 give 8, not 13. Types that a later level doesn't mention stay in force. A level above
// the highest gives nothing; it isn't clamped.
std::vector<BoostEffectConfig> AllianceLawConfig::GetCumulativeLevelEffects(int32_t level) const {
    std::vector<BoostEffectConfig> inForce;
    if (level <= 0 || level > GetMaxLevel()) return inForce;
    for (int32_t i = 1; i <= level; ++i) {
        for (const BoostEffectConfig& effect : GetLevelEffects(i)) {
            // Effects of level 1 are appended without a search, so a type listed twice there is
            // kept twice. From level 2 on, the first entry of the type is overwritten.
            const auto earlier =
                i == 1 ? inForce.end() : std::ranges::find(inForce, effect.type, &BoostEffectConfig::type);
            earlier != inForce.end() ? void(*earlier = effect) : inForce.push_back(effect);
        }
    }
    return inForce;
}

int32_t AllianceLawConfig::GetCumulativeEffectAmountAtLevel(TagEnum effectType, int32_t level) const {
    // The first effect of the type decides, and 0 stands for a type that the law doesn't affect at
    // this level.
    for (const BoostEffectConfig& effect : GetCumulativeLevelEffects(level))
        if (effect.type == effectType) return effect.amount;
    return 0;
}

// Lists each type once, in the order in which the levels first mention it.
std::vector<TagEnum> AllianceLawConfig::GetAllLevelEffectTags() const {
    std::vector<TagEnum> tags;
    for (const AllianceLawLevelConfig& level : m_levels)
        for (const BoostEffectConfig& effect : level.Effects)
            if (std::ranges::find(tags, effect.type) == tags.end()) tags.push_back(effect.type);
    return tags;
}

// --- branches and constants

BranchConfig BranchConfig::GetByXml(const BXmlNode& node) {
    BranchConfig branch;
    branch.DisplayNameLocId = Util::BXmlLocID(node, "displayName", "displayNameID", true);
    branch.BranchId = Util::BXmlEnum(node, "id", AllianceBranch::NONE);
    branch.SpriteId = Util::BXmlString(node, "sprite", "");
    return branch;
}

std::string BranchConfig::GetDisplayName() const {
    return LocMgr::Get(DisplayNameLocId);
}

MaxContributionConfig MaxContributionConfig::GetByXml(const BXmlNode& node) {
    // The order must agree with the values of ResourceEnum, because GetResearchCost uses the
    // resource as an index into these amounts.
    return {{Util::BXmlInt(node, "food", 0), Util::BXmlInt(node, "gold", 0), Util::BXmlInt(node, "oil", 0)}};
}

DailyReportConfig DailyReportConfig::GetByXml(const BXmlNode& node) {
    return {Util::BXmlByte(node, "numPlayers", 0)};
}

// --- all laws

AllianceLawDataConfig AllianceLawDataConfig::GetByXml(const BXmlNode& laws, const BXmlNode& constants,
                                                      const BXmlNode& layout) {
    const auto list = [&constants](const char* parent, const char* name) {
        return constants.FindChild(parent).FindChildren(name);
    };
    AllianceLawDataConfig config;
    config.m_contributionCosts = ContributionCostConfig::GetManyByXml(list("dailyContributionCosts", "cost"));
    config.m_multipliers =
        ContributionMultiplierParliamentLevel::GetManyByXml(list("contributionMultipliers", "parliamentLevel"));
    // The namespace is needed because a member of this class has the same name and would hide the
    // type.
    config.DailyReportConfig = game::DailyReportConfig::GetByXml(constants.FindChild("dailyReport"));
    config.m_lawLayouts = AllianceLawLayoutConfig::GetManyByXml(layout.FindChildren("branch"));
    config.m_speedupAssistCostConfigs =
        AllianceSpeedupAssistCostConfig::GetManyByXml(list("speedupAssistCost", "cost"));
    for (const BXmlNode& node : list("maxContributions", "maxContribution")) {
        const auto age = static_cast<size_t>(Util::BXmlEnum(node, "age", AgeEnum::NONE));
        // Checked before writing, since the age comes from the configuration and is used as an
        // index. If an age appears twice, the later entry stays.
        if (age < AGES)
            config.m_maxContributions[age] = MaxContributionConfig::GetByXml(node);
        else
            DBG::Log("Laws: the price of a contribution names no age: \"{0}\"", DBG::ERROR, DBG::World,
                     node.FindAttributeValue("age"));
    }
    for (const BXmlNode& node : laws.FindChildren("branch")) config.ReadBranch(node);
    // Has to wait until all branches are read, as a law may require one from a later branch.
    config.CheckReferences();
    return config;
}

void AllianceLawDataConfig::ReadBranch(const BXmlNode& node) {
    BranchConfig branch = BranchConfig::GetByXml(node);
    // Keeps an unknown id, read as NONE, from being used as an index at the end.
    if (!IsBranch(branch.BranchId))
        return DBG::Log("Laws: there is no branch \"{0}\"", DBG::ERROR, DBG::World, node.FindAttributeValue("id"));
    for (const BXmlNode& child : node.FindChild("laws").FindChildren("law")) {
        AllianceLawConfig law = AllianceLawConfig::GetByXml(child, branch.BranchId);
        if (law.IsNull()) continue;
        if (!IsLaw(law.LawId)) {
            DBG::Log("Laws: there is no law \"{0}\"", DBG::ERROR, DBG::World, child.FindAttributeValue("id"));
            continue;
        }
        // The id is taken before the next statement moves the law's contents away.
        branch.Laws.push_back(law.LawId);
        m_laws[static_cast<size_t>(law.LawId)] = std::move(law);
    }
    m_branches[static_cast<size_t>(branch.BranchId)] = std::move(branch);
}

// Logs laws that members could never unlock or pay for.
void AllianceLawDataConfig::CheckReferences() const {
    const auto report = [](AllianceLaw law, std::string_view problem) {
        DBG::Log("The law {0} {1}", DBG::ERROR, DBG::World, law, problem);
    };
    const std::vector<AllianceLaw> active = GetActiveLaws();
    for (const AllianceLaw id : active) {
        const AllianceLawConfig& law = GetLawConfig(id);
        // A law's resource serves as an index into the amounts of an age, so it must lie within
        // that array.
        if (static_cast<size_t>(law.Resource) >= MaxContributionConfig().Resources.size())
            report(id, "needs food, gold or oil as its resource");
        // A step without a price would be granted by GetLevelBasedOnTotalPoints with no
        // contribution at all.
        if (std::ranges::any_of(law.m_levels, [](const auto& level) { return level.PointCostDelta < 1; }))
            report(id, "has a level that costs no points");
        // An unknown law leads to an empty entry without levels, so the comparison with its
        // highest level also catches a wrong id.
        for (const AllianceLawPrereqConfig& needed : law.Prerequisites)
            if (needed.Level < 1 || needed.Level > GetLawConfig(needed.LawId).GetMaxLevel())
                report(id, "needs a law or level that doesn't exist");
    }
    // Without laws, missing prices are no error.
    if (active.empty()) return;
    // GetResearchCost uses the nearest row at or below the contribution's number. If the rows
    // began at 2, the first contribution of a day would find none.
    if (m_contributionCosts.empty() || m_contributionCosts.front().ContributionNum != 1)
        DBG::Log("Laws: the price of a day's first contribution is missing", DBG::ERROR, DBG::World);
    if (m_multipliers.empty()) DBG::Log("Laws: no parliament level has multipliers", DBG::ERROR, DBG::World);
}

// Until a configuration is there, callers get an empty one and needn't test for null.
const AllianceLawDataConfig& AllianceLawDataConfig::Current() {
    static const AllianceLawDataConfig s_none;
    const auto& current = Main::gameConfig().allianceLawDataConfig;
    return current ? *current : s_none;
}

const AllianceLawConfig& AllianceLawDataConfig::GetLawConfig(AllianceLaw law) const {
    return LawEntryAt(m_laws, law);
}
const BranchConfig& AllianceLawDataConfig::GetBranchConfig(AllianceBranch branch) const {
    return LawEntryAt(m_branches, branch);
}
// The layouts are looked up by the branch's number, so their order in the list must follow the
// enumeration.
const AllianceLawLayoutConfig& AllianceLawDataConfig::GetLayoutConfig(AllianceBranch branch) const {
    return LawEntryAt(m_lawLayouts, branch);
}

std::vector<AllianceLaw> AllianceLawDataConfig::GetActiveLaws() const {
    std::vector<AllianceLaw> active;
    for (const AllianceLaw law : EachOf<AllianceLaw>())
        if (!GetLawConfig(law).IsNull()) active.push_back(law);
    return active;
}

int32_t AllianceLawDataConfig::GetLawBonusAtLevel(AllianceLaw law, TagEnum effectType, int32_t lawLevel) const {
    return GetLawConfig(law).GetCumulativeEffectAmountAtLevel(effectType, lawLevel);
}

const ContributionMultiplierParliamentLevel* AllianceLawDataConfig::GetMultiplierLevel(int32_t parliamentLevel) const {
    // Level 1 is at place 0. Widening before the subtraction prevents overflow for the lowest
    // int32_t, and level 0 turns into a huge place that fails the test.
    const auto place = static_cast<size_t>(int64_t{parliamentLevel} - 1);
    return place < m_multipliers.size() ? &m_multipliers[place] : nullptr;
}

uint32_t AllianceLawDataConfig::GetMultiplierBucketSize(int32_t parliamentLevel) const {
    const auto* level = GetMultiplierLevel(parliamentLevel);
    // A size of 0 tells the caller that there is nothing to draw from at this level.
    return level ? level->SumWeights : 0;
}

const std::vector<ContributionMultiplierConfig>* AllianceLawDataConfig::GetMultiplierConfigs(
    int32_t parliamentLevel) const {
    const auto* level = GetMultiplierLevel(parliamentLevel);
    return level ? &level->GetMultiplierConfigs() : nullptr;
}

// Prices the contribution after those already made today. The result is -1, with NONE as the
// resource, if no price row applies or the law's resource has no amount. Gem rows carry a fixed
// price; other rows hold a share in ten-thousandths of the age's full amount.
int32_t AllianceLawDataConfig::GetResearchCost(int32_t age, int32_t numContributionsToday, AllianceLaw law,
                                               ResourceEnum& resourceType) const {
    constexpr int64_t WHOLE = 10000;
    resourceType = ResourceEnum::NONE;
    const int64_t next = int64_t{numContributionsToday} + 1;
    const auto rows = m_contributionCosts.begin();
    // The rows must ascend by ContributionNum, starting at 1. The one for contribution n can then
    // be no further than the nth, so the search starts there and goes backwards. With rows 1, 2,
    // 3, 5 and 10, six contributions make the next number 7: row 10 is too high and row 5 matches.
    // Past the last row its price stays in force.
    const auto last = rows + std::clamp<int64_t>(next, 0, std::ssize(m_contributionCosts));
    const auto row = std::find_if(std::make_reverse_iterator(last), std::make_reverse_iterator(rows),
                                  [next](const ContributionCostConfig& cost) { return cost.ContributionNum <= next; });
    if (row == std::make_reverse_iterator(rows)) return -1;
    // Returns before the law and the age are looked at, as neither affects a price in gems.
    if (row->IsGemCost) {
        resourceType = ResourceEnum::GEMS;
        return row->Amount;
    }
    const ResourceEnum resource = GetLawConfig(law).Resource;
    const MaxContributionConfig& whole = LawEntryAt(m_maxContributions, age);
    if (static_cast<size_t>(resource) >= whole.Resources.size()) return -1;
    resourceType = resource;
    // Multiplied in 64 bits, since 10000 times 300000 already exceeds int32_t. A share of 2500 of
    // 8000 gives 2000, and fractions are dropped.
    return static_cast<int32_t>(int64_t{row->GetAmountOrOverrideAmount(resource)} *
                                whole.Resources[static_cast<size_t>(resource)] / WHOLE);
}

// The resource's number is the place in the list; one beyond its end gives null, which callers
// must test for.
const AllianceSpeedupAssistCostConfig* AllianceLawDataConfig::GetSpeedupAssistCostConfig(ResourceEnum resource) const {
    const auto place = static_cast<size_t>(resource);
    return place < m_speedupAssistCostConfigs.size() ? &m_speedupAssistCostConfigs[place] : nullptr;
}

}  // namespace game
