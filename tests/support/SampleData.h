#pragma once

#include <gtest/gtest.h>

#include <pugixml.hpp>
#include <string>

#include "config/BXmlDocument.h"

namespace tests {

// A file of the sample game, by its name below data/, as the game gets it.
inline game::BXmlDocument ReadSampleData(const std::string& name) {
    pugi::xml_document xml;
    EXPECT_TRUE(xml.load_file((SOURCE_DIR "/data/" + name).c_str())) << name;
    game::BXmlDocument document;
    document.Load(xml);
    return document;
}

}  // namespace tests
