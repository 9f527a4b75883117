/*
 * Turns the quest state into one JSON map and rebuilds the state from such a map. Saving reads the
 * shared QuestMgrState and lets TimedQuestMgr add its own keys to the same map. Loading starts
 * from a reset state, then restores the timed entries, the current quests and the seen list in
 * that order, and finally lets free places be filled.
 */
#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "liveops/quests/Quest.h"
#include "liveops/quests/QuestMgr.h"
#include "liveops/quests/QuestMgrState.h"
#include "liveops/quests/TimedQuestMgr.h"

// The quest blob. "completedQuests" lists every standard quest that was ever offered, the current ones too.
namespace game {
namespace {

// A record whose definition is gone is dropped, and so is a second one of the same name.
void LoadCurrentQuest(const JsonValue& record) {
    const TagEnum name = Tag::GetTagFromString(record["name"].ToText(), true);
    if (name == TagEnum::NULL_TAG) return DBG::Log("Quest persisted with empty name", DBG::ERROR);
    // The timed definitions are asked only for a name that has no standard one.
    auto config = QuestMgr::IsQuestValid(name) ? QuestConfig::GetStandard(name) : QuestConfig::GetTimed(name);
    if (!config || QuestMgr::IsQuestActive(name)) return;
    const auto quest = std::make_shared<Quest>(std::move(config));
    quest->LoadData(record);
    quest->FollowDefinition();
    QuestMgrState::instance().m_currentQuests.push_back(quest);
}

}  // namespace

JsonValue QuestMgr::GetSaveData() {
    const QuestMgrState& state = QuestMgrState::instance();
    JsonValue current = JsonValue::MakeList(), seen = JsonValue::MakeList();
    for (const auto& quest : state.m_currentQuests) current.Append(quest->GetSaveData());
    for (const TagEnum name : state.m_seenQuestsNames) seen.Append(Tag::GetStringFromTag(name));
    JsonValue blob = JsonValue::MakeMap({{"currentQuests", std::move(current)},
                                         {"hasStarted", state.hasStarted},
                                         {"completedQuests", std::move(seen)}});
    TimedQuestMgr::WriteTo(blob);
    return blob;
}

void QuestMgr::LoadData(const JsonValue& blob) {
    Reset();
    // Without a map the state stays as Reset left it, and no new quest is requested here.
    if (!blob.IsMap()) return;
    QuestMgrState& state = QuestMgrState::instance();
    TimedQuestMgr::ReadFrom(blob);
    for (const JsonValue& record : blob["currentQuests"].Items()) LoadCurrentQuest(record);
    for (const JsonValue& text : blob["completedQuests"].Items()) {
        const TagEnum name = Tag::GetTagFromString(text.ToText(), true);
        if (name == TagEnum::NULL_TAG) continue;
        state.m_seenQuestsNames.push_back(name);
        // The current quests must be loaded by now, since a name that is seen but not current
        // counts as completed. With A, B and C listed and B current, A and C are added.
        if (!IsQuestActive(name)) state.m_completedQuests.push_back(name);
    }
    state.hasStarted = blob["hasStarted"].ToBool(state.hasStarted);
    // Must follow the loop above: the seen names keep a quest from being offered twice.
    TryGettingMoreQuests();
    RefreshGoalsButton();
}

}  // namespace game
