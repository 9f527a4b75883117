/*
 * Collects the translated texts of the configuration, numbers them and writes them out for each
 * language. TakeFrom walks the tree, reads each text in all languages and leaves the plain
 * attribute with a number beside it; Write then puts the other languages into files keyed by these
 * numbers. The first language in languages.xml is the reference: it has no suffix, fills the gaps
 * of the others and sets the placeholders. ReadText also notes missing translations, so Write has
 * to come after TakeFrom and WriteEarlyTexts to report them all.
 */
#include "texts/Translations.h"

#include <fmt/format.h>

#include <algorithm>
#include <fstream>

#include "core/io/UtilCompression.h"

namespace databuilder {
namespace {

namespace fs = std::filesystem;

// FNV-1a. Passing an earlier result as the start continues it over another piece of text.
uint32_t HashOf(std::string_view text, uint32_t hash = 2166136261) {
    for (const char c : text) hash = (hash ^ static_cast<uint8_t>(c)) * 16777619;
    return hash;
}

// Names a node in messages by its tag and whichever of these attributes it has, such as <message
// id="5">.
std::string DescribeNode(pugi::xml_node node) {
    std::string description = fmt::format("<{}", node.name());
    for (const char* key : {"id", "tag", "name"})
        if (const auto attribute = node.attribute(key))
            description += fmt::format(" {}=\"{}\"", key, attribute.value());
    return description + ">";
}

std::string Escape(std::string_view text, bool withQuotes) {
    std::string escaped;
    for (const char c : text) {
        if (c == '\n')
            escaped += "\\n";
        else if (c == '"' && withQuotes)
            escaped += "\\\"";
        else
            escaped += c;
    }
    return escaped;
}

// {0}, {1:N0} and so on, sorted.
std::vector<std::string> PlaceholdersOf(std::string_view text) {
    // A name ends at a brace, colon or comma, so {1:N0} gives 1. An empty {} and a brace that
    // never closes are passed over. Sorting and dropping repeats lets a translation move or repeat
    // a placeholder without a complaint.
    std::vector<std::string> found;
    for (size_t open = 0; (open = text.find('{', open)) != text.npos; ++open) {
        const size_t close = text.find_first_of("{}:,", open + 1);
        if (close != text.npos && close > open + 1 && text[close] != '{')
            found.emplace_back(text.substr(open + 1, close - open - 1));
    }
    std::ranges::sort(found);
    found.erase(std::ranges::unique(found).begin(), found.end());
    return found;
}

}  // namespace

Translations::Translations(const fs::path& data, Problems& problems) {
    const fs::path file = data / "languages.xml";
    pugi::xml_document document;
    if (const auto result = document.load_file(file.c_str()); !result) problems.Add(file, "", result.description());
    for (const auto& language : document.child("languages").children("language")) {
        const std::string id = language.attribute("id").value();
        // "de-de" gives "-de", and an id without a dash is used whole. The part before the dash
        // has to differ between languages, or two would read the same attributes.
        m_languages.push_back({id, m_languages.empty() ? "" : "-" + id.substr(0, id.find('-'))});
    }
}

std::vector<std::string> Translations::TranslatedAttributes(pugi::xml_node node) const {
    std::vector<std::string> attributes;
    for (const auto& attribute : node.attributes()) {
        const std::string_view name = attribute.name();
        for (const Language& language : m_languages) {
            // The empty suffix would match every attribute. Only a name with a language's suffix
            // marks a text, so an attribute that stands in English alone isn't found and gets no
            // number.
            if (language.suffix.empty() || !name.ends_with(language.suffix)) continue;
            std::string plain(name.substr(0, name.size() - language.suffix.size()));
            if (std::ranges::find(attributes, plain) == attributes.end()) attributes.push_back(std::move(plain));
        }
    }
    return attributes;
}

// Returns one entry for each language, in their order, so others can index a text by language.
Translations::Text Translations::ReadText(pugi::xml_node node, const std::string& attribute, Problems& problems) {
    Text text;
    for (const Language& language : m_languages) {
        const std::string name = attribute + language.suffix;
        text.emplace_back(node.attribute(name.c_str()).value());
        if (text.back().empty()) {
            AddMissing(fmt::format("{}: {}", DescribeNode(node), name));
            // A missing translation becomes the English text, so no entry is left blank where
            // English has one, and the placeholders below agree.
            text.back() = text.front();
        }
        // "50 %" stays on one line.
        for (size_t at; (at = text.back().find(" %")) != std::string::npos;) text.back().replace(at, 1, "\u00A0");
        if (PlaceholdersOf(text.back()) != PlaceholdersOf(text.front()))
            problems.Add("texts", DescribeNode(node), name + " has other placeholders than the English text");
    }
    return text;
}

// Equal texts share a number. It comes from the content in all languages, so a change to one
// translation normally gives a new number too.
int32_t Translations::NumberOf(const Text& text) {
    uint32_t hash = 2166136261;
    // Multiplying between the parts marks where one ends; without it "ab", "c" and "a", "bc" would
    // hash alike.
    for (const std::string& part : text) hash = HashOf(part, hash * 31);
    // Drops the top bit, so the number is never negative.
    auto number = static_cast<int32_t>(hash & 0x7FFFFFFF);
    for (;; number = (number + 1) & 0x7FFFFFFF) {
        if (number == 0) continue;  // 0 means that there is no text
        // Leaves an existing entry as it is. If that holds another text, the hashes have collided
        // and the next number is tried.
        const auto [known, isNew] = m_texts.try_emplace(number, text);
        if (isNew || known->second == text) return number;
    }
}

void Translations::TakeFrom(pugi::xml_node config, Problems& problems) {
    // The names are gathered into a list first, as the loop adds and removes attributes of the
    // same node.
    for (const std::string& attribute : TranslatedAttributes(config)) {
        const Text text = ReadText(config, attribute, problems);
        const std::string numberName = attribute + "ID";
        // A number already there would otherwise stand twice under the same name.
        config.remove_attribute(numberName.c_str());
        config.insert_attribute_after(numberName.c_str(), config.attribute(attribute.c_str()))
            .set_value(NumberOf(text));
        // Comes after ReadText, which needs these attributes. The plain one stays, and with it the
        // English text.
        for (const Language& language : m_languages)
            if (!language.suffix.empty()) config.remove_attribute((attribute + language.suffix).c_str());
    }
    for (pugi::xml_node child : config.children()) TakeFrom(child, problems);
}

void Translations::Write(const std::string& branch, Output& output) const {
    std::ofstream report(output.New("Loc/missing.txt"));
    for (const std::string& what : m_missing) {
        report << what << '\n';
        fmt::print(stderr, "English only: {}\n", what);
    }
    constexpr uint32_t VERSIONS = 1'000'000'000;
    std::string packagedVersion;
    // Starts at 1 because the first language stays in the configuration.
    for (size_t i = 1; i < m_languages.size(); ++i) {
        std::string lines;
        // The map is sorted by number, so the same texts give the same lines, and with them the
        // same version, in whatever order they were found.
        for (const auto& [number, text] : m_texts) lines += fmt::format("{},\"{}\"\n", number, Escape(text[i], true));
        // Changed content gets another version. 0 means that there is none.
        const uint32_t version = 1 + HashOf(lines) % VERSIONS;
        const std::string& id = m_languages[i].id;
        // The version is also the first line inside the file, ahead of the texts, and isn't part
        // of its own hash.
        const std::string file = game::Util::CompressGZIP(fmt::format("{}\n{}", version, lines));
        std::ofstream(output.New(fmt::format("Loc/{}/{}/{}_{}.csv.gz", branch, id, id, version)), std::ios::binary)
            << file;
        std::ofstream(output.New(fmt::format("Loc/{}.bytes", id)), std::ios::binary) << file;  // comes with the game
        // The versions are joined without a separator, in the order of the languages: 17 and 2305
        // give 172305. A change in any language alters it.
        packagedVersion += std::to_string(version);
    }
    std::ofstream(output.New("Loc/loc_version.txt")) << packagedVersion;
}

void Translations::WriteEarlyTexts(const fs::path& source, Output& output, Problems& problems) {
    pugi::xml_document document;
    // Without the source nothing is written, not even empty files.
    if (const auto result = document.load_file(source.c_str()); !result)
        return problems.Add(source, "", result.description());
    std::vector<std::string> files(m_languages.size());
    for (const auto& message : document.document_element().children("message")) {
        const Text text = ReadText(message, "text", problems);
        for (size_t i = 0; i < files.size(); ++i) {
            // Quotes aren't escaped in these files, so they have to come in pairs; an odd one
            // would upset the quoting of the line.
            if (std::ranges::count(text[i], '"') % 2)
                problems.Add(source, DescribeNode(message), "has a quote that isn't closed");
            // The number is the id from the source, not one from NumberOf, so these texts don't
            // enter m_texts.
            files[i] += fmt::format("{},\"{}\"\n", message.attribute("id").value(), Escape(text[i], false));
        }
    }
    // Unlike Write this includes the first language, since no configuration carries its texts yet.
    for (size_t i = 0; i < files.size(); ++i)
        std::ofstream(output.New("Loc/pre-" + m_languages[i].id + ".csv"), std::ios::binary) << files[i];
}

}  // namespace databuilder
