#pragma once

#include <utility>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// What the player has achieved over the whole game.
struct AchievementMgr {
    PENDING("achievements");
    static bool AchievementReadyToBeClaimed() { return false; }
    static void Init() {}
    static void LoadObject(JsonValue saved) { m_saved = std::move(saved); }
    static JsonValue GetSaveObject() { return m_saved; }

  private:
    static inline JsonValue m_saved;  // carried through unread
};

}  // namespace game
