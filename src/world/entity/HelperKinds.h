#pragma once

#include <cstddef>

#include "world/entity/HelperKind.h"

namespace game {

// Every class of helper that an entity can have, in the order in which they are made.
enum class HelperKind : uint8_t {
    SelectedInfoHelper,  // every entity has it
    GateControlHelper,   // whatever moves has it
#define ENTITY_HELPER(Class, config) Class,
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER
    COUNT,
    NONE = 255
};
inline constexpr size_t HELPER_KIND_COUNT = static_cast<size_t>(HelperKind::COUNT);

}  // namespace game
