#pragma once
#include <string>
#include <vector>

#include "art/Drawing.h"
#include "build/Step.h"

namespace databuilder {

struct Clip {
    std::string name;
    std::vector<std::string> frames;
    double framesPerSecond = 8;
    std::string wrap = "loop";  // loop, once or pingpong
};

// Pictures that belong together: they always share a texture.
struct PictureGroup {
    std::vector<Drawing> pictures;
    std::vector<Clip> clips;
};

struct Place {
    int x = 0, y = 0, page = 0;
};

constexpr int ATLAS_SIZE = 2048;
constexpr int ATLAS_PADDING = 2;

// Finds a place for every rectangle (width, height), without overlap and with padding around each. Rectangles of a
// group share a page. Answers false if a group is too big for one.
bool PackRectangles(const std::vector<std::vector<std::pair<int, int>>>& groups,
                    std::vector<std::vector<Place>>& places);

// Coarse colours make files a third smaller; only large smooth areas, as in windows, show them.
enum class Colours { Coarse, Full };

// Writes NAME.png and NAME.json below the output folder; when one texture isn't enough, NAME_2 and so on.
// `pixelsPerUnit` holds for pictures in full detail.
void WriteAtlases(const std::string& name, std::vector<PictureGroup> groups, Colours colours, double pixelsPerUnit,
                  Output& output, Problems& problems);

// Writes a picture that fills its texture, for grounds that repeat.
void WriteTexture(const Drawing& drawing, double pixelsPerUnit, Output& output, Problems& problems);

}  // namespace databuilder
