#pragma once
#include <cairo.h>

#include <map>
#include <string>

#include "art/Colour.h"
#include "build/Problems.h"

namespace databuilder {

// The emblems on buildings, icons and buttons: one-coloured drawings of 512 × 512, by name.
class Emblems {
  public:
    Emblems(const std::string& file, Problems& problems);
    bool Has(const std::string& name) const { return m_bodies.contains(name); }
    // Draws the emblem into the square around x, y, under the pen's present transformation. From any thread.
    void Draw(cairo_t* pen, const std::string& name, double x, double y, double size, Rgb colour) const;

  private:
    std::map<std::string, std::string> m_bodies;
};

}  // namespace databuilder
