// Loading a binary XML document of 20 MB, with every check, beside a checksum over the same bytes. It fails below a
// quarter of the checksum's speed.
#include <malloc.h>
#include <zlib.h>

#include <algorithm>
#include <chrono>
#include <climits>
#include <cstdio>
#include <cstdlib>
#include <random>
#include <sstream>

#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlStats.h"

namespace {

// The checksum's time divided by the loading time: if the checksum takes 5 ms, loading may take up
// to 20.
constexpr double LEAST_SHARE = 0.25;

// Definitions as a game has them: kinds with levels, costs and texts; most words come again and again, some are unique.
std::string MakeConfiguration(size_t size) {
    using game::BXmlNode;
    game::BXmlDocument document("config");
    // A fixed seed, so each run measures the same document.
    std::mt19937 random(1);
    const auto number = [&](uint32_t below) { return std::to_string(random() % below); };
    std::string bytes;
    // When the result is too small, the number of kinds is scaled by what was missing, with 5% on
    // top: 10 MB from 4000 kinds leads to 8400. The step runs after the body, so bytes is no
    // longer empty when it divides.
    for (int kinds = 4000; bytes.size() < size; kinds = static_cast<int>(kinds * 1.05 * size / bytes.size())) {
        document.Reset("config");
        for (int kind = 0; kind < kinds; ++kind) {
            const BXmlNode entity = document.Root().AppendChild("entity");
            entity.AppendAttribute("id", "kind_" + std::to_string(kind));
            entity.AppendAttribute("text", "The kind of number " + std::to_string(kind) + " stands for itself.");
            entity.AppendAttribute("textID", std::to_string(100000 + kind));
            for (int level = 1; level <= 20; ++level) {
                const BXmlNode node = entity.AppendChild("level");
                node.AppendAttribute("level", std::to_string(level));
                node.AppendAttribute("age", number(16));
                node.AppendAttribute("health", number(20000));
                node.AppendAttribute("time", number(5000));
                for (const char* resource : {"GOLD", "FOOD"}) {
                    const BXmlNode cost = node.AppendChild("cost");
                    cost.AppendAttribute("type", resource);
                    cost.AppendAttribute("amount", number(100000));
                }
            }
        }
        std::ostringstream output;
        document.Save(output, true);
        bytes = output.str();
    }
    return bytes;
}

template <class Work>
double BestSeconds(const Work& work) {
    // The shortest of 50 rounds is the one least disturbed by the rest of the machine.
    double best = 1e9;
    for (int i = 0; i < 50; ++i) {
        const auto start = std::chrono::steady_clock::now();
        work();
        best = std::min(best, std::chrono::duration<double>(std::chrono::steady_clock::now() - start).count());
    }
    return best;
}

}  // namespace

int main() {
    // Memory stays with the process between the rounds: what fresh pages cost is not the reader's.
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    // Freed memory at the top of the heap isn't given back to the system, so later rounds find it
    // ready.
    mallopt(M_TRIM_THRESHOLD, INT_MAX);
    const std::string bytes = MakeConfiguration(20'000'000);
    uLong sum = 0;
    bool loaded = true;
    int32_t nodes = 0, attributes = 0, strings = 0;
    // Each result goes into sum, which is printed later, so the compiler can't drop the call as
    // unused.
    const double checksum = BestSeconds(
        [&] { sum ^= crc32(0, reinterpret_cast<const Bytef*>(bytes.data()), static_cast<uInt>(bytes.size())); });
    // The document is made and destroyed within each round, so freeing it counts as well.
    const double load = BestSeconds([&] {
        game::BXmlDocument document;
        // Load stands first so that it runs in every round, even after a failure, and one failure
        // is enough to keep loaded false.
        loaded = document.Load(bytes) && loaded;
        nodes = document.NodeCount(), attributes = document.AttributeCount(), strings = document.StringCount();
    });
    std::printf("%.1f MB, %d nodes, %d attributes, %d strings (crc %lx)\n", bytes.size() / 1e6, nodes, attributes,
                strings, sum);
    std::printf("crc32 %.1f ms, load %.1f ms: %.2f of the checksum's speed, at least %.2f are wanted\n", checksum * 1e3,
                load * 1e3, checksum / load, LEAST_SHARE);
    // A brief run waives the demand for speed, but a document that didn't load still fails.
    return loaded && (std::getenv("BENCH_BRIEF") || checksum / load >= LEAST_SHARE) ? 0 : 1;
}
