#include "Wire.h"

#include <httplib.h>

#include <charconv>
#include <optional>

#include "Limits.h"
#include "core/io/JsonText.h"
#include "core/io/UtilCompression.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

namespace ContentType = game::ContentType;

constexpr size_t LEAST_PACKED_ANSWER = 16384;

std::optional<std::string> Unpack(std::string_view contentType, const std::string& body) {
    if (contentType.starts_with(ContentType::JSON))
        return ContentType::Unpack(contentType, body, Limits::UNPACKED_BYTES);
    if (contentType.starts_with("application/json")) return body;
    constexpr std::string_view FIELD = "data=";
    return body.starts_with(FIELD) ? UnescapeUrl(std::string_view(body).substr(FIELD.size())) : std::string();
}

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

std::string UnescapeUrl(std::string_view text) {
    std::string plain;
    plain.reserve(text.size());
    for (size_t i = 0; i < text.size(); ++i) {
        unsigned byte = 0;
        const char* digits = text.data() + i + 1;
        if (text[i] == '%' && i + 2 < text.size() && std::from_chars(digits, digits + 2, byte, 16).ptr == digits + 2) {
            plain += static_cast<char>(byte);
            i += 2;
        } else {
            plain += text[i] == '+' ? ' ' : text[i];
        }
    }
    return plain;
}

bool ReadRequestBody(std::string_view contentType, const std::string& body, JsonValue& value) {
    if (body.empty()) return true;
    const auto text = Unpack(contentType, body);
    return text && (text->empty() || ReadLimitedJson(*text, value));
}

void SendJson(std::string text, httplib::Response& response) {
    const bool isPacked = text.size() >= LEAST_PACKED_ANSWER;
    response.set_content(isPacked ? game::Util::CompressGZIP(text) : std::move(text),
                         isPacked ? ContentType::JSON_GZIP : ContentType::JSON);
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
