/*
 * Keeps one XML settings file open in memory and writes it back whole when a value changes. Values
 * are attributes or child elements of the document's root. CreateOrLoadLocalProfile opens a
 * profile and makes it the target of the calls that take a key but no document; without an open
 * one, reads give their default and writes do nothing. The setters report whether they changed
 * something, and that decides whether the file is saved. A damaged file is moved aside before a
 * new one takes its place.
 */
#include <fmt/format.h>

#include <filesystem>
#include <pugixml.hpp>
#include <sstream>

#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "engine/Files.h"

namespace game::IOUtil {

namespace {

// Null while no profile is open. It is set and cleared together with the path below, which also
// tells whether a requested profile is the open one.
std::unique_ptr<pugi::xml_document> m_LocalProfile;
std::string m_LocalProfilePath;
// Reading a missing key adds its default to the profile. That alone doesn't save the file: the next change does, or
// closing the profile.
bool m_hasNewDefaults = false;

// Blanks and line breaks are kept as they are, also where a value holds nothing else.
constexpr unsigned PROFILE_PARSING = (pugi::parse_default | pugi::parse_ws_pcdata_single) & ~pugi::parse_eol;

std::string GetProfilePath(std::string_view name) {
    return GetLocalFilePath(fmt::format("Profile_{}.xml", name), "Profiles");
}

// Keys become names of elements and attributes, and some are names of servers.
bool IsProfileKey(std::string_view key) {
    // The parameter is an unsigned char because std::isalpha is undefined for negative values.
    // Bytes from 0x80 on count as letters, so names in UTF-8 pass. "a-1.b" is a key, "1a" is not.
    const auto isLetter = [](unsigned char c) { return std::isalpha(c) || c == '_' || c >= 0x80; };
    if (key.empty() || !isLetter(key[0])) return false;
    return std::all_of(key.begin(), key.end(),
                       [&](unsigned char c) { return isLetter(c) || std::isdigit(c) || c == '-' || c == '.'; });
}

// Guards changes to the open profile. Reading a missing key comes here too, because it adds the
// default, so such a read can also log these messages.
bool IsProfileReady(std::string_view key) {
    if (!m_LocalProfile) {
        DBG::Log("Attempting to write to local profile but IOUtil.m_LocalProfileRoot is null", DBG::WARN);
        return false;
    }
    if (IsProfileKey(key)) return true;
    DBG::Log("Not a key for the local profile: \"{0}\"", DBG::ERROR, DBG::Player, key);
    return false;
}

// Gives an empty node if no profile is open or the key is missing; pugixml allows queries on an
// empty node. The key is copied because a string_view need not end in a zero.
pugi::xml_node FindProfileNode(std::string_view key) {
    if (!m_LocalProfile) return {};
    return m_LocalProfile->document_element().child(std::string(key).c_str());
}

pugi::xml_attribute FindProfileAttribute(std::string_view key) {
    if (!m_LocalProfile) return {};
    return m_LocalProfile->document_element().attribute(std::string(key).c_str());
}

// Needs an open profile. The whole document is written, so defaults added by earlier reads go with
// it and the flag can be cleared.
void SaveOpenProfile() {
    m_hasNewDefaults = false;
    SaveProfile(*m_LocalProfile, m_LocalProfilePath);
}

void SetRootAttribute(std::string_view key, std::string_view value) {
    if (!IsProfileReady(key)) return;
    if (SetProfileAttribute(m_LocalProfile->document_element(), key, value)) SaveOpenProfile();
}

// Sets an entry, and tells whether that changed anything.
bool SetProfileEntry(pugi::xml_document& xml, std::string_view key, std::string_view value) {
    pugi::xml_node node;
    const bool created = GetOrCreateProfileNode(xml, key, node);
    // The text has to be set before looking at created: the other way round, the short circuit
    // would leave a new element without its value. A new element with an empty value still counts
    // as a change, though its text stays equal.
    return SetProfileText(node, value) || created;
}

// Missing leads to a new profile, Damaged does so after the file was moved aside, and Unreadable
// stops the opening and leaves the file as it is.
enum class ProfileFile { Missing, Loaded, Damaged, Unreadable };

ProfileFile LoadProfile(std::string_view name, const std::string& path, pugi::xml_document& xml) {
    std::error_code ignored;
    if (!std::filesystem::exists(path, ignored)) return ProfileFile::Missing;
    std::string text;
    if (!engine::ReadFile(path, text)) return ProfileFile::Unreadable;
    const auto result = xml.load_buffer(text.data(), text.size(), PROFILE_PARSING);
    if (result) return ProfileFile::Loaded;
    // A failed parse can leave the part read so far in the document. Without the reset, a new root
    // would be appended behind those remains.
    xml.reset();
    DBG::Log("Load Profile Exception: {0} : {1} at byte {2} of {3}", DBG::SEVERE, DBG::Main, name, result.description(),
             result.offset, text.size());
    return ProfileFile::Damaged;
}

// An unreadable file is kept, because parts of it may still be recoverable.
bool KeepDamagedProfileAside(const std::string& path) {
    std::error_code error;
    std::string aside = path + ".damaged";
    // Tries ".damaged", then ".damaged2" up to ".damaged99". If these names are all taken, the
    // last one is used and the rename replaces that file.
    for (int i = 2; std::filesystem::exists(aside, error) && i < 100; ++i) aside = fmt::format("{}.damaged{}", path, i);
    std::filesystem::rename(path, aside, error);
    // A successful rename clears the code, so an error left by the search above doesn't count
    // here.
    if (error) {
        DBG::Log("Rename Profile Exception: {0}", DBG::SEVERE, DBG::Main, error.message());
        return false;
    }
    DBG::Log("Corrupt profile kept as {0}", DBG::SEVERE, DBG::Main, aside);
    return true;
}

// What the player has chosen for this device, whichever city is played on it.
struct DeviceChoices {
    // Copies, because the document they were read from is destroyed when another profile opens.
    // Read and Write both work on whichever profile is open, so the switch belongs between them.
    std::vector<std::pair<std::string, std::string>> attributes, entries;

    static DeviceChoices Read() {
        DeviceChoices choices;
        for (const char* key : {"music", "sound"})
            if (const auto attribute = FindProfileAttribute(key))
                choices.attributes.emplace_back(key, attribute.value());
        if (const auto node = FindProfileNode("language")) choices.entries.emplace_back("language", node.text().get());
        return choices;
    }
    void Write() const {
        for (const auto& [key, value] : attributes) SetRootAttribute(key, value);
        for (const auto& [key, value] : entries) WriteValueToLocalProfile(key, value);
    }
};

}  // namespace

// An empty path leaves the earlier profile open. If the file can't be read or moved aside, no
// profile is open afterwards, because the earlier one is closed by then.
bool CreateOrLoadLocalProfile(std::string_view profile_name) {
    const std::string path = GetProfilePath(profile_name);
    if (path.empty()) return false;
    if (m_LocalProfile && path == m_LocalProfilePath) return true;
    // Has to come before the path is replaced, as closing may still save new defaults to the old
    // path.
    CloseLocalProfile();
    auto xml = std::make_unique<pugi::xml_document>();
    const ProfileFile file = LoadProfile(profile_name, path, *xml);
    if (file == ProfileFile::Unreadable) return false;
    if (file == ProfileFile::Damaged && !KeepDamagedProfileAside(path)) return false;
    // A new profile is opened even if this first save fails; the next change writes the whole
    // document again.
    if (file != ProfileFile::Loaded) {
        SetProfileAttribute(xml->append_child("ROOT"), "profilename", profile_name);
        SaveProfile(*xml, path);
    }
    m_LocalProfile = std::move(xml);
    m_LocalProfilePath = path;
    return true;
}

// May be called with nothing open: the flag is set only while a document is open, and saving
// clears it before the document goes.
void CloseLocalProfile() {
    if (m_hasNewDefaults) SaveOpenProfile();
    m_LocalProfile.reset();
    m_LocalProfilePath.clear();
}

bool SaveProfile(const pugi::xml_document& xml, const std::string& path) {
    std::ostringstream text;
    xml.save(text, "  ");
    if (engine::WriteFileAtomically(path, text.str())) return true;
    DBG::WriteToConsole(DBG::ERROR, "Can't save the local profile " + path);
    return false;
}

void SaveLastProfileId(std::string_view key1, int32_t key2, int32_t val) {
    const std::string id = std::to_string(val);
    std::error_code ignored;
    // Has to be asked before the profile is opened, since opening creates the file. For the same
    // reason of order the choices are read now, while the earlier profile is still open.
    const bool isNew = val < 0 || !std::filesystem::exists(GetProfilePath(id), ignored);
    const DeviceChoices choices = isNew ? DeviceChoices::Read() : DeviceChoices();
    // If this profile can't be opened, the value would go to the one that was open before.
    if (!CreateOrLoadLocalProfile("default")) return;
    WriteValueToLocalProfile("last_profile", id);
    if (!CreateOrLoadLocalProfile(id)) return;
    choices.Write();
    WriteIntValueToLocalProfile2(key1, key2, val);
}

// Doesn't add a missing key to the profile, unlike the readers of text.
bool ReadBoolFromLocalProfileRoot(std::string_view key, bool defVal) {
    return ParseBool(FindProfileAttribute(key).value()).value_or(defVal);
}

void WriteBoolToLocalProfileRoot(std::string_view key, bool val) {
    SetRootAttribute(key, val ? "True" : "False");
}

std::string ReadValueFromLocalProfileRoot(std::string_view key, std::string_view default_value) {
    if (const auto attribute = FindProfileAttribute(key)) return attribute.value();
    if (IsProfileReady(key))
        m_hasNewDefaults |= SetProfileAttribute(m_LocalProfile->document_element(), key, default_value);
    return std::string(default_value);
}

// An element that exists but is empty gives an empty text, not the default.
std::string ReadValueFromLocalProfile(std::string_view key, std::string_view default_value) {
    if (const auto node = FindProfileNode(key)) return node.text().get();
    if (IsProfileReady(key)) m_hasNewDefaults |= SetProfileEntry(*m_LocalProfile, key, default_value);
    return std::string(default_value);
}

void WriteValueToLocalProfile(std::string_view key, std::string_view val) {
    if (!IsProfileReady(key)) return;
    if (SetProfileEntry(*m_LocalProfile, key, val)) SaveOpenProfile();
}

bool HasIntValueInLocalProfile(std::string_view key) {
    return !FindProfileNode(key).empty();
}

// A missing key is added with the default as its text. Stored text that is no number gives the
// default too, but stays in the profile.
int32_t ReadIntValueFromLocalProfile(std::string_view key, int32_t default_value) {
    return ParseNumber<int32_t>(ReadValueFromLocalProfile(key, std::to_string(default_value))).value_or(default_value);
}

void WriteIntValueToLocalProfile(std::string_view key, int32_t val) {
    WriteValueToLocalProfile(key, std::to_string(val));
}

// The unnamed number is ignored, so calls that differ only in it share one entry.
int32_t ReadIntValueFromLocalProfile2(std::string_view key, int32_t, int32_t default_value) {
    return ReadIntValueFromLocalProfile(key, default_value);
}

void WriteIntValueToLocalProfile2(std::string_view key, int32_t, int32_t val) {
    WriteIntValueToLocalProfile(key, val);
}

void WriteValueToDefaultProfile(std::string_view key, std::string_view val) {
    const std::string path = GetProfilePath("default");
    // An open default profile has to be changed in memory: a change made only in the file would be
    // lost at the next save of the open document. Otherwise a temporary copy is changed and the
    // open profile stays as it is.
    if (m_LocalProfile && path == m_LocalProfilePath) {
        DBG::WriteToConsole(DBG::INFO, "Already on default profile");
        WriteValueToLocalProfile(key, val);
        return;
    }
    DBG::WriteToConsole(DBG::INFO, "Loading default profile");
    pugi::xml_document xml;
    const ProfileFile file = LoadProfile("default", path, xml);
    if (file == ProfileFile::Missing) {
        DBG::Log("Profile_default does not exist.", DBG::ERROR, DBG::Player);
        DBG::WriteToConsole(DBG::INFO, "Default profile does not exist");
    }
    if (file != ProfileFile::Loaded || !IsProfileKey(key)) return;
    if (SetProfileEntry(xml, key, val)) SaveProfile(xml, path);
}

// Saves even if the value was the same already, so the result tells whether the file was written.
bool WriteIntValueToProfile(pugi::xml_document& profile, const std::string& profilePath, std::string_view key, int32_t,
                            int32_t val) {
    if (!IsProfileKey(key)) return false;
    SetProfileEntry(profile, key, std::to_string(val));
    return SaveProfile(profile, profilePath);
}

bool GetOrCreateProfileNode(pugi::xml_document& xml, std::string_view key, pugi::xml_node& node) {
    const std::string name = std::string(key);
    node = xml.document_element().child(name.c_str());
    if (node) return false;
    node = xml.document_element().append_child(name.c_str());
    return true;
}

// Returns false for an equal text, which spares the caller a save. The comparison is by content,
// since one side is a string_view.
bool SetProfileText(pugi::xml_node element, std::string_view value) {
    if (element.text().get() == value) return false;
    return element.text().set(std::string(value).c_str());
}

// A missing attribute is added even for an empty value, and that counts as a change.
bool SetProfileAttribute(pugi::xml_node element, std::string_view key, std::string_view value) {
    const std::string name = std::string(key);
    auto attribute = element.attribute(name.c_str());
    if (attribute && attribute.value() == value) return false;
    if (!attribute) attribute = element.append_attribute(name.c_str());
    return attribute.set_value(std::string(value).c_str());
}

}  // namespace game::IOUtil
