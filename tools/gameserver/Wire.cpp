/*
 * Turns request bodies into text and JSON values, and answers into bodies. UnpackedSize reads the
 * length that a body declares, UnpackBody compares it with the caller's limit before unpacking,
 * and ReadBody parses the text that comes out. ReadFirstFields is a shorter way that looks at the
 * first few kilobytes. Both ways measure a text with IsWithinLimits before the parser sees it.
 * ToJson throws when it fails, while FromJson returns null, so its callers must check for that.
 */
#include "Wire.h"

#include <zlib.h>

#include <algorithm>
#include <optional>

#include "Limits.h"
#include "core/io/JsonText.h"
#include "core/io/RVGUtil.h"
#include "core/io/UtilCompression.h"
#include "server/transport/ServerContentTypes.h"

namespace gameserver {
namespace {

namespace ContentType = game::ContentType;

constexpr size_t LEAST_PACKED_ANSWER = 16384, FIRST_BYTES = 8192;
constexpr std::string_view FORM_FIELD = "data=";

// Input and output are both capped at FIRST_BYTES, so the cost doesn't grow with the body. A
// stream that is cut off isn't an error here: what inflate has written by then is the result.
std::string UnpackFirstBytes(std::string_view packed) {
    z_stream stream{};
    // Adding 16 to the window bits makes zlib expect a gzip header instead of its own.
    constexpr int GZIP_WINDOW = MAX_WBITS + 16;
    if (inflateInit2(&stream, GZIP_WINDOW) != Z_OK) return {};
    std::string text(FIRST_BYTES, '\0');
    stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(packed.data()));
    stream.avail_in = static_cast<uInt>(std::min(packed.size(), FIRST_BYTES));
    stream.next_out = reinterpret_cast<Bytef*>(text.data());
    stream.avail_out = static_cast<uInt>(text.size());
    inflate(&stream, Z_SYNC_FLUSH);
    text.resize(text.size() - stream.avail_out);
    inflateEnd(&stream);
    return text;
}

// A parsed value takes many times the memory of its text, so the text is measured first. A body's texts may be JSON
// themselves, such as saved records, so what looks like a value there counts, too.
bool IsWithinLimits(std::string_view json, size_t mostValues, bool countsInTexts) {
    size_t values = 0;
    int depth = 0;
    bool isInText = false;
    // An opening bracket or a comma counts as one value: [1,2,3] has one bracket and two commas,
    // so 3. Depth is counted outside texts only.
    for (size_t i = 0; i < json.size(); ++i) {
        const char c = json[i];
        if (c == '"') isInText = !isInText;
        // Skips the escaped letter, so that \" doesn't end the text.
        if (c == '\\') ++i;
        if (isInText && !countsInTexts) continue;
        if ((c == '[' || c == '{' || c == ',') && ++values > mostValues) return false;
        if (isInText) continue;
        if (c == ']' || c == '}') --depth;
        if ((c == '[' || c == '{') && ++depth > Limits::JSON_DEPTH) return false;
    }
    return true;
}

}  // namespace

std::optional<std::string> UnpackBody(std::string_view contentType, const std::string& body, size_t mostBytes) {
    const size_t size = UnpackedSize(contentType, body);
    if (size > mostBytes) return std::nullopt;
    if (contentType.starts_with(ContentType::JSON)) return ContentType::Unpack(contentType, body, size);
    if (contentType.starts_with("application/json")) return body;
    // A form without the field gives an empty text, which ReadBody accepts and leaves its value as
    // it was.
    return body.starts_with(FORM_FIELD) ? UnescapeUrl(std::string_view(body).substr(FORM_FIELD.size())) : std::string();
}

// The last four bytes of a gzip file are the length of its contents.
size_t UnpackedSize(std::string_view contentType, std::string_view body) {
    constexpr size_t LAST_LETTERS = 8, LENGTH_BYTES = 4;
    if (!contentType.starts_with(ContentType::JSON_GZIP)) return body.size();
    // Eight letters of Base64 hold at least four bytes even with two padding signs, so the length
    // is complete without decoding the rest.
    std::string end(body.substr(body.size() - std::min(body.size(), LAST_LETTERS)));
    if (contentType.starts_with(ContentType::JSON_GZIP_BASE64)) {
        const auto bytes = game::RVGUtil::Base64_EncodedStringToByteArray(end);
        end = bytes ? std::string(bytes->begin(), bytes->end()) : std::string();
    }
    // The length has its lowest byte first, so the loop starts at the last byte: 10 27 00 00 gives
    // 0x2710, which is 10000.
    size_t size = 0;
    for (size_t i = 1; i <= LENGTH_BYTES && i <= end.size(); ++i)
        size = size << 8 | static_cast<unsigned char>(end[end.size() - i]);
    return size;
}

JsonValue ReadFirstFields(std::string_view contentType, std::string_view body) {
    std::string text;
    if (contentType.starts_with(ContentType::JSON_GZIP))
        text = UnpackFirstBytes(body);
    else if (contentType.starts_with("application/"))
        text = body.starts_with(FORM_FIELD) ? UnescapeUrl(body.substr(FORM_FIELD.size(), FIRST_BYTES))
                                            : std::string(body.substr(0, FIRST_BYTES));
    // Cuts the map before the saves and closes it again: {"a":1,"saves":[... becomes {"a":1}.
    if (const size_t saves = text.find(",\"saves\":"); saves != text.npos) text.replace(saves, text.npos, "}");
    return FromJson(text);
}

bool ReadBody(const std::string& text, size_t mostValues, JsonValue& value) {
    std::string error;
    return text.empty() || (IsWithinLimits(text, mostValues, true) && game::ReadJson(text, value, error));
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
    std::string error;
    const bool isGood = IsWithinLimits(text, Limits::JSON_VALUES, false) && game::ReadJson(text, value, error);
    return isGood ? std::move(value) : JsonValue();
}

}  // namespace gameserver
