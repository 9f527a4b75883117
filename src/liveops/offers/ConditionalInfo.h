#pragma once

#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"
#include "liveops/offers/ConditionalID.h"

namespace game {

class JsonValue;

// One thing that a conditional sale waits for.
struct ConditionalData {
    ConditionalID target = ConditionalID::None;
    std::string extraData;  // what it is about: a sale, a package, a stat
    int32_t currentFrequency = 0, targetFrequency = 0;
    std::string currentPackageId;  // of the sale that holds the watched package
    int32_t extraThreshold = -1;   // of a condition that compares
};

// The player's progress toward one conditional sale. The conditions must be met within a window, which is measured in
// time or in sessions with progress. The first report after its end resets the progress and starts a new window.
class ConditionalInfo {
  public:
    using Map = SmallerDictionary<std::string, ConditionalInfo>;  // by the sale's hash

    ConditionalInfo();  // its time begins now

    std::vector<ConditionalData>& GetTargets() { return targets; }
    double GetLastTime() const { return static_cast<double>(m_lastTime) / 1000; }  // seconds since 1970
    void UpdateFulfillSessionAmount();  // a session counts once some target has begun

    // Reads the conditions from the server's record and keeps the progress. Returns false if the record is invalid.
    bool SetFromServer(const JsonValue& sale);
    bool ContainsCondition(ConditionalID condition, std::string_view extraData) const;
    bool ContainsCondition(ConditionalID condition) const;  // for conditions that compare a value
    void Update(ConditionalID condition, int32_t amount, std::string_view extraData);
    void Update(ConditionalID condition, int32_t comparisonValue);
    void InitAdditionalData();     // checks which of the watched sales exist now
    void InitMinCrownThreshold();  // checks the player's current crowns
    bool HasMetConditionals() const;

    static JsonValue GetSaveObject(const Map& infos);  // a list
    // A damaged record is logged and left out: its sale is waited for anew.
    static void LoadObject(Map& infos, const JsonValue& save);

    int32_t currentFullfillSessionAmount = 0;
    int32_t fulfillDuration = 0;            // seconds
    int32_t fulfillSessionTotalAmount = 0;  // from 1 on the window counts sessions

  private:
    ConditionalData* FindTarget(ConditionalID condition, const std::string& extraData);
    bool IsWindowOver(double now) const;
    void BeginNewWindowIfOver(ConditionalID condition);
    void RestartTime();
    JsonValue GetSaveObject(const std::string& hash) const;
    bool LoadObject(const JsonValue& save);

    std::vector<ConditionalData> targets;
    int64_t m_lastTime;      // milliseconds since 1970
    bool m_isFiled = false;  // set once the server has sent the conditions, which aren't saved
};

}  // namespace game
