/*
 * Builds tables of ready texts and shared objects for small values and uses the value itself as
 * the index. Each table is a function-local static: it is filled at the first call, and C++ lets
 * only one thread do that. Integers outside a table are made afresh.
 */
#include "core/text/RVGStringUtil.h"

#include <fmt/format.h>

#include <array>

namespace game {
namespace {

constexpr int32_t CACHED_INTEGERS = 1000;

// Slot i holds make(i). T must be default-constructible, as the array exists before it is filled.
template <class T, size_t SIZE, class Make>
std::array<T, SIZE> MakeStringUtilTable(Make make) {
    std::array<T, SIZE> table;
    for (size_t i = 0; i < SIZE; ++i) table[i] = make(i);
    return table;
}

}  // namespace

std::string RVGStringUtil::ToStringCached(int32_t value) {
    static const auto gIntStringCache =
        MakeStringUtilTable<std::string, CACHED_INTEGERS>([](size_t i) { return std::to_string(i); });
    // 999 comes from the table; 1000 and -1 are formatted on each call.
    return value >= 0 && value < CACHED_INTEGERS ? gIntStringCache[static_cast<size_t>(value)] : std::to_string(value);
}

const std::string& RVGStringUtil::BoolText(bool value) {
    static const std::string gBoolStringCache[] = {"False", "True"};
    return gBoolStringCache[value];
}

const std::string& RVGStringUtil::ToHexStringCached(uint8_t value) {
    // All 256 bytes have an entry, so the lookup needs no range check.
    static const auto gByteHexStringCache =
        MakeStringUtilTable<std::string, 256>([](size_t i) { return fmt::format("{:02x}", i); });
    return gByteHexStringCache[value];
}

RVGStringUtil::ValueObject<int32_t> RVGStringUtil::ToObjectCached(int32_t value) {
    static const auto gIntObjectCache = MakeStringUtilTable<ValueObject<int32_t>, CACHED_INTEGERS>(
        [](size_t i) { return std::make_shared<const int32_t>(static_cast<int32_t>(i)); });
    // Outside the table each call gives a new object, so compare the values and not the pointers.
    return value >= 0 && value < CACHED_INTEGERS ? gIntObjectCache[static_cast<size_t>(value)]
                                                 : std::make_shared<const int32_t>(value);
}

RVGStringUtil::ValueObject<bool> RVGStringUtil::BoolObject(bool value) {
    static const ValueObject<bool> gBoolObjectCache[] = {std::make_shared<const bool>(false),
                                                         std::make_shared<const bool>(true)};
    return gBoolObjectCache[value];
}

}  // namespace game
