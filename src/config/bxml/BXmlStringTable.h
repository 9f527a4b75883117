#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

namespace game {

class BXmlBinaryReader;
class BXmlBinaryWriter;
class BXmlNodeTable;

// Every text of a document once, known by its place. Texts are never removed or moved, so views of them stay good
// until Reset.
class BXmlStringTable {
  public:
    int32_t AddString(std::string_view value);
    int32_t GetStringID(std::string_view value) const;  // 0, the empty text, when the table lacks it
    std::string_view GetString(int32_t index) const;
    int32_t StringCount() const { return static_cast<int32_t>(stringTable.size()); }
    void Reset();

    // The new id of each string by its old one when compressStringIDs asks for the most used texts first; else empty.
    std::vector<int32_t> Write(BXmlBinaryWriter& writer, const BXmlNodeTable& nodeTable, bool compressStringIDs) const;
    // False when the strings are cut off or one occurs twice.
    bool Read(BXmlBinaryReader& reader);

  private:
    // A place of the index: the text's hash and its id + 1, or 0 where it is free.
    struct Place {
        uint32_t hash = 0;
        uint32_t idPlusOne = 0;
    };
    char* Allocate(size_t size);
    // Where the text stands in the index, or where it would go.
    size_t FindPlace(std::string_view value, uint32_t hash) const;
    void MakeIndexFor(size_t count);
    bool AddToIndex(int32_t id);  // false when the text is there already

    std::vector<std::string_view> stringTable;
    std::vector<Place> stringIndexTable;  // a power of two long, and half empty at least
    std::vector<std::unique_ptr<char[]>> m_blocks;
    char* m_free = nullptr;
    size_t m_freeSize = 0;
};

}  // namespace game
