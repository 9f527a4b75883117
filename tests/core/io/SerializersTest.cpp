/*
 * Checks the ways in which game data is turned into text and back: packed bits, JSON helpers for
 * typed values, local settings, blob descriptions and a store of quantities. Most tests write
 * something, read it again and compare. Others feed in damaged input and expect a default together
 * with a logged line, counted by CountLines. Those counts add up within a test, so the order of
 * calls and checks matters there. The settings tests go through preferences or a file and start a
 * second LocalData on what the first has saved.
 */
#include <gtest/gtest.h>

#include "config/tags/TagEnum.h"
#include "core/DataFolder.h"
#include "core/io/Base64BitSerializer.h"
#include "core/io/BlobDesc.h"
#include "core/io/KeyValueStore.h"
#include "core/io/LocalData.h"
#include "core/io/SaveDataUtil.h"
#include "core/io/UtilJson.h"
#include "core/log/Errors.h"
#include "engine/Preferences.h"

namespace game {
namespace {

// Gives the text that the calls in write produce. Dispose comes before the return because the
// last, partly filled character may still be pending; the second call shows that disposing again
// adds nothing.
template <class Write>
std::string BitsAsText(Write write) {
    std::string text;
    Base64BitSerializer serializer(&text);
    write(serializer);
    serializer.Dispose();
    serializer.Dispose();
    return text;
}

TEST(BitSerializer, PacksTheLowestBitsFirst) {
    EXPECT_EQ(BitsAsText([](BitSerializer& s) { s.SyncBit(true); }), "B");
    // Each character holds six bits, the lowest first. 255 gives 63, written as "-", and the two
    // bits left over give 3, written as "D".
    EXPECT_EQ(BitsAsText([](BitSerializer& s) { s.SyncUnsignedInt(8, 255u); }), "-D");
    EXPECT_EQ(BitsAsText([](BitSerializer& s) { s.SyncUnsignedInt(7, 100); }), "kB");
    EXPECT_EQ(BitsAsText([](BitSerializer& s) { s.SyncSignedInt(7, -64); }), "AB");
    EXPECT_EQ(BitsAsText([](BitSerializer& s) { s.SyncSignedInt(7, -1); }), "-B");
    // 4660 is cut into 52, 8 and 1, from the lowest bits up, which are "0", "I" and "B".
    EXPECT_EQ(BitsAsText([](BitSerializer& s) { s.SyncUnsignedInt(16, 4660); }), "0IB");
    EXPECT_EQ(BitsAsText([](BitSerializer&) {}), "");
    Base64BitSerializer reader("kB");
    EXPECT_EQ(reader.SyncUnsignedInt(7, 0), 100);
    // Two characters hold 12 bits, and 7 of them have been read.
    EXPECT_EQ(reader.GetBitsRemaining(), 5);
}

TEST(BitSerializer, OneDescriptionWritesAndReads) {
    struct Record {
        int32_t a = 0, b = 0;
        uint32_t c = 0;
        bool d = false;
        float x = 0;
        // One method serves both directions: a writer gives back the value it was passed, a reader
        // ignores it and gives what it has read. The order of the calls is the format, so a change
        // here makes older texts unreadable. The single bit of d shifts what follows off the
        // character boundaries.
        void Sync(BitSerializer& s) {
            a = s.SyncSignedInt(32, a);
            d = s.SyncBit(d);
            b = s.SyncSignedInt(12, b);
            x = s.SyncFixed(6, 1, x);
            c = s.SyncUnsignedInt(32, c);
        }
        bool operator==(const Record&) const = default;
    };
    // The fields take the ends of their ranges. x has 6 whole bits and 1 for the fraction, so it
    // is stored as a signed 7-bit count of halves: -32 is -64 and 31.5 is 63.
    for (Record record : {Record{INT32_MIN, -2048, UINT32_MAX, true, -32}, Record{INT32_MAX, 2047, 1, false, 31.5f}}) {
        const std::string text = BitsAsText([&](BitSerializer& s) { record.Sync(s); });
        Base64BitSerializer reader(text);
        Record read;
        read.Sync(reader);
        EXPECT_FALSE(reader.HasFailed()) << reader.GetError();
        EXPECT_EQ(read, record);
    }
}

TEST(BitSerializer, FixedNumbersRoundHalvesToEven) {
    std::string text;
    Base64BitSerializer writer(&text);
    // 2.25 is 4.5 halves, which rounds to 4 and gives 2.0; 2.75 is 5.5 halves and goes up to 6.
    // The writer returns the rounded number, the same one a reader will get.
    EXPECT_EQ(writer.SyncFixed(6, 1, 2.25f), 2.0f);
    EXPECT_EQ(writer.SyncFixed(6, 1, 2.75f), 3.0f);
    EXPECT_EQ(writer.SyncFixed(6, 1, -2.25f), -2.0f);
    // 40 is 80 halves, above the 63 that 7 signed bits can hold. The error names the scaled value.
    writer.SyncFixed(6, 1, 40);
    EXPECT_EQ(writer.GetError(), "Value does not fall within the expected range. bits=7, value=80");
}

TEST(BitSerializer, WhatDoesNotFitFailsItForGood) {
    // Runs a write that fails and then one that would fit. The text must stay empty and the first
    // error must remain, so a caller can check once at the end.
    const auto errorOf = [](auto write) {
        std::string text;
        Base64BitSerializer writer(&text);
        write(writer);
        writer.SyncUnsignedInt(12, 5);
        writer.Dispose();
        EXPECT_EQ(text, "");
        return writer.GetError();
    };
    const std::string error = "Value does not fall within the expected range. bits=";
    EXPECT_EQ(errorOf([](BitSerializer& s) { s.SyncSignedInt(7, 64); }), error + "7, value=64");
    EXPECT_EQ(errorOf([](BitSerializer& s) { s.SyncUnsignedInt(1, 2); }), error + "1, value=2");
    EXPECT_EQ(errorOf([](BitSerializer& s) { s.SyncSignedInt(33, 0); }), error + "33, value=0");
    EXPECT_EQ(errorOf([](BitSerializer& s) { s.SyncUnsignedInt(0, 0); }), error + "0, value=0");

    struct Case {
        const char* text;
        int32_t bits;
        std::string error;
    };
    // The third text has only 6 bits where 7 are asked for. The last error ends after the bit
    // count, as a reader has no value to report.
    for (const Case& c : {Case{"k*", 7, "Invalid Base64 string"}, Case{"k=", 7, "Invalid Base64 string"},
                          Case{"k", 7, "Index was outside the bounds of the array."}, Case{"k", 33, error + "33"}}) {
        Base64BitSerializer reader(c.text);
        EXPECT_EQ(reader.SyncUnsignedInt(c.bits, 9), 0);
        EXPECT_EQ(reader.GetError(), c.error);
        // The failed reader gives 0 and not the 9 passed in.
        EXPECT_EQ(reader.SyncSignedInt(1, 9), 0);
    }
}

class JsonHelpersTest : public DataFolder {};

struct Point {
    int32_t x = 0;
    bool FromJson(const JsonValue& value) {
        // A missing x gives -1, which differs from the 0 of a Point that was never read.
        x = value["x"].ToInt(-1);
        return value.IsMap();
    }
    JsonValue ToJson() const { return JsonValue::MakeMap({{"x", x}}); }
};

TEST_F(JsonHelpersTest, FailuresAreLoggedWithoutTheText) {
    EXPECT_EQ(Util::JsonSerialize(JsonValue::MakeMap({{"a", 1}, {"b", "x"}})), R"({"a":1,"b":"x"})");
    JsonValue deep = 1;
    // 30 lists around the number go beyond the limit of 25 passed below.
    for (int i = 0; i < 30; ++i) deep = JsonValue::MakeList({deep});
    EXPECT_EQ(Util::JsonSerialize(deep, 25), "");
    EXPECT_TRUE(Util::JsonDeserialize("{secret").IsNull());
    EXPECT_EQ(Util::JsonDeserializeWithPlayerErrorLogging<int32_t>("[]", 77), 0);
    EXPECT_EQ(Util::JsonCoerceType<int32_t>("abc"), 0);
    EXPECT_EQ(CountLines("JsonSerialize Exception parsing (list): "), 1);
    // Only the length is logged: "{secret" has 7 bytes.
    EXPECT_EQ(CountLines("JsonDeserialize Exception parsing (value): '7 bytes'\n"), 1);
    EXPECT_EQ(CountLines("JsonDeserialize Exception parsing player 77 (int32): "), 1);
    EXPECT_EQ(CountLines("JsonSerialize Exception coercing (text to int32): "), 1);
    EXPECT_EQ(CountLines("secret"), 0);
}

TEST_F(JsonHelpersTest, FillsTypedContainersAndRecords) {
    // Elements are converted leniently, so the text "2" and the double 3.0 both become integers.
    EXPECT_EQ(Util::JsonDeserialize<std::vector<int32_t>>("[1,\"2\",3.0]"), (std::vector<int32_t>{1, 2, 3}));
    const auto points = Util::JsonDeserialize<SmallerDictionary<std::string, Point>>(R"({"b":{"x":2},"a":{}})");
    EXPECT_EQ(points.At("b").x, 2);
    EXPECT_EQ(points.At("a").x, -1);
    EXPECT_TRUE(Util::JsonDeserialize<std::vector<int32_t>>("null").empty());
    EXPECT_EQ(CountLines("Exception"), 0);
    // One element that can't be converted empties the whole list; the 1 before it isn't kept. The
    // null above gives an empty list too, but logs nothing.
    EXPECT_TRUE(Util::JsonDeserialize<std::vector<int32_t>>("[1,{}]").empty());
    EXPECT_EQ(CountLines("Exception"), 1);
}

TEST_F(JsonHelpersTest, TagsAreWrittenByName) {
    const TagEnum tags[] = {TagEnum::GOLD, TagEnum::FOOD};
    EXPECT_EQ(Util::JsonSerialize(Util::Convert2FastSerializableList(tags)), R"(["GOLD","FOOD"])");
    EXPECT_EQ(Util::JsonSerialize(Util::Convert2FastSerializableList({})), "[]");
    SmallerDictionary<TagEnum, double> amounts{{TagEnum::FOOD, 2.5}, {TagEnum::GOLD, 1}};
    EXPECT_EQ(Util::JsonSerialize(Util::Convert2FastSerializableDictionary(amounts)), R"({"FOOD":2.5,"GOLD":1.0})");
    // A tag with this number makes the conversion throw, so no entry gets written under a made-up
    // name.
    amounts.Set(TagEnum{UINT16_MAX}, 1);
    EXPECT_THROW(Util::Convert2FastSerializableDictionary(amounts), ArgumentNullError);

    EXPECT_EQ(RVGUtil::ParseEnumDefault("oil", TagEnum::NULL_TAG), TagEnum::OIL);
    // TagEnum has both GOLD and gold, so the exact spelling must win here, while "oil" above finds
    // OIL in spite of the case.
    EXPECT_EQ(RVGUtil::ParseEnumDefault("gold", TagEnum::NULL_TAG), TagEnum::gold);
    EXPECT_EQ(RVGUtil::ParseEnumDefault("no_such", TagEnum::NULL_TAG), TagEnum::NULL_TAG);
}

class LocalDataTest : public DataFolder {
  protected:
    LocalDataTest() { engine::Preferences::Open(m_folder + "/preferences"); }
};

TEST_F(LocalDataTest, SettingsOutliveARestart) {
    using Location = LocalData::SaveLocation;
    for (const Location location : {Location::STORED_SETTINGS, Location::FILESYSTEM}) {
        LocalData data;
        data.Init(location);
        EXPECT_EQ(data.GetManager().GetNumItems(), 4);
        data.HasDeniedInGameIdfaPrompt = true;
        // The quotes check that the text is escaped on its way out and back.
        data.LastWarSeasonEventIdSeen = "war \"7\"";
        // Too large for 32 bits, so it would be damaged by any step through an int32.
        data.LastKnownRecruitFriendData = {1735000000000};
        if (location == Location::FILESYSTEM)
            data.AllianceResearch_LastKnownAllianceData.emplace().LastKnownLaws[4] = "a law";
        data.QueueSave();
        data.SaveIfQueued();
        // Opening the preferences again stands in for the restart, so that the second LocalData
        // depends on what was stored.
        engine::Preferences::Open(m_folder + "/preferences");
        LocalData again;
        again.Init(location);
        EXPECT_TRUE(again.HasDeniedInGameIdfaPrompt);
        EXPECT_EQ(again.LastWarSeasonEventIdSeen, "war \"7\"");
        EXPECT_EQ(again.LastKnownRecruitFriendData.value().LastSeenRecruitTab, 1735000000000);
        if (location == Location::FILESYSTEM)
            EXPECT_EQ(again.AllianceResearch_LastKnownAllianceData.value().LastKnownLaws[4], "a law");
        else
            EXPECT_FALSE(again.AllianceResearch_LastKnownAllianceData);
    }
}

TEST_F(LocalDataTest, WhatCannotBeReadGivesDefaultsAndStays) {
    const std::string path = IOUtil::GetLocalFilePath("LocalConfig.json", "PersistentDataFiles");
    // Puts the text where LocalData looks for its file and then starts a new LocalData on it.
    const auto load = [&](const char* text) {
        IOUtil::WriteTextFile(path, text);
        auto data = std::make_unique<LocalData>();
        data->Init(LocalData::SaveLocation::FILESYSTEM);
        return data;
    };
    EXPECT_FALSE(load("{\"HasDenied")->HasDeniedInGameIdfaPrompt);
    EXPECT_EQ(IOUtil::ReadTextFile(path), "{\"HasDenied\n") << "defaults don't replace it";
    EXPECT_EQ(CountLines("LocalConfig.Load(): JsonReader.Deserialize Exception="), 1);

    // A setting of a record type is stored as a text that holds JSON of its own. "{broken" is a
    // valid text in the outer map and fails only when converted, so the settings beside it are
    // still taken.
    const auto partly = load(R"({"HasDeniedInGameIdfaPrompt":true,"LastKnownRecruitFriendData":"{broken",)"
                             R"("AllianceResearch_LastKnownAllianceData":"null"})");
    EXPECT_TRUE(partly->HasDeniedInGameIdfaPrompt && !partly->LastKnownRecruitFriendData);
    EXPECT_EQ(CountLines("\"LastKnownRecruitFriendData\" exception when converting"), 1);
    // Still one line after two loads: the first text was refused as a whole, before single
    // settings were looked up.
    EXPECT_EQ(CountLines("\"LastWarSeasonEventIdSeen\" doesn't exist in dictionary."), 1);
    EXPECT_FALSE(load("[1]")->HasDeniedInGameIdfaPrompt);
}

TEST(BlobDesc, DescribesItselfInOrder) {
    // Sets the version that the description shows as 90.
    BlobDesc::StaticInit(SaveDataUtil::NEW_DEV_SAVE_VERSION());
    BlobDesc blob;
    blob.IsMobile(true);
    blob.PlayerName("A \"B\"");
    blob.BlobKey(56);
    // Data doesn't appear in the properties, while fields that were never set appear with their
    // defaults.
    blob.Data = "{}";
    EXPECT_EQ(blob.GetBlobPropertiesJSON(),
              R"({"playerid":0,"playername":"A \"B\"","blobtype":"","blobkey":56,"blobversion":90,"ismobile":true,)"
              R"("groupnaming":false})");
}

TEST(KeyValueStore, AddsBothPartsAndSavesOne) {
    KeyValueStore store;
    store.SetPersistentValue("gold", 5);
    // The two parts are kept apart under the same key; GetValue adds them, 5 + 2.5.
    store.SetNonPersistentValue("gold", 2.5);
    store.UpdateNonPersistentValue("xp", -1);
    EXPECT_EQ(store.GetValue("gold"), 7.5);
    EXPECT_TRUE(store.HasKey("xp"));
    EXPECT_EQ(store.GetString(), "gold: 7.5\nxp: -1\n");
    const JsonValue saved = store.GetSaveObject();
    // Only the persistent 5 is saved, with the quantity as text.
    EXPECT_EQ(Util::JsonSerialize(saved), R"([{"type":"gold","quantity":"5"}])");
    // Clears the persistent part only, so 2.5 is left of the 7.5.
    store.Reset();
    EXPECT_EQ(store.GetKeys(true), std::vector<std::string>{"gold"});
    EXPECT_EQ(store.GetValue("gold"), 2.5);
    // A value that isn't a list counts as loaded and leaves the 5 from the saved list alone.
    EXPECT_TRUE(store.LoadObject(saved) && store.LoadObject("nothing"));
    EXPECT_EQ(store.GetPersistentValue("gold"), 5);
    // A quantity that is no number is refused, and the old one stays.
    EXPECT_FALSE(store.LoadObject(JsonValue::MakeList({JsonValue::MakeMap({{"type", "gold"}, {"quantity", "x"}})})));
    EXPECT_EQ(store.GetPersistentValue("gold"), 5);
}

}  // namespace
}  // namespace game
