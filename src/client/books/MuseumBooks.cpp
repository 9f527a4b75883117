/*
 * Notes the artifacts and their storage at each look and derives from the differences what the
 * player must or may have paid. NoteMuseum stores places, blueprints, the gift count and the state
 * of each owned artifact under names built from its creation time and id. AccountForMuseum settles
 * places and the gift from the two sets of notes, then has AccountForArtifact compare each
 * artifact as it stands now with the earlier notes. An artifact that has gone since is not looked
 * at.
 */
#include "app/Main.h"
#include "client/books/BookRows.h"
#include "content/gameconfig/GameConfig.h"
#include "player/PlayerModel.h"
#include "progression/library/LibraryHelper.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/ArtifactCrafting.h"
#include "progression/museum/ArtifactRequests.h"
#include "progression/museum/UtilArtifacts.h"
#include "world/rules/BuyoutCalculator.h"

// Artifacts: better bonuses cost gold or food. Other bonuses, more places and a faster restoration cost crowns.
namespace client {
namespace {

using game::TagEnum;

const char PLACES[] = "museum.places", GIFT[] = "museum.gift", BLUEPRINTS[] = "museum.blueprints";

std::string NameOfArtifact(const game::Artifact& artifact, const char* what) {
    return "museum." + std::to_string(artifact.createTimeSeconds) + "." + std::to_string(artifact.id) + "." + what;
}

// Goes into NameOfArtifact as the last part, so the level of the first modifier ends in
// ".0.level".
std::string NameOfModifier(int32_t index, const char* what) {
    return std::to_string(index) + "." + what;
}

// The server's number also holds those of technologies, from the first sync after the research.
int32_t CountBoughtPlaces() {
    using game::LibraryHelper;
    // Takes off the technologies whose flag isn't set, so that research doesn't look like a
    // purchase. A cap of 25 with the flag of a technology worth 5 still set counts as 25, and so
    // does a cap of 30 without it.
    int32_t places = game::Main::pm()->sm.GetArtifactInventoryCap();
    for (int32_t i = 0; i < LibraryHelper::ARTIFACT_STORAGE_TECHS; ++i)
        if (!LibraryHelper::HasLocalArtifactStorageBonusFlag(i))
            places -= game::Main::pm()->GetTotalStat(LibraryHelper::GetArtifactStorageBonusTagByIndex(i));
    return places;
}

void NoteMuseum(BookNotes& notes) {
    const game::ServerModel& server = game::Main::pm()->sm;
    notes[PLACES] = CountBoughtPlaces();
    notes[BLUEPRINTS] = game::Main::pm()->GetTotalStat(TagEnum::ARTIFACT_LEVELUP1);
    notes[GIFT] = game::Main::pm()->GetTotalStat(TagEnum::STAT_FTUE_ARTIFACT_LEVEL_UP);
    for (const game::ArtifactPtr& artifact : server.GetOwnedArtifacts()) {
        notes[NameOfArtifact(*artifact, "runs")] = artifact->IsUpgrading();
        notes[NameOfArtifact(*artifact, "left")] =
            artifact->IsUpgrading() ? artifact->GetRemainingUpgradeTimeSeconds() : 0;
        // Noted for each artifact, so a missing quality also tells that the artifact is new.
        notes[NameOfArtifact(*artifact, "quality")] = static_cast<double>(artifact->quality);
        for (int32_t i = 0; i < std::ssize(artifact->modifiers); ++i) {
            const game::ArtifactModifier& modifier = artifact->modifiers[static_cast<size_t>(i)];
            notes[NameOfArtifact(*artifact, NameOfModifier(i, "level").c_str())] = modifier.level;
            notes[NameOfArtifact(*artifact, NameOfModifier(i, "id").c_str())] = modifier.modifierId;
        }
    }
}

void AccountForArtifact(const game::Artifact& artifact, const BookNotes& before, BookLedger& ledger) {
    const game::GameConfig& config = game::Main::gameConfig();
    const std::string qualityName = NameOfArtifact(artifact, "quality");
    if (!before.numbers.contains(qualityName)) {  // it is new, and made for fragments or for crowns
        const auto* craft = config.artifactCraftingConfig->GetArtifactCraftableCategory(game::ArtifactCategory::ALL);
        // At most the crown price, and possibly nothing. There are no earlier modifiers to
        // compare, so it ends here.
        return ledger.Expect(TagEnum::GEMS, -craft->gemCost, 0);
    }
    if (static_cast<double>(artifact.quality) > before.Get(qualityName)) {
        // A restoration that wasn't running at the last look was finished at once.
        const bool ran = before.Get(NameOfArtifact(artifact, "runs")) > 0;
        // Looked up by the earlier quality, the one that the restoration started from.
        const auto* upgrade =
            config.artifactUpgradingConfig.Find(static_cast<game::ArtifactQuality>(before.Get(qualityName)));
        // A restoration that ran had only its noted time left, while one that began after the last
        // look had its full time to go.
        ledger.ExpectFinished(ran || !upgrade ? before.Get(NameOfArtifact(artifact, "left")) : (*upgrade)->timeSeconds);
    }
    for (int32_t i = 0; i < std::ssize(artifact.modifiers); ++i) {
        const game::ArtifactModifier& modifier = artifact.modifiers[static_cast<size_t>(i)];
        const double id = before.Get(NameOfArtifact(artifact, NameOfModifier(i, "id").c_str()));
        // A different id at the same position counts as one reroll, at the full price.
        if (id != modifier.modifierId) ledger.Expect(TagEnum::GEMS, -config.artifactCraftingConfig->rerollCost);
        const auto level =
            static_cast<int32_t>(before.Get(NameOfArtifact(artifact, NameOfModifier(i, "level").c_str())));
        const TagEnum resource = artifact.GetLevelCostType();
        // Each level gained is paid for separately: from 2 to 4, the steps 3 and 4. A level that
        // didn't rise costs nothing.
        for (int32_t step = level + 1; step <= modifier.level; ++step) {
            ledger.Expect(resource, -config.artifactLevelingConfig->GetLevelCostAmount(resource, step));
            // The cost is asked for from the level before, hence step - 1.
            const int32_t blueprints = game::Util::GetArtifactModifiedResourceAmount(
                config.artifactLevelingConfig->GetNextLevelResourceCost(step - 1), TagEnum::ARTIFACT_LEVELUP1,
                *game::Main::pm());
            // Measured against the stock at the earlier look: with 10 needed and 7 in stock, 3
            // were bought with crowns.
            const int32_t missing = blueprints - static_cast<int32_t>(before.Get(BLUEPRINTS));
            if (missing > 0) ledger.Expect(TagEnum::GEMS, -game::BuyoutCalculator::ConvertBlueprintsToGems(missing));
        }
    }
}

void AccountForMuseum(const BookNotes& before, const BookNotes& now, BookLedger& ledger) {
    const game::ArtifactCraftingConfig& crafting = *game::Main::gameConfig().artifactCraftingConfig;
    // Places are sold in bundles, so the price goes by their share: at 100 crowns for 5 places, 10
    // more cost 200. An earlier count of 0 is no basis for a comparison and is passed over.
    if (const double added = now.Get(PLACES) - before.Get(PLACES); before.Get(PLACES) > 0 && added > 0)
        ledger.Expect(TagEnum::GEMS, -crafting.inventoryUpgradeCost * added / crafting.inventoryUpgradeAmount);
    // The first better bonus is free: the player gets the resource that it costs.
    const game::ArtifactLevelingConfig& leveling = *game::Main::gameConfig().artifactLevelingConfig;
    // The notes don't tell which resource was given, so either may have grown, by no more than the
    // cost of the highest level.
    for (const TagEnum resource : {TagEnum::GOLD, TagEnum::FOOD})
        if (now.Get(GIFT) > before.Get(GIFT))
            ledger.Expect(resource, 0, leveling.GetLevelCostAmount(resource, leveling.GetMaxLevel()));
    for (const game::ArtifactPtr& artifact : game::Main::pm()->sm.GetOwnedArtifacts())
        AccountForArtifact(*artifact, before, ledger);
}

bool IsPayingForArtifacts() {
    using namespace game;
    // One request on its way is enough.
    return ArtifactRequests::change.IsHeld() || ArtifactRequests::leveling.IsHeld() ||
           ArtifactRequests::rerolling.IsHeld() || ArtifactCrafting::IsInFlight();
}

const BookRows MUSEUM_BOOKS = {{NoteMuseum, AccountForMuseum, nullptr, IsPayingForArtifacts}};

}  // namespace
}  // namespace client
