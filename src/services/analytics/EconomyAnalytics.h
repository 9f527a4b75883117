#pragma once

#include "services/analytics/Analytics.h"

namespace game {

class OmniataCall;

// What the records of earnings and expenses have in common, whoever sends them.
void FillEarnRecord(OmniataCall& call, const EarnRecord& record);
void FillSpendRecord(OmniataCall& call, const SpendRecord& record);

}  // namespace game
