/*
 * Describes artifacts and reports what happens to them in the museum. An ArtifactRecord carries
 * the state of one artifact into a report, and most public methods only choose the action's name
 * before they hand over to a private Send. Raising a quality or a modifier takes the value from
 * before the change instead, and the new one is derived from it.
 */
#pragma once

#include <array>
#include <cstdint>
#include <string_view>

#include "services/analytics/AnalyticsEvent.h"

namespace game {

// What the museum's records tell of an artifact.
struct ArtifactRecord {
    struct Modifier {
        int32_t id = 0, level = 0;
    };
    int32_t locId = 0, id = 0;
    // Goes in front of the id to form the artifact's "unique_id".
    int64_t creationTime = 0;  // seconds
    int32_t quality = 0;       // from 0 on
    int32_t rerollIndex = 0;
    // The place matters: it gives the number in "mod1_id" to "mod5_id" and the quality from which
    // the level counts. An unfilled place reports zeros.
    std::array<Modifier, 5> modifiers;
};

class MuseumActionEvent : public AnalyticsEventOf<"om_museum_action"> {
  public:
    // The quality within the record is not read here, so it makes no difference whether the record
    // already has the new one.
    void UpgradeQuality(const ArtifactRecord& artifact, int32_t qualityBefore);
    void CancelUpgrade(const ArtifactRecord& artifact) { Send("cancel_quality", artifact); }
    void BreakDown(const ArtifactRecord& artifact, bool multiple) { Send("break_down", artifact, multiple); }
    void Create(const ArtifactRecord& artifact, bool multiple) { Send("create", artifact, multiple); }
    void Reroll(const ArtifactRecord& artifact) { Send("reroll", artifact); }
    void Feed(const ArtifactRecord& artifact, bool multiple) { Send("feed", artifact, multiple); }
    // Before the records of the single artifacts.
    void BreakDownMultiple(int32_t quantity) { Send("break_down_multiple", quantity); }
    void CreateMultiple(int32_t quantity) { Send("create_multiple", quantity); }
    void FeedMultiple(int32_t quantity) { Send("feed_multiple", quantity); }

  private:
    void Send(std::string_view action, const ArtifactRecord& artifact, bool multiple = false);
    void Send(std::string_view action, int32_t quantity);
};

// An artifact is put on display, or taken off.
class MuseumEquipEvent : public AnalyticsEventOf<"om_museum_equip"> {
  public:
    void Equip(const ArtifactRecord& artifact) { Send("equip", artifact); }
    void Unequip(const ArtifactRecord& artifact) { Send("unequip", artifact); }

  private:
    void Send(std::string_view action, const ArtifactRecord& artifact);
};

class MuseumModifierEvent : public AnalyticsEventOf<"om_museum_modifier_action"> {
  public:
    void LevelModifier(const ArtifactRecord& artifact, int32_t modifierId, int32_t levelBefore);
};

}  // namespace game
