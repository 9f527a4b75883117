/*
 * Holds the parts of the JSON conversion that don't depend on the target type. The templates of
 * the header read text through ReadJsonOrLog and report a value of the wrong kind through the two
 * other detail functions. The Util functions log a failure and give something empty, while the
 * RVGUtil functions drop the error text and return no value, so that the caller decides. Both rest
 * on the same ReadJson and WriteJson.
 */
#include "core/io/UtilJson.h"

#include <fmt/format.h>

#include "config/tags/Tag.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"

namespace game {

namespace {

// The line with a player has one more argument in front, so its placeholders are numbered one
// higher.
void LogJsonReadError(const char* type, size_t length, std::string_view error, std::optional<int64_t> playerId) {
    if (playerId) {
        DBG::Log("JsonDeserialize Exception parsing player {0} ({1}): '{2} bytes'\n{3}", DBG::ERROR, DBG::Main,
                 *playerId, type, length, error);
    } else {
        DBG::Log("JsonDeserialize Exception parsing ({0}): '{1} bytes'\n{2}", DBG::ERROR, DBG::Main, type, length,
                 error);
    }
}

}  // namespace

// After false the caller must not use the value; DeserializeJson returns a default instead.
bool detail::ReadJsonOrLog(std::string_view text, const char* type, std::optional<int64_t> playerId, JsonValue& value) {
    std::string error;
    if (ReadJson(text, value, error)) return true;
    LogJsonReadError(type, text.size(), error, playerId);
    return false;
}

// For text that is valid JSON of the wrong shape, such as a list where a record was wanted.
void detail::LogJsonMisfit(const JsonValue& value, const char* type, size_t length, std::optional<int64_t> playerId) {
    LogJsonReadError(type, length, fmt::format("A {} doesn't fit.", value.KindName()), playerId);
}

void detail::LogJsonCoercion(const JsonValue& value, const char* type) {
    DBG::Log("JsonSerialize Exception coercing ({0} to {1}): {2}", DBG::ERROR, DBG::Main, value.KindName(), type,
             "The value doesn't fit.");
}

namespace Util {

std::string JsonSerialize(const JsonValue& value, int32_t maxDepth) {
    std::string text, error;
    // No JSON text is empty, even an empty string is written as two quotes, so an empty result
    // can't be mistaken for a value.
    if (WriteJson(value, maxDepth, text, error)) return text;
    DBG::Log("JsonSerialize Exception parsing ({0}): {1}", DBG::ERROR, DBG::Main, value.KindName(), error);
    return {};
}

std::string GetSerializedTagName(TagEnum tag) {
    std::string name(Tag::GetStringFromTag(tag));
    // An empty name would become an empty key in the map, and a second such tag would fall on the
    // same key.
    if (name.empty()) ThrowArgumentNull("key");
    return name;
}

JsonValue Convert2FastSerializableList(std::span<const TagEnum> tags) {
    JsonValue names = JsonValue::MakeList();
    for (const TagEnum tag : tags) names.Append(Tag::GetStringFromTag(tag));
    return names;
}

}  // namespace Util

namespace RVGUtil {

std::optional<std::string> ConvertJSONObjectToJSONString(const JsonValue& value) {
    std::string text, error;
    return WriteJson(value, JSON_WRITE_DEPTH, text, error) ? std::optional(std::move(text)) : std::nullopt;
}

std::optional<JsonValue> ConvertJSONStringToJSONObject(std::string_view text) {
    JsonValue value;
    std::string error;
    return ReadJson(text, value, error) ? std::optional(std::move(value)) : std::nullopt;
}

std::optional<std::vector<uint8_t>> ConvertJSONObjectToByteArray(const JsonValue& value) {
    const auto text = ConvertJSONObjectToJSONString(value);
    return text ? std::optional(std::vector<uint8_t>(text->begin(), text->end())) : std::nullopt;
}

// The bytes are viewed as text without a copy and needn't end with a NUL.
std::optional<JsonValue> ConvertByteArrayToJSONObject(std::span<const uint8_t> bytes) {
    return ConvertJSONStringToJSONObject({reinterpret_cast<const char*>(bytes.data()), bytes.size()});
}

}  // namespace RVGUtil

}  // namespace game
