/*
 * Saves the English texts in a compact binary file, reads them back, and replaces them by the
 * lines of a language's CSV file. In the binary form every distinct text is written once and the
 * entries refer to it by index. Reading checks counts, indices and ids and gives up the whole file
 * at the first that doesn't fit, whereas the CSV is taken line by line into a map that already
 * holds the English texts.
 */
#include "content/texts/LocSerializer.h"

#include <optional>
#include <string_view>
#include <unordered_map>
#include <utility>
#include <vector>

#include "config/bxml/BXmlBinary.h"
#include "content/texts/LocLines.h"
#include "core/io/IOUtil.h"
#include "core/log/DBG.h"
#include "core/text/TextNumbers.h"
#include "engine/Files.h"

namespace game {
namespace {

// Writes the distinct texts first, then pairs of id and index. For 1 "Yes", 2 "No", 3 "Yes", met
// in this order, that is 2, "Yes", "No", 3, and the pairs 1 0, 2 1, 3 0. The views point into the
// map, which must not change meanwhile.
void WriteLocTexts(BXmlBinaryWriter& writer, const LocTexts& texts) {
    std::unordered_map<std::string_view, int32_t> indices(static_cast<size_t>(texts.Count()) / 2);
    std::vector<std::string_view> strings;
    for (const auto& [id, text] : texts) {
        if (indices.try_emplace(text, static_cast<int32_t>(strings.size())).second) strings.push_back(text);
    }
    writer.WriteInt32(static_cast<int32_t>(strings.size()));
    for (const std::string_view text : strings) writer.WriteText(text);
    writer.WriteInt32(texts.Count());
    for (const auto& [id, text] : texts) {
        writer.WriteInt32(static_cast<int32_t>(id));
        writer.WriteInt32(indices.at(text));
    }
}

std::optional<LocTexts> ReadLocTexts(std::string_view bytes) {
    constexpr size_t ENTRY_SIZE = 8;
    BXmlBinaryReader reader(bytes);
    // Both counts are tested before they become a size: a text takes a byte at least.
    const int32_t stringCount = reader.ReadInt32();
    if (stringCount < 0 || static_cast<size_t>(stringCount) > reader.Left()) return std::nullopt;
    std::vector<std::string_view> strings(static_cast<size_t>(stringCount));
    for (std::string_view& text : strings) text = reader.ReadText();
    const int32_t entryCount = reader.ReadInt32();
    // An entry is two numbers of four bytes, so 20 bytes left allow at most 2 entries.
    if (entryCount < 0 || static_cast<size_t>(entryCount) > reader.Left() / ENTRY_SIZE) return std::nullopt;
    LocTexts texts(entryCount);
    for (int32_t i = 0; i < entryCount; ++i) {
        const LocID id{reader.ReadInt32()};
        const auto index = static_cast<size_t>(reader.ReadInt32());
        // A negative index has become a huge one through the cast and fails here too. An id that
        // occurs twice makes the file invalid.
        if (index >= strings.size() || texts.ContainsKey(id)) return std::nullopt;
        texts.Add(id, std::string(strings[index]));
    }
    if (reader.HasFailed()) return std::nullopt;
    return texts;
}

}  // namespace

bool LocSerializer::SaveDictionary(const std::string& path, const LocTexts& texts) {
    auto file = IOUtil::OpenWrite(path);
    BXmlBinaryWriter writer(file);
    WriteLocTexts(writer, texts);
    // The result of Close decides whether the file counts as saved.
    if (file.Close()) return true;
    DBG::Log("[Localization] Error Saving Loc SmallerDictionary: {0}", DBG::ERROR, DBG::Localization, path);
    return false;
}

LocTexts LocSerializer::LoadDictionary(const std::string& path) {
    std::string bytes;
    if (engine::ReadFile(path, bytes)) {
        if (auto texts = ReadLocTexts(bytes)) return std::move(*texts);
    }
    DBG::Log("[Localization] Error Loading Loc SmallerDictionary: {0}", DBG::ERROR, DBG::Localization, path);
    return {};
}

// Only ids that the map already has are replaced; others are skipped, so the CSV can't add texts.
bool LocSerializer::LoadCSVIntoEnglish(const std::string& path, LocTexts& texts) {
    const auto content = IOUtil::ReadTextFile(path);
    if (!content) {
        DBG::Log("[Localization] Exception parsing CSV {0} it can't be read", DBG::WARN, DBG::Localization, path);
        return false;
    }
    LocLines lines(*content);
    std::string_view line;
    lines.Next(line);  // the version
    while (lines.Next(line)) {
        const size_t comma = line.find(',');
        // An empty line within the file has no comma either and ends the reading, while a bad id
        // below costs only its own line.
        if (comma == line.npos) {
            DBG::Log("[Localization] Line {0} for file {1} is an invalid format!.", DBG::WARN, DBG::Localization,
                     lines.Number(), path);
            return false;
        }
        const auto id = ParseNumber<int32_t>(line.substr(0, comma));
        if (!id) {
            DBG::Log("[Localization] Error on line {0} for file {1} no id: {2}", DBG::WARN, DBG::Localization,
                     lines.Number(), path, line.substr(0, comma));
            continue;
        }
        std::string* text = texts.Find(LocID{*id});
        if (!text) continue;
        // Only the first comma divides, so 12,"Yes, sir" keeps the comma in its text.
        const std::string_view quoted = line.substr(comma + 1);
        // Only logged: a text of "" still replaces the English one by an empty text.
        if (quoted.size() < 3)
            DBG::Log("[Localization] Line {0} for file {1} is empty!.", DBG::WARN, DBG::Localization, lines.Number(),
                     path);
        *text = ReadLocText(quoted, true);
    }
    return true;
}

}  // namespace game
