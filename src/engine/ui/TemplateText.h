#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Math.h"

namespace engine {

// One line of a template with what is indented below it.
struct TemplateNode {
    std::string kind, name, text;
    std::vector<std::string> styles;
    std::vector<std::pair<std::string, std::string>> attributes;  // a mere word has an empty value
    std::vector<TemplateNode> children;
    std::string file;
    int line = 0;

    std::string Place() const { return file + ":" + std::to_string(line); }
};

// Reads the tree. What can't be read is reported with its place and left out.
std::vector<TemplateNode> ParseTemplate(std::string_view text, const std::string& file);

// A line's attributes, which override those of its styles. Reports malformed values, and attributes that nobody has
// read.
class TemplateAttributes {
  public:
    explicit TemplateAttributes(const TemplateNode& node) : m_node(node) {}

    void Set(const std::string& key, const std::string& value) { m_values[key] = {value, false}; }
    bool Has(std::string_view key) const;
    std::string Text(std::string_view key, std::string_view fallback = {}) const;
    float Number(std::string_view key, float fallback = 0) const;
    int Whole(std::string_view key, int fallback = 0) const {
        return RoundHalfAway(Number(key, static_cast<float>(fallback)));
    }
    bool Flag(std::string_view key, bool fallback = false) const;  // a mere word, or yes and no
    Color Colour(std::string_view key, Color fallback = {}) const;
    std::vector<float> Numbers(std::string_view key) const;           // 4,8,4,8
    std::vector<std::string> Words(std::string_view key) const;       // a,b,c
    Vector2 Pair(std::string_view key, Vector2 fallback = {}) const;  // 80x60
    // Returns the value's index in `words`. If it isn't there, the error message lists them.
    int Choice(std::string_view key, std::initializer_list<const char*> words, int fallback) const;

    void ReportUnused() const;
    void Expected(std::string_view key, const std::string& what) const;
    const TemplateNode& Node() const { return m_node; }

  private:
    struct Value {
        std::string text;
        bool used;
    };
    const std::string* Find(std::string_view key) const;

    const TemplateNode& m_node;
    mutable std::map<std::string, Value, std::less<>> m_values;
};

bool ReadNumber(std::string_view text, float& number);
bool ReadSize(std::string_view text, Vector2& size);  // 900x600

}  // namespace engine
