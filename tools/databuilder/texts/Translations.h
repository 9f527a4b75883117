#pragma once
#include <cstdint>
#include <filesystem>
#include <map>
#include <pugixml.hpp>
#include <string>
#include <vector>

#include "build/Problems.h"
#include "build/Step.h"

namespace databuilder {

// The texts of the game in all its languages. In the sources a text stands in English, and beside it in the others:
// text="Yes" text-de="Ja" text-es="Sí". The client gets the English ones with the configuration, each with a number,
// and the others in one file for each language, by these numbers.
class Translations {
  public:
    Translations(const std::filesystem::path& data, Problems& problems);

    // Takes the translations out of the configuration and gives the texts their numbers.
    void TakeFrom(pugi::xml_node config, Problems& problems);
    bool Has(int32_t number) const { return m_texts.contains(number); }
    // Players see such a text in English. Loc/missing.txt lists them all.
    void AddMissing(const std::string& what) { m_missing.push_back(what); }
    // Loc/BRANCH/LANGUAGE/LANGUAGE_VERSION.csv.gz for each language but English.
    void Write(const std::string& branch, Output& output) const;
    // Texts that are needed before there is a configuration are built in: Loc/pre-LANGUAGE.csv for each language.
    void WriteEarlyTexts(const std::filesystem::path& source, Output& output, Problems& problems);

  private:
    struct Language {
        std::string id;      // "de-de"
        std::string suffix;  // "-de"; none for English
    };
    // In the order of the languages.
    using Text = std::vector<std::string>;
    Text ReadText(pugi::xml_node node, const std::string& attribute, Problems& problems);
    int32_t NumberOf(const Text& text);
    std::vector<std::string> TranslatedAttributes(pugi::xml_node node) const;

    std::vector<Language> m_languages;
    std::map<int32_t, Text> m_texts;
    std::vector<std::string> m_missing;
};

}  // namespace databuilder
