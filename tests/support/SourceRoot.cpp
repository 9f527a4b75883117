// Puts every test program into the checkout's root, wherever it is started from: so SOURCE_DIR and BUILD_DIR can be
// relative, and all checkouts on a machine share the compiler cache. Numbers are written in English, whatever the
// user's language is.
#include <unistd.h>

#include <cstdio>
#include <cstdlib>
#include <filesystem>

namespace {

__attribute__((constructor)) void PrepareTestProgram() {
    ::setenv("LC_ALL", "C.UTF-8", 1);
    std::error_code error;
    // ROOT/build/PRESET/tests/[FOLDER/]PROGRAM
    for (auto folder = std::filesystem::read_symlink("/proc/self/exe", error).parent_path(); folder.has_relative_path();
         folder = folder.parent_path()) {
        if (std::filesystem::exists(folder / "CMakePresets.json", error) && ::chdir(folder.c_str()) == 0) return;
    }
    std::fputs("This program must stay below the checkout that it was built in.\n", stderr);
}

}  // namespace
