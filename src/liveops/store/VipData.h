#pragma once

#include <cstdint>
#include <string>
#include <utility>

#include "core/io/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The player's standing as a valued customer.
struct VipData {
    PENDING("the store for valued customers; until then its record is kept as it came");
    void LoadObject(JsonValue record) { m_record = std::move(record); }
    static void Update() {}
    static void OnAgeUp() {}  // its store goes on to the offers of the new age
    static std::string GetCrownPurchaseVipTooltipText() { return {}; }  // the points that each package of crowns brings
    static bool HasSeenVipStoreSinceLastRefresh() { return true; }

  private:
    JsonValue m_record;
};

}  // namespace game
