#include <gmock/gmock.h>

#include <cctype>
#include <filesystem>
#include <fstream>
#include <pugixml.hpp>
#include <set>
#include <sstream>

// Each technology and each skill of the sample game raises a stat that some code reads. Players pay for these, so one
// without an effect is a fault that nobody would see.
namespace {

std::string ReadAllSources() {
    std::ostringstream sources;
    for (const auto& file : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/src")) {
        const std::string name = file.path().filename().string();
        // Lists that name stats without using them.
        if (name == "TagWhiteList.cpp" || name == "BoostRows.cpp") continue;
        if (name.ends_with(".cpp") || name.ends_with(".h") || name.ends_with(".inc"))
            sources << std::ifstream(file.path()).rdbuf();
    }
    return sources.str();
}

bool Names(const std::string& sources, const std::string& stat) {
    const auto isPartOfName = [](char c) { return std::isalnum(static_cast<unsigned char>(c)) || c == '_'; };
    for (size_t found = sources.find(stat); found != std::string::npos; found = sources.find(stat, found + 1))
        if (!isPartOfName(sources[found + stat.size()])) return true;
    return false;
}

TEST(BonusesAreUsedTest, EveryTechnologyAndSkillChangesSomethingThatTheGameReads) {
    std::set<std::string> stats;
    for (const char* name : {"army/techs", "university/masters", "university/moreMasters"}) {
        pugi::xml_document document;
        ASSERT_TRUE(document.load_file((SOURCE_DIR "/data/config/" + std::string(name) + ".xml").c_str())) << name;
        for (const auto& found : document.select_nodes("//@tagEnum | //nonPersistentPlayerDeltas/delta/@name"))
            stats.insert(found.attribute().value());
    }
    EXPECT_GT(stats.size(), 30u);
    const std::string sources = ReadAllSources();
    std::vector<std::string> unused;
    for (const std::string& stat : stats)
        if (!Names(sources, stat)) unused.push_back(stat);
    EXPECT_THAT(unused, testing::IsEmpty());
}

}  // namespace
