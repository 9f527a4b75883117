#include "Wire.h"

#include <httplib.h>

#include <charconv>
#include <optional>

#include "core/io/JsonText.h"
#include "core/io/UtilCompression.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

namespace ContentType = game::ContentType;

constexpr size_t LEAST_PACKED_ANSWER = 16384;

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

std::optional<std::string> Unpack(std::string_view contentType, const std::string& body) {
    if (contentType.starts_with(ContentType::JSON)) return ContentType::Unpack(contentType, body);
    constexpr std::string_view FIELD = "data=";
    return body.starts_with(FIELD) ? UnescapeUrl(std::string_view(body).substr(FIELD.size())) : std::string();
}

}  // namespace

bool ReadRequestBody(std::string_view contentType, const std::string& body, JsonValue& value) {
    if (body.empty()) return true;
    const auto text = Unpack(contentType, body);
    std::string error;
    return text && (text->empty() || game::ReadJson(*text, value, error));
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
    std::string error;
    game::ReadJson(text, value, error);
    return value;
}

}  // namespace gameserver
