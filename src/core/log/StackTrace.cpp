/*
 * Walks the current thread's stack and turns each address into a line with function and module, or
 * an offset where no symbol is known.
 */
#include "core/log/StackTrace.h"

#include <cxxabi.h>
#include <dlfcn.h>
#include <execinfo.h>
#include <fmt/format.h>

#include <cstdlib>
#include <memory>

namespace game {

std::string StackTrace(int skip) {
    void* frames[48];
    const int count = backtrace(frames, 48);
    std::string text;
    // Frame 0 is this function, so skip = 2 starts at frame 3.
    for (int i = 1 + skip; i < count; ++i) {
        Dl_info info{};
        // If the lookup fails, the zeroed info yields "?" and offset 0.
        dladdr(frames[i], &info);
        const char* module = info.dli_fname ? info.dli_fname : "?";
        if (info.dli_sname) {
            int status = 0;
            const std::unique_ptr<char, decltype(&std::free)> name(
                abi::__cxa_demangle(info.dli_sname, nullptr, nullptr, &status), &std::free);
            // Demangling fails for plain C names, which are then printed as they are.
            text += fmt::format("  at {} in {}\n", name ? name.get() : info.dli_sname, module);
        } else {
            // Offset in the module: what addr2line wants.
            const auto offset = static_cast<char*>(frames[i]) - static_cast<char*>(info.dli_fbase);
            text += fmt::format("  at {:#x} in {}\n", info.dli_fbase ? offset : 0, module);
        }
    }
    return text;
}

}  // namespace game
