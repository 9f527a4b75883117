/*
 * Reads and writes a container that consists of a first word and a count, a table of types and
 * offsets, the names in the same order, and then the records. FromFile takes in all but the
 * records and remembers the path; LoadAsset opens that path again and jumps to one record. The
 * file must therefore stay unchanged while its bundle is in use. BuildBundle writes the layout
 * that ParseHeader expects, so the two must change together.
 */
#include "content/container/RVGBundle.h"

#include <algorithm>
#include <fstream>
#include <limits>

#include "content/container/RVGStream.h"
#include "core/log/DBG.h"
#include "engine/Files.h"

namespace game {
namespace {

// The version fills the top byte, giving 0x01475652, so a single comparison checks both.
constexpr uint32_t RVG_FIRST_BYTES = RVGBundle::RVG_MAGIC | uint32_t{RVGBundle::VERSION} << 24;
// Four bytes of type and four of offset. The first word and the count take as much again, which
// BuildBundle uses.
constexpr size_t RVG_ENTRY_SIZE = 8;

}  // namespace

std::optional<RVGBundle> RVGBundle::FromFile(const std::string& path) {
    std::ifstream file(path, std::ios::binary);
    RVGReader input(file);
    RVGBundle bundle;
    bundle.Filename = path;
    // A file that didn't open is refused before its header is looked at.
    if (file && bundle.ParseHeader(input)) return bundle;
    DBG::Log("RVGBundle was not in the correct format: {0}", DBG::ERROR, DBG::Main, path);
    return std::nullopt;
}

bool RVGBundle::ParseHeader(RVGReader& input) {
    if (input.Read<uint32_t>() != RVG_FIRST_BYTES) return false;
    const auto count = input.Read<int32_t>();
    // A negative count, or one that the rest of the file can't hold, stops here before memory is
    // taken: 1000 entries need at least 8000 more bytes.
    if (!input.Holds(count, RVG_ENTRY_SIZE)) return false;
    Assets.resize(static_cast<size_t>(count));
    for (AssetInfo& asset : Assets) {
        asset.Type = input.Read<AssetType>();
        asset.DataOffset = input.Read<int32_t>();
    }
    // A second pass, since the names come after the whole table.
    for (AssetInfo& asset : Assets) asset.Name = input.ReadLongText();
    return input.IsGood();
}

int32_t RVGBundle::Find(std::string_view name, AssetType type) const {
    const auto found =
        std::ranges::find_if(Assets, [&](const AssetInfo& asset) { return asset.Type == type && asset.Name == name; });
    return found == Assets.end() ? -1 : static_cast<int32_t>(found - Assets.begin());
}

std::unique_ptr<RVGAsset> RVGBundle::LoadAsset(int32_t index) const {
    if (index < 0 || index >= std::ssize(Assets)) return nullptr;
    const AssetInfo& asset = Assets[static_cast<size_t>(index)];
    std::ifstream file(Filename, std::ios::binary);
    RVGReader input(file);
    // Offsets count from the start of the file. A bad one makes the reader give zeros and report
    // failure.
    input.Seek(asset.DataOffset);
    return RVGAsset::Create(asset.Name, asset.Type, input);
}

bool RVGBundle::BuildBundle(const std::string& path, std::span<const std::unique_ptr<RVGAsset>> assets) {
    RVGWriter header, names, records;
    for (const auto& asset : assets) names.WriteLongText(asset->Name);
    // The names must be complete by now, as their length moves the records. For "a" and "bc" the
    // records start at 8 * 3 + 5 + 6 = 35.
    const size_t start = RVG_ENTRY_SIZE * (assets.size() + 1) + names.Bytes().size();
    header.Write(RVG_FIRST_BYTES);
    header.Write(static_cast<int32_t>(assets.size()));
    bool good = true;
    for (const auto& asset : assets) {
        header.Write(asset->Type);
        // Taken before Save appends the record, so it points to the record's start.
        const size_t offset = start + records.Bytes().size();
        good &= offset <= std::numeric_limits<int32_t>::max();
        header.Write(static_cast<int32_t>(offset));
        good &= asset->Save(records);
    }
    // One offset too large for 32 bits, or one failed Save, and no file is written.
    return good && engine::WriteFileAtomically(path, header.Bytes() + names.Bytes() + records.Bytes());
}

}  // namespace game
