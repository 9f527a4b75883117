#include "liveops/quests/Quest.h"

#include <algorithm>
#include <cmath>
#include <limits>

#include "app/Main.h"
#include "app/saving/MarkedRecords.h"
#include "battle/army/TroopConfig.h"
#include "battle/army/TroopMgr.h"
#include "battle/tactics/SpellConfig.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "config/settings/GlobalVarsTagLists.h"
#include "config/tags/Tag.h"
#include "config/tags/TagConfig.h"
#include "content/gameconfig/GameConfig.h"
#include "core/io/JsonValue.h"
#include "core/text/NumericFormatter.h"
#include "core/text/TextFormat.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/quests/TimedQuestMgr.h"
#include "player/PlayerModel.h"
#include "player/session/PlayerStatusModel.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace QuestRules {
namespace {

template <class Predicate>
int32_t CountEntities(TagEnum tag, const Predicate& counts) {
    int32_t count = 0;
    for (const EntityController::Ref& entity : TagQuery::All(tag)) count += entity && counts(*entity);
    return count;
}

int32_t CountTagged(TagEnum tag) {
    return CountEntities(tag, [](const EntityController&) { return true; });
}

bool IsBuilt(const EntityController& entity) {
    if (entity.HasTag(TagEnum::wonder)) return entity.IsConstructed();
    if (entity.HasTag(TagEnum::caravan)) return entity.IsConstructed() || entity.GetLevel() >= 2;
    return entity.GetLevel() >= 1;
}

int32_t NumBuilt(const QuestConfig& quest) {
    const auto castle = quest.tag == TagEnum::general ? TagQuery::First(TagEnum::castle) : nullptr;
    return CountEntities(quest.tag, IsBuilt) + (castle && !castle->GetActiveGenerals().empty());
}

int32_t UpgradeCount(const QuestConfig& quest) {
    return CountEntities(quest.tag, [&](const EntityController& entity) { return entity.GetLevel() >= quest.level; });
}

int32_t SpellLevel(const QuestConfig& quest) {
    if (quest.tag != TagEnum::spell) return Main::pm()->GetSpellLevel(quest.tag);
    int32_t highest = 0;
    for (const auto& spell : Main::gameConfig().spells)
        highest = std::max(highest, Main::pm()->GetSpellLevel(spell->name));
    return highest;
}

int32_t GeneralLevel(const QuestConfig&) {
    int32_t highest = 1;
    for (const TagEnum general : GlobalVars::generalTypes) {
        const EntityConfig* kind = Main::pm()->IsTroopUnlocked(general) ? EntityConfig::Get(general) : nullptr;
        if (kind && !kind->HasTag(TagEnum::event_troop))
            highest = std::max(highest, Main::pm()->GetTroopLevel(general));
    }
    return highest;
}

int32_t LifetimeStat(const QuestConfig& quest) {
    return Main::pm()->GetLifetimeQuestStat(quest.lifetimeStatId);
}

struct Rule {
    std::string_view type;
    int32_t (*currentAmount)(const QuestConfig&);
};

constexpr Rule RULES[] = {
    {Quest::QUEST_TYPE_LIFETIME_STAT_ABSOLUTE, LifetimeStat},
    {Quest::QUEST_TYPE_LIFETIME_STAT_DELTA, LifetimeStat},
    {Quest::QUEST_TYPE_LIFETIME_STAT_ZEROED, LifetimeStat},
    {Quest::QUEST_TYPE_UPGRADE_COUNT, UpgradeCount},
    {Quest::QUEST_TYPE_NUM_BUILT, NumBuilt},
    {Quest::QUEST_TYPE_NUM_PLACED, [](const QuestConfig& quest) { return CountTagged(quest.tag); }},
    {Quest::QUEST_TYPE_UNIT_UNLOCKED,
     [](const QuestConfig& quest) -> int32_t { return Main::pm()->IsTroopUnlocked(quest.tag); }},
    {Quest::QUEST_TYPE_UNIT_UPGRADE, [](const QuestConfig& quest) { return TroopConfig::GetUpgradeLevel(quest.tag); }},
    {Quest::QUEST_TYPE_TROOP_AT_CAPACITY_CHECK,
     [](const QuestConfig&) { return TroopMgr::GetTotalTroopPopulation(TagEnum::TROOPS); }},
    {Quest::QUEST_TYPE_UNIT_COUNT, [](const QuestConfig& quest) { return CountTagged(quest.tag); }},
    {Quest::QUEST_TYPE_TOTAL_UNIT_COUNT, [](const QuestConfig&) { return CountTagged(TagEnum::troop); }},
    {Quest::QUEST_TYPE_SPELL_LEVEL, SpellLevel},
    {Quest::QUEST_TYPE_GENERAL_LEVEL, GeneralLevel},
};

}  // namespace
}  // namespace QuestRules

void Quest::PopulateStartingAmounts() {
    constexpr int32_t MOST = std::numeric_limits<int32_t>::max();
    if (IsLifetimeStatZeroedQuest()) {
        // A stat that has stopped at the highest number makes room, or the quest would be complete at once.
        m_startingAmount = std::min(QuestRules::LifetimeStat(*config), MOST - GetAppropriateGoalAmount());
        m_currentAmount = m_startingAmount;
        Main::pm()->SetLifetimeQuestStat(config->lifetimeStatId, m_startingAmount);
    }
    if (IsLifetimeStatDeltaQuest())
        m_startingAmount = m_currentAmount = QuestMgr::GetLifetimeStatDeltaFromValue(config->name);
    const int64_t total = int64_t{m_startingAmount} + GetAppropriateGoalAmount();
    m_totalAmount = static_cast<int32_t>(std::min<int64_t>(total, MOST));
}

int32_t Quest::GetAppropriateGoalAmount() {
    if (m_goalAmount > 0) return m_goalAmount;
    if (config->requiresTroopSpace) return m_goalAmount = TroopMgr::GetTroopCapacityNoWarning(TagEnum::TROOPS);
    return m_goalAmount = config->availableTime < 1 ? config->amount : config->GetTimedQuestObjectiveAmount();
}

void Quest::Update() {
    const auto rule = std::ranges::find(QuestRules::RULES, GetQuestType(), &QuestRules::Rule::type);
    const bool hasRule = rule != std::end(QuestRules::RULES);
    if (!Main::IsAtPeacefulHome()) {
        // A battle may reach the goal, and the player come home too late.
        if (hasRule && rule->currentAmount == QuestRules::LifetimeStat && rule->currentAmount(*config) >= m_totalAmount)
            NoteCompletion();
        return;
    }
    // While the city is still loading, its camps have no room yet and an army of none would count as full.
    if (!GlobalVars::isWorldFinishedPopulating) return;
    if (hasRule) m_currentAmount = rule->currentAmount(*config);
    if (GetQuestType() == QUEST_TYPE_TROOP_AT_CAPACITY_CHECK)
        m_goalAmount = m_totalAmount = TroopMgr::GetTroopCapacityNoWarning(TagEnum::TROOPS);
    if (IsComplete()) NoteCompletion();
}

// Saved at once: the reward can be claimed after the time is up, too.
void Quest::NoteCompletion() {
    if (m_completedInTime || GetTimeRemaining() <= 0) return;
    m_completedInTime = true;
    MarkedRecords::Mark(MarkedRecords::PlayerPart::Quests);
}

double Quest::SetStartTimeAndGetEndTime() {
    m_startTime = Main::getTime();
    switch (config->difficulty) {
        case TagEnum::easy_quest:
            return m_startTime + GlobalVars::EasyTimedQuestCooldown;
        case TagEnum::medium_quest:
            return m_startTime + GlobalVars::MediumTimedQuestCooldown;
        case TagEnum::hard_quest:
            return m_startTime + GlobalVars::HardTimedQuestCooldown;
        default:
            return m_startTime;
    }
}

void Quest::ResetMedalStartCount() const {
    if (config->lifetimeStatId != TagEnum::tq_trophy_gain || !Main::psm()) return;
    QuestMgr::SetLifetimeStat(TagEnum::tq_trophy_gain, engine::RoundTowardZero<int32_t>(Main::psm()->rating));
}

double Quest::GetTimeRemaining() const {
    return std::max(0.0, m_startTime + config->availableTime - Main::getTime());
}

std::string Quest::Formatted(const std::string& format) const {
    return TextFormat::Format(format, NumericFormatter::ToDelimitedString(GetTotalAmount()), config->level);
}

void Quest::TryToFixCastedDouble() {
    if (m_startTime > 0 && std::nearbyint(m_startTime) - m_startTime < 0.01) m_startTime += 0.5;
}

JsonValue Quest::GetSaveData() {
    TryToFixCastedDouble();
    JsonValue record = JsonValue::MakeMap(
        {{"startingAmount", m_startingAmount}, {"currentAmount", m_currentAmount}, {"totalAmount", m_totalAmount}});
    if (config->requiresTroopSpace) record.Set("goalAmount", m_goalAmount);
    record.Set("name", Tag::GetStringFromTag(config->name));
    record.Set("completedInTime", m_completedInTime);
    record.Set("startTime", m_startTime > 0 ? m_startTime : TimedQuestMgr::NEVER);
    return record;
}

void Quest::LoadData(const JsonValue& record) {
    m_startingAmount = record["startingAmount"].ToInt(m_startingAmount);
    m_currentAmount = record["currentAmount"].ToInt(m_currentAmount);
    m_totalAmount = record["totalAmount"].ToInt(m_totalAmount);
    m_goalAmount = record["goalAmount"].ToInt(m_goalAmount);
    m_completedInTime = record["completedInTime"].ToBool(m_completedInTime);
    m_startTime = record["startTime"].ToDouble(m_startTime);
}

void Quest::FollowDefinition() {
    // The others count from an amount of their own, or have one that depends on the player.
    const bool hasOwnAmount =
        IsTimedQuest() || config->requiresTroopSpace || IsLifetimeStatDeltaQuest() || IsLifetimeStatZeroedQuest();
    if (!hasOwnAmount) m_totalAmount = config->amount;
}

}  // namespace game
