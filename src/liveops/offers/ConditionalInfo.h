#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "engine/Pending.h"
#include "liveops/offers/ConditionalID.h"

namespace game {

class JsonValue;

// One thing that a conditional sale waits for.
struct ConditionalData {
    ConditionalID target = ConditionalID::None;
    std::string extraData;  // what it is about: a sale, a package, a stat
    int32_t currentFrequency = 0;
    std::string currentPackageId;  // of the sale that holds the watched package
    int32_t extraThreshold = -1;   // of a condition that compares
};

// How far the player has come toward one conditional sale.
class ConditionalInfo {
  public:
    using Map = SmallerDictionary<std::string, ConditionalInfo>;  // by the sale's hash

    ConditionalInfo();  // its time begins now

    std::vector<ConditionalData>& GetTargets() { return targets; }
    double GetLastTime() const { return static_cast<double>(m_lastTime) / 1000; }  // seconds since 1970
    void UpdateFulfillSessionAmount();  // a session counts once some target has begun

    PENDING("conditional sales: what the server asks of each, and how the player's deeds count toward that");
    bool ContainsCondition(ConditionalID, std::string_view /*extraData*/) const { return false; }
    bool ContainsCondition(ConditionalID) const { return false; }
    void Update(ConditionalID, int32_t /*amount*/, std::string_view /*extraData*/) {}
    void Update(ConditionalID, int32_t /*comparisonValue*/) {}
    void InitAdditionalData() {}
    void InitMinCrownThreshold() {}
    bool HasMetConditionals() const { return false; }

    static JsonValue GetSaveObject(const Map& infos);  // a list
    // A damaged record is logged and left out: its sale is waited for anew.
    static void LoadObject(Map& infos, const JsonValue& save);

    int32_t currentFullfillSessionAmount = 0;

  private:
    JsonValue GetSaveObject(const std::string& hash) const;
    bool LoadObject(const JsonValue& save);

    std::vector<ConditionalData> targets;
    int64_t m_lastTime;  // milliseconds since 1970
};

}  // namespace game
