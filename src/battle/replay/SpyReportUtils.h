#pragma once

#include <cstdint>
#include <string>

#include "battle/replay/SpyData.h"
#include "config/tags/TagEnum.h"

namespace engine {
class Button;
}

namespace game {

struct WorldWarDotData;

// Permission to spy in a war, and refreshing of reports. A player spies only on the enemy of the same rank; every
// ally may then read the report.
class SpyReportUtils {
  public:
    static inline bool ShouldRequestNewSpyData = true;  // the war sets it when its day changes

    static void OnSpyClicked(const WorldWarDotData& target);
    static void SpyOnPlayer(int32_t warId, const WorldWarDotData& target, bool isViewingOnly);
    static void WorldWarSpy(int32_t warId, const WorldWarDotData& target);
    static void UpdateSpyButton(const WorldWarDotData* target, engine::Button& button);
    static void ShowReadOnlyView(const std::string& playerName, const SpyData& report, TagEnum source);

    static bool HasSpyTech();
    static int32_t GetSpyTechLevel();

    // --- for progress bars
    static int32_t GetCompletedBooks(const std::set<std::string>& techs);
    static int32_t GetCompletedMasterySkillLevels(const SmallerDictionary<int32_t, int32_t>& skills);
    static std::pair<int32_t, int32_t> GetLibraryProgress(const std::set<std::string>& techs);  // done, and all
    static int32_t GetMaxMasterySkillLevels();
    static int32_t GetTotalNumArtifactExhibits();

  private:
    static void UpdateLastSpyLevel();
    static void OnWarReloaded(int32_t targetId, bool hasSpied);

    static inline int32_t m_lastSpyLevel = 0;
};

}  // namespace game
