/*
 * Converts resources to and from names and tags by searching two small tables from the top. What
 * isn't found gives an empty text, NULL_TAG or NONE.
 */
#include "config/tags/ResourceEnum.h"

#include "core/io/RVGUtil.h"

namespace game {
namespace {

// Order matters: GEMS and MAX_NONPREMIUM_RESOURCES are both 3, and ToText returns the first match,
// so 3 is written as "GEMS".
constexpr std::pair<std::string_view, ResourceEnum> RESOURCE_NAMES[] = {
    {"FOOD", ResourceEnum::FOOD},
    {"GOLD", ResourceEnum::GOLD},
    {"OIL", ResourceEnum::OIL},
    {"GEMS", ResourceEnum::GEMS},
    {"MAX_NONPREMIUM_RESOURCES", ResourceEnum::MAX_NONPREMIUM_RESOURCES},
    {"MAX_VALUE", ResourceEnum::MAX_VALUE},
    {"NONE", ResourceEnum::NONE},
};

// MAX_VALUE and NONE have no row, so ToTagEnum gives NULL_TAG for them.
constexpr std::pair<ResourceEnum, TagEnum> RESOURCE_TAGS[] = {
    {ResourceEnum::FOOD, TagEnum::FOOD},
    {ResourceEnum::GOLD, TagEnum::GOLD},
    {ResourceEnum::OIL, TagEnum::OIL},
    {ResourceEnum::GEMS, TagEnum::GEMS},
};

}  // namespace

// The unnamed parameter only selects the overload by its type; its value is ignored.
std::span<const std::pair<std::string_view, ResourceEnum>> NamesOf(ResourceEnum) {
    return RESOURCE_NAMES;
}

std::string_view ToText(ResourceEnum resource) {
    for (const auto& [name, known] : RESOURCE_NAMES)
        if (known == resource) return name;
    return {};
}

bool FromText(std::string_view name, ResourceEnum& resource) {
    return RVGUtil::FindEnumName(RESOURCE_NAMES, name, resource);
}

namespace ResourceEnumExtensions {

TagEnum ToTagEnum(ResourceEnum resource) {
    for (const auto& [known, tag] : RESOURCE_TAGS)
        if (known == resource) return tag;
    return TagEnum::NULL_TAG;
}

ResourceEnum ToResourceEnum(TagEnum tag) {
    for (const auto& [resource, known] : RESOURCE_TAGS)
        if (known == tag) return resource;
    return ResourceEnum::NONE;
}

}  // namespace ResourceEnumExtensions
}  // namespace game
