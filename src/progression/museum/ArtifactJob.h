#pragma once

#include "progression/museum/Artifact.h"
#include "ui/speedups/SpeedableTarget.h"

namespace game {

// The upgrade of an artifact, for the speed-up window and the list of running jobs.
class ArtifactJob final : public SpeedableTarget {
  public:
    explicit ArtifactJob(ArtifactPtr artifact);
    static void ListRunning(List& jobs);

    std::string GetTitle() const override { return GetDisplayName(); }
    std::string GetDescription() const override;
    void ShowIcon(JobIcon& icon) const override;
    double GetTotalTime() const override { return m_artifact->GetUpgradeTimeSeconds(); }
    bool IsSpeedUpInFlight() const override { return m_artifact->IsSpeedUpInFlight(); }
    void ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) override;
    void DoBuyThrough() override;

  private:
    double ReadTimeLeft() const override;

    ArtifactPtr m_artifact;
};

// Ends an artifact's upgrade for crowns, or with the archive's items where the game prefers these. What it costs now is
// charged when the player says yes.
namespace ArtifactFinish {

int32_t GetPrice(const Artifact& artifact);
std::string GetPriceText(const Artifact& artifact);  // "Free", "Speed up" or the crowns
void TryFinishUpgrade(const ArtifactPtr& artifact, std::function<void()> onChange = {});
// With showsResult, the new quality is also shown while the museum is closed.
void PayAndFinish(const ArtifactPtr& artifact, bool showsResult, std::function<void()> onSaved = {});

}  // namespace ArtifactFinish
}  // namespace game
