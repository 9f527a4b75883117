#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "core/collections/SmallerDictionary.h"

// Reads and writes lines of logs, for tools.
namespace game {

// Turns key="value" text, as the log collector stores it, back into a map. Blanks are dropped, also inside values.
struct SplunkKeyValueDataParser {
    static SmallerDictionary<std::string, std::string> Parse(std::string_view line);
};

// How long a step has taken.
struct PrintProfileSample {
    std::string name;
    int32_t id = 0;
    double startTime = 0, endTime = 0;  // seconds; the end is 0 while it runs

    PrintProfileSample(std::string itsName, double start);  // with the next id
    PrintProfileSample(std::string itsName, int32_t itsId, double start, double end);

    bool IsFinished() const { return endTime > 0; }
    double Duration() const { return IsFinished() ? endTime - startTime : 0; }
    void Finish(double time) { endTime = time; }

    static std::string GetLogHeader();
    std::string GetLogOutput() const;
    static std::optional<PrintProfileSample> ParseLogOutput(std::string_view line);
};

std::string PrintProfileLog(std::vector<PrintProfileSample> samples);  // the longest first

}  // namespace game
