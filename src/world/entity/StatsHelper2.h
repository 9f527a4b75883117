#pragma once

#include <cstdint>
#include <string>
#include <vector>

#include "config/tags/TagEnum.h"

namespace game {

class JsonValue;

// The stats of one entity: what it stores, its level, its maxima. Persistent amounts are saved with the entity; the
// others are what levels and items add while the game runs. A stat's value is the sum.
class StatsHelper2 {
  public:
    int Get(TagEnum statName) const { return GetPersistent(statName) + GetNonPersistent(statName); }
    int GetPersistent(TagEnum statName) const { return Get(m_persistentStats, statName); }
    int GetNonPersistent(TagEnum statName) const { return Get(m_nonPersistentStats, statName); }

    void Set(TagEnum statName, int amount) { Set(m_persistentStats, statName, amount); }
    void Add(TagEnum statName, int amount) { Add(m_persistentStats, statName, amount); }
    void Update(TagEnum statName, int amount) { Add(statName, amount); }
    void Forget(TagEnum statName);  // a persistent one: it isn't saved any more
    void Remove(TagEnum statName, int amount) { Subtract(m_persistentStats, statName, amount); }
    void SetNonPersistent(TagEnum statName, int amount) { Set(m_nonPersistentStats, statName, amount); }
    void AddNonPersistent(TagEnum statName, int amount) { Add(m_nonPersistentStats, statName, amount); }
    void RemoveNonPersistent(TagEnum statName, int amount) { Subtract(m_nonPersistentStats, statName, amount); }

    // -1 for none.
    int IndexOfPersistent(TagEnum statName) const { return IndexOf(m_persistentStats, statName); }
    int IndexOfNonPersistent(TagEnum statName) const { return IndexOf(m_nonPersistentStats, statName); }
    int GetNumStats() const { return static_cast<int>(m_persistentStats.size() + m_nonPersistentStats.size()); }

    void Reset();
    void ResetNonPersistentStats() { m_nonPersistentStats.clear(); }

    JsonValue GetSaveObject() const;      // the persistent amounts by name
    JsonValue GetFullSaveObject() const;  // both
    void LoadObject(const JsonValue& save);
    void LoadFullObject(const JsonValue& save);
    // Reads only the "MAX_" entries that old saves held among the others.
    void LoadObject_MaxStats(const JsonValue& save);
    static bool IsFullObjectSave(const JsonValue& save);
    std::string GetDebugStatUsageInfo() const { return {}; }

  private:
    struct Stat {
        TagEnum tag;
        int32_t value;
    };
    using Stats = std::vector<Stat>;  // a handful, in the order in which they were first set

    static int IndexOf(const Stats& stats, TagEnum statName);
    static int Get(const Stats& stats, TagEnum statName);
    static void Set(Stats& stats, TagEnum statName, int amount);
    static void Add(Stats& stats, TagEnum statName, int amount);
    static void Subtract(Stats& stats, TagEnum statName, int amount);
    void LoadLayer(Stats& stats, const JsonValue& layer);

    Stats m_persistentStats;
    Stats m_nonPersistentStats;
    std::vector<std::pair<std::string, int32_t>> m_unknownStats;  // of names that are no tags: saved again as they came
};

}  // namespace game
