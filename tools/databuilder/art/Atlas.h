#pragma once
#include <functional>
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

// Pictures that are seen together. They get textures of their own, so that the game needs room only for what it shows.
struct PictureGroup {
    std::vector<Drawing> pictures;
    std::vector<Clip> clips;
    // Widgets beside each other are drawn together only if they share a texture.
    bool inOneTexture = false;
};

struct Place {
    int x = 0, y = 0;
};

constexpr int ATLAS_SIZE = 2048;
constexpr int HIGHEST_ATLAS = 2 * ATLAS_SIZE;  // only for a group that needs it
constexpr int ATLAS_PADDING = 2;
// The most pixels of a texture. The game allocates a texture within one frame, which takes long for a large one.
constexpr int TEXTURE_AREA = 768 << 10;

// Finds a place for every rectangle (width, height) on as small a page as it can, without overlap and with padding
// around each. Returns false if they are too many for one.
bool PackRectangles(const std::vector<std::pair<int, int>>& sizes, std::vector<Place>& places);

// Coarse colours make files a third smaller; only large smooth areas, as in windows, show them.
enum class Colours { Coarse, Full };

// One group of an atlas. Its pictures take much more memory while they are drawn than in their files, so they are
// drawn only when the texture's turn comes.
struct AtlasPage {
    std::string name;
    std::function<PictureGroup()> draw;
};

// The name of an atlas's page, counted from 1: NAME, NAME_2 and so on.
std::string PageName(const std::string& atlas, size_t page);

// Draws each page and writes its NAME.png and NAME.json below the output folder, and further textures if it is large.
// `pixelsPerUnit` holds for pictures in full detail.
void WritePages(const std::vector<AtlasPage>& pages, Colours colours, double pixelsPerUnit, Output& output,
                Problems& problems);

// The same with a page for each group that has pictures.
void WriteAtlases(const std::string& name, std::vector<PictureGroup> groups, Colours colours, double pixelsPerUnit,
                  Output& output, Problems& problems);

// Writes a picture that fills its texture: a ground that repeats, or one of which the game shows parts.
void WriteTexture(const Drawing& drawing, double pixelsPerUnit, Output& output, Problems& problems,
                  const std::string& folder = "pictures/");

}  // namespace databuilder
