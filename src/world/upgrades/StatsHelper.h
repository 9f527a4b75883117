#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"

namespace game {

using TagCounts = SmallerDictionary<TagEnum, int32_t>;

// A player's stats: resources, counters, levels, bonuses. The persistent part of each is the player's own and is saved;
// the other part is what the city, the nation and boosts add while the game runs. A stat's value is the sum.
class StatsHelper {
  public:
    int32_t Get(TagEnum stat) const;
    int32_t GetPersistent(TagEnum stat) const { return Read(m_persistentStats, stat); }
    int32_t GetNonPersistent(TagEnum stat) const { return Read(m_nonPersistentStats, stat); }
    int32_t GetNumStats() const { return m_persistentStats.Count() + m_nonPersistentStats.Count(); }

    void Set(TagEnum stat, int32_t amount);
    void Add(TagEnum stat, int32_t amount);     // amounts below 1 change nothing
    void Remove(TagEnum stat, int32_t amount);  // the same
    void Update(TagEnum stat, int32_t amount);  // the whole value and the amount become the persistent part
    void SetNonPersistent(TagEnum stat, int32_t amount);
    void AddNonPersistent(TagEnum stat, int32_t amount);
    void RemoveNonPersistent(TagEnum stat, int32_t amount);
    void ClearNonPersistentStat(TagEnum stat) { SetNonPersistent(stat, 0); }
    void RemoveFtueStat(TagEnum stat);
    void Reset();
    void ResetNonPersistentStats() { m_nonPersistentStats.Clear(); }

    JsonValue GetSaveObject() const;      // persistent parts by name, without zeros
    JsonValue GetFullSaveObject() const;  // both parts, as replays keep them
    static bool IsFullObjectSave(const JsonValue& save) { return save.Has("m_nonPersistentStats"); }
    // These overwrite the stats that the record has. They return false at the first damaged entry; those before it have
    // been read.
    bool LoadObject(const JsonValue& save);
    bool LoadFullObject(const JsonValue& save);
    bool LoadObject_MaxStats(const JsonValue& save);  // only the "MAX_" entries that old saves held among the others

    std::string GetDebugStatUsageInfo() const;
    TagCounts DebugGetAllStats() const { return {}; }

  private:
    using Setter = void (StatsHelper::*)(TagEnum, int32_t);

    static int32_t Read(const TagCounts& stats, TagEnum stat);
    void CreateIfNull(TagEnum stat);
    bool LoadEntry(const std::string& name, const JsonValue& value, Setter set);
    bool LoadLayer(const JsonValue& layer, Setter set);

    TagCounts m_persistentStats, m_nonPersistentStats;
    JsonValue m_unknownStats;  // of names that are no tags in this version: saved again as they came
};

}  // namespace game
