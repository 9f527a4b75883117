#include "files/CopySteps.h"

namespace databuilder {
namespace {

Step CopyFolder(const std::filesystem::path& data, const std::string& name) {
    const std::filesystem::path folder = data / name;
    return {name, {folder}, {"files"}, [=](Output& output, Problems& problems) {
                for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
                    if (!entry.is_regular_file()) continue;
                    const auto relative = name / std::filesystem::relative(entry.path(), folder);
                    std::error_code error;
                    std::filesystem::copy_file(entry.path(), output.New(relative.string()), error);
                    if (error) problems.Add(entry.path(), "", error.message());
                }
            }};
}

}  // namespace

std::vector<Step> CopySteps(const std::filesystem::path& data) {
    return {CopyFolder(data, "ui"), CopyFolder(data, "maps")};
}

}  // namespace databuilder
