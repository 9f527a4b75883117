/*
 * Fills the GlobalVars fields from the globalVar nodes of the configuration in two passes, first
 * the settings found by name and then those found by tag. Two tables, both generated from All.inc
 * under different macro definitions, pair each key with a lambda that reads a node into its field.
 * A reader reports a problem by returning a non-empty fault, which is logged and ends Init with
 * false. Fields read before that point keep their new values.
 */
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilBXml.h"
#include "config/settings/AllSettings.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsHooks.h"
#include "config/settings/SettingReaders.h"
#include "config/tags/TagEnum.h"
#include "core/log/DBG.h"

namespace game {
namespace {

using SettingReader = setting::Fault (*)(const BXmlNode& node);
struct NamedSetting {
    std::string_view key;
    SettingReader read;
};
struct TaggedSetting {
    TagEnum key;
    SettingReader read;
};

// The tag macros expand to nothing here, so only named settings enter this table. The lambdas
// capture nothing, which lets them convert to the plain function pointer SettingReader. Storing
// ifAbsent in a constant of the setting's type converts it before ReadValue sees it.
constexpr NamedSetting NAMED_SETTINGS[] = {
#define BY_NAME(type, key, field, builtIn, ifAbsent)            \
    {#key, [](const BXmlNode& node) {                           \
         const setting::type fallback = ifAbsent;               \
         setting::ReadValue(node, GlobalVars::field, fallback); \
         return setting::Fault();                               \
     }},
#define NODE_BY_NAME(form, key, field) \
    {#key, [](const BXmlNode& node) { return setting::Read##form(node, GlobalVars::field); }},
#define BY_TAG(type, key, field, builtIn)
#define NODE_BY_TAG(form, key, field)
#define TOPIC(title)
#include "config/settings/All.inc"
};

// The same list with the roles swapped: now the name macros are empty. A plain value has no
// ifAbsent here and passes {} as its fallback.
constexpr TaggedSetting TAGGED_SETTINGS[] = {
#define BY_TAG(type, key, field, builtIn)                 \
    {TagEnum::key, [](const BXmlNode& node) {             \
         setting::ReadValue(node, GlobalVars::field, {}); \
         return setting::Fault();                         \
     }},
#define NODE_BY_TAG(form, key, field) \
    {TagEnum::key, [](const BXmlNode& node) { return setting::Read##form(node, GlobalVars::field); }},
#define BY_NAME(type, key, field, builtIn, ifAbsent)
#define NODE_BY_NAME(form, key, field)
#define TOPIC(title)
#include "config/settings/All.inc"
};

// The nodes that carry a name. A later one takes the place of an earlier one of the same name.
class SettingNodes {
  public:
    explicit SettingNodes(const BXmlNode& globalVars) {
        for (const BXmlNode node : globalVars.FindChildren("globalVar"))
            if (const BXmlAttribute name = node.FindAttribute("attrib"); name.IsValid())
                m_nodes.Set(std::string(name.Value()), node);
    }
    // Returns an invalid node if there is none. Every value of that counts as missing.
    BXmlNode Find(std::string_view key) const {
        // Low-end Android devices may have zoom limits of their own.
        constexpr std::string_view DEFAULT = "DEFAULT_";
        // On such a device DEFAULT_X is looked up as ANDROID_X first. If there is no node of that
        // name, the search goes on with DEFAULT_X itself.
        if (m_isWeakAndroid && key.starts_with(DEFAULT))
            if (const BXmlNode* node = m_nodes.Find("ANDROID_" + std::string(key.substr(DEFAULT.size())))) return *node;
        const BXmlNode* node = m_nodes.Find(key);
        return node ? *node : BXmlNode();
    }

  private:
    SmallerDictionary<std::string, BXmlNode> m_nodes;
    // Asked once when the object is built, so all lookups of one pass agree.
    bool m_isWeakAndroid = SettingsHooks().IsLowEndDevice() && SettingsHooks().IsAndroid();
};

bool ReportSettingFault(std::string_view key, const setting::Fault& fault) {
    if (fault.empty()) return true;
    DBG::Log("Global setting {0}: expected {1}", DBG::ERROR, DBG::Main, key, fault);
    return false;
}

bool ReadNamedSettings(const BXmlNode& globalVars) {
    const SettingNodes nodes(globalVars);
    // A missing UseCodeCosts counts as false, so the costs then come from the nodes.
    if (!Util::BXmlBool(nodes.Find("UseCodeCosts"), "value", false)) {
        SettingsHooks().SetTCosts(nodes.Find("tCosts"));
        SettingsHooks().SetRCosts(nodes.Find("rCosts"));
    }
    // Goes through the table and not through the nodes, so a setting without a node still reaches
    // its reader, with an invalid node, and gets its fallback.
    for (const NamedSetting& setting : NAMED_SETTINGS)
        if (!ReportSettingFault(setting.key, setting.read(nodes.Find(setting.key)))) return false;
    return true;
}

// In document order: the tables by age get their length from the NUM_AGES that stands before them.
bool ReadTaggedSettings(const BXmlNode& globalVars) {
    for (const BXmlNode node : globalVars.FindChildren("globalVar")) {
        const TagEnum tag = Util::BXmlTagEnum(node, "tag", TagEnum::NULL_TAG);
        if (tag == TagEnum::NULL_TAG) continue;
        // The loop does not stop at a match: table entries that share a tag all read the node.
        for (const TaggedSetting& setting : TAGGED_SETTINGS)
            if (setting.key == tag && !ReportSettingFault(node.FindAttributeValue("tag"), setting.read(node)))
                return false;
    }
    return true;
}

}  // namespace

// The tagged settings are not read at all if a named one fails.
bool GlobalVars::Init(const BXmlNode& globalVars) {
    return ReadNamedSettings(globalVars) && ReadTaggedSettings(globalVars);
}

// Reads this one table without a full Init. GetLevelForAge searches it.
void GlobalVars::InitMapPlayerAgeToTroopLevel(const BXmlNode& node) {
    setting::ReadAgeLevels(node, mapPlayerAgeToTroopLevel);
}

}  // namespace game
