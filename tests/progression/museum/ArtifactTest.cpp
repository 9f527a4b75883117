/*
 * Checks how museum artifacts are read from packed numbers and what the exhibited ones add to a
 * player's stats. The fixture loads the sample's museum tables into the shared game configuration
 * and then makes a new player. Pack builds one artifact as eight integers, and Record wraps such
 * artifacts in the JSON that MuseumData loads, split into collection and exhibits. From there
 * bonuses reach the player through LoadNonPersistentBonuses, or when an artifact is moved to the
 * active ones.
 */
#include <gmock/gmock.h>

#include "battle/ArmyFixture.h"
#include "config/settings/MuseumSettings.h"
#include "core/io/UtilJson.h"
#include "progression/museum/Artifact.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/MuseumData.h"
#include "progression/museum/MuseumExhibitionsConfig.h"
#include "progression/museum/UtilArtifacts.h"
#include "support/SampleData.h"

namespace game {
namespace {

using enum TagEnum;

// The sample game's museum, and a player without artifacts.
struct MuseumRulesTest : ArmyTest {
    MuseumRulesTest() {
        GameConfig& config = Main::gameConfig();
        const auto read = [](const char* file) { return tests::ReadSampleData("config/museum/" + std::string(file)); };
        const BXmlDocument modifiers = read("modifiers.xml"), leveling = read("leveling.xml"),
                           upgrading = read("upgrading.xml"), exhibitions = read("exhibitions.xml"),
                           display = read("artifacts.xml"), crafting = read("crafting.xml");
        config.artifactModifierConfigs =
            ArtifactModifierConfig::GetManyByXml(modifiers.Root().FindChildren("modifier"));
        config.artifactLevelingConfig =
            std::make_shared<ArtifactLevelingConfig>(ArtifactLevelingConfig::GetByXml(leveling.Root()));
        config.artifactUpgradingConfig =
            ArtifactUpgradingConfig::GetManyByXml(upgrading.Root().FindChild("qualities").FindChildren("quality"));
        config.museumExhibitionsConfig =
            std::make_shared<MuseumExhibitionsConfig>(MuseumExhibitionsConfig::GetByXml(exhibitions.Root()));
        config.artifactDisplayConfig =
            std::make_shared<ArtifactDisplayConfig>(ArtifactDisplayConfig::GetByXml(display.Root()));
        config.artifactCraftingConfig =
            std::make_shared<ArtifactCraftingConfig>(ArtifactCraftingConfig::GetByXml(crafting.Root()));
        // Comes last, so that the new player starts with the museum tables in place.
        NewPlayer();
    }
    // Several numbers share a word. The id has the low bits of the first and the quality starts at
    // bit 24, so Pack(7, 3) begins with 7 + 3 * 16777216 = 50331655. The id must stay below 256,
    // as the category starts at bit 8. The second word holds five levels of 6 bits, each 1. The
    // last three words hold five modifiers in a row, two to a word and the fifth alone: 1 to 5 for
    // peace, 201 to 205 for war.
    static Artifact::Packed Pack(int32_t id, int32_t quality, bool isPeace = true) {
        const int32_t first = isPeace ? 1 : 201;
        return {id | quality << 24,
                0x1041041,
                1 | (isPeace ? 1 << 16 : 0),
                1,
                0,
                first | (first + 1) << 16,
                (first + 2) | (first + 3) << 16,
                first + 4};
    }
    // Each artifact becomes a JSON text of its own, so the two lists hold strings and not nested
    // arrays.
    static std::string Record(const std::vector<Artifact::Packed>& collection,
                              const std::vector<Artifact::Packed>& exhibited = {}) {
        const auto list = [](const std::vector<Artifact::Packed>& artifacts) {
            JsonValue texts = JsonValue::MakeList();
            for (const Artifact::Packed& packed : artifacts)
                texts.Append(Util::JsonSerialize(JsonValue::List(packed.begin(), packed.end())));
            return texts;
        };
        return Util::JsonSerialize(JsonValue::MakeMap(
            {{"invCap", 20}, {"lastHarvest", 5}, {"artInv", list(collection)}, {"artAct", list(exhibited)}}));
    }
};

TEST_F(MuseumRulesTest, OnlySoundArtifactsAreRead) {
    // Replaces a whole word of a sound artifact, along with whatever else is packed in that word.
    const auto with = [](size_t index, int32_t value) {
        Artifact::Packed packed = Pack(7, 3);
        packed[index] = value;
        return packed;
    };
    const std::pair<Artifact::Packed, bool> cases[] = {
        {Pack(7, 3), true},
        {with(7, 40000), true},          // a modifier that the configuration lacks is dull, and nothing more
        {{1, 2, 3}, false},              // too short
        {with(0, 11 << 8), false},       // "ALL" is no category of an artifact
        {with(0, 6 << 24), false},       // no such quality
        {with(2, 999 | 1 << 16), false}  // no such piece
    };
    for (const auto& [packed, isSound] : cases) EXPECT_EQ(Artifact::GetFromPacked(packed) != nullptr, isSound);
    // Saved data may be longer than what Pack writes, so only the first eight words are compared.
    // An id of 255 fills all the bits below the category.
    Artifact::Packed again = Artifact::GetFromPacked(Pack(255, 5))->GetSaveData();
    again.resize(8);
    EXPECT_EQ(again, Pack(255, 5));
}

TEST_F(MuseumRulesTest, ExhibitsAddTheirUnlockedBonusesAndTakeThemBack) {
    PlayerModel& player = *Main::pm();
    const auto totals = [&player] {
        return std::tuple(player.GetTotalStat(artifactMod_IncreasedResources_Farm),
                          player.GetTotalStat(artifactMod_IncreasedResources_GoldCaravan),
                          player.GetTotalStat(artifactMod_IncreasedResources_OilWell),
                          player.GetTotalStat(artifactMod_IncreaseDamage_BarrackUnits));
    };
    MuseumData museum(player);
    ASSERT_TRUE(museum.LoadData(Util::JsonDeserialize(Record({Pack(1, 2)}, {Pack(2, 1), Pack(3, 2, false)}))));
    museum.LoadNonPersistentBonuses(false);
    // Artifact 2 has quality 1, which unlocks its first modifier alone: 6 for the farm. Artifact 3
    // belongs to the war wing and artifact 1 isn't exhibited, so neither adds anything.
    EXPECT_EQ(totals(), std::tuple(6, 0, 0, 0));
    const ArtifactPtr other = museum.FindArtifact(1);
    museum.RemoveArtifactFromInventory(*other);
    museum.AddArtifactToActive(other);
    // Quality 2 unlocks two modifiers: the farm goes from 6 to 12 and the caravan from 0 to 6,
    // while the third stays without effect.
    EXPECT_EQ(totals(), std::tuple(12, 6, 0, 0));
    // Taken back is what was added, whatever has become of the artifact since.
    other->modifiers[0].level = 9;
    museum.RemoveArtifactFromActive(*other);
    EXPECT_EQ(totals(), std::tuple(6, 0, 0, 0));
    // Loading again replaces the earlier bonuses; if it added to them, the farm would stand at 12.
    museum.LoadNonPersistentBonuses(false);
    EXPECT_EQ(totals(), std::tuple(6, 0, 0, 0));
    GlobalVars::EnableMuseumWarWing = true;
    // With true the war exhibits count and the peace ones don't, so the farm falls back to 0 and
    // artifact 3 gives its 3.
    museum.LoadNonPersistentBonuses(true);
    EXPECT_EQ(totals(), std::tuple(0, 0, 0, 3));
}

TEST_F(MuseumRulesTest, ADamagedRecordChangesNothing) {
    MuseumData museum(*Main::pm());
    ASSERT_TRUE(museum.LoadData(Util::JsonDeserialize(Record({Pack(1, 2), Pack(2, 2)}))));
    const ArtifactPtr shown = museum.FindArtifact(2);
    // Without "lastHarvest" and "artAct" the record is refused as a whole, and the empty "artInv"
    // must not clear the collection.
    EXPECT_FALSE(museum.LoadData(Util::JsonDeserialize(R"({"invCap":5,"artInv":[]})")));
    EXPECT_EQ(museum.GetArtifactCount(), 2);
    // A window keeps the object that it shows.
    ASSERT_TRUE(museum.LoadData(Util::JsonDeserialize(Record({}, {Pack(2, 4)}))));
    // Artifact 2 has moved from the collection to the exhibits and risen from quality 2 to 4, yet
    // the pointer is the same: loading updates the known object in place.
    EXPECT_EQ(museum.FindArtifact(2), shown);
    EXPECT_EQ(shown->quality, ArtifactQuality::IMMACULATE);
    EXPECT_TRUE(museum.IsArtifactActive(*shown));
}

TEST_F(MuseumRulesTest, ModifiersSayWhatTheyDo) {
    const struct {
        const char *type, *now, *next;
    } cases[] = {{"flat_add", "+10", "+12"},
                 {"flat_subtract", "-10", "-12"},
                 {"percent_add", "+10%", "+12%"},
                 {"percent_subtract", "-10%", "-12%"}};
    for (const auto& [type, now, next] : cases) {
        const std::string text = "<modifier modifierId='1' tag='GOLD' mathType='" + std::string(type) +
                                 "' baseAmount='10' growthRate='2.5'/>";
        // Only modifier 1 exists now, and the artifact has to be read after this change. Its other
        // four modifiers are unknown, which doesn't make it unsound.
        Main::gameConfig().artifactModifierConfigs =
            ArtifactModifierConfig::GetManyByXml(Xml("<all>" + text + "</all>").FindChildren("modifier"));
        const ArtifactPtr artifact = Artifact::GetFromPacked(Pack(1, 1));
        EXPECT_EQ(artifact->PrintAmount(0), now);
        // The next amount fits 10 + 2.5 = 12.5 with the fraction dropped.
        EXPECT_EQ(artifact->PrintAmount(0, 2), next);
    }
}

TEST_F(MuseumRulesTest, OneModifierCanBeRerolled) {
    const ArtifactPtr artifact = Artifact::GetFromPacked(Pack(1, 3));
    EXPECT_TRUE(artifact->CanReroll(0) && artifact->CanReroll(4));
    artifact->ChangeModifier(2, 22);
    EXPECT_EQ(artifact->modifiers[2].tag, artifactMod_ReducedSpawnTime_Defenders);
    // Once a modifier has been changed, that one can be changed again but the others can't.
    EXPECT_TRUE(artifact->CanReroll(2));
    EXPECT_FALSE(artifact->CanReroll(0));
}

}  // namespace
}  // namespace game
