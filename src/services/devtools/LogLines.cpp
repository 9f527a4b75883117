/*
 * Reads and writes lines of logs: pairs of keys and quoted values, and tables of profile samples.
 * A sample's line can be turned back into a sample, so GetLogOutput and ParseLogOutput have to
 * agree on the mark, the separator and the order of the columns.
 */
#include "services/devtools/LogLines.h"

#include <algorithm>
#include <functional>
#include <utility>

#include "core/text/TextFormat.h"
#include "core/text/TextNumbers.h"

namespace game {

namespace {

// Must match the start of the line in GetLogOutput. Headers and rules have other marks, so they
// aren't read as samples.
constexpr std::string_view SAMPLE_MARK = "[PROFILE:sample]";

// Times of a thousand seconds and more are written with separators.
template <class T>
std::optional<T> ReadColumn(std::string_view column) {
    std::string text(TrimBlanks(column));
    std::erase(text, ',');
    return ParseNumber<T>(text);
}

}  // namespace

// Collects characters until "=" ends a key or a quote ends a value. From a="1" b="x=y" it gets 1
// for a and x=y for b, because "=" has no meaning inside a value. A value without its closing
// quote is left out.
SmallerDictionary<std::string, std::string> SplunkKeyValueDataParser::Parse(std::string_view line) {
    SmallerDictionary<std::string, std::string> values;
    std::string key, text;
    bool isValue = false;
    for (size_t i = 0; i < line.size(); ++i) {
        if (line[i] == ' ') continue;
        if (!isValue && line[i] == '=') {
            key = std::exchange(text, {});
            isValue = true;
            ++i;  // the opening quote
        } else if (isValue && line[i] == '"') {
            values.Set(key, std::exchange(text, {}));
            isValue = false;
        } else {
            text += line[i];
        }
    }
    return values;
}

PrintProfileSample::PrintProfileSample(std::string itsName, double start) : name(std::move(itsName)), startTime(start) {
    // Numbers start at 1 and are used up only by new samples. A sample read from a log brings its
    // own.
    static int32_t s_nextId = 1;
    id = s_nextId++;
}

PrintProfileSample::PrintProfileSample(std::string itsName, int32_t itsId, double start, double end)
    : name(std::move(itsName)), id(itsId), startTime(start), endTime(end) {}

std::string PrintProfileSample::GetLogHeader() {
    return "[PROFILE:header] Name                          | Duration | Start |   End |  ID";
}

std::string PrintProfileSample::GetLogOutput() const {
    return TextFormat::Format("[PROFILE:sample] {0,-30}|  {1,6:N3}  |{2,6:N3} |{3,6:N3} |{4,4}", name, Duration(),
                              startTime, endTime, id);
}

std::optional<PrintProfileSample> PrintProfileSample::ParseLogOutput(std::string_view line) {
    const size_t mark = line.find(SAMPLE_MARK);
    if (mark == line.npos) return std::nullopt;
    line.remove_prefix(mark + SAMPLE_MARK.size());
    std::vector<std::string_view> columns;
    // Cuts at each separator and keeps empty columns. After the last one, end is npos: nothing
    // more is removed and the loop stops.
    for (size_t end = 0; end != line.npos; line.remove_prefix(end == line.npos ? 0 : end + 1)) {
        end = line.find('|');
        columns.push_back(line.substr(0, end));
    }
    // The second column, the duration, isn't read, as start and end are enough to build the
    // sample. A name with a separator in it gives too many columns and is refused.
    if (columns.size() != 5) return std::nullopt;
    const auto start = ReadColumn<double>(columns[2]), end = ReadColumn<double>(columns[3]);
    const auto id = ReadColumn<int32_t>(columns[4]);
    if (!start || !end || !id) return std::nullopt;
    return PrintProfileSample(std::string(TrimBlanks(columns[0])), *id, *start, *end);
}

// Takes a copy to sort, the longest duration first. Samples of equal duration keep their order.
std::string PrintProfileLog(std::vector<PrintProfileSample> samples) {
    std::ranges::stable_sort(samples, std::greater(), &PrintProfileSample::Duration);
    // The mark's 10 characters and 69 dashes make 79, the width of a sample's line when its values
    // fit their columns.
    const std::string rule = "[PROFILE] " + std::string(69, '-') + "\n";
    std::string log = "[PROFILE] Profile Log\n" + rule + PrintProfileSample::GetLogHeader() + "\n" + rule;
    for (const PrintProfileSample& sample : samples) log += sample.GetLogOutput() + "\n";
    return log + rule;
}

}  // namespace game
