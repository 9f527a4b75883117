/*
 * Turns configuration nodes into named entries and finds the texts of messages by name. An entry
 * holds only a LocID, and GetText asks LocMgr for the text at each call. MiscMessageMgr::Find
 * depends on the state of LocMgr: before it is loaded, only PreConfigLocMgr is asked; afterwards
 * the configuration comes first and the packaged messages second. GetInterned puts a dictionary in
 * front of this, which ForgetInterned has to empty when other texts are loaded.
 */
#include "content/texts/LocStringConfig.h"

#include <pugixml.hpp>
#include <utility>

#include "app/Main.h"
#include "config/bxml/BXmlNode.h"
#include "config/bxml/UtilAssembleXML.h"
#include "config/bxml/UtilBXml.h"
#include "config/tags/Tag.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/LocMgr.h"
#include "content/texts/MiscMessageMgr.h"
#include "content/texts/PreConfigLocMgr.h"
#include "core/log/DBG.h"

namespace game {
namespace {

// The callers choose the three names, so that messages, tag descriptions and flavor texts share
// one way of reading.
LocStringConfig::Ptr ReadLocString(const BXmlNode& node, const char* key, const char* text, const char* textID) {
    auto entry = std::make_shared<LocStringConfig>();
    entry->id = Util::BXmlString(node, key, "");
    entry->locID = Util::BXmlLocID(node, text, textID, true);
    return entry;
}

template <class Reader>
SmallerDictionary<std::string, LocStringConfig::Ptr> ReadLocStrings(const BXmlNodeIterator& nodes, Reader reader) {
    SmallerDictionary<std::string, LocStringConfig::Ptr> entries;
    for (const BXmlNode node : nodes) {
        LocStringConfig::Ptr entry = reader(node);
        entries.Set(std::string(entry->id), entry);
    }
    return entries;
}

// GetInterned fills this dictionary and ForgetInterned clears it. It is created at the first call.
SmallerDictionary<std::string, InternedText>& InternedMessages() {
    static SmallerDictionary<std::string, InternedText> byId;
    return byId;
}

void WarnOfText(std::string text) {
    DBG::Log(text, DBG::WARN, DBG::Localization);
}

// As they come with the game, in all languages.
pugi::xml_document ReadPackagedMessages() {
    pugi::xml_document messages;
    try {
        const pugi::xml_document config = Util::assembleXML("config/xmlAssemblyConfig", true);
        // Copied because the nodes belong to config, which is destroyed at the end of this block.
        // After an exception the document stays empty, and every search in it finds nothing.
        messages.append_copy(config.document_element().child("miscMessages"));
    } catch (const std::exception& error) {
        WarnOfText(std::string("The game's own texts can't be read: ") + error.what());
    }
    return messages;
}

// A server that hasn't been updated yet publishes a configuration without the texts that are new.
std::optional<std::string> FindPackagedMessage(const std::string& id) {
    // Read at the first need and kept until the process ends. A failed reading is kept as well and
    // isn't repeated.
    static const pugi::xml_document MESSAGES = ReadPackagedMessages();
    const pugi::xml_node message = MESSAGES.document_element().find_child_by_attribute("message", "id", id.c_str());
    if (!message) return std::nullopt;
    const std::string language = LocMgr::GetCurrentLanguage();
    // Only the part before the hyphen counts: "pt-BR" gives "text-pt". Without a hyphen, find
    // returns npos and substr keeps the whole name, so "de" gives "text-de".
    const std::string translated = "text-" + language.substr(0, language.find('-'));
    // The plain "text" attribute steps in only where the translated one is missing, not where it
    // is empty.
    std::string text = message.attribute(translated.c_str()).as_string(message.attribute("text").value());
    // The attribute spells a line break as a backslash and an n. The search may go on at the same
    // place, since the new line break can't match again.
    for (size_t at = 0; (at = text.find("\\n", at)) != text.npos;) text.replace(at, 2, "\n");
    return text;
}

}  // namespace

std::string LocStringConfig::GetText() const {
    return LocMgr::Get(locID);
}

LocStringConfig::Ptr LocStringConfig::GetMiscByXml(const BXmlNode& node) {
    return ReadLocString(node, "id", "text", "textID");
}
LocStringConfig::Ptr LocStringConfig::GetTagDescriptionByXml(const BXmlNode& node) {
    return ReadLocString(node, "tag", "description", "descriptionID");
}
LocStringConfig::Ptr LocStringConfig::GetFlavorByXml(const BXmlNode& node) {
    return ReadLocString(node, "id", "value", "valueID");
}

SmallerDictionary<std::string, LocStringConfig::Ptr> LocStringConfig::GetManyMiscByXml(const BXmlNodeIterator& nodes) {
    return ReadLocStrings(nodes, &GetMiscByXml);
}
SmallerDictionary<std::string, LocStringConfig::Ptr> LocStringConfig::GetManyFlavorByXml(
    const BXmlNodeIterator& nodes) {
    return ReadLocStrings(nodes, &GetFlavorByXml);
}
SmallerDictionary<TagEnum, LocStringConfig::Ptr> LocStringConfig::GetManyTagDescriptionsByXml(
    const BXmlNodeIterator& nodes) {
    SmallerDictionary<TagEnum, Ptr> entries;
    for (const BXmlNode node : nodes) {
        Ptr entry = GetTagDescriptionByXml(node);
        // The key is the tag, not its name, so of several names that give the same tag the last
        // entry stays.
        entries.Set(Tag::GetTagFromString(entry->id), entry);
    }
    return entries;
}

std::optional<std::string> MiscMessageMgr::Find(std::string_view id) {
    if (id.empty()) {
        WarnOfText("[MiscMessageMgr] Passed a null/empty message ID to GetWithLoc. Returning null.");
        return std::nullopt;
    }
    const std::string key(id);
    // The configuration isn't touched before LocMgr is loaded. Until then a message is found only
    // if PreConfigLocMgr has it.
    if (!LocMgr::IsLoaded()) {
        std::string text;
        if (PreConfigLocMgr::TryGetValue(key, text)) return text;
        WarnOfText("Trying to get misc message: " + key +
                   " before it has been loaded. May need to add case to preConfigLocMgr.");
        return std::nullopt;
    }
    const auto* message = Main::gameConfig().miscMessages.Find(key);
    // An entry that is null counts as missing and also falls back to the packaged message. Only
    // the warning below tells the two cases apart.
    if (message && *message) return (*message)->GetText();
    if (auto packaged = FindPackagedMessage(key)) return packaged;
    WarnOfText("Failed to get misc message: " + key + (message ? ". LocStringConfig was null." : "."));
    return std::nullopt;
}

InternedText MiscMessageMgr::GetInterned(std::string_view id) {
    // Not kept yet: a start-up text, or the empty one for a missing message, would otherwise still
    // be returned after the real texts are loaded.
    if (!LocMgr::IsLoaded()) return GetWithLoc(id);
    const InternedText* known = InternedMessages().Find(id);
    // A missing message is kept as an empty text, so its warning comes once and not at every call.
    return known ? *known : InternedMessages().Add(std::string(id), GetWithLoc(id));
}

// Without this call after a change of texts, GetInterned goes on returning the old ones.
void MiscMessageMgr::ForgetInterned() {
    InternedMessages().Clear();
}

// Unlike messages, a missing flavor text gives no warning and has no packaged substitute.
std::string FlavorTextMgr::GetWithLoc(std::string_view id) {
    const auto* text = Main::gameConfig().flavorTexts.Find(std::string(id));
    return text && *text ? (*text)->GetText() : std::string();
}

}  // namespace game
