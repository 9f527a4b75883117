/*
 * Keeps one reader for each SyncPlace in a table indexed by the enum, so they run in enum order
 * however they were registered.
 */
#include "player/session/SyncReaders.h"

#include <array>
#include <cstddef>

namespace game {
namespace {

using Readers = std::array<SyncReaders::Reader, static_cast<size_t>(SyncPlace::COUNT)>;

Readers& All() {
    // Built on first use, because Add is called from static initialisers of other source files.
    static Readers readers{};
    return readers;
}

}  // namespace

bool SyncReaders::Add(SyncPlace place, Reader reader) {
    All()[static_cast<size_t>(place)] = reader;
    return true;
}

void SyncReaders::Run(const SyncReply& reply) {
    for (const Reader read : All())
        if (read) read(reply);
}

bool SyncReaders::Has(SyncPlace place) {
    return All()[static_cast<size_t>(place)] != nullptr;
}

}  // namespace game
