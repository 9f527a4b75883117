/*
 * Changes outgoing requests so that a script can play with a bad connection. Commands store named
 * disturbances or seed a random generator, and install Disturb as the transport's hook. Disturb
 * then picks what fits a request, and Apply writes the loss and delay into it. This state belongs
 * to the process and outlasts the command that set it, until its time is up or "connection good"
 * clears it.
 */
#include <fmt/format.h>

#include <cstdio>
#include <limits>
#include <optional>
#include <random>
#include <utility>
#include <vector>

#include "client/scenarios/Scenario.h"
#include "engine/Clock.h"
#include "engine/net/Http.h"
#include "server/ServerRequests.h"
#include "server/transport/ServerTransportHttp.h"

// The commands that lose, delay or refuse one kind of request, or some of all.
namespace client {
namespace {

using game::ServerTransportData, engine::HttpRequest, engine::HttpLoss;

// The name selects requests and is also the key in the list. The end is a RealTime value in
// seconds, and without one the disturbance lasts until it is replaced or cleared.
struct Disturbance {
    std::string name, what;
    HttpLoss loss = HttpLoss::None;
    double delay = 0;
    bool isRefusal = false;
    double end = std::numeric_limits<double>::infinity();
};

std::vector<Disturbance>& Disturbances() {
    static std::vector<Disturbance> all;
    return all;
}

// Looks for the exact text, such as "type":"X" without spaces, instead of parsing the body. One
// matching action is enough to affect the whole batch.
bool HasAction(const ServerTransportData& request, const std::string& type) {
    return request.Name == game::ServerRequests::BATCH &&
           (request.Body.find("\"type\":\"" + type + '"') != std::string::npos ||
            request.Body.find("\"subType\":\"" + type + '"') != std::string::npos);
}

std::optional<std::mt19937> s_chance;  // while the connection is bad

void Apply(const Disturbance& disturbance, const ServerTransportData& data, HttpRequest& request) {
    fmt::print("      {}: {}\n", data.Name, disturbance.what);
    std::fflush(stdout);
    // A delay beyond the timeout becomes a lost answer at the moment of the timeout: with a
    // timeout of 10, a delay of 15 gives a loss after 10 seconds, while a delay of 4 stays a
    // delay. A timeout of 0 sets no such limit.
    const bool isTooLate = request.timeout > 0 && disturbance.delay > request.timeout;
    if (isTooLate || disturbance.loss != HttpLoss::None) request.loss = isTooLate ? HttpLoss::Answer : disturbance.loss;
    if (disturbance.delay > 0) request.delay = isTooLate ? request.timeout : disturbance.delay;
}

// Of twenty tries one is lost before the server has it, one afterwards, and two are answered late.
void DisturbByChance(const ServerTransportData& data, HttpRequest& request) {
    constexpr uint32_t MOST_SECONDS = 15;
    const uint32_t choice = (*s_chance)() % 20;
    if (choice == 0) Apply({.what = "request lost", .loss = HttpLoss::Request}, data, request);
    if (choice == 1) Apply({.what = "answer lost", .loss = HttpLoss::Answer}, data, request);
    // The second draw gives 0 to 14, so the answer is 1 to 15 seconds late. It is taken only in
    // this case.
    if (choice == 2 || choice == 3)
        Apply({.what = "answer late", .delay = 1.0 + (*s_chance)() % MOST_SECONDS}, data, request);
}

void Disturb(const ServerTransportData& data, HttpRequest& request) {
    // Chance comes first, so a named disturbance that sets the same field overrides it.
    if (s_chance) DisturbByChance(data, request);
    for (const Disturbance& disturbance : Disturbances()) {
        const std::string& name = disturbance.name;
        const bool isAction = HasAction(data, name);
        // Only a name with a slash is sought within the path. A plain word has to equal the
        // request's name or be an action in a batch.
        const bool isPath = name.find('/') != name.npos && data.Path.find(name) != name.npos;
        const bool isMeant = isAction || isPath || data.Name == name;
        // Entries whose time is up stay in the list and are passed over here.
        if (!isMeant || engine::Clock::RealTime() >= disturbance.end) continue;
        Apply(disturbance, data, request);
        if (disturbance.isRefusal) request.headers.emplace_back("X-Refuse", isAction ? name : "all");
    }
}

// endWord is the index of the optional SECONDS: 3 in "lose answer NAME 20", but 2 in "refuse NAME
// 20".
void Add(Disturbance disturbance, const Words& words, size_t endWord) {
    if (words.size() > endWord) disturbance.end = engine::Clock::RealTime() + Number(words[endWord]);
    // Each name has one entry, so "delay 5 X" after "lose answer X" leaves only the delay. This
    // must precede the move below, which empties the name compared here.
    std::erase_if(Disturbances(), [&](const Disturbance& earlier) { return earlier.name == disturbance.name; });
    Disturbances().push_back(std::move(disturbance));
    game::ServerTransportHttp::disturb = Disturb;
}

// clang-format off
const Commands CONNECTION_COMMANDS = {
    {"lose request|answer NAME [SECONDS]", [](Scenario&, Words words) -> engine::Task {
        co_return Add({.name = words[2], .what = words[1] + " lost",
                       .loss = words[1] == "request" ? HttpLoss::Request : HttpLoss::Answer}, words, 3);
    }},
    {"delay SECONDS NAME [SECONDS]", [](Scenario&, Words words) -> engine::Task {
        co_return Add({.name = words[2], .what = "answer late", .delay = Number(words[1])}, words, 3);
    }},
    {"refuse NAME [SECONDS]", [](Scenario&, Words words) -> engine::Task {
        co_return Add({.name = words[1], .what = "refused", .isRefusal = true}, words, 2);
    }},
    {"connection bad SEED", [](Scenario&, Words words) -> engine::Task {
        // The same seed repeats the same draws, and giving it again restarts them. Named
        // disturbances stay in force beside it.
        s_chance.emplace(static_cast<uint32_t>(Number(words[2])));
        game::ServerTransportHttp::disturb = Disturb;
        co_return;
    }},
    {"connection good", [](Scenario&, Words) -> engine::Task {
        // The hook stays installed, but without entries or a generator it changes nothing.
        Disturbances().clear();
        s_chance.reset();
        co_return;
    }},
};
// clang-format on

}  // namespace
}  // namespace client
