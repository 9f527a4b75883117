#include "files/CopySteps.h"

namespace databuilder {
namespace {

Step CopyFolder(const std::filesystem::path& data, const std::string& name, const std::string& target) {
    const std::filesystem::path folder = data / name;
    return {name, {folder}, {"files"}, [=](Output& output, Problems& problems) {
                for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
                    if (!entry.is_regular_file()) continue;
                    const auto relative = target / std::filesystem::relative(entry.path(), folder);
                    std::error_code error;
                    std::filesystem::copy_file(entry.path(), output.New(relative.string()), error);
                    if (error) problems.Add(entry.path(), "", error.message());
                }
            }};
}

}  // namespace

std::vector<Step> CopySteps(const std::filesystem::path& data) {
    const std::filesystem::path version = data / "version.xml";
    return {CopyFolder(data, "ui", "UI/Templates"),
            CopyFolder(data, "maps", "maps"),
            CopyFolder(data, "effects", "Other/particles"),
            CopyFolder(data, "config", "config"),
            {"version", {version}, {"files"}, [=](Output& output, Problems& problems) {
                 std::error_code error;
                 std::filesystem::copy_file(version, output.New("version.xml"), error);
                 if (error) problems.Add(version, "", error.message());
             }}};
}

}  // namespace databuilder
