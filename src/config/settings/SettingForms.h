/*
 * Gives each form of setting a storage type under its own name. Many names share one C++ type:
 * IntsByAge and StarsSame are both plain vectors of int32_t, so the compiler doesn't tell them
 * apart, and the name alone records what slot 0 stands for. Only Hundredths has logic of its own,
 * converting from and to float.
 */
#pragma once

#include <cstdint>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "config/bxml/BinaryDataFormat.h"
#include "core/collections/SmallerDictionary.h"
#include "engine/Math.h"

namespace game {

// The underlying type makes this a complete enum type, so vectors and dictionaries can hold tags
// without TagEnum.h. The two config types below stay incomplete, which is enough for a shared_ptr.
enum class TagEnum : uint16_t;
class WarSeasonButtonConfig;
struct BundleReplacerConfig;

// The storage type of each kind of setting. SettingReaders.h has its reader: ReadIntsByAge for IntsByAge.
namespace setting {

using Int = int32_t;
using Long = int64_t;
using Float = float;
using Double = double;
using Bool = bool;
using Text = std::string;
using Tag = TagEnum;
using BinaryDataFormat = game::BinaryDataFormat;

// A number that keeps two decimals.
struct Hundredths {
    // Must stay declared before fraction: members are initialized in this order, and the
    // constructor computes fraction from whole_number.
    int32_t whole_number = 0;
    int32_t fraction = 0;
    constexpr Hundredths() = default;
    // Both parts carry the sign: -1.25 gives -1 and -25. The fraction can round up to 100: 1.999
    // gives 1 and 100, which reads back as 2.
    Hundredths(float value)
        : whole_number(engine::RoundTowardZero(value)),
          fraction(engine::RoundHalfEven((value - static_cast<float>(whole_number)) * 100)) {}
    operator float() const { return static_cast<float>(fraction) * 0.01f + static_cast<float>(whole_number); }
};

using Position = engine::Vector3;
using LowOfPair = int32_t;
using HighOfPair = int32_t;

// In the order of the document
using Ints = std::vector<int32_t>;
using Doubles = std::vector<double>;
using Tags = std::vector<TagEnum>;
using TagsOfConfigs = Tags;
using TagsOfBuildings = Tags;
using PackageKeys = Tags;
using TagsByPosition = Tags;
using AmountsByTier = std::vector<std::pair<int32_t, int32_t>>;
using AgeLevels = std::vector<std::pair<int32_t, int32_t>>;
using RatingPromptDays = Ints;

// Slot 0 belongs to age 1
using IntsByAge = Ints;
using FloatsByAge = std::vector<float>;
using BonusByAge = std::vector<std::optional<int32_t>>;
using IntsByRoadLevel = Ints;

// Slot 0 belongs to index 0
using IntsByIndex = Ints;
using IntsByStars = Ints;
using StarsAbove = Ints;
using StarsSame = Ints;
using StarsBelow = Ints;
using FloatsByDelta = std::vector<float>;
using FloatsByAgeGap = std::vector<float>;

using TagAmountsByAge = SmallerDictionary<int32_t, SmallerDictionary<TagEnum, int32_t>>;
using TagSwitches = SmallerDictionary<TagEnum, bool>;
using LanguageFonts = SmallerDictionary<std::string, std::string>;
using SalePackages = SmallerDictionary<std::string, TagEnum>;

using WarSeasonButton = std::shared_ptr<game::WarSeasonButtonConfig>;
using BundleReplacement = std::shared_ptr<game::BundleReplacerConfig>;

}  // namespace setting
}  // namespace game
