#include "engine/Archive.h"

#include <fcntl.h>
#include <fmt/format.h>
#include <sys/stat.h>
#include <unistd.h>
#include <zlib.h>

#include <algorithm>

#include "engine/Files.h"
#include "engine/Report.h"

namespace engine {
namespace {

constexpr uint32_t ENTRY_SIGN = 0x04034b50, INDEX_SIGN = 0x02014b50, END_SIGN = 0x06054b50;
constexpr size_t ENTRY_HEAD = 30, INDEX_HEAD = 46, END_HEAD = 22;
constexpr uint16_t STORED = 0, DEFLATED = 8;

uint32_t ArchiveNumber(const std::vector<uint8_t>& bytes, size_t offset, int size) {
    uint32_t value = 0;
    for (int i = 0; i < size; ++i) value |= uint32_t{bytes[offset + i]} << (8 * i);
    return value;
}

void AppendNumber(std::string& bytes, uint32_t value, int size) {
    for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> (8 * i));
}

}  // namespace

Archive::~Archive() {
    ::close(m_file);
}

std::unique_ptr<Archive> Archive::Open(const std::string& path) {
    const int file = ::open(path.c_str(), O_RDONLY | O_CLOEXEC);
    if (file >= 0) {
        std::unique_ptr<Archive> archive(new Archive(file, path));
        if (archive->ReadIndex()) return archive;
    }
    Report(Severity::Error, fmt::format("Can't open the archive \"{}\"", path));
    return nullptr;
}

bool Archive::ReadAt(uint64_t offset, size_t size, std::vector<uint8_t>& bytes) const {
    bytes.resize(size);
    size_t done = 0;
    while (done < size) {
        const ssize_t count = ::pread(m_file, &bytes[done], size - done, static_cast<off_t>(offset + done));
        if (count <= 0) return false;
        done += static_cast<size_t>(count);
    }
    return true;
}

// The index stands at the end, behind it a short record that says where it begins.
bool Archive::ReadIndex() {
    struct stat status;
    if (::fstat(m_file, &status) != 0 || !S_ISREG(status.st_mode)) return false;
    const auto fileSize = static_cast<uint64_t>(status.st_size);
    const size_t tailSize = static_cast<size_t>(std::min<uint64_t>(fileSize, END_HEAD + 65535));
    std::vector<uint8_t> bytes;
    if (tailSize < END_HEAD || !ReadAt(fileSize - tailSize, tailSize, bytes)) return false;
    size_t end = tailSize - END_HEAD;
    while (end > 0 && ArchiveNumber(bytes, end, 4) != END_SIGN) --end;
    if (ArchiveNumber(bytes, end, 4) != END_SIGN) return false;
    const uint32_t count = ArchiveNumber(bytes, end + 10, 2), size = ArchiveNumber(bytes, end + 12, 4);
    const uint32_t start = ArchiveNumber(bytes, end + 16, 4);
    if (uint64_t{start} + size > fileSize || !ReadAt(start, size, bytes)) return false;

    size_t at = 0;
    for (uint32_t i = 0; i < count; ++i) {
        if (at + INDEX_HEAD > size || ArchiveNumber(bytes, at, 4) != INDEX_SIGN) return false;
        const size_t nameSize = ArchiveNumber(bytes, at + 28, 2);
        const size_t next =
            at + INDEX_HEAD + nameSize + ArchiveNumber(bytes, at + 30, 2) + ArchiveNumber(bytes, at + 32, 2);
        if (next > size) return false;
        std::string name(reinterpret_cast<const char*>(&bytes[at + INDEX_HEAD - 1]) + 1, nameSize);
        const Entry entry{ArchiveNumber(bytes, at + 42, 4), ArchiveNumber(bytes, at + 20, 4),
                          ArchiveNumber(bytes, at + 24, 4), ArchiveNumber(bytes, at + 16, 4),
                          static_cast<uint16_t>(ArchiveNumber(bytes, at + 10, 2))};
        if (!name.ends_with('/') && m_entries.emplace(name, entry).second) m_names.push_back(std::move(name));
        at = next;
    }
    return true;
}

bool Archive::Unpack(const Entry& entry, const std::vector<uint8_t>& packed, std::vector<uint8_t>& bytes) const {
    if (entry.method == STORED) {
        bytes = packed;
        return entry.packed == entry.size;
    }
    // Deflating can't shrink anything further than that, so a larger claim is a lie that would only cost memory.
    if (entry.method != DEFLATED || entry.size > uint64_t{entry.packed} * 1040) return false;
    bytes.resize(entry.size);
    z_stream stream{};
    if (inflateInit2(&stream, -MAX_WBITS) != Z_OK) return false;
    uint8_t nothing = 0;
    stream.next_in = const_cast<uint8_t*>(packed.data());
    stream.avail_in = static_cast<uInt>(packed.size());
    stream.next_out = bytes.empty() ? &nothing : bytes.data();
    stream.avail_out = static_cast<uInt>(bytes.size());
    const int result = inflate(&stream, Z_FINISH);
    const bool complete = result == Z_STREAM_END && stream.total_out == entry.size;
    inflateEnd(&stream);
    return complete;
}

bool Archive::Read(const std::string& name, std::vector<uint8_t>& bytes) const {
    bytes.clear();
    const auto found = m_entries.find(name);
    if (found == m_entries.end()) return false;
    const Entry& entry = found->second;
    std::vector<uint8_t> head, packed;
    bool good = entry.size <= MAX_ENTRY && entry.packed <= MAX_ENTRY && ReadAt(entry.offset, ENTRY_HEAD, head) &&
                ArchiveNumber(head, 0, 4) == ENTRY_SIGN;
    if (good) {
        const uint64_t start =
            uint64_t{entry.offset} + ENTRY_HEAD + ArchiveNumber(head, 26, 2) + ArchiveNumber(head, 28, 2);
        struct stat status;
        good = ::fstat(m_file, &status) == 0 && start + entry.packed <= static_cast<uint64_t>(status.st_size) &&
               ReadAt(start, entry.packed, packed) && Unpack(entry, packed, bytes) &&
               crc32_z(0, bytes.data(), bytes.size()) == entry.checksum;
    }
    if (good) return true;
    bytes.clear();
    Report(Severity::Error, fmt::format("\"{}\" in the archive \"{}\" is broken", name, m_path));
    return false;
}

void ArchiveWriter::Add(const std::string& name, std::string_view bytes) {
    std::string packed(compressBound(static_cast<uLong>(bytes.size())) + 16, '\0');
    z_stream stream{};
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<uint8_t*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = reinterpret_cast<uint8_t*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    const bool smaller = packed.size() < bytes.size() * 95 / 100;  // pictures and sounds are packed already

    std::string facts;  // stands in the entry's head and in the index alike
    AppendNumber(facts, 20, 2);
    AppendNumber(facts, 0x800, 2);  // names are UTF-8
    AppendNumber(facts, smaller ? DEFLATED : STORED, 2);
    AppendNumber(facts, 0x21 << 16, 4);  // a fixed date: the same content makes the same file
    const auto* data = reinterpret_cast<const uint8_t*>(bytes.data());
    AppendNumber(facts, static_cast<uint32_t>(crc32_z(0, data, bytes.size())), 4);
    AppendNumber(facts, static_cast<uint32_t>(smaller ? packed.size() : bytes.size()), 4);
    AppendNumber(facts, static_cast<uint32_t>(bytes.size()), 4);
    AppendNumber(facts, static_cast<uint32_t>(name.size()), 2);
    AppendNumber(facts, 0, 2);

    AppendNumber(m_index, INDEX_SIGN, 4);
    AppendNumber(m_index, 20, 2);
    m_index += facts;
    m_index.append(10, '\0');
    AppendNumber(m_index, static_cast<uint32_t>(m_content.size()), 4);
    m_index += name;
    AppendNumber(m_content, ENTRY_SIGN, 4);
    m_content += facts + name;
    m_content += smaller ? std::string_view(packed) : bytes;
    ++m_count;
}

std::string ArchiveWriter::Bytes() const {
    std::string file = m_content + m_index;
    AppendNumber(file, END_SIGN, 4);
    AppendNumber(file, 0, 4);
    AppendNumber(file, m_count, 2);
    AppendNumber(file, m_count, 2);
    AppendNumber(file, static_cast<uint32_t>(m_index.size()), 4);
    AppendNumber(file, static_cast<uint32_t>(m_content.size()), 4);
    AppendNumber(file, 0, 2);
    return file;
}

bool ArchiveWriter::Write(const std::string& path) const {
    return WriteFileAtomically(path, Bytes());
}

}  // namespace engine
