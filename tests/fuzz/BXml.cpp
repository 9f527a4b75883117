// The reader of binary XML documents: what it takes must be a tree that every operation can walk.
#include <sstream>
#include <string_view>

#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlStats.h"
#include "config/bxml/BXmlUtil.h"

namespace {

void Require(bool condition) {
    if (!condition) __builtin_trap();
}

std::string SaveToText(const game::BXmlDocument& document) {
    std::ostringstream output;
    document.Save(output, false);
    return output.str();
}

}  // namespace

extern "C" int LLVMFuzzerTestOneInput(const uint8_t* data, size_t size) {
    game::BXmlDocument document;
    if (!document.Load(std::string_view(reinterpret_cast<const char*>(data), size))) {
        Require(document.NodeCount() == 2);
        return 0;
    }
    int32_t nodes = 0;
    size_t text = 0;
    for (const game::BXmlNode& node : document.Root().AllDescendents()) {
        ++nodes;
        text += node.Name().size() + node.LastChild().Name().size() + node.FindSibling(node.Name()).Name().size();
        for (const game::BXmlAttribute& attribute : node.Attributes())
            text += attribute.ToString().size() + node.FindAttributeValue(attribute.Name()).size();
    }
    Require(nodes <= document.NodeCount());

    // A document that was read can be written, read again and extended.
    const std::string saved = SaveToText(document);
    game::BXmlDocument again;
    Require(again.Load(saved) && SaveToText(again) == saved);
    const game::BXmlNode copy = game::BXmlUtil::CloneSubtree(document.Root());
    copy.AppendChild("more").AppendAttribute("key", std::to_string(text));
    Require(copy.LastChild().Name() == "more");
    return 0;
}
