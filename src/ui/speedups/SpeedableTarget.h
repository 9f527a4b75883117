#pragma once

#include <cstdint>
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "social/assistance/AllianceSpeedupRequestUtility.h"
#include "world/items/Consumable.h"

namespace game {

struct ConsumableConfig;
class JobIcon;

// A timed job that the player may finish early. The speed-up window and the list of running jobs know only this class.
// A feature with timed jobs derives one small class from it, as EntityJob does, and
//
//     opens the window:   WinMgr::ShowSpeedUpUseWin(SpeedableTarget::Make<TechJob>(tech), onApplied, onSuccess);
//     joins the list:     REGISTER_SPEEDABLE_JOBS(TechJob, Library);   // calls TechJob::ListRunning(List&)
//
// A target refers to its job by id, never by a place in a list, and may outlive it: it then has no time left.
class SpeedableTarget {
  public:
    using Ptr = std::shared_ptr<SpeedableTarget>;
    using List = std::vector<Ptr>;
    using Action = std::function<void()>;
    using SpeedupType = AllianceSpeedupRequestUtility::SpeedupType;
    enum class Source : uint8_t { Entities, Expeditions, Library, Armory, University, Museum, COUNT };  // as listed

    virtual ~SpeedableTarget() = default;

    template <class Job, class... Args>
    static Ptr Make(Args&&... args) {
        const Ptr target = std::make_shared<Job>(std::forward<Args>(args)...);
        target->SetTime();
        return target;
    }
    static List GetRunningJobs();
    static void AddSource(Source source, void (*listRunning)(List& jobs));

    // --- what the job is
    const std::string& GetDisplayName() const { return m_displayName; }
    int32_t GetLevel() const { return m_level; }  // the level after the job; -1 for none
    const std::string& GetSpriteId() const { return m_spriteId; }
    virtual std::string GetTitle() const;      // the name with the level
    virtual std::string GetLevelText() const;  // "Level 3"; empty without one
    virtual std::string GetDescription() const = 0;
    virtual void ShowIcon(JobIcon& icon) const;
    virtual int32_t GetCitizenCost() const { return 0; }
    virtual int32_t GetCitizenCostOriginal() const { return 0; }  // before bonuses

    // --- time, in seconds
    void SetTime() { m_timeLeft = ReadTimeLeft(); }
    double GetTimeLeft() const { return m_timeLeft; }  // as of the last SetTime
    virtual double GetTotalTime() const = 0;

    // --- items
    virtual bool IsConsumableValid(const ConsumableConfig& item) const;
    virtual bool IsSpeedUpInFlight() const = 0;
    // Claims the items and sends them. onSuccess runs when the server has accepted them and time still remains.
    virtual void ApplySpeedUp(const Consumable::Counts& items, Action onSuccess) = 0;

    // --- crowns
    int32_t GetGemsCost() const;
    virtual void DoBuyThrough() = 0;  // asks, charges and finishes; offers the store to a player with too few

    // --- help from the alliance
    virtual SpeedupType GetSpeedupType() const { return SpeedupType::UNKNOWN; }
    virtual std::string GetRequestTargetId() const { return {}; }  // empty for a job that allies can't help with
    virtual std::string GetRequestTargetType() const;              // "building", "wonder", "library" or "university"
    virtual TagEnum GetAssistResource() const { return {}; }       // that allies pay: the one that the job cost

  protected:
    SpeedableTarget(std::string displayName, int32_t level, std::string spriteId)
        : m_displayName(std::move(displayName)), m_spriteId(std::move(spriteId)), m_level(level) {}

    virtual double ReadTimeLeft() const = 0;
    virtual bool HasFreeMinutes() const { return true; }
    // An item that is limited to some jobs names them by this tag: armory, library, university or leagueDock.
    virtual TagEnum GetItemTag() const { return {}; }

  private:
    std::string m_displayName, m_spriteId;
    int32_t m_level;
    double m_timeLeft = -1;
};

// Stands at the end of the job's source file.
#define REGISTER_SPEEDABLE_JOBS(Job, source)               \
    [[maybe_unused]] static const bool isRegistered##Job = \
        (SpeedableTarget::AddSource(SpeedableTarget::Source::source, &Job::ListRunning), true)

}  // namespace game
