/*
 * Stores the id and flag lists of a document and restores them, each as its count followed by its
 * entries. Links and first attributes become distances, as small numbers take fewer bytes, and 0
 * stays 0 because it means no link. Ids are read through ReadIds, which decodes a stretch and lets
 * a callback turn it into ids. Problems are only noted in the reader, so a returned list counts
 * only while HasFailed is false.
 */
#include "config/BXmlLists.h"

#include <algorithm>

#include "config/BXmlBinary.h"
#include "config/BXmlHelper.h"

namespace game {
namespace {

// Bounds the memory a damaged count can ask for: a count above the bytes left fails and gives 0.
int32_t ReadListCount(BXmlBinaryReader& reader) {
    // Every entry takes a byte at least.
    const auto count = static_cast<uint32_t>(reader.Read7BitEncoded());
    return count <= reader.Left() ? static_cast<int32_t>(count) : reader.Fail();
}

// Decodes a list in stretches that stay in the fastest cache, where `finish` turns each into ids:
// finish(values, place of the first, count).
template <class Finish>
BXmlHelper::IdList ReadIds(BXmlBinaryReader& reader, const Finish& finish) {
    constexpr int32_t STRETCH = 2048;
    BXmlHelper::IdList list;
    const int32_t count = ReadListCount(reader);
    list.Resize(count);
    // A count of 5000 gives stretches of 2048, 2048 and 904. After a failure the list keeps its
    // full length, though later stretches were never filled.
    for (int32_t place = 0; place < count && !reader.HasFailed(); place += STRETCH) {
        int32_t* const values = list.Data() + place;
        const int32_t size = std::min(STRETCH, count - place);
        reader.Read7BitEncoded(values, size);
        finish(values, place, size, count);
    }
    return list;
}

// Whether all ids lie from 0 to below the limit.
bool AreIdsBelow(const int32_t* ids, int32_t count, int32_t limit) {
    // As unsigned, -1 becomes 4294967295, so the one comparison at the end catches negative ids
    // too.
    uint32_t greatest = 0;
    for (int32_t i = 0; i < count; ++i) greatest = std::max(greatest, static_cast<uint32_t>(ids[i]));
    return greatest < static_cast<uint32_t>(limit);
}

}  // namespace

void BXmlHelper::WriteBoolList(BXmlBinaryWriter& writer, const BXmlList<uint8_t>& list) {
    writer.Write7BitEncoded(list.Count());
    writer.WriteBytes(list.Data(), static_cast<size_t>(list.Count()));
}

void BXmlHelper::WriteStringIDList(BXmlBinaryWriter& writer, const IdList& list, const std::vector<int32_t>& remap) {
    writer.Write7BitEncoded(list.Count());
    for (int32_t i = 0; i < list.Count(); ++i) {
        const int32_t id = list.At(i);
        // An empty remap keeps the ids; otherwise it needs an entry for each id in the list.
        writer.Write7BitEncoded(remap.empty() ? id : remap[static_cast<size_t>(id)]);
    }
}

void BXmlHelper::WriteIndexOffsetList(BXmlBinaryWriter& writer, const IdList& list) {
    writer.Write7BitEncoded(list.Count());
    for (int32_t i = 0; i < list.Count(); ++i) writer.Write7BitEncoded(list.At(i) ? list.At(i) - i : 0);
}

void BXmlHelper::WriteDeltaOffsetList(BXmlBinaryWriter& writer, const IdList& list) {
    writer.Write7BitEncoded(list.Count());
    int32_t previous = 0;
    for (int32_t i = 0; i < list.Count(); ++i) {
        const int32_t id = list.At(i);
        // Ids 1, 0, 4 are stored as 1, 0, 3: a 0 does not move `previous`.
        writer.Write7BitEncoded(id ? id - previous : 0);
        if (id) previous = id;
    }
}

BXmlList<uint8_t> BXmlHelper::ReadBoolList(BXmlBinaryReader& reader) {
    BXmlList<uint8_t> list;
    list.Resize(ReadListCount(reader));
    // Any byte other than 0 becomes 1, so the flags in memory are exactly 0 or 1.
    if (const char* bytes = reader.ReadBytes(static_cast<size_t>(list.Count())))
        std::transform(bytes, bytes + list.Count(), list.Data(), [](char byte) { return byte != 0; });
    return list;
}

BXmlHelper::IdList BXmlHelper::ReadStringIDList(BXmlBinaryReader& reader, int32_t limit) {
    return ReadIds(reader, [&](const int32_t* ids, int32_t, int32_t count, int32_t) {
        if (!AreIdsBelow(ids, count, limit)) reader.Fail();
    });
}

BXmlHelper::IdList BXmlHelper::ReadIndexOffsetList(BXmlBinaryReader& reader) {
    return ReadIds(reader, [&](int32_t* ids, int32_t place, int32_t count, int32_t limit) {
        for (int32_t i = 0; i < count; ++i) {
            // A stored 4 at entry 5 links to 9, a stored -4 at entry 9 to 5. Unsigned sums wrap
            // where a damaged distance would overflow.
            const auto target = static_cast<int32_t>(static_cast<uint32_t>(ids[i]) + static_cast<uint32_t>(place + i));
            ids[i] = ids[i] ? target : 0;
        }
        if (!AreIdsBelow(ids, count, limit)) reader.Fail();
    });
}

BXmlHelper::IdList BXmlHelper::ReadDeltaOffsetList(BXmlBinaryReader& reader) {
    // Kept outside the callback so that the sum carries on from one stretch to the next.
    uint32_t sum = 0;
    return ReadIds(reader, [&](int32_t* ids, int32_t, int32_t count, int32_t) {
        for (int32_t i = 0; i < count; ++i) {
            sum += static_cast<uint32_t>(ids[i]);
            ids[i] = ids[i] ? static_cast<int32_t>(sum) : 0;
        }
    });
}

}  // namespace game
