#pragma once

#include <utility>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The single-player campaigns and how far the player has come.
struct CampaignMgr {
    PENDING("battles: the campaigns");
    static void Reset() {}
    static void ResetCampaigns() {}
    static void LoadCampaign() {}
    static void SetCampaign(int) {}
    static void LoadObject(JsonValue saved) { m_saved = std::move(saved); }
    static JsonValue GetSaveObject() { return m_saved; }

  private:
    static inline JsonValue m_saved;  // carried through unread
};

}  // namespace game
