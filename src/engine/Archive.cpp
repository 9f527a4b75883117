/*
 * Reads zip files through libzip and writes them by hand. Opening an archive indexes its entry
 * names once; Read then looks a name up and has Unpack check and inflate that entry under the
 * mutex. The writer grows two buffers side by side, the entries with their headers and the index
 * that points into them, and Bytes joins both and adds the end record.
 */
#include "engine/Archive.h"

#include <fmt/format.h>
#include <zip.h>
#include <zlib.h>

#include <filesystem>

#include "engine/Files.h"
#include "engine/Report.h"

namespace engine {
namespace {

constexpr uint32_t ENTRY_SIGN = 0x04034b50, INDEX_SIGN = 0x02014b50, END_SIGN = 0x06054b50;
constexpr uint16_t STORED = 0, DEFLATED = 8;

// Puts the lowest byte first, as zip requires, whatever the machine's byte order: 0x800 with size
// 2 gives 00 08.
void AppendNumber(std::string& bytes, uint32_t value, int size) {
    for (int i = 0; i < size; ++i) bytes += static_cast<char>(value >> (8 * i));
}

}  // namespace

Archive::Archive(zip* file, std::string path) : m_file(file), m_path(std::move(path)) {
    std::error_code unknown;
    // If the size can't be read, this becomes the largest possible number, and the check against
    // it in Unpack then lets every packed size through.
    m_size = std::filesystem::file_size(m_path, unknown);
    for (int64_t index = 0; index < zip_get_num_entries(file, 0); ++index) {
        const char* name = zip_get_name(file, index, ZIP_FL_ENC_RAW);
        // Folder entries are left out. Of entries with the same name the first wins, so m_names
        // holds each name once.
        if (name && !std::string_view(name).ends_with('/') && m_entries.emplace(name, index).second)
            m_names.emplace_back(name);
    }
}

Archive::~Archive() {
    zip_discard(m_file);
}

std::unique_ptr<Archive> Archive::Open(const std::string& path) {
    if (zip* file = zip_open(path.c_str(), ZIP_RDONLY, nullptr))
        return std::unique_ptr<Archive>(new Archive(file, path));
    Report(Severity::Error, fmt::format("Can't open the archive \"{}\"", path));
    return nullptr;
}

bool Archive::Unpack(uint64_t index, std::vector<uint8_t>& bytes) const {
    constexpr uint64_t BEST_RATIO = 1040;  // the limit of deflate: a larger declared size must be false
    std::lock_guard lock(m_mutex);
    zip_stat_t entry;
    // These checks come before the resize, so a false size can't claim memory. Dividing avoids an
    // overflow: 10400 declared bytes need at least 10 packed ones, and 9 are refused.
    if (zip_stat_index(m_file, index, 0, &entry) != 0 || entry.size > MAX_ENTRY || entry.comp_size > m_size ||
        entry.size / BEST_RATIO > entry.comp_size)
        return false;
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> file(zip_fopen_index(m_file, index, 0), zip_fclose);
    if (!file) return false;
    bytes.resize(entry.size);
    char beyond = 0;  // the library verifies the checksum when it reads past the end
    return zip_fread(file.get(), bytes.data(), bytes.size()) == static_cast<int64_t>(bytes.size()) &&
           zip_fread(file.get(), &beyond, 1) == 0;
}

// A missing name gives false silently, a damaged entry is also reported. In both cases the buffer
// ends up empty, even if Unpack had partly filled it.
bool Archive::Read(const std::string& name, std::vector<uint8_t>& bytes) const {
    bytes.clear();
    const auto found = m_entries.find(name);
    if (found == m_entries.end()) return false;
    if (Unpack(found->second, bytes)) return true;
    bytes.clear();
    Report(Severity::Error, fmt::format("\"{}\" in the archive \"{}\" is broken", name, m_path));
    return false;
}

void ArchiveWriter::Add(const std::string& name, std::string_view bytes) {
    // There must be room for the whole result, because deflate is called just once, without a
    // loop.
    std::string packed(compressBound(static_cast<uLong>(bytes.size())) + 16, '\0');
    z_stream stream{};
    // Negative window bits give raw deflate data without zlib's header and trailer, which is the
    // form that zip entries hold.
    deflateInit2(&stream, Z_DEFAULT_COMPRESSION, Z_DEFLATED, -MAX_WBITS, 8, Z_DEFAULT_STRATEGY);
    stream.next_in = reinterpret_cast<uint8_t*>(const_cast<char*>(bytes.data()));
    stream.avail_in = static_cast<uInt>(bytes.size());
    stream.next_out = reinterpret_cast<uint8_t*>(packed.data());
    stream.avail_out = static_cast<uInt>(packed.size());
    deflate(&stream, Z_FINISH);
    packed.resize(stream.total_out);
    deflateEnd(&stream);
    // For 1000 bytes the packed form has to stay below 950. Empty content is stored, as 0 is not
    // below 0.
    const bool smaller = packed.size() < bytes.size() * 95 / 100;  // pictures and sounds are packed already

    std::string facts;  // the fields shared by the entry's header and the index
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
    // The offset of the entry's header, so this has to run before the entry is appended to
    // m_content; the first entry gets 0.
    AppendNumber(m_index, static_cast<uint32_t>(m_content.size()), 4);
    m_index += name;
    AppendNumber(m_content, ENTRY_SIGN, 4);
    m_content += facts + name;
    m_content += smaller ? std::string_view(packed) : bytes;
    ++m_count;
}

// The index follows the content directly, so the content's size is also the offset of the index.
// Sizes and offsets have 32 bits here and the count has 16, which limits what one file can hold.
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
