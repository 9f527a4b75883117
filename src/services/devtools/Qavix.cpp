/*
 * Converts test case records to and from JSON and implements a byte stream in memory. Reading goes
 * from the list down through the cases to their parameters, and one unreadable record makes the
 * whole list fail; writing takes the same path. The stream keeps a buffer, a length and a
 * position. After construction only Expand enlarges the buffer, and the bytes behind the length
 * stay zero.
 */
#include "services/devtools/Qavix.h"

#include <algorithm>
#include <cstring>
#include <limits>
#include <utility>

#include "core/io/UtilJson.h"
#include "core/log/Errors.h"

namespace game {

namespace {

constexpr int32_t FIRST_STREAM_CAPACITY = 256;

// Null passes and leaves the text alone, so a null fieldRequired keeps its default "true". Any
// other value that isn't text, such as a number, fails.
bool ReadText(const JsonValue& value, std::string& text) {
    if (value.IsText()) text = *value.AsText();
    return value.IsNull() || value.IsText();
}

// Stops at the first bad item, which stays half read at the end of the vector, so the caller must
// drop the records on false.
template <class T>
bool ReadRecords(const JsonValue& list, std::vector<T>& records) {
    if (!list.IsNull() && !list.IsList()) return false;
    for (const JsonValue& item : list.Items())
        if (!records.emplace_back().FromJson(item)) return false;
    return true;
}

template <class T>
JsonValue WriteRecords(const std::vector<T>& records) {
    JsonValue list = JsonValue::MakeList();
    for (const T& record : records) list.Append(record.ToJson());
    return list;
}

}  // namespace

bool TestCaseParamSpec::FromJson(const JsonValue& json) {
    fieldId = json["fieldId"].ToInt(-1);
    fieldType = json["fieldType"].ToInt(-1);
    return json.IsMap() && ReadText(json["fieldName"], fieldName) && ReadText(json["fieldDesc"], fieldDesc) &&
           ReadText(json["fieldDefault"], fieldDefault) && ReadText(json["fieldRequired"], fieldRequired);
}

JsonValue TestCaseParamSpec::ToJson() const {
    return JsonValue::MakeMap({{"fieldId", fieldId},
                               {"fieldType", fieldType},
                               {"fieldName", fieldName},
                               {"fieldDesc", fieldDesc},
                               {"fieldDefault", fieldDefault},
                               {"fieldRequired", fieldRequired}});
}

// Tags and parameters are appended, not replaced, so the record has to be a fresh one.
bool TestCaseSpec::FromJson(const JsonValue& json) {
    id = json["id"].ToLong();
    for (const JsonValue& tag : json["tags"].Items()) tags.push_back(tag.ToText());
    return json.IsMap() && ReadText(json["name"], name) && ReadText(json["desc"], desc) &&
           ReadRecords(json["_params"], params);
}

JsonValue TestCaseSpec::ToJson() const {
    JsonValue tagList = JsonValue::MakeList();
    for (const std::string& tag : tags) tagList.Append(tag);
    return JsonValue::MakeMap(
        {{"id", id}, {"name", name}, {"desc", desc}, {"tags", std::move(tagList)}, {"_params", WriteRecords(params)}});
}

std::optional<TestCaseListSpec> TestCaseListSpec::FromJson(std::string_view text) {
    JsonValue json;
    std::string error;
    TestCaseListSpec list;
    if (!ReadJson(text, json, error) || !json.IsMap() || !ReadRecords(json["TestCases"], list.TestCases))
        return std::nullopt;
    return list;
}

std::string TestCaseListSpec::ToJsonString() const {
    return Util::JsonSerialize(JsonValue::MakeMap({{"TestCases", WriteRecords(TestCases)}}));
}

// --- the stream

QavixMemoryStream::QavixMemoryStream(int32_t capacity) {
    if (capacity < 0) ThrowArgumentOutOfRange("capacity");
    m_buffer.resize(static_cast<size_t>(capacity));
}

// The given bytes count as content from the start: the length equals the capacity, and as the
// stream can't expand, that is also its limit.
QavixMemoryStream::QavixMemoryStream(std::vector<uint8_t> bytes, bool isWritable)
    : m_buffer(std::move(bytes)), m_isWritable(isWritable), m_isExpandable(false) {
    m_length = Capacity();
}

int64_t QavixMemoryStream::Seek(int64_t offset, SeekOrigin origin) {
    constexpr int64_t LONGEST = std::numeric_limits<int32_t>::max();
    const int32_t start = origin == SeekOrigin::Begin ? 0 : origin == SeekOrigin::Current ? m_position : m_length;
    // Compared by subtraction, so that a huge offset can't overflow: from position 10, the largest
    // offset allowed is 2147483637.
    if (offset > LONGEST - start)
        throw ArgumentOutOfRangeError("offset", "Offset out of range. " + std::to_string(offset));
    if (offset < -start) throw InvalidOperationError("Attempted to seek before start of MemoryStream.");
    m_position = static_cast<int32_t>(start + offset);
    return m_position;
}

void QavixMemoryStream::SetLength(int64_t length) {
    if (!m_isWritable) throw NotSupportedError("Cannot write to this MemoryStream");
    if (length < 0) ThrowArgumentOutOfRange("length");
    Expand(length);
    const auto newLength = static_cast<int32_t>(length);
    // Cut bytes are cleared, so that growing again shows zeros: going from length 10 to 4 clears
    // bytes 4 to 9.
    if (newLength < m_length) std::fill(m_buffer.begin() + newLength, m_buffer.begin() + m_length, uint8_t{0});
    m_length = newLength;
    m_position = std::min(m_position, m_length);
}

int32_t QavixMemoryStream::Read(uint8_t* bytes, int32_t count) {
    if (count < 0) ThrowArgumentOutOfRange("count");
    // Behind the end the difference is negative and becomes 0: with length 10, position 12 reads
    // nothing, and position 7 with a count of 5 reads 3.
    const int32_t read = std::clamp(m_length - m_position, 0, count);
    if (read > 0) std::memcpy(bytes, m_buffer.data() + m_position, static_cast<size_t>(read));
    m_position += read;
    return read;
}

int32_t QavixMemoryStream::ReadByte() {
    uint8_t byte = 0;
    return Read(&byte, 1) == 1 ? byte : -1;
}

void QavixMemoryStream::Write(const uint8_t* bytes, int32_t count) {
    if (!m_isWritable) throw NotSupportedError("Cannot write to this stream.");
    if (count < 0) ThrowArgumentOutOfRange("count");
    if (count == 0) return;
    Expand(int64_t{m_position} + count);
    std::memcpy(m_buffer.data() + m_position, bytes, static_cast<size_t>(count));
    m_position += count;
    // A write behind the end takes in the gap, whose bytes are already zero.
    m_length = std::max(m_length, m_position);
}

void QavixMemoryStream::Expand(int64_t size) {
    if (size <= Capacity()) return;
    if (!m_isExpandable) throw NotSupportedError("Expanding this MemoryStream is not supported");
    if (size > std::numeric_limits<int32_t>::max()) ThrowArgumentOutOfRange("size");
    // Doubling keeps reallocations rare over many small writes. An empty buffer that needs 10
    // bytes gets 256, one of 256 that needs 300 gets 512, and one of 256 that needs 1000 gets
    // 1000.
    const int64_t twice = std::min<int64_t>(int64_t{Capacity()} * 2, std::numeric_limits<int32_t>::max());
    m_buffer.resize(static_cast<size_t>(std::max({size, twice, int64_t{FIRST_STREAM_CAPACITY}})));
}

}  // namespace game
