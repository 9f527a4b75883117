#pragma once

#include <utility>

#include "battle/campaign/CampaignConfig.h"
#include "core/io/JsonValue.h"
#include "engine/Pending.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

// The single-player campaigns and how far the player has come.
struct CampaignMgr {
    PENDING("battles: the campaigns");
    static void Reset() {}
    static void ResetCampaigns() {}
    static void LoadCampaign() {}
    static void SetCampaign(int) {}
    static inline std::shared_ptr<const CampaignDotConfig> activeDot;
    static std::string GetCurrentMapID() { return {}; }
    static bool HasSavedCampaignResources(const std::string&) { return false; }
    static int32_t GetResourceForCampaign(const std::string&, TagEnum) { return 0; }
    static void SaveResources(const TagCounts&) {}
    static void EndAttack(bool, const TagCounts&) {}
    static void LoadObject(JsonValue saved) { m_saved = std::move(saved); }
    static JsonValue GetSaveObject() { return m_saved; }

  private:
    static inline JsonValue m_saved;  // carried through unread
};

}  // namespace game
