#pragma once

#include <span>
#include <vector>

#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"

namespace engine {

// A widget's geometry: quads around its own origin, in runs of one texture, and their last placement on the canvas.
// A copied widget starts without any and builds its own.
class Quads {
  public:
    Quads() = default;
    Quads(const Quads&) {}
    Quads& operator=(const Quads&) { return *this; }

    void Clear();
    void Add(const TexturePtr& texture, const Rect& where, const Rect& uv, Color32 color, Color32 glow = {0, 0, 0, 0});
    // Lower left, lower right, upper right, upper left.
    void Add(const TexturePtr& texture, const Vertex (&corners)[4]);
    bool IsEmpty() const { return m_vertices.empty(); }
    std::span<const Vertex> Vertices() const { return m_vertices; }

    // Draws at the object's place. Nothing is computed again while place and alpha stay the same.
    void Draw(const SceneObject& object, float alpha);

  private:
    struct Run {
        TexturePtr texture;
        size_t end;
    };
    std::vector<Run> m_runs;
    std::vector<Vertex> m_vertices, m_placed;
    uint32_t m_placeVersion = 0;
    float m_alpha = -1;
};

}  // namespace engine
