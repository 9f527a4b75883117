/*
 * Checks how texts are stored, merged with a language file and looked up, and that each text name
 * used in the sources exists. The fixture lets a test write files into its own folder, which is
 * also an asset root, so LocMgr and PreConfigLocMgr load them like shipped ones. Tests of LocMgr
 * follow its order of calls: begin the handoff, hand texts over, end the handoff, load, then get.
 * The last two tests need no fixture and read the build output and the source tree.
 */
#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>
#include <set>

#include "content/gameconfig/BuildVersion.h"
#include "content/texts/LocMgr.h"
#include "content/texts/LocSerializer.h"
#include "content/texts/LocStorageFile.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/PreConfigLocMgr.h"
#include "core/DataFolder.h"
#include "core/text/CultureInfo.h"
#include "engine/Assets.h"
#include "engine/Files.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

using testing::Pair;
using testing::UnorderedElementsAre;

class TextsTest : public DataFolder {
  protected:
    // DataFolder's constructor has already set the data folder, so the profile is created there,
    // and its destructor closes the profile again. Two roots are needed: the repository's data and
    // the files that a test writes.
    TextsTest() {
        engine::Assets::AddRoot(SOURCE_DIR "/data");
        engine::Assets::AddRoot(m_folder);
        BuildVersion::Language = "en-us";
        IOUtil::CreateOrLoadLocalProfile("default");
    }
    // Both managers keep their texts in static state, which would otherwise reach the next test.
    ~TextsTest() override {
        LocMgr::Reset();
        PreConfigLocMgr::Reset();
        engine::Assets::RemoveRoots();
    }
    // Binary mode keeps "\r\n" and a lone "\r" as they are given. The stream is a temporary, so
    // the file is closed before the path is returned.
    std::string Write(const std::string& name, const std::string& text) const {
        std::filesystem::create_directories(std::filesystem::path(m_folder + "/" + name).parent_path());
        std::ofstream(m_folder + "/" + name, std::ios::binary) << text;
        return m_folder + "/" + name;
    }
    std::string Read(const std::string& name) const {
        std::string text;
        engine::ReadFile(m_folder + "/" + name, text);
        return text;
    }
    // A missing number gives "none", which keeps it apart from a number whose text is empty.
    static std::string Find(LocStorageFile& storage, int32_t id) {
        std::string text;
        return storage.TryGetValue(LocID{id}, text) ? text : "none";
    }
    // HandoffText may change the number it is given, so the result is the number under which the
    // text can be found later.
    static LocID HandOff(std::string_view text, int32_t id) {
        LocID result{id};
        LocMgr::HandoffText(text, result);
        return result;
    }
    static LocTexts Texts(std::initializer_list<std::pair<int32_t, const char*>> entries) {
        LocTexts texts;
        for (const auto& [id, text] : entries) texts.Add(LocID{id}, std::string(text));
        return texts;
    }
};

// An older server publishes its own configuration, without the texts that are new.
TEST_F(TextsTest, MessagesThatTheConfigurationLacksComeWithTheGame) {
    // An empty handoff stands for a configuration that brings no texts.
    LocMgr::BeginTextHandoff();
    LocMgr::EndTextHandoff();
    for (const auto& [language, yes] : {std::pair{"en-us", "Yes"}, {"de-de", "Ja"}, {"es-latm", "Sí"}}) {
        LocMgr::SetLanguage(language);
        LocMgr::Load(false);
        EXPECT_EQ(MiscMessageMgr::GetWithLoc("popup_yes"), yes);
    }
    EXPECT_EQ(MiscMessageMgr::Find("no_such_text"), std::nullopt);
}

TEST_F(TextsTest, StorageKeepsEachTextOnceOnDisk) {
    LocStorageFile storage(m_folder + "/texts");
    const std::string longText(200, 'x');
    storage.StoreDictionary(Texts({{3, "a"}, {1, "b"}, {2, "a"}, {4, longText.c_str()}, {5, ""}}));
    // Each text follows its length, written in groups of seven bits with the lowest first: 200
    // becomes C8 01. Numbers 3 and 2 share one "a", and the empty text is just a zero length. The
    // literals are split because "\x01a" would be read as a single hex escape.
    EXPECT_EQ(Read("texts"),
              "\x01"
              "a\x01"
              "b\xC8\x01" +
                  longText + std::string(1, '\0'));
    EXPECT_EQ(Find(storage, 2) + Find(storage, 1) + Find(storage, 3), "aba");
    EXPECT_EQ(Find(storage, 4), longText);
    EXPECT_EQ(Find(storage, 5), "");
    EXPECT_EQ(Find(storage, 6), "none");

    // Storing again replaces the whole set: number 2 is gone, not merged with the new texts.
    storage.StoreDictionary(Texts({{1, "new"}}));
    EXPECT_EQ(Find(storage, 1), "new");
    EXPECT_EQ(Find(storage, 2), "none");
    // After Dispose a lookup of the absent number 2 succeeds with an empty text, where it gave
    // "none" before.
    storage.Dispose();
    EXPECT_EQ(Find(storage, 2), "");
    EXPECT_FALSE(storage.GetCacheDictionary());
}

TEST_F(TextsTest, StorageWithoutADiskKeepsTheTexts) {
    // The folder does not exist, so no file can be opened there; the texts must still be found.
    LocStorageFile storage(m_folder + "/no/such/folder/texts");
    storage.StoreDictionary(Texts({{1, "text"}}));
    EXPECT_EQ(Find(storage, 1), "text");
}

TEST_F(TextsTest, HandoffFile) {
    const std::string path = m_folder + "/handoff";
    ASSERT_TRUE(LocSerializer::SaveDictionary(path, Texts({{7, "Hello"}, {9, "Hello"}, {4, "Bye"}})));
    const std::string bytes = Read("handoff");
    // The first four bytes count the distinct texts, lowest byte first: 2, because 7 and 9 share
    // "Hello". Then come length and text, 4 + 6 + 4 = 14 bytes. The size is passed along because
    // the literal contains zero bytes.
    EXPECT_EQ(bytes.substr(0, 14), std::string("\2\0\0\0\5Hello\3Bye", 14));
    const LocTexts texts = LocSerializer::LoadDictionary(path);
    EXPECT_EQ(texts.Count(), 3);
    EXPECT_EQ(texts[LocID{9}], "Hello");
    // Wherever the file is cut, even at length 0, loading gives no texts at all rather than the
    // part that was readable.
    for (size_t length = 0; length < bytes.size(); ++length) {
        Write("cut", bytes.substr(0, length));
        EXPECT_EQ(LocSerializer::LoadDictionary(m_folder + "/cut").Count(), 0) << length;
    }
    // A count of 2147483647 with nothing behind it must also end in an empty result.
    Write("cut", std::string("\xFF\xFF\xFF\x7F", 4));
    EXPECT_EQ(LocSerializer::LoadDictionary(m_folder + "/cut").Count(), 0);
}

TEST_F(TextsTest, LanguageFileReplacesWhatItNames) {
    // A bad number such as "abc" skips its line and loading still succeeds, while a line without a
    // comma makes it fail. An empty line ends the useful part, so the entry after it no longer
    // replaces "City".
    const struct {
        const char* line;
        bool isGood;
        const char* text;  // of number 12 afterwards
    } CASES[] = {{"12,\"Ville\"", true, "Ville"},
                 {" +12 ,\"a,b\"", true, "a,b"},
                 {"12,\"\\\"oui\\\"\\nFin\\u00A0!\"", true, "\"oui\"\nFin\u00A0!"},
                 {"12,\"\"", true, ""},
                 {"12,", true, ""},
                 {"13,\"else\"", true, "City"},
                 {"abc,\"x\"", true, "City"},
                 {"no comma", false, "City"},
                 {"\n\n12,\"after an empty line\"", false, "City"}};
    for (const auto& [line, isGood, text] : CASES) {
        for (const char* end : {"\n", "\r\n", "\r"}) {
            // Built anew for each case, because loading changes the texts in place.
            LocTexts texts = Texts({{12, "City"}});
            // The file starts with a UTF-8 byte order mark and a version line, here 5, before the
            // entry under test.
            const std::string path = Write("language", std::string("\xEF\xBB\xBF"
                                                                   "5") +
                                                           end + line + end);
            EXPECT_EQ(LocSerializer::LoadCSVIntoEnglish(path, texts), isGood) << line;
            EXPECT_EQ(texts[LocID{12}], text) << line;
        }
    }
    LocTexts texts;
    EXPECT_FALSE(LocSerializer::LoadCSVIntoEnglish(m_folder + "/nothing", texts));
}

TEST_F(TextsTest, TextsOfTheConfigurationGetTheirNumbers) {
    // Outside a handoff the number comes back unchanged.
    EXPECT_EQ(HandOff("too early", 5), LocID{5});
    LocMgr::BeginTextHandoff();
    EXPECT_FALSE(LocMgr::IsReadyToBeLoaded());
    // Within a handoff an empty text gets NONE. A wanted number is kept if it is free or already
    // has the same text; another text gets a new number. With 0 each call gets a number of its
    // own, even for equal texts.
    EXPECT_EQ(HandOff("", 5), LocID::NONE);
    EXPECT_EQ(HandOff("A\\nB", 5), LocID{5});
    EXPECT_EQ(HandOff("A\\nB", 5), LocID{5});
    const LocID other = HandOff("other", 5), first = HandOff("same", 0), second = HandOff("same", 0);
    EXPECT_NE(other, LocID{5});
    EXPECT_NE(first, second);
    LocMgr::EndTextHandoff();
    ASSERT_TRUE(LocMgr::Load(false));
    // The two characters backslash and n from the handoff have become a line break.
    EXPECT_EQ(LocMgr::Get(LocID{5}), "A\nB");
    EXPECT_EQ(LocMgr::Get(other) + LocMgr::Get(first), "othersame");
    // An unknown number shows itself in angle brackets, while NONE gives an empty text.
    EXPECT_EQ(LocMgr::Get(LocID{57}), "<57>");
    EXPECT_EQ(LocMgr::Get(LocID::NONE), "");
    LocMgr::WITH_ID = true;
    EXPECT_EQ(LocMgr::Get(LocID{5}), "(5)A\nB");
}

TEST_F(TextsTest, TheChosenLanguageLiesOverEnglish) {
    LocMgr::SetLanguage("de-de");
    EXPECT_EQ(LocMgr::cultureInfo().DecimalSeparator, ",");
    // The first line is the version that GetLocVersion returns; a language without such a file has
    // version 0.
    Write("Loc/de-de.csv", "77\n1,\"Hallo\"\n");
    EXPECT_EQ(LocMgr::GetLocVersion(), 77);
    EXPECT_EQ(LocMgr::GetLocVersion("es-latm"), 0);
    LocMgr::BeginTextHandoff();
    HandOff("Hello", 1);
    HandOff("Bye", 2);
    LocMgr::EndTextHandoff();
    ASSERT_TRUE(LocMgr::Load(false));
    // Number 1 comes from the German file, and number 2, which that file lacks, stays English.
    EXPECT_EQ(LocMgr::Get(LocID{1}) + LocMgr::Get(LocID{2}), "HalloBye");

    Write("Loc/de-de.csv", "seventy\nbroken\n");
    EXPECT_EQ(LocMgr::GetLocVersion(), 0);
    EXPECT_FALSE(LocMgr::Load(false));
    EXPECT_EQ(LocMgr::Get(LocID{1}) + LocMgr::Get(LocID{2}), "HelloBye") << "English stands in for a broken file";
    // The last line has no comma, so Load reports failure, yet the complete entry before it is
    // used. The version counts as 0 from then on, although the first line still says 77.
    Write("Loc/de-de.csv", "77\n1,\"Hallo\"\n2");  // cut off
    EXPECT_FALSE(LocMgr::Load(false));
    EXPECT_EQ(LocMgr::Get(LocID{1}) + LocMgr::Get(LocID{2}), "HalloBye");
    EXPECT_EQ(LocMgr::GetLocVersion(), 0) << "the server sends it again";

    LocMgr::SetLanguage("es-latm");
    EXPECT_EQ(LocMgr::cultureInfo().Name, "es-MX");
    EXPECT_EQ(LocMgr::GetCultureInfo().Name, "en-US");
    // A name that is not one of the languages falls back to en-us.
    LocMgr::SetLanguage("../../etc/passwd");
    EXPECT_EQ(LocMgr::GetCurrentLanguage(), "en-us");
}

TEST_F(TextsTest, ADayIsWrittenAsItsLanguageDoes) {
    // This is 23:59:59 UTC on 5 March 2024. One more second makes it the 6th, so a conversion to a
    // time zone east of UTC would show.
    constexpr double LATE_ON_MARCH_FIFTH = 1'709'683'199;
    for (const auto& [language, date] : {std::pair{"en-us", "3/5"}, {"de-de", "05.03."}, {"es-latm", "5/3"}}) {
        LocMgr::SetLanguage(language);
        EXPECT_EQ(UIMarkup::GetDateStringSansYear(LATE_ON_MARCH_FIFTH), date);
    }
}

TEST_F(TextsTest, EarlyTexts) {
    // Unlike in a language file, an empty line is skipped here. The extra column in the entry for
    // d ends the reading, so neither d nor e is known, while a to c stay.
    Write("Loc/pre-xx.csv", "a,\"one, two\"\n\nb,\"x\\ny\"\nc,\"\"\nd,\"x\",\"y\"\ne,\"never read\"\n");
    PreConfigLocMgr::Load("xx");
    // Loading a language that has no file leaves the texts of the previous one in place.
    PreConfigLocMgr::Load("there-is-none");
    std::string text;
    EXPECT_TRUE(PreConfigLocMgr::TryGetValue("a", text));
    EXPECT_EQ(text, "one, two");
    EXPECT_TRUE(PreConfigLocMgr::TryGetValue("c", text));
    EXPECT_FALSE(PreConfigLocMgr::TryGetValue("d", text));
    EXPECT_FALSE(PreConfigLocMgr::TryGetValue("e", text));
    EXPECT_EQ(PreConfigLocMgr::LoadFromLanguage("b", "xx"), "x\ny");
}

// The data builder's output.
TEST(BuiltTexts, NothingIsMissingInAnyLanguage) {
    std::string missing = "there is no report";
    engine::ReadFile(BUILD_DIR "/data/Loc/missing.txt", missing);
    EXPECT_EQ(missing, "") << "written in English only: see docs/texts.md";
}

// The names after a mark, as in GetWithLoc("popup_yes"), in all files below a folder.
std::set<std::string> FindTextNames(const char* folder, std::string_view mark) {
    std::set<std::string> names;
    for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        std::string text;
        if (!entry.is_regular_file() || !engine::ReadFile(entry.path(), text)) continue;
        // The search goes on right behind each mark, so it advances even when no name follows.
        for (size_t at = 0; (at = text.find(mark, at)) != text.npos;) {
            at += mark.size();
            const size_t end =
                text.find_first_not_of("abcdefghijklmnopqrstuvwxyzABCDEFGHIJKLMNOPQRSTUVWXYZ0123456789_", at);
            if (end == at || end == text.npos) continue;
            // A name followed by '$' or by a closing quote and " +" is only the beginning of one
            // that is put together at run time, so it can't be looked up here.
            const bool isPrefix = text[end] == '$' || text.compare(end, 3, "\" +") == 0;
            if (!isPrefix) names.insert(text.substr(at, end - at));
        }
    }
    return names;
}

TEST(Texts, EveryNameInTheSourcesHasOne) {
    const auto written = FindTextNames(SOURCE_DIR "/data/texts", "<message id=\"");
    // Shows at once when the folder or the form of the messages no longer fits the mark.
    EXPECT_GT(written.size(), 100u);
    std::string missing;
    for (const char* mark : {"GetWithLoc(\"", "GetMessageText(\""})
        for (const std::string& name : FindTextNames(SOURCE_DIR "/src", mark))
            if (!written.contains(name)) missing += name + ' ';
    // Many names reach their text through a function of their file.
    static const std::set<std::string> OTHERS = {"error_detail", "error_loot_table", "error_source",
                                                 "error_type",   "map_editor",       "popup_action",
                                                 "popup_event",  "popup_on_checkbox"};
    // With a bare quote as the mark, each word that begins a string literal is found, and the
    // prefixes pick out those that look like text names. A name missing from both searches is
    // listed twice.
    for (const std::string& name : FindTextNames(SOURCE_DIR "/src", "\""))
        for (const char* start : {"popup_", "error_", "map_editor", "url_app_", "action_try"})
            if (name.starts_with(start) && !written.contains(name) && !OTHERS.contains(name)) missing += name + ' ';
    EXPECT_EQ(missing, "") << "add them to data/texts: see docs/texts.md";
}

}  // namespace
}  // namespace game
