#pragma once

#include <cstddef>
#include <cstdint>

namespace game {

#define ENTITY_HELPER(Class, config) class Class;
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER
#define HELPER_CONFIG(node, Class, field) class Class;
#include "world/entity/HelperConfigs.inc"
#undef HELPER_CONFIG
class GateControlHelper;
class SelectedInfoHelper;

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

// Which kind a class is; the class needs only be declared.
template <class T>
inline constexpr HelperKind HELPER_KIND_OF = HelperKind::NONE;
template <>
inline constexpr HelperKind HELPER_KIND_OF<SelectedInfoHelper> = HelperKind::SelectedInfoHelper;
template <>
inline constexpr HelperKind HELPER_KIND_OF<GateControlHelper> = HelperKind::GateControlHelper;
#define ENTITY_HELPER(Class, config) \
    template <>                      \
    inline constexpr HelperKind HELPER_KIND_OF<Class> = HelperKind::Class;
#include "world/entity/Helpers.inc"
#undef ENTITY_HELPER

// The same for the configurations in a definition.
enum class HelperConfigKind : uint8_t {
#define HELPER_CONFIG(node, Class, field) Class,
#include "world/entity/HelperConfigs.inc"
#undef HELPER_CONFIG
    COUNT,
    NONE = 255
};
inline constexpr size_t HELPER_CONFIG_COUNT = static_cast<size_t>(HelperConfigKind::COUNT);

template <class T>
inline constexpr HelperConfigKind HELPER_CONFIG_KIND_OF = HelperConfigKind::NONE;
#define HELPER_CONFIG(node, Class, field) \
    template <>                           \
    inline constexpr HelperConfigKind HELPER_CONFIG_KIND_OF<Class> = HelperConfigKind::Class;
#include "world/entity/HelperConfigs.inc"
#undef HELPER_CONFIG

}  // namespace game
