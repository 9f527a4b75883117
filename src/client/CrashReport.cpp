/*
 * Prints a short message and the call stack to standard error when the program crashes, then lets
 * the signal end it. ReportCrashes prepares this once: it warms up backtrace, gives the handler a
 * stack of its own and installs OnCrash for each of SIGNALS that still has its default action.
 * SetScriptLine leaves the line number that OnCrash adds when it is above 0.
 */
#include "client/CrashReport.h"

#include <execinfo.h>
#include <fmt/format.h>
#include <unistd.h>

#include <array>
#include <csignal>
#include <cstring>

namespace client {
namespace {

constexpr std::array SIGNALS{SIGSEGV, SIGBUS, SIGFPE, SIGILL, SIGABRT};

// The handler may interrupt a write to it, so its type is one that is written whole.
volatile std::sig_atomic_t g_scriptLine = 0;

// The heap may be corrupted, so no call here allocates.
void OnCrash(int signal) {
    std::array<char, 160> text{};
    const auto end = g_scriptLine > 0
                         ? fmt::format_to_n(text.data(), text.size(), "The game crashed in line {}: {}\n",
                                            static_cast<int>(g_scriptLine), sigdescr_np(signal))
                         : fmt::format_to_n(text.data(), text.size(), "The game crashed: {}\n", sigdescr_np(signal));
    [[maybe_unused]] const ssize_t written = write(STDERR_FILENO, text.data(), end.size);
    std::array<void*, 48> frames{};
    const int count = backtrace(frames.data(), frames.size());
    backtrace_symbols_fd(frames.data(), count, STDERR_FILENO);
    // SA_RESETHAND has restored the default action and SA_NODEFER leaves the signal unblocked, so
    // this ends the program.
    std::raise(signal);
}

}  // namespace

void ReportCrashes() {
    void* frame = nullptr;
    backtrace(&frame, 1);  // the first call loads a library, which a crashed program can't
    static std::array<char, 64 * 1024> stack;
    // After a stack overflow the usual stack has no room for the handler.
    const stack_t ownStack{.ss_sp = stack.data(), .ss_flags = 0, .ss_size = stack.size()};
    sigaltstack(&ownStack, nullptr);
    struct sigaction action {};
    action.sa_handler = OnCrash;
    action.sa_flags = static_cast<int>(SA_ONSTACK | SA_RESETHAND | SA_NODEFER);
    for (const int signal : SIGNALS) {
        struct sigaction present {};
        sigaction(signal, nullptr, &present);
        if (present.sa_handler == SIG_DFL) sigaction(signal, &action, nullptr);  // the sanitizers have their own
    }
}

void SetScriptLine(int line) {
    g_scriptLine = line;
}

}  // namespace client
