#pragma once

#include <cstdint>
#include <string>

#include "config/tags/TagEnum.h"

// Prices and counts as labels show them.
namespace game::Util {

std::string FormatPrice(int32_t amount, TagEnum currency);                // "1,200" and the currency's icon
std::string FormatPrice(int32_t amount, TagEnum currency, int32_t held);  // in the error colour if that is too little
std::string FormatItemCount(int32_t count);                               // "999+" above the configured limit

}  // namespace game::Util
