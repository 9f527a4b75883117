#pragma once

#include <cstdint>
#include <memory>
#include <string_view>
#include <vector>

#include "core/SmallerDictionary.h"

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
    char* Allocate(size_t size);

    std::vector<std::string_view> stringTable;
    SmallerDictionary<std::string_view, int32_t> stringIndexTable;
    std::vector<std::unique_ptr<char[]>> m_blocks;
    char* m_free = nullptr;
    size_t m_freeSize = 0;
};

}  // namespace game
