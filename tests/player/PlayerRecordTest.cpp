/*
 * Compares whole records kept as JSON files beside the tests with what the player writes after
 * loading them. One file has a value for each entry that is written, another is a save of the
 * first version. A further test shows which damage is merely skipped and which makes loading fail.
 */
#include <fstream>
#include <sstream>

#include "config/settings/GuideSettings.h"
#include "player/ArmyFixture.h"
#include "player/session/PlayerBlob.h"

namespace game {
namespace {

using testing::Contains;
using testing::HasSubstr;

struct PlayerRecordTest : PlayerArmyTest {
    static JsonValue ReadRecord(const std::string& name) {
        std::ostringstream text;
        // SOURCE_DIR is a string literal joined to the path by the compiler. A file that can't be
        // opened yields an empty text here, without an error of its own.
        text << std::ifstream(SOURCE_DIR "/tests/player/" + name).rdbuf();
        return ReadJson(text.str());
    }
    // Loading counts as a login: taken back, to compare.
    static void Reload(PlayerModel& player, const JsonValue& record) {
        // A failed ASSERT leaves just this function, so the calling test still goes on with its
        // own checks.
        ASSERT_TRUE(player.LoadData(ReadJson(Util::JsonSerialize(record))));
        --player.travelingMerchantNumLogins;
    }
};

TEST_F(PlayerRecordTest, EveryEntryIsWrittenAsItWasRead) {
    const JsonValue full = ReadRecord("every-entry.json");
    // Serves below to notice entries whose value in the file is no different from a new player's.
    const JsonValue fresh = pm.GetSaveData();
    // Must be set before the load, because milestone flags are read by their place in this list.
    GlobalVars::FtueStats = {TagEnum::STAT_FTUE_ROAD};
    PlayerModel player;
    Main::SetCurrentPlayState(GamePlayState::Replay);  // nothing else reads what allies gave for a war
    Reload(player, full);
    Main::SetCurrentPlayState(GamePlayState::Home);
    GlobalVars::CurrencyCode = "EUR";
    EXPECT_EQ(player.m_unreadEntries.Count(), 0);

    JsonValue written = player.GetSaveData(), expected = full;
    // The second argument adds what allies donated for a war. A plain save leaves these two
    // entries out, so they are compared here and then removed from what is expected of it.
    const JsonValue ofWar = player.GetSaveData(true, true);
    for (const char* key : {"m_donatedWorldWarDefenders", "m_donatedWorldWarTroopSpells"}) {
        EXPECT_EQ(Util::JsonSerialize(ofWar[key]), Util::JsonSerialize(full[key]));
        expected.AsMap()->Remove(key);
    }
    EXPECT_EQ(Util::JsonSerialize(written), Util::JsonSerialize(expected));
    // Guards the test data itself: an entry with a writer needs a value in the file that differs
    // from the fresh one. Otherwise the comparison above could pass although the entry was never
    // read.
    for (const PlayerBlob::Entry& entry : PlayerBlob::Entries())
        EXPECT_TRUE(!entry.write || entry.key == std::string_view("contentVersion") ||  // the same for all
                    (full.Has(entry.key) && full[entry.key] != fresh[entry.key]))
            << entry.key << " needs a value of its own in every-entry.json";
    EXPECT_THAT(lines, testing::Not(Contains(HasSubstr("damaged"))));
}

TEST_F(PlayerRecordTest, WhatTheFirstVersionSavedLosesNothing) {
    const JsonValue old = ReadRecord("first-version.json");
    Reload(pm, old);
    const JsonValue written = pm.GetSaveData();
    // Goes through the old keys alone, so entries that came later may appear in the written
    // record.
    for (const auto& [key, value] : old.Entries())
        if (key.size() > 1) {  // the totals count a city's storages
            EXPECT_EQ(Util::JsonSerialize(written[key]), Util::JsonSerialize(value)) << key;
        }
}

TEST_F(PlayerRecordTest, WhatCanBeDoneWithoutDoesNotCostThePlayer) {
    // Here the damage sits in entries or elements that are skipped one by one: of [null,"a"] the
    // "a" stays, and of {"a":null,"b":2} one pair stays. Of the three conditional infos one is
    // left.
    Load(R"({"stats":{},"attribs":{},"saleIds":"none","promoWinViewsData":[],"treasurePassIdsSeen":[null,"a"],
        "libraryResearchTouchedByArtifactMods":{"a":null,"b":2},"m_donatedWorldWarDefenders":[7],
        "conditionalInfos":[3,{"uniqueId":"x","conditions":[{"target":"99"}]},{"uniqueId":"y","conditions":[]}]})");
    EXPECT_EQ(pm.m_conditionalInfos.Count(), 1);
    EXPECT_TRUE(pm.HasSeenTreasurePassId("a"));
    EXPECT_EQ(pm.GetLibraryResearchTouchedByArtifactModsData().Count(), 1);
    // An inventory count that isn't a number is different: the whole record is refused.
    EXPECT_FALSE(pm.LoadData(ReadJson(R"({"stats":{},"attribs":{},"m_spellInventory":{"trade_heal":"many"}})")));
}

}  // namespace
}  // namespace game
