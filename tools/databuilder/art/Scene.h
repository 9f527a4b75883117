#pragma once
#include <filesystem>
#include <map>
#include <set>
#include <string>

#include "art/Drawing.h"

namespace databuilder {

// A whole city in its land, composed from finished pictures.
Drawing DrawCity(const std::map<std::string, Drawing>& pictures, int age, double zoom, int width, int height);

// The names of all pictures that DrawCity may ask for.
std::set<std::string> PicturesOfCity(int age);

// The same with its counters and buttons from finished pictures, to judge how they look together.
void WriteScene(const std::filesystem::path& file, const std::map<std::string, Drawing>& pictures, int age,
                double zoom);

}  // namespace databuilder
