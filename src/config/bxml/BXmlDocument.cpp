#include "config/bxml/BXmlDocument.h"

#include <istream>
#include <iterator>
#include <ostream>

#include "config/bxml/BXmlBinary.h"
#include "config/bxml/BXmlNodeTable.h"
#include "config/bxml/BXmlStats.h"
#include "config/bxml/BXmlStringTable.h"

namespace game {

BXmlDocument::BXmlDocument(std::string_view rootName)
    : stringTable(std::make_shared<BXmlStringTable>()), nodeTable(std::make_shared<BXmlNodeTable>(stringTable)) {
    Reset(rootName);
}

int32_t BXmlDocument::StringCount() const {
    return stringTable->StringCount();
}
int32_t BXmlDocument::NodeCount() const {
    return nodeTable->NodeCount();
}
int32_t BXmlDocument::AttributeCount() const {
    return nodeTable->AttributeCount();
}
void BXmlDocument::EnsureCapacity(int32_t nodeCount, int32_t attributeCount) {
    nodeTable->EnsureCapacity(nodeCount, attributeCount);
}

void BXmlDocument::Reset(std::string_view rootName) {
    const std::string name(rootName);  // it may be a text of this very document
    stringTable->Reset();
    nodeTable->Reset();
    stringTable->AddString("");
    nodeTable->CreateNode("", false);
    nodeTable->CreateNode(name, false);
    nodeTable->CreateAttribute("", "");
}

BXmlStats BXmlDocument::Save(std::ostream& output, bool compressStringIDs) const {
    BXmlStats stats;
    {
        const BXmlScopedStat total(stats, "Total", output);
        BXmlBinaryWriter writer(output);
        writer.WriteInt32(cVERSION);
        std::vector<int32_t> stringRemap;
        {
            const BXmlScopedStat strings(stats, "WriteStrings", output);
            stringRemap = stringTable->Write(writer, *nodeTable, compressStringIDs);
        }
        const BXmlScopedStat nodes(stats, "WriteNodes", output);
        nodeTable->Write(writer, stringRemap);
    }
    return stats;
}

bool BXmlDocument::Load(std::string_view bytes) {
    BXmlBinaryReader reader(bytes);
    if (reader.ReadInt32() != cVERSION) return false;
    BXmlStringTable strings;
    BXmlNodeTable nodes(stringTable);
    if (!strings.Read(reader) || !nodes.Read(reader, strings.StringCount())) return false;
    *stringTable = std::move(strings);
    *nodeTable = std::move(nodes);
    return true;
}

bool BXmlDocument::Load(std::istream& input) {
    const std::string bytes(std::istreambuf_iterator<char>(input), {});
    return !input.bad() && Load(bytes);
}

}  // namespace game
