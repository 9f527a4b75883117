#pragma once

#include <array>
#include <cstdint>

#include "core/io/JsonValue.h"
#include "engine/Callback.h"
#include "social/alliance/AllianceRank.h"
#include "social/assistance/AllianceSpeedupRequestUtility.h"

namespace game {

// A player's own standing in the alliance.
class AlliancePlayerModel {
  public:
    using SpeedupType = AllianceSpeedupRequestUtility::SpeedupType;

    bool WarPreference = false;  // takes part in world wars

    // AllianceEvents::SpeedUpCooldownFinished tells when a kind of help can be asked for again.
    engine::Event<AllianceRank /*before*/, AllianceRank /*now*/> AllianceRankChanged;
    engine::Event<int32_t /*contributions*/, int32_t /*points*/> ResearchContributionsUpdated;

    void LoadData(const JsonValue& reply, bool isFirstSync);
    // Contributions are only raised, as a reply may be older than the player's latest ones. A rollback or a new seed
    // overwrites them.
    void LoadContributionData(const JsonValue& reply, bool isFirstSync, bool rollback);
    void SetResearchContributionStats(int32_t count, int32_t points, bool isFirstSync);

    AllianceRank Rank() const { return m_rank; }
    void SetRank(AllianceRank rank);
    bool IsLeaderOrColeader() const { return m_rank >= AllianceRank::COLEADER; }
    int32_t ResearchMultiplierSeed() const { return m_multiplierSeed; }
    int32_t ResearchNumContributions() const { return m_contributions; }
    int32_t ResearchPointsContributed() const { return m_pointsContributed; }

    // --- until help of a kind can be asked for again
    void StartRequestCooldown(SpeedupType type, double seconds);
    double GetRequestCooldownTimeRemaining(SpeedupType type) const;  // seconds
    bool IsRequestCooldownActive(SpeedupType type) const;
    void OnUpdate();  // of the home player, once a frame

  private:
    static constexpr size_t TYPES = 3;
    static bool IsValid(SpeedupType type, const char* warning);

    std::array<double, TYPES> m_cooldownEnds{};  // seconds
    std::array<bool, TYPES> m_isAnnounced{};     // SpeedUpCooldownFinished was raised
    int32_t m_multiplierSeed = 0, m_contributions = 0, m_pointsContributed = 0;
    AllianceRank m_rank = AllianceRank::ALLY;
};

}  // namespace game
