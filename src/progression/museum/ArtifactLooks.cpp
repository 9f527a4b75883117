/*
 * Turns an artifact's configuration and modifiers into the texts and colours that windows show.
 * Names come from the display entry found by locId, and are empty if there is none. Colours come
 * from the base amounts: their sum picks the colour of the title, and a single amount that of its
 * modifier. Printed amounts go through Util::GetArtifactModifierModifiedAmount first, so they
 * include what the player's own bonuses change.
 */
#include <algorithm>
#include <cstdlib>

#include "app/Main.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "core/log/DBG.h"
#include "core/text/NumericFormatter.h"
#include "engine/Math.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/UtilArtifacts.h"
#include "ui/toolkit/UIMarkup.h"

// Names, colours and texts of an artifact.
namespace game {
namespace {

// By tier, the first one for what is worth least.
constexpr std::string_view TIER_COLORS[] = {UIMarkup::commonColor, UIMarkup::uncommonColor, UIMarkup::rareColor};
// Needs the same order and length as TIER_COLORS, because GetModifierColor uses one index for
// both.
constexpr std::string_view LOCKED_TIER_COLORS[] = {UIMarkup::commonColorDead, UIMarkup::uncommonColorDead,
                                                   UIMarkup::rareColorDead};

}  // namespace

// Null if the display configuration is absent or does not know this locId, so callers have to test
// the result.
const ArtifactDisplay* Artifact::Display() const {
    const auto& displays = Main::gameConfig().artifactDisplayConfig;
    return displays ? displays->FindArtifactDisplay(locId) : nullptr;
}

std::string Artifact::GetDisplayName() const {
    const ArtifactDisplay* display = Display();
    return display ? display->GetDisplayName() : std::string();
}

std::string Artifact::GetDescription() const {
    const ArtifactDisplay* display = Display();
    return display ? display->GetDescription() : std::string();
}

std::string Artifact::GetTitle() const {
    return GetTitleColor() + GetDisplayName() + std::string(UIMarkup::endMarkup);
}

std::string Artifact::GetCategoryName() const {
    const std::string name = Main::gameConfig().artifactDisplayConfig->GetCategoryDisplayName(category);
    return isPeace ? name : MiscMessageMgr::GetWithLoc("museum_artifact_category_ww", name);
}

// Locked modifiers count too. Each amount is rounded before it is added, with halves going to the
// even number: 2.5 and 2.5 give 2 + 2 = 4, not 5.
int32_t Artifact::GetTierColorPercentage() const {
    int32_t sum = 0;
    for (const ArtifactModifier& modifier : modifiers) sum += engine::RoundHalfEven(modifier.baseAmount);
    return sum;
}

// Returns 1 to 3. Both limits take effect one point early: with bottom 10 and top 20, up to 8 is
// tier 1, 9 to 18 is tier 2, and 19 or more is tier 3.
int32_t Artifact::GetColorTier(int32_t percentage, int32_t bottom, int32_t top) {
    return percentage < bottom - 1 ? 1 : percentage >= top - 1 ? 3 : 2;
}

std::string Artifact::GetTitleColor() const {
    if (IsLegendary()) return std::string(UIMarkup::legendaryColor);
    // Peace and war artifacts have their own limits. The tier starts at 1, hence the - 1 when the
    // colour is looked up.
    const int32_t tier = isPeace
                             ? GetColorTier(GetTierColorPercentage(), GlobalVars::MuseumVisualQualityPivotsNormalLow,
                                            GlobalVars::MuseumVisualQualityPivotsNormalHigh)
                             : GetColorTier(GetTierColorPercentage(), GlobalVars::MuseumVisualQualityPivotsWarLow,
                                            GlobalVars::MuseumVisualQualityPivotsWarHigh);
    return std::string(TIER_COLORS[tier - 1]);
}

// The amount has to match an entry exactly, and its position is the tier. A peace modifier of 6 is
// at position 1 and gets the uncommon colour; 7 is not listed and falls back to the common one.
std::string Artifact::GetModifierColor(int32_t index) const {
    constexpr int32_t PEACE_AMOUNTS[] = {1, 6, 11}, WAR_AMOUNTS[] = {1, 3, 6};
    const auto& amounts = isPeace ? PEACE_AMOUNTS : WAR_AMOUNTS;
    // The sign is dropped, so a modifier that lowers something is graded by its size.
    const int32_t amount = std::abs(engine::RoundHalfEven(modifiers.at(static_cast<size_t>(index)).baseAmount));
    const auto* tier = std::ranges::find(amounts, amount);
    if (tier == std::end(amounts)) {
        DBG::Log("No artifact color tier found - defaulting to tier 1");
        return std::string(UIMarkup::commonColor);
    }
    return std::string((IsModifierUnlocked(index) ? TIER_COLORS : LOCKED_TIER_COLORS)[tier - std::begin(amounts)]);
}

// Calculates for the given owner, whereas PrintAmount always uses the local player.
int32_t Artifact::ModifierAmount(int32_t index, const PlayerModel& owner) const {
    return Util::GetArtifactModifierModifiedAmount(modifiers.at(static_cast<size_t>(index)).GetAmount(), *this, owner);
}

std::string Artifact::PrintAmount(int32_t index) const {
    return PrintAmount(index, modifiers.at(static_cast<size_t>(index)).level);
}

// The level need not be the modifier's own, so a window can show what another level would give.
std::string Artifact::PrintAmount(int32_t index, int32_t level) const {
    const ArtifactModifier& modifier = modifiers.at(static_cast<size_t>(index));
    const ArtifactModifierConfig* config = modifier.Config();
    if (!config) return {};
    const int32_t amount = Util::GetArtifactModifierModifiedAmount(modifier.GetAmountAt(level), *this, *Main::pm());
    return config->GetPrefix() + NumericFormatter::ToDelimitedString(amount) + config->GetSuffix();
}

std::string Artifact::PrintModifier(int32_t index) const {
    const ArtifactModifierConfig* config = modifiers.at(static_cast<size_t>(index)).Config();
    return config ? config->GetDisplayName() + " " + PrintAmount(index) : std::string();
}

std::string Artifact::PrintLegendaryPayout(std::string_view prefix, std::string_view separator) const {
    std::string text;
    for (const auto& [resource, amount] : LegendaryBreakdownPayout()) {
        // The separator goes between entries and the prefix before each one: with "+" and ", " two
        // resources read as +100, +5, each followed by its icon.
        if (!text.empty()) text += separator;
        text.append(prefix) += NumericFormatter::ToDelimitedString(amount) + UIMarkup::GetResourceTextIcon(resource);
    }
    return text;
}

}  // namespace game
