#pragma once

#include <cstdint>
#include <utility>
#include <vector>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/EntityPosition.h"
#include "world/upgrades/StatsHelper.h"

namespace game {

struct BXmlNode;

// Where the flags stand at each level of the embassy.
class EmbassyHelperConfig {
  public:
    using Placements = std::vector<EntityPlacementConfig>;
    explicit EmbassyHelperConfig(const BXmlNode& node);
    const Placements& PlacementsFor(int32_t level) const;  // those of the highest level up to this one

  private:
    SmallerDictionary<int32_t, Placements> placements;
};

// The embassy shows the coalitions that are in force, each as a flag. The server keeps them: a change is sent at once,
// and its answer brings the flags up to date.
class EmbassyHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    using Flags = std::vector<engine::Ref<EntityController>>;

    void Reset() override { ClearCoalitions(); }
    void OnAddedToSimulation() override;
    void OnLevelUp(bool instantUpgrade) override;
    void UpdateDisplay(bool forceSimulation) override;
    void FillInfoBarDataList(std::vector<InfoBarData>& list, bool includeBonuses, bool simple) override;
    void FillNextLevelDataList(std::vector<InfoBarData>& list) override;

    void SyncCoalitions(const TagCounts& coalitions);  // with their levels; not while a change is on its way
    void AddCoalition(TagEnum coalition, int32_t level);
    void RemoveCoalition(TagEnum coalition);
    void UpdateCoalition(TagEnum coalition, int32_t oldLevel, int32_t newLevel);  // research has finished
    void CreateOrSetCoalitionIfNull(TagEnum coalition, int32_t level);
    bool HasCoalition(TagEnum coalition) const;
    int32_t GetNumActiveCoalitions() const { return static_cast<int32_t>(m_localCoalitions.size()); }
    std::vector<TagEnum> GetActiveCoalitions() const;
    TagCounts GetActiveCoalitionsAndLevels() const;
    int32_t GetMaxActiveCoalitions() const;
    const Flags& GetFlags() const { return m_coalitionFlags; }
    void RefreshFlags();
    void ClearCoalitions();

  private:
    using Coalition = std::pair<TagEnum, int32_t>;
    const Coalition* Find(TagEnum coalition) const;
    void CreateCoalitionFlag(TagEnum coalition);
    void ClearCoalitionFlags();
    static void RefreshWindows();

    std::vector<Coalition> m_localCoalitions;  // with their levels, in the order in which they were formed
    Flags m_coalitionFlags;                    // of those that find a place
};

}  // namespace game
