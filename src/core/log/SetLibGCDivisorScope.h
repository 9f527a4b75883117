/*
 * Sets a divisor through the application hooks on construction and sets another when the scope
 * ends, also when an exception ends it.
 */
#pragma once

#include <cstdint>

#include "core/ApplicationHooks.h"

namespace game {

// Brackets a memory-heavy step with a memory-collection setting.
class SetLibGCDivisorScope {
  public:
    SetLibGCDivisorScope(int32_t newValue, int32_t restoreValue) : restoreValue(restoreValue) {
        Application().SetLibGCDivisor(newValue);
    }
    SetLibGCDivisorScope(const SetLibGCDivisorScope&) = delete;
    SetLibGCDivisorScope& operator=(const SetLibGCDivisorScope&) = delete;
    ~SetLibGCDivisorScope() {
        // With zero or less, the new value stays in force after the scope.
        if (restoreValue > 0) Application().SetLibGCDivisor(restoreValue);
    }

  private:
    int32_t restoreValue;
};

}  // namespace game
