#pragma once

#include <array>
#include <cstdint>
#include <map>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class EntityController;
class JsonValue;

// The state of a battle at every step, kept as the list of what has changed. Two runs of a battle are the same when their
// traces are; otherwise the first differing change names the step, the entity and the field.
class BattleTrace {
  public:
    void AddDraw(uint32_t bits);
    void RecordStep(int32_t step);

    uint64_t Hash() const;  // of all steps
    int32_t LastStep() const { return m_lastStep; }
    // Empty when the other run is the same; else one sentence.
    std::string FindDifference(const BattleTrace& other) const;

    JsonValue GetSaveObject() const;
    bool LoadObject(const JsonValue& save);

  private:
    static constexpr size_t FIELDS = 6;
    static constexpr int32_t WHOLE_BATTLE = -1;  // in place of a battle id
    using Values = std::array<int32_t, FIELDS>;
    struct Change {
        int32_t step, battleId, field, value;
        TagEnum kind;
        bool operator==(const Change&) const = default;
    };

    void Record(int32_t battleId, TagEnum kind, const Values& values);
    static std::string Describe(const Change& change);

    std::vector<Change> m_changes;
    std::map<int32_t, Values> m_values;  // as last recorded, by battle id
    uint32_t m_draws = 0;                // a hash of all draws so far
    int32_t m_lastStep = -1;
};

}  // namespace game
