/*
 * Checks how BuildVersion reads version.xml and how DataVersion keeps its numbers in a file of the
 * data folder. The fixture makes the test's folder an asset root, so that a version.xml written by
 * Build is found there. DataVersion is initialised after BuildVersion, and calling its Init again
 * plays the part of a restart.
 */
#include <gtest/gtest.h>

#include <fstream>

#include "config/settings/GlobalVars.h"
#include "content/gameconfig/BuildVersion.h"
#include "content/gameconfig/DataVersion.h"
#include "core/DataFolder.h"
#include "engine/Assets.h"

namespace game {
namespace {

class VersionTest : public DataFolder {
  protected:
    VersionTest() { engine::Assets::AddRoot(m_folder); }
    ~VersionTest() override { engine::Assets::RemoveRoots(); }
    void Build(const std::string& attributes) {
        std::ofstream(m_folder + "/version.xml") << "<ROOT " << attributes << "/>";
        // The source may still hold what it read for this name earlier, so it has to forget that
        // before Init reads the new file.
        engine::Assets::Source().ForgetAll();
        BuildVersion::Init();
    }
    std::string DataFile() const {
        std::ifstream file(m_folder + "/Version/data_version.xml");
        return {std::istreambuf_iterator<char>(file), {}};
    }
    // The stream creates no folders, so Version must exist already; the test calls this after
    // DataVersion::Init.
    void WriteDataFile(const char* text) const { std::ofstream(m_folder + "/Version/data_version.xml") << text; }
};

TEST_F(VersionTest, TheBuildSaysWhatItIs) {
    BuildVersion::Init();
    EXPECT_EQ(BuildVersion::Branch, BuildBranch::Dev);
    EXPECT_EQ(BuildVersion::AssetBundlesBranch, "Dev");
    EXPECT_EQ(BuildVersion::Language, "en-us");
    EXPECT_EQ(BuildVersion::VersionMajor, 931);
    EXPECT_EQ(BuildVersion::VersionMinor, 1);

    // Version 6 and revision 3 give the major revision 63, and a minor that is no number gives 0.
    // The bundle branch stays Dev and isAutomatedBuild stays false despite the attributes.
    Build("branch='Live' BuildVersion='6' BuildRev='3' CommitVersion='c0ffee' automatedBuild='true' BuildMinor='x'");
    EXPECT_EQ(BuildVersion::Branch, BuildBranch::Live);
    EXPECT_EQ(BuildVersion::AssetBundlesBranch, "Dev");
    EXPECT_EQ(BuildVersion::RevisionMajor, 63);
    EXPECT_EQ(BuildVersion::VersionMinor, 0);
    EXPECT_FALSE(GlobalVars::isAutomatedBuild);
    DataVersion::VersionMajor(931);
    DataVersion::VersionMinor(42);
    // The parts are padded with zeros to 2, 2, 3 and 3 digits; the display version leaves them
    // unpadded.
    EXPECT_EQ(BuildVersion::MasterVersionString(), "06-03-931-042_c0ffee");
    EXPECT_EQ(BuildVersion::DisplayVersionString(), "6.3.931.42");

    Build("branch='live'");
    EXPECT_EQ(BuildVersion::Branch, BuildBranch::Dev) << "letter case counts";
    // A branch may also be given as the number of its enum value.
    Build("branch='17'");
    EXPECT_EQ(ToText(BuildVersion::Branch), "LiveFacebook");
}

TEST_F(VersionTest, TheDataVersionIsKept) {
    BuildVersion::Init();
    DataVersion::Init();
    EXPECT_EQ(DataVersion::VersionMajor(), 931);
    EXPECT_EQ(DataVersion::VersionMinor(), 0);
    // Setting the number also saves it, so the next Init reads 7 back.
    DataVersion::VersionMinor(7);
    DataVersion::Init();
    EXPECT_EQ(DataVersion::VersionMinor(), 7);

    // The bad minor becomes 0 in the file too, while attributes unknown to DataVersion survive.
    WriteDataFile("<ROOT DataMajor='900' DataMinor='x' other='kept'><child/></ROOT>");
    DataVersion::Init();
    EXPECT_EQ(DataVersion::VersionMajor(), 900);
    EXPECT_EQ(DataVersion::VersionMinor(), 0);
    EXPECT_NE(DataFile().find("DataMinor=\"0\" other=\"kept\""), std::string::npos) << DataFile();

    // A file that can't be parsed is replaced by one with the build's own major number.
    WriteDataFile("<ROOT");
    DataVersion::Init();
    EXPECT_EQ(DataVersion::VersionMajor(), 931);
    EXPECT_NE(DataFile().find("DataMajor=\"931\""), std::string::npos);
}

}  // namespace
}  // namespace game
