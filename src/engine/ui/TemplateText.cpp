/*
 * Turns the indented text of templates into a tree of nodes and gives typed access to the
 * attributes of a node. ParseTemplate runs a TemplateReader once over the text: it cuts lines,
 * splits them into tokens and hangs each node below the nearest earlier node with less
 * indentation. TemplateAttributes parses a value only when it is asked for, and gives the caller's
 * fallback when the key is absent. Looking a key up also marks it as used, so ReportUnused has to
 * run after everything that reads the line.
 */
#include "engine/ui/TemplateText.h"

#include <charconv>
#include <sstream>

#include "engine/Report.h"
#include "engine/ui/Markup.h"

namespace engine {

// The whole text must be the number: 12px stops at the p and fails. from_chars accepts inf and nan
// as well, which isfinite turns away.
bool ReadNumber(std::string_view text, float& number) {
    const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    return error == std::errc{} && end == text.data() + text.size() && std::isfinite(number);
}

// Splits at the first x: 80x60 gives 80 and 60, while 80x fails on its empty second half.
bool ReadSize(std::string_view text, Vector2& size) {
    const size_t cross = text.find('x');
    return cross != std::string_view::npos && ReadNumber(text.substr(0, cross), size.x) &&
           ReadNumber(text.substr(cross + 1), size.y);
}

namespace {

class TemplateReader {
  public:
    TemplateReader(std::string_view text, const std::string& file) : m_text(text), m_file(file) {}

    std::vector<TemplateNode> Read() {
        TemplateNode root;
        // The open levels: each has the indentation of its line and the node that takes deeper lines as children.
        struct Level {
            int indent;
            TemplateNode* parent;
        };
        // The root's indentation of -1 is less than that of any line, so popping levels never
        // empties the stack.
        std::vector<Level> levels{{-1, &root}};
        while (NextLine()) {
            const size_t start = m_line.find_first_not_of(" \t");
            if (start == std::string_view::npos || m_line[start] == '#') continue;
            // A tab counts as one column, just like a space, so one tab is shallower than two
            // spaces.
            const int indent = static_cast<int>(start);
            TemplateNode node;
            node.file = m_file;
            node.line = m_number;
            if (!ReadLine(m_line.substr(start), node)) continue;
            while (indent <= levels.back().indent) levels.pop_back();
            auto& siblings = levels.back().parent->children;
            siblings.push_back(std::move(node));
            // Adding to the siblings may move the earlier ones in memory. Their levels have been
            // popped by then, so no open level still points to them.
            levels.push_back({indent, &siblings.back()});
        }
        // A plain return would copy the tree, since a member of a local variable isn't moved by
        // itself.
        return std::move(root.children);
    }

  private:
    bool NextLine() {
        if (m_text.empty()) return false;
        const size_t end = m_text.find('\n');
        m_line = m_text.substr(0, end);
        if (m_line.ends_with('\r')) m_line.remove_suffix(1);
        // The last line may lack its newline. Dropping all that is left then empties m_text, which
        // ends the next call.
        m_text.remove_prefix(end == std::string_view::npos ? m_text.size() : end + 1);
        ++m_number;
        return true;
    }

    // Up to the next blank that isn't within quotes. Quotes fall away; \n and \" are read within them.
    bool NextToken(std::string_view& rest, std::string& token, bool& quoted) {
        const size_t start = rest.find_first_not_of(" \t");
        // A # starts a comment only where a token would begin; in a#b it is an ordinary character.
        if (start == std::string_view::npos || rest[start] == '#') return false;
        rest.remove_prefix(start);
        // Tells only whether the token begins with a quote. title="My shop" becomes title=My shop
        // with this false, so it still counts as an attribute.
        quoted = rest[0] == '"';
        token.clear();
        bool inside = false;
        size_t i = 0;
        for (; i < rest.size() && (inside || (rest[i] != ' ' && rest[i] != '\t')); ++i) {
            if (rest[i] == '"') {
                inside = !inside;
            } else if (inside && rest[i] == '\\' && i + 1 < rest.size()) {
                ++i;
                // Any character but n stands for itself after a backslash, so a doubled backslash
                // gives a single one.
                token += rest[i] == 'n' ? '\n' : rest[i];
            } else {
                token += rest[i];
            }
        }
        if (inside) Report(Severity::Error, m_file + ":" + std::to_string(m_number) + ": expected a closing quote");
        rest.remove_prefix(i);
        return true;
    }

    bool ReadLine(std::string_view rest, TemplateNode& node) {
        std::string token;
        bool quoted = false;
        // Read passes a line that starts with neither a blank nor a #, so there is a token to find
        // here.
        NextToken(rest, node.kind, quoted);
        if (quoted || node.kind.find('=') != std::string::npos) {
            Report(Severity::Error,
                   node.Place() + ": expected a line to begin with the kind of widget, found \"" + node.kind + "\"");
            return false;
        }
        for (int index = 0; NextToken(rest, token, quoted); ++index) {
            Vector2 size;
            const size_t equals = token.find('=');
            // The order of the cases matters. Quoted text comes first, so "a=b" is text, and = is
            // tested before the size, so cell=160x160 stays one attribute. A $ token directly
            // after the kind isn't taken as text here and can become the name below.
            if (quoted || token.starts_with('@') || (token.starts_with('$') && index > 0)) {
                node.text = token;
            } else if (token.starts_with('.')) {
                node.styles.push_back(token.substr(1));
            } else if (equals != std::string::npos) {
                node.attributes.emplace_back(token.substr(0, equals), token.substr(equals + 1));
            } else if (ReadSize(token, size)) {
                const size_t cross = token.find('x');
                // 900x620 is stored as w=900 and h=620, as if it had been written so. The parsed
                // size serves only as the test.
                node.attributes.emplace_back("w", token.substr(0, cross));
                node.attributes.emplace_back("h", token.substr(cross + 1));
            } else if (index == 0) {
                // Only the word directly after the kind can be the name. In "label .dark price"
                // the style has that place, so price becomes an attribute without a value.
                node.name = token == "-" ? "" : token;
            } else {
                node.attributes.emplace_back(token, "");
            }
        }
        return true;
    }

    std::string_view m_text, m_line;
    std::string m_file;
    int m_number = 0;
};

}  // namespace

std::vector<TemplateNode> ParseTemplate(std::string_view text, const std::string& file) {
    return TemplateReader(text, file).Read();
}

// --- attributes

const std::string* TemplateAttributes::Find(std::string_view key) const {
    const auto found = m_values.find(key);
    if (found == m_values.end()) return nullptr;
    // Has and Expected come through here too, so merely asking for a key counts as reading it. The
    // map is mutable for the sake of this mark.
    found->second.used = true;
    return &found->second.text;
}

void TemplateAttributes::Expected(std::string_view key, const std::string& what) const {
    const std::string* value = Find(key);
    Report(Severity::Error, m_node.Place() + ": expected " + what + " for " + std::string(key) + ", found \"" +
                                (value ? *value : std::string()) + "\"");
}

bool TemplateAttributes::Has(std::string_view key) const {
    return Find(key) != nullptr;
}

std::string TemplateAttributes::Text(std::string_view key, std::string_view fallback) const {
    const std::string* value = Find(key);
    return value ? *value : std::string(fallback);
}

float TemplateAttributes::Number(std::string_view key, float fallback) const {
    const std::string* value = Find(key);
    float number = fallback;
    if (value && !ReadNumber(*value, number)) Expected(key, "a number");
    return number;
}

bool TemplateAttributes::Flag(std::string_view key, bool fallback) const {
    const std::string* value = Find(key);
    if (!value) return fallback;
    // Once the key is there, the fallback plays no part: a value other than these and "no" is
    // reported and counts as no.
    if (value->empty() || *value == "yes") return true;
    if (*value != "no") Expected(key, "yes or no");
    return false;
}

Color TemplateAttributes::Colour(std::string_view key, Color fallback) const {
    const std::string* value = Find(key);
    if (!value) return fallback;
    Color32 color;
    if (!ReadHexColor(*value, color)) {
        Expected(key, "a colour as RRGGBB or RRGGBBAA");
        return fallback;
    }
    constexpr float TOP = 255;
    return {color.r / TOP, color.g / TOP, color.b / TOP, color.a / TOP};
}

std::vector<float> TemplateAttributes::Numbers(std::string_view key) const {
    std::vector<float> numbers;
    const std::string* value = Find(key);
    for (std::string_view rest = value ? std::string_view(*value) : std::string_view(); !rest.empty();) {
        const size_t comma = rest.find(',');
        float number = 0;
        // One bad entry discards the whole list. An empty entry in the middle is bad too, as in
        // 4,,8, but a comma at the end passes, because nothing is left to read after it.
        if (!ReadNumber(rest.substr(0, comma), number)) {
            Expected(key, "numbers with commas between them");
            return {};
        }
        numbers.push_back(number);
        rest.remove_prefix(comma == std::string_view::npos ? rest.size() : comma + 1);
    }
    return numbers;
}

Vector2 TemplateAttributes::Pair(std::string_view key, Vector2 fallback) const {
    const std::string* value = Find(key);
    if (value && !ReadSize(*value, fallback)) Expected(key, "a size as 80x60");
    return fallback;
}

int TemplateAttributes::Choice(std::string_view key, std::initializer_list<const char*> words, int fallback) const {
    const std::string* value = Find(key);
    if (!value) return fallback;
    // Counts the words passed over, which gives both the result and the commas of the message:
    // with left, center, right, the value right returns 2. The comparison is case-sensitive.
    int index = 0;
    std::string all;
    for (const char* word : words) {
        if (*value == word) return index;
        all += (index++ ? ", " : "") + std::string(word);
    }
    Expected(key, "one of " + all);
    return fallback;
}

std::vector<std::string> TemplateAttributes::Words(std::string_view key) const {
    std::vector<std::string> words;
    std::istringstream text(Text(key));
    // An empty entry between two commas is kept as an empty word. A missing key gives no words at
    // all.
    for (std::string word; std::getline(text, word, ',');) words.push_back(word);
    return words;
}

void TemplateAttributes::ReportUnused() const {
    for (const auto& [key, value] : m_values) {
        if (!value.used)
            Report(Severity::Error, m_node.Place() + ": " + m_node.kind + " has no attribute \"" + key + "\"");
    }
}

}  // namespace engine
