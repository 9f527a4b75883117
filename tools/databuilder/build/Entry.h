#pragma once
#include <string>
#include <string_view>
#include <vector>

#include "art/Colour.h"
#include "build/Problems.h"

namespace pugi {
class xml_node;
}

namespace databuilder {

// One element of a description file. A missing or malformed value is reported with file, entry and what was expected,
// and a harmless one is returned, so that reading goes on.
class Entry {
  public:
    const std::string& Id() const { return m_id; }
    const std::string& Kind() const { return m_kind; }
    const std::vector<Entry>& Children() const { return m_children; }

    bool Has(std::string_view name) const;
    std::string Text(std::string_view name) const;
    std::string Text(std::string_view name, const std::string& standard) const;
    double Number(std::string_view name, double low, double high) const;
    double Number(std::string_view name, double low, double high, double standard) const;
    // Two numbers with a space between them.
    std::pair<double, double> Pair(std::string_view name, double low, double high) const;
    Rgb Colour(std::string_view name) const;
    Rgb Colour(std::string_view name, Rgb standard) const;
    // One of `choices`, as its index.
    int Choice(std::string_view name, const std::vector<std::string_view>& choices, int standard = -1) const;
    void Complain(const std::string& message) const;
    // Reports attributes that nobody knows: they are spelling mistakes.
    void Allow(const std::vector<std::string_view>& names) const;

  private:
    friend std::vector<Entry> ReadEntries(const std::string& file, Problems& problems);
    Entry(const pugi::xml_node& node, const std::string& file, const std::string& parent, Problems& problems);
    const std::string* Find(std::string_view name) const;

    std::string m_file, m_kind, m_id;
    std::vector<std::pair<std::string, std::string>> m_values;
    std::vector<Entry> m_children;
    Problems* m_problems;
};

// The elements below the file's root. An entry is known by its "id", or by its kind and place.
std::vector<Entry> ReadEntries(const std::string& file, Problems& problems);

}  // namespace databuilder
