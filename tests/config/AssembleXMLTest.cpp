/*
 * Tests how a manifest of part entries is assembled into one config tree, and what is reported
 * when an entry can't be used. The fixture registers a temporary folder as an asset root and
 * collects the lines of the log. The tests write part files into that folder and pass the entries,
 * which Assemble wraps into a manifest and turns into one line of XML; FailureOf goes the same way
 * but gives back the text of the error.
 */
#include <gmock/gmock.h>

#include <filesystem>
#include <fstream>
#include <pugixml.hpp>
#include <sstream>

#include "config/bxml/UtilAssembleXML.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"
#include "engine/Assets.h"

namespace game {
namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::StartsWith;

struct AssembleXMLTest : testing::Test {
    std::filesystem::path folder = testing::TempDir() + "assembleXML";
    std::vector<std::string> errors;

    AssembleXMLTest() {
        std::filesystem::create_directories(folder / "Config");
        engine::Assets::AddRoot(folder);
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& text) { errors.push_back(text); });
    }
    ~AssembleXMLTest() override {
        DBG::Reset();
        engine::Assets::RemoveRoots();
        std::filesystem::remove_all(folder);
    }

    void Write(const std::string& name, std::string_view text) {
        // The temporary stream is closed at the end of this statement, so the file is complete
        // before the asset source is told to forget. Assemble rewrites manifest.xml on each call.
        std::ofstream(folder / "Config" / name) << text;
        engine::Assets::Source().ForgetAll();
    }
    std::string Assemble(std::string_view entries, bool isShipBuild = false) {
        Write("manifest.xml", "<parts><!-- first -->" + std::string(entries) + "</parts>");
        std::ostringstream text;
        Util::assembleXML("Config/manifest", isShipBuild)
            .save(text, "", pugi::format_raw | pugi::format_no_declaration);
        return text.str();
    }
    std::string FailureOf(std::string_view entries) {
        try {
            Assemble(entries);
        } catch (const ArgumentError& error) {
            return error.what();
        }
        return "none";
    }
};

TEST_F(AssembleXMLTest, PutsEachPartInItsPlace) {
    Write("first.xml",
          "<?xml version='1.0'?><parentContainer><x/><!-- no --><y v='' w='1'><z v=''/></y></parentContainer>");
    Write("troop.xml", "<!-- no --><troop id='1'><!-- no --></troop>");
    Write("dev.xml", "<dev/>");
    // Config/troop.old.xml is answered by troop.xml. No troops node exists, so one is made for it,
    // while y/z is found in the first part. The three dev entries yield two nodes here and one in
    // a ship build.
    constexpr std::string_view ENTRIES =
        "<part type='parent' path='Config/first.xml'/>"
        "<part type='child' parentNode='troops' path='Config/troop.old.xml'/>"
        "<part type='child' parentNode='y/z' path='Config/troop'/>"
        "<part type='parent' path='Config/dev.xml' isShipBuild='False'/>"
        "<part type='parent' path='Config/dev.xml' isShipBuild='maybe'/>"
        "<part type='parent' path='Config/dev.xml' format='other'/>";
    EXPECT_EQ(Assemble(ENTRIES),
              "<config><x/><y w=\"1\"><z><troop id=\"1\"/></z></y><troops><troop id=\"1\"/></troops>"
              "<dev/><dev/></config>");
    EXPECT_THAT(Assemble(ENTRIES, true), HasSubstr("</troops><dev/></config>"));
    EXPECT_THAT(errors, ElementsAre());
}

TEST_F(AssembleXMLTest, SaysWhichEntryIsWrong) {
    Write("a.xml", "<a/>");
    Write("broken.xml", "<a><b></a>");
    Write("two.xml", "<parentContainer><t/><t/></parentContainer>");
    // The first part puts two t nodes under config, so the second entry has two candidates for its
    // parent and is refused.
    EXPECT_EQ(FailureOf("<p type='parent' path='Config/two'/><p type='child' parentNode='t' path='Config/a.xml'/>"),
              "Error while parsing Config/a.xml\n > 1 parent");
    EXPECT_THAT(FailureOf("<p type='parent' path='Config/broken'/>"),
                StartsWith("Error while parsing Config/broken\n"));
    EXPECT_THAT(FailureOf("<p type='other' path='Config/a'/>"), StartsWith("Error while parsing Config/a\n"));
    // A missing single name such as troops above is created as a parent, but a missing path of two
    // steps is an error.
    EXPECT_THAT(FailureOf("<p type='child' parentNode='a/b' path='Config/a'/>"), StartsWith("Error while parsing"));
    EXPECT_THAT(FailureOf("<p type='child' parentNode='((' path='Config/a'/>"), StartsWith("Error while parsing"));
    EXPECT_THAT(FailureOf("<p type='parent'/>"), HasSubstr("path"));
    // This has to stand before the case of the missing file, which does write to the log.
    EXPECT_THAT(errors, ElementsAre());
    EXPECT_THAT(FailureOf("<p type='parent' path='../Config/a'/>"), StartsWith("Error while parsing ../Config/a\n"));
    EXPECT_THAT(FailureOf("<p type='parent' path='Config/gone.xml'/>"),
                StartsWith("Error while parsing Config/gone.xml"));
    EXPECT_THAT(errors, testing::Contains(HasSubstr("Missing child path when assembling xml: Config/gone")));
    EXPECT_THROW(Util::assembleXML("Config/nothing", false), ArgumentError);
}

}  // namespace
}  // namespace game
