#pragma once

#include <cstdint>
#include <iosfwd>
#include <memory>
#include <string_view>

#include "config/bxml/BXmlNode.h"

namespace pugi {
class xml_document;
}

namespace game {

struct BXmlStats;
class BXmlStringTable;

// A tree of named elements and texts, held as flat tables: the whole game configuration, and the index of the graphics
// on this device. It grows by appending; nothing is ever taken out except by Reset.
class BXmlDocument {
  public:
    static constexpr int32_t cVERSION = 1;
    static constexpr int32_t cROOT_ID = 1;

    explicit BXmlDocument(std::string_view rootName = "Root");

    BXmlNode Root() const { return {nodeTable, cROOT_ID}; }
    int32_t StringCount() const;
    int32_t NodeCount() const;
    int32_t AttributeCount() const;
    void EnsureCapacity(int32_t nodeCount, int32_t attributeCount);
    // Empties the document for reuse. Handles from before then refer to what comes next.
    void Reset(std::string_view rootName);

    // The compact file form. With compressStringIDs, the most used texts get the shortest ids. What goes wrong with the
    // stream shows in its state. The stream must know its position.
    BXmlStats Save(std::ostream& output, bool compressStringIDs) const;
    // False, with the document as it was, for anything but a sound file of this version.
    bool Load(std::string_view bytes);
    bool Load(std::istream& input);

    // To and from XML. Loading takes the root element; without one it fails and leaves the document as it was. Saving
    // fails when the output has a root element already.
    void Load(const pugi::xml_document& source);
    void Save(pugi::xml_document& output) const;

  private:
    std::shared_ptr<BXmlStringTable> stringTable;
    std::shared_ptr<BXmlNodeTable> nodeTable;
};

}  // namespace game
