/*
 * Gives each distinct text one id, its place in a list, and finds that id through a hash index
 * with linear probing. The bytes of the texts lie in blocks that stay where they are, so views
 * remain good while the lists grow. Adding a text and reading a stored table both go through the
 * index, which is how duplicates are noticed. Writing can renumber the texts by how often they are
 * used.
 */
#include "config/bxml/BXmlStringTable.h"

#include <algorithm>
#include <bit>
#include <cstring>
#include <numeric>

#include "config/bxml/BXmlBinary.h"
#include "config/bxml/BXmlNodeTable.h"
#include "core/collections/KeyComparer.h"
#include "core/log/Errors.h"

namespace game {

size_t BXmlStringTable::FindPlace(std::string_view value, uint32_t hash) const {
    // The size is a power of two, so a mask does the work of a modulo: with 32 places, hash 63
    // starts at 31 and goes on at 0. The loop ends only at a match or a free place, so the index
    // must be neither empty nor full.
    const size_t last = stringIndexTable.size() - 1;
    size_t place = hash & last;
    while (stringIndexTable[place].idPlusOne &&
           (stringIndexTable[place].hash != hash || stringTable[stringIndexTable[place].idPlusOne - 1] != value))
        place = (place + 1) & last;
    return place;
}

void BXmlStringTable::MakeIndexFor(size_t count) {
    stringIndexTable.assign(std::bit_ceil(2 * count), {});
}

bool BXmlStringTable::AddToIndex(int32_t id) {
    const std::string_view text = stringTable[static_cast<size_t>(id)];
    const uint32_t hash = HashText(text);
    Place& place = stringIndexTable[FindPlace(text, hash)];
    if (place.idPlusOne) return false;
    place = {hash, static_cast<uint32_t>(id) + 1};
    return true;
}

int32_t BXmlStringTable::AddString(std::string_view value) {
    // The first call makes 32 places, enough for 16 texts. With 16 stored, 2 * 17 exceeds 32, and
    // the index is rebuilt with 128.
    if (2 * (stringTable.size() + 1) > stringIndexTable.size()) {
        MakeIndexFor(2 * stringTable.size() + 16);
        for (int32_t id = 0; id < StringCount(); ++id) AddToIndex(id);
    }
    const uint32_t hash = HashText(value);
    Place& place = stringIndexTable[FindPlace(value, hash)];
    if (!place.idPlusOne) {
        char* const text = Allocate(value.size());
        std::copy(value.begin(), value.end(), text);
        stringTable.emplace_back(text, value.size());
        place = {hash, static_cast<uint32_t>(stringTable.size())};
    }
    return static_cast<int32_t>(place.idPlusOne - 1);
}

int32_t BXmlStringTable::GetStringID(std::string_view value) const {
    if (stringIndexTable.empty()) return 0;
    const uint32_t found = stringIndexTable[FindPlace(value, HashText(value))].idPlusOne;
    return found ? static_cast<int32_t>(found - 1) : 0;
}

std::string_view BXmlStringTable::GetString(int32_t index) const {
    // A negative index turns into a huge number, so one comparison catches it too.
    if (static_cast<size_t>(index) >= stringTable.size()) [[unlikely]]
        ThrowArgumentOutOfRange("index");
    return stringTable[static_cast<size_t>(index)];
}

void BXmlStringTable::Reset() {
    *this = BXmlStringTable();
}

char* BXmlStringTable::Allocate(size_t size) {
    constexpr size_t BLOCK_SIZE = 4096;
    // What is left of the old block stays unused. A text longer than BLOCK_SIZE gets a block of
    // exactly its own length.
    if (size > m_freeSize) {
        m_freeSize = std::max(size, BLOCK_SIZE);
        m_free = m_blocks.emplace_back(new char[m_freeSize]).get();
    }
    m_freeSize -= size;
    return std::exchange(m_free, m_free + size);
}

std::vector<int32_t> BXmlStringTable::Write(BXmlBinaryWriter& writer, const BXmlNodeTable& nodeTable,
                                            bool compressStringIDs) const {
    const size_t count = stringTable.size();
    writer.Write7BitEncoded(StringCount());
    if (!compressStringIDs) {
        for (std::string_view text : stringTable) writer.WriteText(text);
        return {};
    }
    std::vector<int32_t> usage(count);
    nodeTable.CountStringIDs(usage);
    // The empty text stays first, however often others are used, because id 0 also means "no such name".
    std::vector<int32_t> order(count);
    std::iota(order.begin(), order.end(), 0);
    // Usages of 4, 1, 7, 7 give the order 0, 2, 3, 1 and the remap 0, 3, 1, 2; equal usages keep
    // their old order.
    std::stable_sort(order.begin() + 1, order.end(), [&](int32_t a, int32_t b) { return usage[a] > usage[b]; });
    std::vector<int32_t> remap(count);
    for (size_t place = 0; place < count; ++place) {
        remap[order[place]] = static_cast<int32_t>(place);
        writer.WriteText(stringTable[order[place]]);
    }
    return remap;
}

bool BXmlStringTable::Read(BXmlBinaryReader& reader) {
    // A count that the remaining bytes can't hold is refused before memory is taken for it: 10
    // bytes allow 6 texts at most.
    const uint32_t count = static_cast<uint32_t>(reader.Read7BitEncoded());
    // One text may be empty; every other one takes two bytes at least.
    if (count == 0 || count - 1 > reader.Left() / 2) return false;
    stringTable.resize(count);
    const char* const source = reader.Position();
    for (std::string_view& text : stringTable) text = reader.ReadText();
    if (reader.HasFailed()) return false;

    // The texts are copied in one block, with the lengths between them.
    const size_t size = static_cast<size_t>(reader.Position() - source);
    char* const copy = Allocate(size);
    std::memcpy(copy, source, size);
    MakeIndexFor(count);
    for (uint32_t id = 0; id < count; ++id) {
        std::string_view& text = stringTable[id];
        // Each view moves to the same offset in the copy before it is hashed, so that the table
        // doesn't depend on the reader's memory.
        text = {copy + (text.data() - source), text.size()};
        if (!AddToIndex(static_cast<int32_t>(id))) return false;
    }
    return true;
}

}  // namespace game
