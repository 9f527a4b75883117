#pragma once

#include <cstdint>
#include <utility>

#include "config/tags/TagEnum.h"
#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// Quests, and the lifetime statistics that they count.
struct QuestMgr {
    PENDING("quests");
    static bool AreQuestsActive() { return false; }
    static bool CanClaimReward() { return false; }
    static bool HasExpiredQuest() { return false; }
    static void Init() {}
    static void Reset() {}
    static void Start() {}
    static void StartUpdates() {}
    static void Update() {}
    static int64_t GetLifetimeStat(TagEnum) { return 0; }
    static void SetLifetimeStat(TagEnum, int64_t) {}
    static void AddLifetimeStat(TagEnum, int64_t) {}
    static void LoadData(JsonValue saved) { m_saved = std::move(saved); }
    static JsonValue GetSaveData() { return m_saved; }

  private:
    static inline JsonValue m_saved;  // carried through unread
};

}  // namespace game
