#pragma once

#include <span>
#include <string>

#include "core/log/DBG.h"

// Sends reports to the remote log collector. Nothing leaves the device while MasterSplunkEnable is off; while
// WriteToSplunk is off, only reports with bypassExperiment do.
namespace game::Util {

inline constexpr size_t REPORTS_PER_POST = 10;
// The first reports of a batch, by way of the game-server layer.
void SplunkLog(std::span<const SplunkData> reports);

// One report at once, without waiting for a reply.
void ForceSplunkLog(const std::string& message, bool bypassExperiment, DBG::LogSeverity severity,
                    DBG::Category category = DBG::System, const SplunkFields& fields = {});

// One severe report, and waits until it has arrived, two seconds at most. Gives the error, if any.
std::string ForceBlockingSplunkLog(const std::string& message, bool bypassExperiment, const SplunkFields& fields = {});

// "2026-01-31T09:05:00.0000000+01:00 " and the report.
std::string WireLine(const SplunkData& report);

}  // namespace game::Util
