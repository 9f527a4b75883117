/*
 * Starts the game server from its command line and keeps it running until a signal ends it. The
 * main thread first sets up what holds for the whole process, such as limits, memory and the
 * signal mask, and then only waits for signals while a second thread runs the server. The exit
 * code is 2 for wrong options, 1 if the start fails and 0 after an orderly end.
 */
#include <fmt/format.h>
#include <malloc.h>
#include <pthread.h>
#include <sys/resource.h>
#include <sys/stat.h>

#include <csignal>
#include <cstdlib>
#include <thread>

#include "GameServer.h"
#include "Log.h"
#include "core/log/DBG.h"

namespace {

constexpr const char* USAGE =
    "gameserver [--port NUMBER] --data DIR --files DIR [--players NUMBER] [--driven-clock] [--developer-tools] "
    "[--exchanges FILE]\n"
    "  --port             where it answers on this machine; 0, and without it, any free one\n"
    "  --data             holds the players' state\n"
    "  --files            what the data builder made\n"
    "  --players          how many it takes, 100 unless told otherwise; those who are there already stay\n"
    "  --driven-clock     the requests tell the time\n"
    "  --developer-tools  answers developers' requests too\n"
    "  --exchanges        writes down each request and its answer\n"
    "The first line it prints ends with its port. TERM and INT end it; USR1 makes it fall silent, USR2 answer again.\n";

// Options without a value are handled first, so they may stand last. Every other name takes the
// next argument as its value, and an unknown name or a missing value makes the whole line invalid.
// If an option is repeated, the last one counts.
bool ReadOptions(int count, char** arguments, gameserver::ServerOptions& options) {
    for (int i = 1; i < count; ++i) {
        const std::string name = arguments[i];
        if (name == "--driven-clock") {
            options.drivenClock = true;
            continue;
        }
        if (name == "--developer-tools") {
            options.developerTools = true;
            continue;
        }
        if (i + 1 == count) return false;
        const std::string value = arguments[++i];
        if (name == "--port") {
            options.port = std::atoi(value.c_str());
        } else if (name == "--data") {
            options.dataFolder = value;
        } else if (name == "--files") {
            options.filesFolder = value;
        } else if (name == "--players") {
            options.players = std::atoi(value.c_str());
        } else if (name == "--exchanges") {
            options.exchangesFile = value;
        } else {
            return false;
        }
    }
    // Port 0 is allowed and stands for any free port; 65535 is the highest. Text that isn't a
    // number reads as 0, which is refused as a number of players. Both folders must be given.
    return options.port >= 0 && options.port < 65536 && options.players > 0 && !options.dataFolder.empty() &&
           !options.filesFolder.empty();
}

}  // namespace

int main(int count, char** arguments) {
    gameserver::ServerOptions options;
    if (!ReadOptions(count, arguments, options)) {
        fmt::print(stderr, "{}", USAGE);
        return 2;
    }
    ::umask(077);  // the players' data is nobody else's
    // Each connection takes a file handle, and the usual soft limit is 1024.
    if (rlimit files; ::getrlimit(RLIMIT_NOFILE, &files) == 0) {
        // A process may raise its soft limit up to the hard one without special rights.
        files.rlim_cur = files.rlim_max;
        ::setrlimit(RLIMIT_NOFILE, &files);
    }
    // Memory of large requests is returned to the system at once, whichever thread allocated it.
    ::mallopt(M_MMAP_THRESHOLD, 256 << 10);
    ::mallopt(M_TRIM_THRESHOLD, 1 << 20);
    ::mallopt(M_ARENA_MAX, 4);
    // Every thread leaves the signals to this one.
    sigset_t signals;
    sigemptyset(&signals);
    for (const int signal : {SIGTERM, SIGINT, SIGUSR1, SIGUSR2}) sigaddset(&signals, signal);
    // New threads inherit the mask, so this must come before the server is made. A thread that
    // didn't block these signals could receive one, and its default action would end the process
    // without Stop. sigwait also needs them blocked.
    pthread_sigmask(SIG_BLOCK, &signals, nullptr);
    // What damaged requests cause to be reported is limited like the rest.
    game::DBG::SetConsole([](game::DBG::LogSeverity, const std::string& text) { gameserver::Log(text); });
    try {
        gameserver::GameServer server(std::move(options));
        // Run gets a thread of its own, because this one spends its time in sigwait.
        std::thread running([&server] { server.Run(); });
        fmt::print("The game server runs. Players reach it on this machine, at port {}\n", server.Port());
        // Output to a pipe is buffered in blocks, so without the flush a program that starts the
        // server and waits for the port might not see the line.
        std::fflush(stdout);
        int signal = 0;
        while (sigwait(&signals, &signal) == 0 && signal != SIGTERM && signal != SIGINT) {
            // TERM and INT leave the loop, so only USR1 and USR2 arrive here: USR1 gives true,
            // USR2 false.
            server.SetSilent(signal == SIGUSR1);
        }
        // Stop comes before join, which waits until Run has returned. The thread must be joined
        // before its destructor runs, or the process would be terminated.
        server.Stop();
        running.join();
    } catch (const std::exception& error) {
        gameserver::Log(std::string("The game server can't start: ") + error.what());
        return 1;
    }
    return 0;
}
