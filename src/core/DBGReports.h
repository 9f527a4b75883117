#pragma once

#include "core/DBG.h"

// What DBG keeps for the log collector: the batch of reports and the recent events that errors are sent with.
namespace game::DBGReports {

void AddToBatch(SplunkData report);
std::string FieldsText(const SplunkFields& fields);  // ' key="value"' each
void Reset();

}  // namespace game::DBGReports
