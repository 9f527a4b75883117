/*
 * Reads the XML configuration once, in the constructor, into two maps by entity id: the upgrade
 * levels and the tags. The queries work on these maps alone. What a player may have at an age
 * isn't stored anywhere; Count, HighestLevel and AgeOf get it from Total over the levels of
 * town_hall, whose level stands for the age. Xml, Config and Server need no instance and return a
 * parsed file.
 */
#pragma once

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <map>
#include <pugixml.hpp>
#include <sstream>
#include <stdexcept>
#include <string>
#include <vector>

#include "core/io/JsonValue.h"
#include "core/io/UtilJson.h"

namespace game {

// The sample game's figures, as the files in data/ hold them.
class SampleData {
  public:
    static constexpr int AGES = 16;
    struct Level {
        std::string pays;
        double price = 0, minutes = 0;
        std::map<std::string, double> gives;  // what it adds, to the building or to the player
    };

    SampleData() {
        // The iterator visits files in no fixed order, so the levels of one kind must stand
        // together in one file to keep theirs.
        for (const auto& entry : std::filesystem::recursive_directory_iterator(SOURCE_DIR "/data/config"))
            if (entry.path().extension() == ".xml") ReadKinds(Xml(entry.path()));
    }

    // Nodes point into the document, so a caller must keep it as long as it uses them.
    static pugi::xml_document Xml(const std::filesystem::path& path) {
        pugi::xml_document file;
        if (!file.load_file(path.c_str())) throw std::runtime_error("can't read " + path.string());
        return file;
    }
    static pugi::xml_document Config(const std::string& name) { return Xml(SOURCE_DIR "/data/config/" + name); }
    static JsonValue Server(const std::string& name) {
        std::ifstream file(SOURCE_DIR "/data/server/" + name);
        std::stringstream text;
        text << file.rdbuf();
        return Util::JsonDeserialize(text.str());
    }

    const std::map<std::string, std::vector<Level>>& Kinds() const { return m_kinds; }
    const std::vector<Level>& LevelsOf(const std::string& kind) const { return m_kinds.at(kind); }  // from level 1 on
    // An unknown kind has no tags and gives false, while LevelsOf throws for one.
    bool HasTag(const std::string& kind, const std::string& tag) const {
        const auto found = m_tags.find(kind);
        return found != m_tags.end() && std::ranges::count(found->second, tag) > 0;
    }

    // What all levels up to this one give together.
    double Total(const std::string& kind, int level, const std::string& stat) const {
        double total = 0;
        // Place i holds level i + 1, so the level must not exceed the number of levels read.
        for (int i = 0; i < level; ++i)
            if (const auto& gives = LevelsOf(kind)[static_cast<size_t>(i)].gives; gives.contains(stat))
                total += gives.at(stat);
        return total;
    }
    int Count(const std::string& kind, int age) const { return Allowed("MAX_" + kind, age); }
    int HighestLevel(const std::string& kind, int age) const {
        // Levels are named in capitals, so farm gives MAX_LEVEL_FARM, while Count takes the kind
        // as it is written.
        std::string stat = "MAX_LEVEL_" + kind;
        std::ranges::transform(stat, stat.begin(), [](char letter) { return static_cast<char>(std::toupper(letter)); });
        return Allowed(stat, age);
    }
    // Returns the age that brings the level, or one beyond the last.
    int AgeOf(const std::string& kind, int level) const {
        // The allowance grows with the age, so the first age that reaches the level is the answer.
        // If even age 16 falls short, the result is 17.
        int age = 1;
        while (age <= AGES && HighestLevel(kind, age) < level) ++age;
        return age;
    }

  private:
    void ReadKinds(const pugi::xml_document& file) {
        for (const pugi::xpath_node found : file.select_nodes("//entity")) {
            const std::string kind = found.node().attribute("id").value();
            // The dot at the start keeps the search inside this entity; without it, the path would
            // begin at the root.
            for (const pugi::xpath_node tag : found.node().select_nodes(".//component[@type='Tag']//tag"))
                m_tags[kind].push_back(tag.node().attribute("value").value());
            // Level 0 is left out so that the first entry is level 1. The number isn't kept, only
            // the order, so the file must list the levels upwards without gaps.
            for (const pugi::xpath_node upgrade : found.node().select_nodes(".//upgradeHelper/upgrade[@level!='0']"))
                m_kinds[kind].push_back(ReadLevel(upgrade.node()));
        }
    }
    static Level ReadLevel(const pugi::xml_node& upgrade) {
        const pugi::xml_node price = upgrade.child("persistentCostDeltas").child("delta");
        Level level{price.attribute("name").value(),
                    price.attribute("amount").as_double(),
                    upgrade.attribute("time").as_double(),
                    {}};
        for (const char* list : {"nonPersistentPlayerDeltas", "nonPersistentItemDeltas"})
            for (const pugi::xml_node delta : upgrade.child(list))
                level.gives[delta.attribute("name").value()] += delta.attribute("amount").as_double();
        return level;
    }
    int Allowed(const std::string& stat, int age) const { return static_cast<int>(Total("town_hall", age, stat)); }

    std::map<std::string, std::vector<Level>> m_kinds;
    std::map<std::string, std::vector<std::string>> m_tags;
};

}  // namespace game
