#pragma once

#include <gtest/gtest.h>

#include <filesystem>
#include <functional>
#include <map>
#include <pugixml.hpp>
#include <string>

#include "config/bxml/BXmlDocument.h"

namespace tests {

// A file of the sample game, by its name below data/, as the game gets it.
inline game::BXmlDocument ReadSampleData(const std::string& name) {
    pugi::xml_document xml;
    EXPECT_TRUE(xml.load_file((SOURCE_DIR "/data/" + name).c_str())) << name;
    game::BXmlDocument document;
    document.Load(xml);
    return document;
}

// The interface's texts by their names, for templates. The attribute tells the language: "text", "text-de".
inline std::function<std::string(std::string_view)> SampleTexts(const char* attribute) {
    std::map<std::string, std::string, std::less<>> texts;
    for (const auto& file : std::filesystem::directory_iterator(SOURCE_DIR "/data/texts")) {
        if (file.path().extension() != ".xml") continue;
        const game::BXmlDocument document = ReadSampleData("texts/" + file.path().filename().string());
        for (const game::BXmlNode& text : document.Root().FindChildren("message"))
            texts.emplace(text.FindAttributeValue("id"), text.FindAttributeValue(attribute));
    }
    return [texts = std::move(texts)](std::string_view id) {
        const auto text = texts.find(id);
        EXPECT_NE(text, texts.end()) << id;
        return text == texts.end() ? std::string() : text->second;
    };
}

}  // namespace tests
