/*
 * Lists, resets, saves and loads two tables of named numbers. A saved store is a list of maps with
 * type and quantity, made from the persistent table alone, and LoadObject sets values in the same
 * table from such a list.
 */
#include "core/io/KeyValueStore.h"

#include <fmt/format.h>

#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"

namespace game {

std::vector<std::string> KeyValueStore::GetKeys(bool persistent) const {
    std::vector<std::string> keys;
    for (const auto& key : (persistent ? m_persistentValues : m_nonPersistentValues).Keys()) keys.push_back(key);
    return keys;
}

void KeyValueStore::Reset() {
    for (double& value : m_persistentValues.Values()) value = 0;
}

std::string KeyValueStore::GetString() const {
    std::string text;
    const auto append = [&](const std::string& key) {
        text += fmt::format("{}: {}\n", key, NumberToText(GetValue(key)));
    };
    for (const auto& key : m_persistentValues.Keys()) append(key);
    // Keys in both tables had their line above, with the sum: 5 persistent and 2 not give 7.
    for (const auto& key : m_nonPersistentValues.Keys()) {
        if (!m_persistentValues.ContainsKey(key)) append(key);
    }
    return text;
}

JsonValue KeyValueStore::GetSaveObject() const {
    JsonValue result = JsonValue::MakeList();
    for (const auto& [key, value] : m_persistentValues) {
        // The number is written as text, which To<double> reads back on loading.
        result.Append(JsonValue::MakeMap({{"type", key}, {"quantity", NumberToText(value)}}));
    }
    return result;
}

// A node that is no list has no items, so it loads nothing and succeeds. Keys not in it keep their
// values.
bool KeyValueStore::LoadObject(const JsonValue& node) {
    for (const JsonValue& entry : node.Items()) {
        const std::string* key = entry["type"].AsText();
        const auto quantity = entry["quantity"].To<double>();
        if (!key || !quantity) {
            DBG::Log("A stored value without a key or a number", DBG::ERROR, DBG::Player);
            return false;
        }
        SetPersistentValue(*key, *quantity);
    }
    return true;
}

}  // namespace game
