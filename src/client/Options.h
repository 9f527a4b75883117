#pragma once

#include <optional>
#include <string>

namespace client {

// The command-line options. ./play forwards most of them.
struct Options {
    bool headless = false;
    bool developerTools = false;  // see Util::HasDeveloperTools; refused by release builds
    std::string script;
    std::string link;           // into the game, to open once the player is at home
    std::string replay;         // a recorded battle to play and compare
    std::string callerFolder;   // where relative names in the script begin; empty: the working folder
    int fromLine = 0;           // of the script, after a restart
    std::string dataFolder;     // the player's local state; empty: the usual place
    std::string filesFolder;    // what the data builder made
    std::string server;         // address; empty: none, the game runs by itself
    std::string configKey;      // who signs the configuration; empty: the developers
    int serverProcess = 0;      // of the local server, so that a script can make it fall silent
    std::string player;         // whose lines to play, in a script with several players
    std::string partyFile;      // shared by their clients
    std::string exchangesFile;  // see JsonTrace
    int width = 1280, height = 720;

    // Says what is wrong with the command line.
    static std::optional<std::string> Read(int count, char** arguments, Options& options);
    static const char* Usage();

    std::string FromCaller(const std::string& name) const;  // the path of a file that the script names
};

}  // namespace client
