#pragma once

#include "core/collections/SmallerDictionary.h"
#include "liveops/quests/QuestMgr.h"
#include "services/settings/LocalNotifManager.h"

namespace game {

// State shared by QuestMgr's source files.
struct QuestMgrState final : LocalNotifSource {
    bool hasStarted = false;
    std::vector<TagEnum> m_completedQuests;
    std::vector<TagEnum> m_seenQuestsNames;  // standard quests that were ever offered; none is offered twice
    QuestMgr::Quests m_currentQuests;
    SmallerDictionary<TagEnum, int32_t> m_lifeTimeStatDeltaCountersByStatId, m_lifeTimeStatDeltaFromValuesByQuestName;
    TagEnum m_lastQuestCompleted{};
    bool m_updateStarted = false, m_tooManyQuestsErrorShown = false;
    bool m_hasNews = false;  // a quest can be claimed or dismissed, and the HUD shows it
    double m_lastUpdate = 0;

    static QuestMgrState& instance();
    std::vector<LocalNotif> onRetrieveNotif() const override;
};

void RefreshGoalsButton();  // of the HUD's side panel

}  // namespace game
