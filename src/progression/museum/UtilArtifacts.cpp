/*
 * Turns the home player's stats and exhibited artifacts into the numbers that the museum and other
 * windows show: strengths of modifiers, sale worths, upgrade costs and storage places. Most
 * functions are pure reads that combine a configured amount with a stat of the player's; the
 * overloads that take an owner do so for a given player. The two functions on tracked research are
 * the exception, as they change the player model and save it.
 */
#include "progression/museum/UtilArtifacts.h"

#include <algorithm>

#include "app/Main.h"
#include "app/saving/MainSaving.h"
#include "config/settings/MuseumSettings.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryHelper.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactPrices.h"
#include "progression/museum/MuseumData.h"

namespace game::Util {
namespace {

int32_t HomeTotal(TagEnum stat) {
    return Main::pm()->GetTotalStat(stat);
}

std::vector<ArtifactPtr> AllExhibited(const PlayerModel& owner) {
    return owner.sm.GetActiveArtifacts(MuseumWing::ALL, ArtifactCategory::ALL, ArtifactRegion::ALL);
}

}  // namespace

// The lookup gives a pointer to the stored holder, so an unknown id must be caught before the
// holder is opened.
const ArtifactModifierConfig* GetArtifactConfig(int32_t modifierId) {
    const auto* config = Main::gameConfig().artifactModifierConfigs.Find(modifierId);
    return config ? config->get() : nullptr;
}

int32_t GetActiveModifierMaxLevel(TagEnum modifier) {
    return GetActiveModifierMaxLevel(modifier, *Main::pm());
}

// The bonus is added to each artifact's level before they are compared, not to the final maximum.
// With a bonus of 2, a legendary war artifact at level 4 counts as 6 and beats an ordinary one at
// level 5. The result stays 0 when no exhibited artifact carries the modifier.
int32_t GetActiveModifierMaxLevel(TagEnum modifier, const PlayerModel& owner) {
    int32_t highest = 0;
    for (const ArtifactPtr& artifact : AllExhibited(owner)) {
        const bool isStronger = !artifact->isPeace && artifact->IsLegendary();
        const int32_t bonus = isStronger ? owner.GetTotalStat(TagEnum::TECH_WAR_HALL_LEGENDARY_ARTIFACT_MODIFIER) : 0;
        for (const ArtifactModifier& own : artifact->modifiers)
            if (own.tag == modifier) highest = std::max(highest, own.level + bonus);
    }
    return highest;
}

// The bonus moves the amount away from zero, so that reductions grow as well: with a bonus of 3,
// 10 becomes 13 and -10 becomes -13. Artifacts of peace and those that aren't legendary keep their
// base amount.
int32_t GetArtifactModifierModifiedAmount(int32_t baseAmount, const Artifact& artifact, int32_t warHallBonus) {
    if (artifact.isPeace || !artifact.IsLegendary()) return baseAmount;
    return baseAmount < 0 ? baseAmount - warHallBonus : baseAmount + warHallBonus;
}

int32_t GetArtifactModifierModifiedAmount(int32_t baseAmount, const Artifact& artifact, const PlayerModel& owner) {
    return GetArtifactModifierModifiedAmount(baseAmount, artifact,
                                             owner.GetTotalStat(TagEnum::TECH_WAR_HALL_LEGENDARY_ARTIFACT_MODIFIER));
}

int32_t GetModifiedArtifactMysteriousFragmentWorth(int32_t baseAmount) {
    return ArtifactPrices::RaiseAmount(baseAmount, HomeTotal(TagEnum::TECH_FRAGMENT_SALE_AMOUNT_BONUS));
}

int32_t GetModifiedArtifactBlueprintWorth(int32_t baseAmount) {
    return ArtifactPrices::RaiseAmount(baseAmount, HomeTotal(TagEnum::TECH_BLUEPRINT_SALE_AMOUNT_BONUS));
}

// A cost type without a discount stat of its own is priced with a discount of 0; the null tag must
// not be looked up as a stat.
int32_t GetArtifactModifiedResourceAmount(int32_t originalValue, TagEnum costType, const PlayerModel& player) {
    const TagEnum discount = ArtifactPrices::DiscountOf(costType);
    return ArtifactPrices::LowerPrice(originalValue, discount == TagEnum::NULL_TAG ? 0 : player.GetTotalStat(discount));
}

std::vector<std::pair<TagEnum, int32_t>> GetArtifactUpgradeCosts(const ArtifactUpgradingConfig& upgrade) {
    std::vector<std::pair<TagEnum, int32_t>> costs;
    // The first pair spells out its type so that the braces after it can be read as the same one.
    // A rare slot with the null tag is unused and is left out, while a material with a cost of 0
    // would still be listed.
    for (const auto& [material, amount] : {std::pair(TagEnum::ARTIFACT_SUPPLIES, upgrade.shardCost),
                                           {upgrade.rareType, upgrade.rareCost},
                                           {upgrade.rareType2, upgrade.rareCost2}})
        if (material != TagEnum::NULL_TAG)
            costs.emplace_back(material, GetArtifactModifiedResourceAmount(amount, material, *Main::pm()));
    return costs;
}

SmallerDictionary<ArtifactQuality, ArtifactUpgradingConfig> GetArtifactUpgradesContaining(TagEnum material) {
    SmallerDictionary<ArtifactQuality, ArtifactUpgradingConfig> upgrades;
    // Supplies are part of each upgrade's cost, as the list of costs above shows, so they match
    // all entries. Another material has to be in one of the two rare slots.
    for (const auto& [quality, upgrade] : Main::gameConfig().artifactUpgradingConfig)
        if (material == TagEnum::ARTIFACT_SUPPLIES || upgrade->rareType == material || upgrade->rareType2 == material)
            upgrades.Add(quality, *upgrade);
    return upgrades;
}

// Without `max`, storage technologies count only if they were finished since the last load, as the server's capacity
// includes the others.
int32_t GetBonusArtifactInventory(bool max) {
    // This stat counts in both modes, unlike the indexed ones below. If it gives 5 places and two
    // indexed technologies give 10 each, with only one flagged as local, the result is 15 without
    // `max` and 25 with it.
    int32_t places = HomeTotal(TagEnum::TECH_ARTIFACT_STORAGE_BONUS_3);
    for (int32_t i = 0; i < LibraryHelper::ARTIFACT_STORAGE_TECHS; ++i)
        if (max || LibraryHelper::HasLocalArtifactStorageBonusFlag(i))
            places += HomeTotal(LibraryHelper::GetArtifactStorageBonusTagByIndex(i));
    return places;
}

// Passes false because the capacity from the player's data already holds the technologies known to
// the server; adding them all would count those twice.
int32_t GetModifiedArtifactStorageCap() {
    return Main::pm()->sm.GetArtifactInventoryCap() + GetBonusArtifactInventory(false);
}

// Starts from a global limit instead of the player's capacity, so here all the storage
// technologies have to be added.
int32_t GetMaxArtifactInventoryCap() {
    return GlobalVars::MaxArtifactInventoryCap + GetBonusArtifactInventory(true);
}

// Swapping an artifact for one that is the same adds no second copy, so that case is ruled out
// before the search. A null `replaced` means that nothing makes way, and then only the exhibited
// ones decide.
bool IsLegendaryDuplicate(const Artifact& artifact, const Artifact* replaced) {
    if (!artifact.IsLegendary() || (replaced && Artifact::AreArtifactsTheSame(artifact, *replaced))) return false;
    return std::ranges::any_of(AllExhibited(*Main::pm()), [&](const ArtifactPtr& exhibited) {
        return exhibited->IsLegendary() && Artifact::AreArtifactsTheSame(artifact, *exhibited);
    });
}

// Looks only at unlocked modifiers, by index, as ModifierAmount needs the index too. Each match is
// recorded with the amount that applies at this moment and saved at once, so later changes to the
// exhibition don't alter what was recorded here.
void TryTrackTechBoostedByArtifacts(const std::string& techId) {
    for (const ArtifactPtr& artifact : AllExhibited(*Main::pm())) {
        for (int32_t i = 0; i < artifact->UnlockedModifiers(); ++i) {
            if (artifact->modifiers[static_cast<size_t>(i)].tag != TagEnum::artifactMod_ResearchTime_Library) continue;
            Main::pm()->AddLibraryResearchTouchedByArtifactMods(techId, artifact->ModifierAmount(i, *Main::pm()));
            Main::SavePlayerModel();
        }
    }
}

// Saves only if the player model reports that something was cleared, which spares a save for
// research that was never tracked.
void TryClearTechBoostedByArtifacts(const std::string& techId) {
    if (Main::pm()->ClearLibraryResearchTouchedByArtifactMods(techId)) Main::SavePlayerModel();
}

// The bonus that research would get now, read from the current stat and not from what was recorded
// for a running one.
int32_t GetPotentialTechBoostedByArtifacts() {
    return HomeTotal(TagEnum::artifactMod_ResearchTime_Library);
}

}  // namespace game::Util
