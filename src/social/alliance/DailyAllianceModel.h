#pragma once

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The daily invitation into an alliance, with the crowns that joining by it gives.
struct DailyAllianceModel {
    PENDING("alliances: the daily invitation and the daily report");
    void Load(const JsonValue&, bool /*isFirstSync*/) {}
    void DisplayReceiveCrownMessage() const {}
};

struct AllianceDailyReportModel {
    void Load(const JsonValue&, bool /*isFirstSync*/) {}
};

}  // namespace game
