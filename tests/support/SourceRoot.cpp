// Puts every test program into the checkout's root, wherever it is started from: so SOURCE_DIR and BUILD_DIR can be
// relative, and all checkouts on a machine share the compiler cache.
#include <unistd.h>

#include <cstdio>
#include <filesystem>

namespace {

__attribute__((constructor)) void GoToSourceRoot() {
    std::error_code error;
    // ROOT/build/PRESET/tests/[FOLDER/]PROGRAM
    for (auto folder = std::filesystem::read_symlink("/proc/self/exe", error).parent_path(); folder.has_relative_path();
         folder = folder.parent_path()) {
        if (std::filesystem::exists(folder / "CMakePresets.json", error) && ::chdir(folder.c_str()) == 0) return;
    }
    std::fputs("This program must stay below the checkout that it was built in.\n", stderr);
}

}  // namespace
