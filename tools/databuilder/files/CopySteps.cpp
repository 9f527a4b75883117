/*
 * Makes the steps that copy data files unchanged, one for each folder or single file. The returned
 * steps do the copying when they run, and report each file that fails as a problem while the
 * others go on.
 */
#include "files/CopySteps.h"

namespace databuilder {
namespace {

// Keeps the folder's structure below the target: ui/a/b.xml ends up as UI/Templates/a/b.xml.
// Directories are skipped, so empty ones leave no trace.
Step CopyFolder(const std::filesystem::path& data, const std::string& name, const std::string& target) {
    const std::filesystem::path folder = data / name;
    return {name, {folder}, {"files"}, [=](Output& output, Problems& problems) {
                for (const auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
                    if (!entry.is_regular_file()) continue;
                    const auto relative = target / std::filesystem::relative(entry.path(), folder);
                    // With an error code copy_file doesn't throw, so one bad file doesn't end the
                    // loop.
                    std::error_code error;
                    std::filesystem::copy_file(entry.path(), output.New(relative.string()), error);
                    if (error) problems.Add(entry.path(), "", error.message());
                }
            }};
}

Step CopyFile(const std::filesystem::path& data, const std::string& name) {
    const std::filesystem::path file = data / name;
    return {name, {file}, {"files"}, [=](Output& output, Problems& problems) {
                std::error_code error;
                std::filesystem::copy_file(file, output.New(name), error);
                if (error) problems.Add(file, "", error.message());
            }};
}

}  // namespace

// The first name is the folder in the data, the second the place where the output has it.
std::vector<Step> CopySteps(const std::filesystem::path& data) {
    return {CopyFolder(data, "ui", "UI/Templates"), CopyFolder(data, "fonts", "fonts"),
            CopyFolder(data, "maps", "maps"),       CopyFolder(data, "effects", "Other/particles"),
            CopyFolder(data, "config", "config"),   CopyFolder(data, "texts", "texts"),
            CopyFile(data, "version.xml"),          CopyFile(data, "languages.xml")};
}

}  // namespace databuilder
