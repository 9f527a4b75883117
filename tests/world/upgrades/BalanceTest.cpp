/*
 * Holds the shipped XML data against itself: a new age must be payable, yet not without storages,
 * and generators must fill up neither too fast nor too slowly. The real entity files are joined
 * into one text for the fixture, and the tests then read totals from the upgrade configs. Levels
 * list what they add, so the capacities and rates of buildings are sums over levels.
 */
#include <pugixml.hpp>
#include <string>

#include "config/settings/CitySettings.h"
#include "world/HomeFixture.h"
#include "world/production/GatherableHelper.h"
#include "world/production/HarvestHelper.h"
#include "world/upgrades/UpgradeConfig.h"

// The sample game's own numbers: what its buildings make and store has to fit what its levels cost.
namespace game {
namespace {

constexpr const char* BALANCED_KINDS[] = {"town_hall", "house",        "food_mine",  "caravan",
                                          "gold_mine", "food_storage", "fruit_tree", "citizen"};
constexpr TagEnum GENERATORS[] = {TagEnum::food_mine, TagEnum::caravan};

// The fixture takes one document, so the root element of each file is printed under a common root.
// A file that doesn't load fails the test without ending the loop, so one run names all such
// files.
std::string ReadKinds() {
    std::string kinds = "<entities>";
    for (const char* kind : BALANCED_KINDS) {
        pugi::xml_document xml;
        const std::string path = SOURCE_DIR "/data/config/entities/" + std::string(kind) + ".xml";
        EXPECT_TRUE(xml.load_file(path.c_str())) << path;
        struct Writer : pugi::xml_writer {
            std::string text;
            void write(const void* data, size_t size) override { text.append(static_cast<const char*>(data), size); }
        } writer;
        xml.document_element().print(writer);
        kinds += writer.text;
    }
    return kinds + "</entities>";
}

// A setting that isn't there gives -1, which the caller's check for a value above 0 turns into a
// failure.
double ReadSetting(const char* name) {
    pugi::xml_document xml;
    EXPECT_TRUE(xml.load_file(SOURCE_DIR "/data/config/globalVars.xml"));
    return xml.document_element().find_child_by_attribute("tag", name).attribute("value").as_double(-1);
}

// Level 0 counts too: deltas of 100, 50 and 50 at levels 0 to 2 make 200 at level 2.
int ItemTotal(TagEnum kind, int level, TagEnum stat) {
    int total = 0;
    for (const UpgradeConfig& config : UpgradeConfigsOf(kind))
        for (const DeltaConfig& delta : config.nonPersistentMaxtItemDeltas)
            if (config.level <= level && delta.tag == stat) total += delta.GetAmount();
    return total;
}

// One pass over the town hall's levels sums two stats: the level cap is returned, the number of
// buildings goes out through count, whose old value is dropped.
int HighestIn(int age, TagEnum levelStat, TagEnum countStat, int& count) {
    int highest = count = 0;
    for (const UpgradeConfig& config : UpgradeConfigsOf(TagEnum::town_hall))
        for (const DeltaConfig& delta : config.nonPersistentMaxPlayerDeltas) {
            if (config.level > age) continue;
            if (delta.tag == levelStat) highest += delta.GetAmount();
            if (delta.tag == countStat) count += delta.GetAmount();
        }
    return highest;
}

struct BalanceTest : EntityFixture {
    // The comma sets NUM_AGES before the kinds are read and parsed. The text is a temporary that
    // is gone once the base constructor returns.
    BalanceTest() : EntityFixture((GlobalVars::NUM_AGES = 16, ReadKinds().c_str())) {}
    ~BalanceTest() override { GlobalVars::Reset(); }
};

TEST_F(BalanceTest, ANewAgeNeedsStoragesAndFitsInThem) {
    const auto& ages = UpgradeConfigsOf(TagEnum::town_hall);
    ASSERT_GT(ages.size(), 2u);
    for (size_t next = 2; next < ages.size(); ++next) {
        const int age = static_cast<int>(next) - 1;
        const DeltaConfig& price = ages[next].persistentCostDeltas.at(0);
        const bool isGold = price.tag == TagEnum::GOLD;
        int count = 0;
        const int level = isGold ? HighestIn(age, TagEnum::LEVEL_GOLD_MINE, TagEnum::gold_mine, count)
                                 : HighestIn(age, TagEnum::LEVEL_FOOD_STORAGE, TagEnum::food_storage, count);
        const int inHall = ItemTotal(TagEnum::town_hall, age, price.tag);
        // Takes as many storages as the age allows, all at their highest level: 3 storages of 1000
        // beside a hall of 500 let a price be 3500 at most.
        const int inStorages = count * ItemTotal(isGold ? TagEnum::gold_mine : TagEnum::food_storage, level, price.tag);
        EXPECT_LE(price.GetAmount(), inHall + inStorages) << "age " << next << " can't be paid";
        // The step out of age 1 may be paid from the hall alone.
        if (age > 1) {
            EXPECT_GT(price.GetAmount(), inHall) << "age " << next << " needs no storage";
        }
    }
}

TEST_F(BalanceTest, SomethingIsSoonReadyToCollect) {
    const double markerShare = ReadSetting("harvest_icon_storage_threshold");
    ASSERT_GT(markerShare, 0);
    for (const TagEnum kind : GENERATORS) {
        const auto& harvest = *EntityConfig::Get(kind)->harvestHelperConfig;
        for (int level = 1; level < static_cast<int>(UpgradeConfigsOf(kind).size()); ++level) {
            const int rate = ItemTotal(kind, level, harvest.resourceRate);
            const int room = ItemTotal(kind, level, harvest.maxResourceKey);
            ASSERT_GT(rate, 0) << ToText(kind) << level;
            // Rates are per hour: room for 100 at a rate of 600 is full after 100 * 60 / 600 = 10
            // minutes, and with a marker share of 0.05 the marker shows after 100 * 0.05 * 3600 /
            // 600 = 30 seconds.
            EXPECT_GE(room * 60.0 / rate, 5) << "minutes until level " << level << " is full: always running";
            if (level == 1) {
                EXPECT_LE(room * markerShare * 3600 / rate, 30) << "seconds until its marker shows";
            }
        }
    }
    const auto& trees = *EntityConfig::Get(TagEnum::fruit_tree)->gatherableHelperConfig;
    for (int age = 1; age <= 16; ++age) {
        EXPECT_GT(trees.OfAge(age).amount, age > 1 ? trees.OfAge(age - 1).amount : 0);
        EXPECT_GT(trees.OfAge(age).gatherTime, 0);
    }
}

}  // namespace
}  // namespace game
