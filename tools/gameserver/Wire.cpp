#include "Wire.h"

#include <optional>

#include "Limits.h"
#include "core/io/JsonText.h"
#include "core/io/UtilCompression.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

namespace ContentType = game::ContentType;

constexpr size_t LEAST_PACKED_ANSWER = 16384;

// A parsed value takes many times the memory of its text, so the text is measured first.
bool IsWithinLimits(std::string_view json) {
    size_t values = 0;
    int depth = 0;
    bool isInText = false;
    for (size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (c == '"') isInText = !isInText;
        if (c == '\\') ++i;
        if (isInText) continue;
        if (c == ']' || c == '}') --depth;
        if ((c == '[' || c == '{') && ++depth > Limits::JSON_DEPTH) return false;
        if ((c == '[' || c == '{' || c == ',') && ++values > Limits::JSON_VALUES) return false;
    }
    return true;
}

bool ReadLimitedJson(std::string_view text, JsonValue& value) {
    std::string error;
    return IsWithinLimits(text) && game::ReadJson(text, value, error);
}

}  // namespace

std::optional<std::string> UnpackBody(std::string_view contentType, const std::string& body, size_t mostBytes) {
    if (contentType.starts_with(ContentType::JSON)) return ContentType::Unpack(contentType, body, mostBytes);
    if (contentType.starts_with("application/json")) return body;
    constexpr std::string_view FIELD = "data=";
    return body.starts_with(FIELD) ? UnescapeUrl(std::string_view(body).substr(FIELD.size())) : std::string();
}

bool ReadBody(const std::string& text, JsonValue& value) {
    return text.empty() || ReadLimitedJson(text, value);
}

HttpAnswer AnswerJson(std::string text) {
    if (text.size() < LEAST_PACKED_ANSWER) return {.type = std::string(ContentType::JSON), .body = std::move(text)};
    return {.type = std::string(ContentType::JSON_GZIP), .body = game::Util::CompressGZIP(text)};
}

std::string ToJson(const JsonValue& value) {
    std::string text, error;
    if (!game::WriteJson(value, game::JSON_READ_DEPTH, text, error)) throw std::runtime_error(error);
    return text;
}

JsonValue FromJson(std::string_view text) {
    JsonValue value;
    return ReadLimitedJson(text, value) ? std::move(value) : JsonValue();
}

}  // namespace gameserver
