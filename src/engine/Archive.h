#pragma once

#include <cstdint>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

namespace engine {

// A zip file opened for reading. Entries are read from the file when asked for. Nothing in it is believed: sizes,
// places and check sums are tested, and whatever doesn't fit is reported.
class Archive {
  public:
    static std::unique_ptr<Archive> Open(const std::string& path);  // nothing if it isn't one
    ~Archive();

    bool Has(const std::string& name) const { return m_entries.contains(name); }
    bool Read(const std::string& name, std::vector<uint8_t>& bytes) const;
    const std::vector<std::string>& Names() const { return m_names; }  // in the file's order

    static constexpr uint32_t MAX_ENTRY = 512u << 20;

  private:
    struct Entry {
        uint32_t offset, packed, size, checksum;
        uint16_t method;
    };
    Archive(int file, std::string path) : m_file(file), m_path(std::move(path)) {}
    bool ReadAt(uint64_t offset, size_t size, std::vector<uint8_t>& bytes) const;
    bool ReadIndex();
    bool Unpack(const Entry& entry, const std::vector<uint8_t>& packed, std::vector<uint8_t>& bytes) const;

    int m_file;
    std::string m_path;
    std::vector<std::string> m_names;
    std::unordered_map<std::string, Entry> m_entries;
};

// Collects entries and writes them as one zip file that Archive reads.
class ArchiveWriter {
  public:
    void Add(const std::string& name, std::string_view bytes);
    std::string Bytes() const;
    bool Write(const std::string& path) const;

  private:
    std::string m_content, m_index;
    uint16_t m_count = 0;
};

}  // namespace engine
