#pragma once

#include <algorithm>
#include <string>

#include "core/io/UtilEncoding.h"
#include "engine/ControlCharacters.h"

namespace gameserver {

// A name as others may see it. The game resolves escapes such as "\u000a" wherever it shows one, so none may be left.
inline std::string NameInOneLine(std::string name) {
    name = engine::ReplaceControlCharacters(std::move(name), ' ');
    if (game::Util::TotallyUnEscape(name) != name) std::ranges::replace(name, '\\', ' ');
    return name;
}

}  // namespace gameserver
