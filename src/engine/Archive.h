#pragma once

#include <cstdint>
#include <memory>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

struct zip;

namespace engine {

// A zip file opened for reading, from any thread. Entries are read on demand. Sizes and checksums are verified, and
// damage is reported.
class Archive {
  public:
    static std::unique_ptr<Archive> Open(const std::string& path);  // nothing if it isn't one
    ~Archive();

    bool Has(const std::string& name) const { return m_entries.contains(name); }
    bool Read(const std::string& name, std::vector<uint8_t>& bytes) const;
    const std::vector<std::string>& Names() const { return m_names; }  // in the file's order

    static constexpr uint32_t MAX_ENTRY = 512u << 20;

  private:
    Archive(zip* file, std::string path);
    bool Unpack(uint64_t index, std::vector<uint8_t>& bytes) const;

    zip* m_file;
    mutable std::mutex m_mutex;  // the library reads one entry of a file at a time
    std::string m_path;
    uint64_t m_size = 0;  // of the file
    std::vector<std::string> m_names;
    std::unordered_map<std::string, uint64_t> m_entries;  // indexes by name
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
