#pragma once

#include <string>
#include <string_view>

#include "core/collections/SmallerDictionary.h"

namespace game {

class JsonValue;

// The player's named text attributes: age, alliance, nation, the running guided sequence, a few times.
class SimpleAttribs {
  public:
    SmallerDictionary<std::string, std::string> attribs;

    bool Has(std::string_view key) const { return attribs.ContainsKey(key); }
    std::string_view Get(std::string_view key) const;  // empty when missing
    double GetNumber(std::string_view key) const;      // 0 when missing or no number
    void Set(std::string_view key, std::string_view value);
    void SetNumber(std::string_view key, double value);
    void Remove(std::string_view key) { attribs.Remove(key); }

    JsonValue GetSaveData() const;
    void LoadData(const JsonValue& save);  // keeps attributes that the save doesn't have
};

}  // namespace game
