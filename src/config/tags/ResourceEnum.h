#pragma once

#include <cstdint>
#include <span>
#include <string_view>
#include <utility>

#include "config/tags/TagEnum.h"

namespace game {

enum class ResourceEnum : uint8_t {
    FOOD = 0,
    GOLD = 1,
    OIL = 2,
    GEMS = 3,
    MAX_VALUE = 4,
    MAX_NONPREMIUM_RESOURCES = 3,
    NONE = 255
};

std::span<const std::pair<std::string_view, ResourceEnum>> NamesOf(ResourceEnum);
std::string_view ToText(ResourceEnum resource);
bool FromText(std::string_view name, ResourceEnum& resource);

namespace ResourceEnumExtensions {

TagEnum ToTagEnum(ResourceEnum resource);  // NULL_TAG for what is no resource
ResourceEnum ToResourceEnum(TagEnum tag);  // NONE for a tag that names none

}  // namespace ResourceEnumExtensions
}  // namespace game
