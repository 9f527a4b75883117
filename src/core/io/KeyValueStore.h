#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "core/io/JsonValue.h"

namespace game {

// Numbers by name. The value of a key is the sum of a persistent part, which is saved, and of one that is not.
class KeyValueStore {
  public:
    double GetValue(std::string_view key) const { return GetPersistentValue(key) + GetNonPersistentValue(key); }
    double GetPersistentValue(std::string_view key) const { return Read(m_persistentValues, key); }
    double GetNonPersistentValue(std::string_view key) const { return Read(m_nonPersistentValues, key); }
    void SetValue(std::string_view key, double amount, bool persistent) { Entry(key, persistent) = amount; }
    void SetPersistentValue(std::string_view key, double amount) { SetValue(key, amount, true); }
    void SetNonPersistentValue(std::string_view key, double amount) { SetValue(key, amount, false); }
    void UpdateValue(std::string_view key, double delta, bool persistent) { Entry(key, persistent) += delta; }
    void UpdatePersistentValue(std::string_view key, double delta) { UpdateValue(key, delta, true); }
    void UpdateNonPersistentValue(std::string_view key, double delta) { UpdateValue(key, delta, false); }
    bool HasKey(std::string_view key) const {
        return m_persistentValues.ContainsKey(key) || m_nonPersistentValues.ContainsKey(key);
    }
    std::vector<std::string> GetKeys(bool persistent) const;
    void Reset();  // persistent values become 0, their keys stay

    std::string GetString() const;  // one line for each key
    JsonValue GetSaveObject() const;
    // False at the first entry that is no key with a number; those before it count.
    bool LoadObject(const JsonValue& node);

  private:
    using Values = SmallerDictionary<std::string, double>;
    static double Read(const Values& values, std::string_view key) {
        const double* value = values.Find(key);
        return value ? *value : 0;
    }
    double& Entry(std::string_view key, bool persistent) {
        return (persistent ? m_persistentValues : m_nonPersistentValues).GetOrAdd(std::string(key));
    }

    Values m_persistentValues, m_nonPersistentValues;
};

}  // namespace game
