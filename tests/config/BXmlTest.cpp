/*
 * Tests the compact binary form of XML: building trees through node handles, saving and loading
 * the bytes, converting from and to pugixml, cloning and packing. Trees are compared as one line
 * of text from Describe, so an expected value shows names, attributes, texts and order at once.
 * ONE_CHILD ties the groups together: it is what a small tree must be saved as, and the tests for
 * damaged files derive their input from it by offset. The conversion tests use a fixture that
 * collects warnings from the log.
 */
#include <gmock/gmock.h>

#include <pugixml.hpp>
#include <sstream>

#include "config/bxml/BXmlDocument.h"
#include "config/bxml/BXmlHelper.h"
#include "config/bxml/BXmlNodeTable.h"
#include "config/bxml/BXmlStats.h"
#include "config/bxml/BXmlUtil.h"
#include "config/bxml/UtilBXml.h"
#include "config/bxml/XmlWriterExtensions.h"
#include "core/log/DBG.h"
#include "core/log/Errors.h"

namespace game {
namespace {

using testing::ElementsAre;

std::string Saved(const BXmlDocument& document, bool compressStringIDs = false) {
    std::ostringstream output;
    document.Save(output, compressStringIDs);
    return output.str();
}

std::string Bytes(std::initializer_list<int> bytes) {
    return std::string(bytes.begin(), bytes.end());
}

// The tree in one line: name[attributes](children), texts in quotes.
std::string Describe(const BXmlNode& node) {
    if (node.IsTextNode()) return "'" + node.ToString() + "'";
    std::string text = node.ToString();
    if (node.HasAttributes()) text += node.Attributes().ToString();
    if (!node.HasChildren()) return text;
    text += "(";
    // The space depends on a following sibling, so none trails the last child. The function calls
    // itself once for each level, so it suits shallow trees; the depth test below counts nodes
    // instead.
    for (const BXmlNode& child : node.Children()) text += Describe(child) + (child.NextSibling().IsValid() ? " " : "");
    return text + ")";
}

std::vector<std::string> Names(const auto& nodes) {
    std::vector<std::string> names;
    for (const BXmlNode& node : nodes) names.emplace_back(node.Name());
    return names;
}

// The saved form of Root(a{x=1}), as BytesAreFixed proves. The damage tests address single bytes
// of it by number, so a change here moves the places listed there.
const std::string ONE_CHILD =
    Bytes({0x01, 0, 0, 0, 5,    0, 0x04, 0x52, 0x6F, 0x6F, 0x74, 0x01, 0x61, 0x01, 0x78, 0x01, 0x31, 3, 0, 0, 0, 3, 0,
           0x01, 2, 3, 0, 0x01, 0, 0x03, 0,    0,    0,    0x03, 0,    0,    0x01, 0x02, 0,    0x03, 2, 0, 4, 2, 0, 0});

TEST(BXmlDocumentTest, ANewDocumentHasOnlyItsRoot) {
    const BXmlDocument document;
    EXPECT_EQ(document.StringCount(), 2);  // the empty text and the root's name
    // The counts are one above what the tree shows: two nodes for the root alone and one attribute
    // though it has none. Other expected counts, such as DEPTH + 2 below, include this extra
    // entry.
    EXPECT_EQ(document.NodeCount(), 2);
    EXPECT_EQ(document.AttributeCount(), 1);
    EXPECT_EQ(Describe(document.Root()), "Root");
}

TEST(BXmlDocumentTest, FindsByNameInOrderOfInsertion) {
    // A const document can still grow, because Root hands out a handle and the nodes are added
    // through that.
    const BXmlDocument document("config");
    const BXmlNode root = document.Root();
    const BXmlNode a = root.AppendChild("a");
    a.AppendChild("a1");
    root.AppendChild("b");
    root.AppendChild("a").AppendAttribute("second", "");
    // The first a gets its attributes after a later node has got one, so the attributes of a node
    // need not be added in one go. A repeated name is kept twice, and a search finds the first.
    a.AppendAttribute("id", "1");
    a.AppendAttribute("id", "2");

    EXPECT_EQ(Describe(root), "config(a{id=1, id=2}(a1) b a{second=})");
    EXPECT_EQ(a.FindAttribute("id").Value(), "1");
    EXPECT_EQ(a.FindSibling("a").FirstAttribute().Name(), "second");
    EXPECT_TRUE(a.FindSibling("a").FindSibling("a").IsNull());
    EXPECT_EQ(root.LastChild().id, a.FindSibling("a").id);
    EXPECT_EQ(a.LastAttribute().Value(), "2");
    EXPECT_THAT(Names(root.FindChildren("a")), ElementsAre("a", "a"));
    EXPECT_EQ(root.FindChildren("a").Count(), 2);
    EXPECT_THAT(Names(root.AllDescendents()), ElementsAre("a", "a1", "b", "a"));
    // The walk from a leaf ends there and does not run on to b, the next sibling of its parent.
    EXPECT_THAT(Names(a.FirstChild().AllDescendents()), ElementsAre());
    for (const char* name : {"", "never"}) {
        EXPECT_TRUE(root.FindChild(name).IsNull()) << name;
        EXPECT_TRUE(a.FindAttribute(name).IsNull()) << name;
        EXPECT_EQ(root.FindChildren(name).Count(), 0) << name;
    }
}

TEST(BXmlDocumentTest, TheNullHandleAnswersNeutrally) {
    const BXmlNode null = BXmlNode::NullNode;
    EXPECT_EQ(null.ToString(), "null");
    EXPECT_EQ(null.FindChild("a").FindAttribute("b").NextAttribute().Value(), "");
    EXPECT_TRUE(null.AppendChild("a").IsNull());
    null.AppendAttribute("a", "b");
    EXPECT_THAT(Names(null.Children()), ElementsAre());
    EXPECT_THAT(Names(null.AllDescendents()), ElementsAre());
    EXPECT_EQ(null.Attributes().Count(), 0);
    // Asking an empty sequence for its current node is the exception to the neutral answers: it
    // throws.
    EXPECT_THROW(null.Children().Current(), InvalidOperationError);
}

TEST(BXmlDocumentTest, HandlesOutliveTheirDocument) {
    BXmlNode child;
    {
        const BXmlDocument document;
        child = document.Root().AppendChild("child");
        child.AppendAttribute("key", "value");
    }
    // The document went out of scope above, so the handle itself has to keep the tree alive for
    // this write and the read after it.
    child.FirstAttribute().SetValue("changed");
    EXPECT_EQ(child.FindAttributeValue("key"), "changed");
}

TEST(BXmlFileTest, BytesAreFixed) {
    EXPECT_EQ(Saved(BXmlDocument()), Bytes({1, 0, 0, 0, 2, 0, 4, 0x52, 0x6F, 0x6F, 0x74, 2, 0, 0, 2, 0,
                                            1, 2, 0, 0, 2, 0, 0, 2,    0,    0,    1,    0, 1, 0, 1, 0}));
    const BXmlDocument document;
    document.Root().AppendChild("a").AppendAttribute("x", "1");
    EXPECT_EQ(Saved(document), ONE_CHILD);

    BXmlDocument loaded;
    ASSERT_TRUE(loaded.Load(ONE_CHILD));
    EXPECT_EQ(Describe(loaded.Root()), "Root(a{x=1})");
    // New entries must join lists that came from bytes and not from appends: b has to follow a,
    // and y has to follow x.
    loaded.Root().AppendChild("b");
    loaded.Root().FirstChild().AppendAttribute("y", "2");
    EXPECT_EQ(Describe(loaded.Root()), "Root(a{x=1, y=2} b)");
}

// More than a few values of every length, so that both the wide and the careful way of reading are taken.
BXmlDocument MakeLargeDocument() {
    BXmlDocument document("config");
    for (int i = 0; i < 20000; ++i) {
        // Every seventh node starts a group under the root and the next six go into it. For i = 8
        // that is kind8 in the group of i = 7, with 8 % 5 = 3 attributes: key0=0, key1=8 and
        // key2=16.
        const BXmlNode node =
            (i % 7 ? document.Root().LastChild() : document.Root()).AppendChild("kind" + std::to_string(i % 90));
        for (int k = 0; k < i % 5; ++k) node.AppendAttribute("key" + std::to_string(k), std::to_string(i * k));
        if (i % 11 == 0) node.AppendChild("text " + std::to_string(i), true);
    }
    return document;
}

TEST(BXmlFileTest, RenumberedStringsGiveTheSameTree) {
    const BXmlDocument document = MakeLargeDocument();
    const std::string expected = Describe(document.Root());
    const std::string plain = Saved(document), compressed = Saved(document, true);
    EXPECT_LT(compressed.size(), plain.size());
    for (const std::string& bytes : {plain, compressed}) {
        BXmlDocument loaded;
        ASSERT_TRUE(loaded.Load(bytes));
        EXPECT_EQ(Describe(loaded.Root()), expected);
    }
}

TEST(BXmlFileTest, StatisticsNameTheirSections) {
    std::ostringstream output;
    // The sizes are counted from where Save begins, not from the start of the stream: the total is
    // the 32 bytes of an empty document, without the six written here.
    output << "before";
    const BXmlStats stats = BXmlDocument().Save(output, false);
    ASSERT_EQ(stats.stats.size(), 3u);
    EXPECT_EQ(stats.stats[0].title, "WriteStrings");
    EXPECT_EQ(stats.stats[0].elapsedMemory, 7);
    EXPECT_EQ(stats.stats[1].title, "WriteNodes");
    EXPECT_EQ(stats.stats[2].title, "Total");
    EXPECT_EQ(stats.stats[2].elapsedMemory, 32);
}

TEST(BXmlFileTest, DamagedFilesAreRefusedAndChangeNothing) {
    BXmlDocument document("kept");
    // One document serves all the cases, so a load that failed halfway and left traces would show
    // here and in the cases after it.
    const auto isRefused = [&](const std::string& bytes) {
        return !document.Load(bytes) && Describe(document.Root()) == "kept";
    };
    for (size_t size = 0; size < ONE_CHILD.size(); ++size) EXPECT_TRUE(isRefused(ONE_CHILD.substr(0, size))) << size;

    const std::string minusOne = "\xFF\xFF\xFF\xFF\x0F";
    // The byte at place in ONE_CHILD gives way to value. A longer value pushes the rest back. A
    // value can't hold a zero byte, since the string made from the literal would end there.
    const struct {
        const char* what;
        size_t place;
        std::string value;
    } damages[] = {
        {"another version", 0, "\x02"},           {"more strings than bytes", 4, "\x64"},
        {"endless count", 4, minusOne},           {"number of more than five bytes", 4, "\xFF\xFF\xFF\xFF\xFF\x01"},
        {"string that occurs twice", 12, "x"},    {"text longer than the file", 15, "\x7F"},
        {"name that no string has", 24, "\x05"},  {"child that does not exist", 27, "\x02"},
        {"root as a child", 28, minusOne},        {"root with a sibling", 31, "\x01"},
        {"node in two places", 26, "\x02"},       {"attribute that does not exist", 36, "\x02"},
        {"value that no string has", 42, "\x05"}, {"attribute after the last", 45, "\x01"},
    };
    for (const auto& damage : damages)
        EXPECT_TRUE(isRefused(std::string(ONE_CHILD).replace(damage.place, 1, damage.value))) << damage.what;
    // Each list longer and shorter by one, with all the rest in order.
    for (size_t place : {17, 21, 25, 29, 33, 37, 40, 43}) {
        // At place 17 the count is 3. The longer file says 4 and gets a zero at 18, the shorter
        // one says 2 and loses the byte at 20. The bytes after the list stay in step, so the wrong
        // length itself has to be noticed.
        const char count = ONE_CHILD[place];
        std::string longer = ONE_CHILD, shorter = ONE_CHILD;
        longer[place] = static_cast<char>(count + 1);
        shorter[place] = static_cast<char>(count - 1);
        EXPECT_TRUE(isRefused(longer.insert(place + 1, 1, '\0'))) << place;
        EXPECT_TRUE(isRefused(shorter.erase(place + static_cast<size_t>(count), 1))) << place;
    }
}

struct BXmlXmlTest : testing::Test {
    std::vector<std::string> warnings;
    BXmlXmlTest() {
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity severity, const std::string& text) {
            if (severity == DBG::WARN) warnings.push_back(text);
        });
    }
    ~BXmlXmlTest() override { DBG::Reset(); }

    // parse_full keeps comments and the declaration, which the default options of pugixml drop, so
    // the loader really meets them.
    static pugi::xml_document Parse(const char* text, unsigned options = pugi::parse_full) {
        pugi::xml_document xml;
        EXPECT_TRUE(xml.load_string(text, options));
        return xml;
    }
};

TEST_F(BXmlXmlTest, LoadsTheRootElementAndSavesItBack) {
    BXmlDocument document;
    document.Load(
        Parse("<?xml version='1.0'?><!-- first --><config a='1'><x>hello</x><!-- no --><y b='2' c=''/></config>"));
    EXPECT_EQ(Describe(document.Root()), "config{a=1}(x('hello') y{b=2, c=})");
    EXPECT_EQ(document.NodeCount(), 5);

    // The tree may hold the same attribute name twice but XML may not, so the saved element has
    // the later value alone.
    document.Root().FirstChild().AppendAttribute("twice", "1");
    document.Root().FirstChild().AppendAttribute("twice", "2");
    pugi::xml_document xml;
    document.Save(xml);
    BXmlDocument again;
    again.Load(xml);
    EXPECT_EQ(Describe(again.Root()), "config{a=1}(x{twice=2}('hello') y{b=2, c=})");
    // The target must be empty. After the first save it has a root, so a second save into it
    // throws.
    EXPECT_THROW(document.Save(xml), InvalidOperationError);
    EXPECT_THROW(again.Load(pugi::xml_document()), ArgumentError);
    EXPECT_EQ(again.Root().Name(), "config");
    EXPECT_THAT(warnings, ElementsAre());
}

TEST_F(BXmlXmlTest, OtherKindsOfNodesAreLeftOutWithAWarning) {
    BXmlDocument document;
    document.Load(Parse("<config><x/><![CDATA[raw]]><y/></config>"));
    EXPECT_EQ(Describe(document.Root()), "config(x y)");
    ASSERT_FALSE(warnings.empty());
    EXPECT_THAT(warnings[0], testing::HasSubstr("[BXML] Unrecognized NodeType: CDATA for XML: <![CDATA[raw]]>"));
}

TEST_F(BXmlXmlTest, CopiesAreDocumentsOfTheirOwn) {
    BXmlDocument document;
    document.Load(Parse("<config><troop id='1'><level/>text</troop><other/><troop id='2'/><troop id='3'/></config>"));
    const BXmlNode copy = BXmlUtil::CloneSubtree(document.Root().FirstChild());
    copy.AppendChild("new");
    EXPECT_EQ(Describe(copy), "troop{id=1}(level 'text' new)");
    EXPECT_EQ(document.Root().FirstChild().LastChild().Name(), "text");

    const BXmlNodeIterator troops = BXmlUtil::CloneSubtree(document.Root().FindChildren("troop"));
    // The source is emptied before the clones are read, so they can't lean on its nodes. The node
    // named other, which stood between the troops, was not taken along.
    document.Reset("gone");
    EXPECT_EQ(troops.Count(), 3);
    std::string all;
    for (const BXmlNode& troop : troops) all += Describe(troop) + " ";
    EXPECT_EQ(all, "troop{id=1}(level 'text') troop{id=2} troop{id=3} ");
}

TEST_F(BXmlXmlTest, NumbersThatAreWrittenReadBackTheSame) {
    pugi::xml_document xml;
    pugi::xml_node writer = xml;
    {
        const XmlNodeWriter root(writer, "root");
        {
            // The guard moves writer into the new element and back out when its block ends.
            // Without the inner block, turn would be written inside place and not beside it.
            const XmlNodeWriter place(writer, "place");
            // The last argument leaves out zero components: y is missing in the result, and the
            // reader below puts its default of 0 there. The quaternion is written with false and
            // keeps its zeros. Its values are given as x, y, z, w although the name of w comes
            // first.
            XmlWriterExtensions::WriteAttributeVector3(writer, "x", "y", "z", {0.1f, 0, -1e-7f}, true);
        }
        const XmlNodeWriter turn = XmlWriterExtensions::NodeContainer(writer, "turn");
        XmlWriterExtensions::WriteAttributeQuaternion(writer, "w", "x", "y", "z", {0, 1, 0, 1.0f / 3}, false);
    }
    BXmlDocument document;
    document.Load(xml);
    EXPECT_EQ(Describe(document.Root()), "root(place{x=0.1, z=-1e-07} turn{w=0.33333334, x=0, y=1, z=0})");
    EXPECT_EQ(Util::BXmlVector3(document.Root().FirstChild(), "x", "y", "z", 0, 0, 0),
              engine::Vector3(0.1f, 0, -1e-7f));
}

TEST_F(BXmlXmlTest, StreamsArePackedAndUnpacked) {
    std::istringstream source(std::string(100000, 'a'));
    std::stringstream packed;
    std::ostringstream unpacked;
    ASSERT_TRUE(BXmlHelper::CompressGZIP(source, packed));
    EXPECT_LT(packed.str().size(), 1000u);
    ASSERT_TRUE(BXmlHelper::DecompressGZIP(packed, unpacked));
    EXPECT_EQ(unpacked.str(), source.str());
    // The first call has read source to its end, so there is nothing left to unpack and the result
    // is false.
    EXPECT_FALSE(BXmlHelper::DecompressGZIP(source, unpacked));
}

// Building, cloning, saving and loading must not use a stack frame for each level, or a chain this
// deep could overflow the stack. The count is DEPTH children, the root and the extra entry.
TEST_F(BXmlXmlTest, DepthIsNoLimit) {
    constexpr int DEPTH = 200000;
    BXmlDocument document("a");
    BXmlNode node = document.Root();
    for (int i = 0; i < DEPTH; ++i) node = node.AppendChild("a");
    const BXmlNode copy = BXmlUtil::CloneSubtree(document.Root());
    pugi::xml_document xml;
    document.Save(xml);
    BXmlDocument again;
    again.Load(xml);
    EXPECT_EQ(again.NodeCount(), DEPTH + 2);
    EXPECT_EQ(copy.owner->NodeCount(), DEPTH + 2);
}

}  // namespace
}  // namespace game
