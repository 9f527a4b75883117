#pragma once

#include <algorithm>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "core/io/RVGUtil.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "core/log/TypeName.h"

namespace game {

// Operations on enumerations that have names (ToText and FromText, see RVGUtil::ParseEnum).
struct Enums {
    // Every value, ascending. The enumeration must declare `NamesOf(E)`, its table of names and values.
    template <class E>
    static std::vector<E> GetValues() {
        using Number = std::make_unsigned_t<std::underlying_type_t<E>>;
        std::vector<E> values;
        for (const auto& [name, value] : NamesOf(E())) values.push_back(value);
        std::ranges::stable_sort(values, {}, [](E value) { return static_cast<Number>(value); });
        return values;
    }
    // The name must match exactly, letter case included. A decimal number gives that number.
    template <class E>
    static E Str2Enum(std::string_view text) {
        const std::optional<E> value = RVGUtil::ParseEnum<E>(text);
        if (!value || (ToText(*value) != text && !ParseNumber<int64_t>(text)))
            throw ArgumentError("\"" + std::string(text) + "\" is no value of " + std::string(TypeName<E>()));
        return *value;
    }
};

namespace Extensions {

// Letter case doesn't count. An unknown text is logged and gives the default.
template <class E>
    requires std::is_enum_v<E>
E ToEnumOrDefault(std::string_view text, E defaultValue) {
    if (const std::optional<E> value = RVGUtil::ParseEnum<E>(text)) return *value;
    DBG::Log("Could not parse \"{0}\" into an enum of type {1}. Using default value of {2}.", DBG::WARN, DBG::Main,
             text, TypeName<E>(), defaultValue);
    return defaultValue;
}

}  // namespace Extensions
}  // namespace game
