#pragma once

#include <optional>
#include <string>
#include <string_view>

// The texts that come with the program, named by their path without an ending: "Config/parts" is the file
// Config/parts.xml, or .txt or .json, below one folder.
namespace engine::TextResources {

void SetFolder(std::string folder);  // at first "data", below the working folder

// Missing when there is no such text. A name never leads out of the folder.
std::optional<std::string> Load(std::string_view name);

}  // namespace engine::TextResources
