/*
 * Splits inventory keys into a name and a level, and sorts keys into families by the words in
 * them. ParseInventoryKey keeps each result in a cache that lasts as long as the program, which
 * works because the split depends on the text alone. The family tests look at the text only and
 * need no configuration, but they differ in whether capitals matter.
 */
#include "world/rules/UtilItemKeys.h"

#include <algorithm>

#include "core/Util.h"
#include "core/collections/SmallerDictionary.h"
#include "core/log/DBG.h"
#include "core/text/TextLetters.h"
#include "core/text/TextNumbers.h"

namespace game::Util {

namespace {

struct InventoryInfo {
    std::string key;
    int32_t level = 1;
};

// Windows ask for the same keys with every row that they show.
SmallerDictionary<std::string, InventoryInfo>& CachedInventoryKeys() {
    static SmallerDictionary<std::string, InventoryInfo> m_cachedInventoryKeys;
    return m_cachedInventoryKeys;
}

// Takes "gold_boost_level_3!5" apart in two steps: the level in the name goes first, which leaves
// "gold_boost!5", and the mark then gives "gold_boost" and 5. The level that was in the name is
// not returned.
InventoryInfo SplitInventoryKey(std::string value) {
    constexpr std::string_view LEVEL_IN_NAME = "_level_";
    const size_t levelInName = value.find(LEVEL_IN_NAME);
    if (levelInName != std::string::npos && value.find("boost") != std::string::npos) {
        const size_t digit = levelInName + LEVEL_IN_NAME.size();
        // Where the mark follows directly, as in "gold_boost_level_!5", it must not be erased as
        // if it were the digit, or the 5 would be lost.
        const bool hasDigit = digit < value.size() && value[digit] != InventorySeparator;
        if (!hasDigit) DBG::Log("The inventory key {0} names no level in its name.", DBG::WARN, DBG::World, value);
        value.erase(levelInName, LEVEL_IN_NAME.size() + (hasDigit ? 1 : 0));
    }
    const size_t separator = value.find(InventorySeparator);
    if (separator == std::string::npos) return {std::move(value), 1};
    const auto level = ParseNumber<int32_t>(std::string_view(value).substr(separator + 1));
    if (!level) DBG::Log("The inventory key {0} has no level after its mark.", DBG::WARN, DBG::World, value);
    // The name is cut at the mark even if no number follows; the level is then 1.
    return {value.substr(0, separator), level.value_or(1)};
}

bool ContainsAnyOf(std::string_view text, std::initializer_list<std::string_view> parts) {
    return std::any_of(parts.begin(), parts.end(),
                       [text](std::string_view part) { return text.find(part) != std::string_view::npos; });
}

}  // namespace

int32_t ParseInventoryKey(const std::string& inventoryKey, std::string& keyString) {
    const InventoryInfo* info = CachedInventoryKeys().Find(inventoryKey);
    // A key is split only on its first use, so a warning about a malformed one is logged once and
    // not with every row.
    if (!info) info = &CachedInventoryKeys().Set(inventoryKey, SplitInventoryKey(inventoryKey));
    const int32_t level = info->level;
    keyString = info->key;
    return level;
}

bool IsMysteryBox(std::string_view key) {
    return key.starts_with("mystery_box_");
}

bool IsGhostMysteryBox(std::string_view key) {
    return key.starts_with("ghost_mystery_box_");
}

std::string GetMysteryBoxFromGhostMysteryBox(std::string_view fullKey) {
    constexpr std::string_view GHOST = "ghost_";
    // Drops everything up to the end of the first "ghost_": "ghost_mystery_box_2" becomes
    // "mystery_box_2". A key without it comes back unchanged.
    const size_t at = fullKey.find(GHOST);
    return std::string(at == std::string_view::npos ? fullKey : fullKey.substr(at + GHOST.size()));
}

bool IsGlobalExpiration(std::string_view key) {
    return key.starts_with("global_expiration_");
}

bool IsArchiveItem(std::string_view key) {
    return ToLowerLetters(key).starts_with("archive_");
}

bool IsArtifact(std::string_view key) {
    const std::string lower = ToLowerLetters(key);
    // The museum's currencies begin with the same word, so they have to be ruled out by name.
    return lower.starts_with("artifact_") &&
           !ContainsAnyOf(lower, {"artifact_supplies", "artifact_unlock", "artifact_levelup"});
}

bool IsBoost(std::string_view key) {
    return ContainsAnyOf(ToLowerLetters(key), {"boost_"});
}

bool IsMuseumCurrency(std::string_view key) {
    // Expects capitals, as the key isn't converted first, unlike in IsArtifact.
    return key == "MYSTERIOUS_FRAGMENT" ||
           ContainsAnyOf(key, {"ARTIFACT_SUPPLIES", "ARTIFACT_UNLOCK", "ARTIFACT_LEVELUP"});
}

}  // namespace game::Util
