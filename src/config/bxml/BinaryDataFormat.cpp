/*
 * Converts between formats and their names by way of one table, which both directions use, so that
 * an entry added there works both ways.
 */
#include "config/bxml/BinaryDataFormat.h"

#include <utility>

#include "core/io/RVGUtil.h"

namespace game {
namespace {

constexpr std::pair<std::string_view, BinaryDataFormat> BINARY_DATA_FORMATS[] = {
    {"None", BinaryDataFormat::None},
    {"Json", BinaryDataFormat::Json},
    {"JsonGZipBase64", BinaryDataFormat::JsonGZipBase64},
    {"JsonGZip", BinaryDataFormat::JsonGZip},
};

}  // namespace

std::string_view ToText(BinaryDataFormat format) {
    for (const auto& [name, known] : BINARY_DATA_FORMATS)
        if (known == format) return name;
    // Reached for a value that the table does not hold.
    return {};
}

bool FromText(std::string_view name, BinaryDataFormat& format) {
    return RVGUtil::FindEnumName(BINARY_DATA_FORMATS, name, format);
}

}  // namespace game
