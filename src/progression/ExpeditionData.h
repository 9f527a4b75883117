/*
 * Takes over the expedition record whole and stores it without reading it; a later LoadData
 * replaces the earlier record.
 */
#pragma once

#include <utility>

#include "core/JsonValue.h"
#include "engine/Pending.h"

namespace game {

// The port's expeditions.
class ExpeditionData {
  public:
    PENDING("expeditions: until then their record is kept as it came");
    void LoadData(JsonValue record) { m_record = std::move(record); }

  private:
    JsonValue m_record;
};

}  // namespace game
