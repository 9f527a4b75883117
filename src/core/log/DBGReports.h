#pragma once

#include "core/log/DBG.h"

// DBG's state for the log collector: the batch of reports and the recent events that errors are sent with.
namespace game::DBGReports {

void AddToBatch(std::string_view message, DBG::LogSeverity severity, DBG::Category category,
                const SplunkFields& fields);
std::string FieldsText(const SplunkFields& fields);  // ' key="value"' each
void Reset();

}  // namespace game::DBGReports
