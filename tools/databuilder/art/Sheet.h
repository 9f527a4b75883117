#pragma once
#include <filesystem>
#include <vector>

#include "art/Drawing.h"

namespace databuilder {

// Lays pictures out in rows on grass and writes them as one PNG file.
void WriteSheet(const std::filesystem::path& file, const std::vector<Drawing>& pictures, int width, double scale);

}  // namespace databuilder
