#pragma once

#include <cstdint>
#include <limits>
#include <memory>
#include <string>
#include <string_view>

#include "config/TagEnum.h"
#include "engine/Pending.h"

namespace game {

class EntityController;
class JsonValue;

// All that a player owns and has reached.
class PlayerModel {
  public:
    PENDING("the player model");
    static std::shared_ptr<PlayerModel> CreateForLocalPlayer() { return std::make_shared<PlayerModel>(); }
    void LoadData(const JsonValue&) {}
    void PlayerModelReset() {}
    void InitStartTime() {}
    void SetAttribute(std::string_view, std::string_view) {}
    void SetNation(TagEnum, bool) {}
    std::string GetPlayerName() const { return {}; }
    std::string GetAllianceCrestIcon() const { return {}; }
    std::string GetLeagueSprite() const { return {}; }
    TagEnum GetNation() const { return TagEnum::DEFAULT; }
    int32_t GetAge() const { return 1; }
    int32_t GetClanId2() const { return -1; }
    int32_t GetPlayerLevel() const { return 1; }
    int32_t GetXpTowardsNextLevel() const { return 0; }
    int32_t GetXpForNextLevel() const { return 1; }
    int32_t GetTotalStat(TagEnum) const { return 0; }
    int32_t GetTotalMaxStat(TagEnum) const { return 0; }
    int32_t id() const { return 0; }
    void RegisterObject(EntityController&) {}
    int32_t GetObjectBlobVersion() const { return 570; }
    void OnResourceLooted(TagEnum, int32_t, bool) {}
    void UpdateEventProgress(TagEnum, int32_t, bool) {}
    void SimAdd(TagEnum, int32_t) {}
    void SimSubtract(TagEnum, int32_t) {}
    int32_t GetNewUniqueId() { return ++m_lastUniqueId; }
    double GetDailyVideoResetTime() const { return std::numeric_limits<double>::max(); }
    bool IsInFTUE() const { return false; }
    void AddRetrainVideoViews(int32_t) {}
    void DoPlayerLevelUpRewards() {}
    void ClearEventAndProgress() {}
    void UpdateTimeWarpTime(double) {}
    void ResetWarpTime() {}

  private:
    int32_t m_lastUniqueId = 0;
};

}  // namespace game
