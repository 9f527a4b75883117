#include "config/bxml/BXmlLists.h"

#include <algorithm>

#include "config/bxml/BXmlBinary.h"
#include "config/bxml/BXmlHelper.h"

namespace game {
namespace {

// Lists are read in chunks that fit into the L1 cache.
constexpr int32_t BXML_STRETCH = 2048;

int32_t ReadListCount(BXmlBinaryReader& reader) {
    // Every entry takes a byte at least.
    const auto count = static_cast<uint32_t>(reader.Read7BitEncoded());
    return count <= reader.Left() ? static_cast<int32_t>(count) : reader.Fail();
}

// Calls take(ids, index of the first, count) for each chunk. If each id takes one byte, `ids` are the bytes of the
// file, otherwise decoded words.
template <class Take>
void ReadStretches(BXmlBinaryReader& reader, BXmlIDList& list, const Take& take) {
    uint32_t ids[BXML_STRETCH];
    const int32_t total = ReadListCount(reader);
    list.Reserve(total);
    for (int32_t place = 0; place < total && !reader.HasFailed(); place += BXML_STRETCH) {
        const int32_t count = std::min(BXML_STRETCH, total - place);
        if (const uint8_t* bytes = reader.ReadSingleBytes(count)) {
            take(bytes, place, count);
        } else {
            reader.Read7BitEncoded(ids, count);
            take(ids, place, count);
        }
    }
}

// The bitwise OR of the ids gives the same width as their maximum, and is faster to compute.
template <class T>
T JoinBits(const T* ids, int32_t count) {
    T bits = 0;
    for (int32_t i = 0; i < count; ++i) bits |= ids[i];
    return bits;
}

// Whether id(0) to id(count - 1) are all at most `last`. If so, neither an id nor `last` minus the id has its sign bit
// set.
template <class ID>
bool AreUpTo(uint32_t last, int32_t count, const ID& id) {
    uint32_t signs = 0;
    for (int32_t i = 0; i < count; ++i) signs |= id(i) | (last - id(i));
    return signs >> 31 == 0;
}

// Marks the targets of the links. Returns false if one of them was marked before.
template <class Target, class IsLink>
bool Take(uint8_t* taken, int32_t count, const Target& target, const IsLink& isLink) {
    uint8_t twice = 0;
    for (int32_t i = 0; i < count; ++i) {
        const size_t place = target(i);
        const uint8_t mark = taken[place], link = isLink(i);
        twice |= mark & link;
        taken[place] = mark | link;
    }
    return !twice;
}

template <class To, class From>
void AppendAs(uint8_t* __restrict bytes, const From* __restrict ids, int32_t count) {
    // The builtin, because the checks that _FORTIFY_SOURCE adds to std::memcpy keep the loop from being vectorized.
    for (int32_t i = 0; i < count; ++i) {
        const To id = static_cast<To>(ids[i]);
        __builtin_memcpy(bytes + static_cast<size_t>(i) * sizeof id, &id, sizeof id);
    }
}

}  // namespace

void BXmlIDList::Reserve(int32_t capacity) {
    if (capacity <= m_capacity) return;
    std::unique_ptr<uint8_t[]> bytes(new uint8_t[static_cast<size_t>(capacity) * m_width + PADDING]);
    if (m_count) std::memcpy(bytes.get(), m_bytes.get(), static_cast<size_t>(m_count) * m_width);
    m_bytes = std::move(bytes);
    m_capacity = capacity;
}

void BXmlIDList::Grow(int32_t count) {
    Reserve(std::max(m_count + count, m_capacity + m_capacity / 2 + 16));
}

template <class T>
void BXmlIDList::AppendAll(const T* ids, int32_t count) {
    uint8_t* const bytes = Extend(count);
    if (m_width == 1)
        AppendAs<uint8_t>(bytes, ids, count);
    else if (m_width == 2)
        AppendAs<uint16_t>(bytes, ids, count);
    else
        AppendAs<uint32_t>(bytes, ids, count);
}

void BXmlIDList::Append(const uint8_t* ids, int32_t count) {
    AppendAll(ids, count);
}

void BXmlIDList::Append(const uint32_t* ids, int32_t count) {
    Fit(JoinBits(ids, count));
    AppendAll(ids, count);
}

void BXmlIDList::AppendZeros(int32_t count) {
    std::memset(Extend(count), 0, static_cast<size_t>(count) * m_width);
}

void BXmlIDList::Widen(uint32_t widest) {
    BXmlIDList wide;
    wide.m_width = widest > 0xFFFF ? 4 : 2;
    wide.m_mask = widest > 0xFFFF ? 0xFFFFFFFF : 0xFFFF;
    wide.Reserve(m_capacity);
    wide.Extend(m_count);
    for (int32_t place = 0; place < m_count; ++place)
        wide.Store(static_cast<size_t>(place) * wide.m_width, static_cast<uint32_t>(At(place)));
    *this = std::move(wide);
}

void BXmlHelper::WriteIDList(BXmlBinaryWriter& writer, const BXmlIDList& list) {
    writer.Write7BitEncoded(list.Count());
    for (int32_t i = 0; i < list.Count(); ++i) writer.Write7BitEncoded(list.At(i));
}

void BXmlHelper::WriteStringIDList(BXmlBinaryWriter& writer, const BXmlIDList& list,
                                   const std::vector<int32_t>& remap) {
    if (remap.empty()) return WriteIDList(writer, list);
    writer.Write7BitEncoded(list.Count());
    for (int32_t i = 0; i < list.Count(); ++i) writer.Write7BitEncoded(remap[static_cast<size_t>(list.At(i))]);
}

void BXmlHelper::WriteDeltaOffsetList(BXmlBinaryWriter& writer, const BXmlIDList& list) {
    writer.Write7BitEncoded(list.Count());
    int32_t previous = 0;
    for (int32_t i = 0; i < list.Count(); ++i) {
        const int32_t id = list.At(i);
        writer.Write7BitEncoded(id ? id - previous : 0);
        if (id) previous = id;
    }
}

BXmlIDList BXmlHelper::ReadBoolList(BXmlBinaryReader& reader) {
    BXmlIDList list;
    const int32_t count = ReadListCount(reader);
    const char* const bytes = reader.ReadBytes(static_cast<size_t>(count));
    std::vector<uint8_t> flags(static_cast<size_t>(count));
    for (int32_t i = 0; i < count; ++i) flags[static_cast<size_t>(i)] = bytes[i] != 0;
    list.Append(flags.data(), count);
    return list;
}

BXmlIDList BXmlHelper::ReadStringIDList(BXmlBinaryReader& reader, int32_t stringCount) {
    BXmlIDList list;
    ReadStretches(reader, list, [&](const auto* ids, int32_t, int32_t count) {
        if (!AreUpTo(static_cast<uint32_t>(stringCount - 1), count, [ids](int32_t i) -> uint32_t { return ids[i]; }))
            reader.Fail();
        list.Append(ids, count);
    });
    return list;
}

BXmlLinkList BXmlHelper::ReadIndexOffsetList(BXmlBinaryReader& reader, std::vector<uint8_t>& taken) {
    BXmlLinkList list;
    ReadStretches(reader, list.Distances(), [&](const auto* distances, int32_t place, int32_t count) {
        const auto target = [=](int32_t i) { return static_cast<uint32_t>(place + i) + distances[i]; };
        const auto isLink = [=](int32_t i) -> uint8_t { return distances[i] != 0; };
        // Nearly always, all links lead to the next entry. The compiler can vectorize that case.
        const auto neighbour = [=](int32_t i) { return place + i + 1; };
        if (static_cast<size_t>(place + count) >= taken.size() ||
            !AreUpTo(static_cast<uint32_t>(taken.size() - 1), count, target) ||
            !(JoinBits(distances, count) <= 1 ? Take(taken.data(), count, neighbour, isLink)
                                              : Take(taken.data(), count, target, isLink)))
            reader.Fail();
        list.Distances().Append(distances, count);
    });
    return list;
}

BXmlIDList BXmlHelper::ReadDeltaOffsetList(BXmlBinaryReader& reader, std::vector<uint8_t>& taken) {
    BXmlIDList list;
    uint32_t sum = 0, ids[BXML_STRETCH];
    ReadStretches(reader, list, [&](const auto* deltas, int32_t, int32_t count) {
        for (int32_t i = 0; i < count; ++i) {
            sum += deltas[i];
            ids[i] = deltas[i] ? sum : 0;
        }
        const auto target = [&](int32_t i) { return ids[i]; };
        if (!AreUpTo(static_cast<uint32_t>(taken.size() - 1), count, target) ||
            !Take(taken.data(), count, target, [&](int32_t i) -> uint8_t { return ids[i] != 0; }))
            reader.Fail();
        list.Append(ids, count);
    });
    return list;
}

}  // namespace game
