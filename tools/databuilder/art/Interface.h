#pragma once
#include <filesystem>

#include "art/Atlas.h"
#include "art/Emblems.h"

namespace databuilder {

// Panels, buttons, icons, bars and flags, as interface.xml lists them.
PictureGroup InterfacePictures(const std::filesystem::path& file, const Emblems& emblems, Problems& problems);

// One stretchable piece of a window; `as` names the shape.
struct ShapeKind {
    std::string_view name;
    Drawing (*draw)(const std::string& id, Rgb colour);
};
extern const std::vector<ShapeKind> WINDOW_SHAPES, CONTROL_SHAPES, BATTLE_SHAPES;

// An empty nine-slice picture.
Drawing Stretchable(const std::string& id, int width, int height, std::array<int, 4> border);

}  // namespace databuilder
