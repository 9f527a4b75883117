#pragma once

#include "engine/Ref.h"
#include "ui/speedups/SpeedableTarget.h"

namespace game {

class EntityController;
class ResearchHelper;

// What a library or an armory researches, for the window of speed-ups and the list of running jobs.
class ResearchJob : public SpeedableTarget {
  public:
    ResearchJob(ResearchHelper& researcher, bool firstSlot, int32_t level, std::string spriteId,
                std::string description);

    std::string GetDescription() const override { return m_description; }
    double GetTotalTime() const override;
    bool IsSpeedUpInFlight() const override;
    void ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) override;
    void DoBuyThrough() override;

  protected:
    const std::string& GetResearchId() const { return m_id; }

  private:
    ResearchHelper* Researcher() const;  // null once this research has ended
    double ReadTimeLeft() const override;

    engine::Ref<EntityController> m_building;
    ResearchHelper* m_researcher;  // of that building
    uint32_t m_number;
    bool m_firstSlot;
    std::string m_id, m_description;
};

}  // namespace game
