#pragma once

#include <cstdint>

namespace game {

// Which class a helper is. The values are in HelperKinds.h, which changes with each new helper.
enum class HelperKind : uint8_t;

// The kind of a class, which REGISTER_HELPER sets. The class needs only be declared.
template <class Helper>
inline HelperKind HELPER_KIND_OF{255};  // HelperKind::NONE

}  // namespace game
