#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"

namespace game {

struct DeltaConfig;
class Quest;
struct QuestConfig;

// The player's current quests, and the progress hook through which the whole game reports what the player has done.
struct QuestMgr {
    using Quests = std::vector<std::shared_ptr<Quest>>;
    static constexpr size_t MAX_CURRENT_QUESTS = 3;
    static constexpr double UPDATE_TICK_TIME = 1;  // seconds

    // --- the progress hook; callable from anywhere at any time
    // Feeds quests, achievements and the live event. Ignored in replays and friendly battles.
    static void AddLifetimeStat(TagEnum stat, int64_t amount);
    static void SetLifetimeStat(TagEnum stat, int64_t amount);           // in every play state; the event isn't told
    static void AddLifetimeStat_Defender(TagEnum stat, int64_t amount);  // for the attacked player
    static int64_t GetLifetimeStat(TagEnum stat);

    // --- life
    static void Init();  // with the definitions of the current configuration
    static void Reset();
    static void Start();
    static void StartUpdates();
    static void StopUpdates();
    static void Update();  // every fixed step
    static void UpdateCurrentQuests();
    static void TryGettingMoreQuests();

    // --- queries
    static const Quests& GetCurrentQuests();                      // in the order in which they were offered
    static std::shared_ptr<Quest> GetCurrentQuest(TagEnum name);  // null: not current
    static bool AreQuestsActive() { return !GetCurrentQuests().empty(); }
    static bool IsQuestActive(TagEnum name) { return GetCurrentQuest(name) != nullptr; }
    static bool IsQuestCompleted(TagEnum name);
    static bool HasQuestBeenSeen(TagEnum name);
    static bool IsQuestValid(TagEnum name);  // it has a standard definition
    static bool CanClaimReward();
    static bool HasExpiredQuest();
    static bool IsQuestAvailable(const QuestConfig& config);
    static bool ArePrereqsCompleted(const QuestConfig& config);
    static bool IsTroopSpaceAvailableIfNecessary(const QuestConfig& config);  // never in the first age
    static bool IsRewardResource(const DeltaConfig& reward);
    static TagEnum LastQuestCompleted();  // claimed or dismissed

    // --- ending a quest: a new one may take its place inside the call, and the player is saved
    static bool ClaimReward(TagEnum name);  // false, and nothing happens, unless that quest is current and complete
    static void DismissQuest(TagEnum name);
    static void DismissCurrentQuests();

    // Delta quests on one stat form a chain: each counts from the sum of those registered before it.
    static void AddLifetimeStatDeltaData(const QuestConfig& config);
    static int32_t GetLifetimeStatDeltaFromValue(TagEnum name);

    // --- for developers; they do nothing without Util::HasDeveloperTools
    static void ForceClaimReward(TagEnum name);
    static void ForceStartQuest(TagEnum name);  // in place of the oldest one
    static void ForceStartTimedQuest(TagEnum name);

    // --- the quest blob (QuestMgrSave.cpp)
    static JsonValue GetSaveData();
    static void LoadData(const JsonValue& blob);
};

}  // namespace game
