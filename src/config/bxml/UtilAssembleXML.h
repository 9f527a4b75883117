#pragma once

#include <string_view>

namespace pugi {
class xml_document;
class xml_node;
}  // namespace pugi

namespace game::Util {

// Builds the configuration from parts that come with the program. `xmlAssemblyConfig` names the manifest, whose entries
// say in their order which part goes where:
//
//   <part type="parent" path="Config/ages.xml"/>                       below "config", the new root element
//   <part type="child" parentNode="troops" path="Config/troops.xml"/>  below what that XPath finds, or a new element
//
// A part is one element, or several in a "parentContainer". Entries with isShipBuild="false" stay out of a ship build.
// Comments and empty attributes don't come along. An exception says which entry is wrong and why.
pugi::xml_document assembleXML(std::string_view xmlAssemblyConfig, bool isShipBuild);

void RemoveEmptyAttributesHelper(const pugi::xml_node& node);

}  // namespace game::Util
