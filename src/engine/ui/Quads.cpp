/*
 * Collects quads in runs of one texture and draws them at an object's place, keeping the placed
 * vertices until the place or the alpha changes.
 */
#include "engine/ui/Quads.h"

namespace engine {

void Quads::Clear() {
    m_runs.clear();
    m_vertices.clear();
    // Differs from any real alpha, so the next Draw places the vertices again. Add doesn't reset
    // it, so quads must be added after Clear and before Draw.
    m_alpha = -1;
}

void Quads::Add(const TexturePtr& texture, const Vertex (&corners)[4]) {
    if (m_runs.empty() || m_runs.back().texture != texture) m_runs.push_back({texture, 0});
    m_vertices.insert(m_vertices.end(), corners, corners + 4);
    // A run stores just its end, as it begins where the one before ends: two quads of one texture
    // and one of another end at 8 and 12.
    m_runs.back().end = m_vertices.size();
}

void Quads::Add(const TexturePtr& texture, const Rect& where, const Rect& uv, Color32 color, Color32 glow) {
    Add(texture, {{{where.x, where.y}, {uv.x, uv.y}, color, glow},
                  {{where.XMax(), where.y}, {uv.XMax(), uv.y}, color, glow},
                  {{where.XMax(), where.YMax()}, {uv.XMax(), uv.YMax()}, color, glow},
                  {{where.x, where.YMax()}, {uv.x, uv.YMax()}, color, glow}});
}

void Quads::Draw(const SceneObject& object, float alpha) {
    const auto& place = object.World();
    if (m_alpha != alpha || m_placeVersion != object.PlaceVersion()) {
        m_alpha = alpha;
        m_placeVersion = object.PlaceVersion();
        // Starts from the untouched vertices, or place and alpha would add up over the draws.
        m_placed = m_vertices;
        const Vector2 right = (place.rotation * Vector3{place.scale.x, 0, 0}).XY();
        const Vector2 up = (place.rotation * Vector3{0, place.scale.y, 0}).XY();
        for (Vertex& vertex : m_placed) {
            vertex.position = place.position.XY() + right * vertex.position.x + up * vertex.position.y;
            vertex.color.a = static_cast<uint8_t>(static_cast<float>(vertex.color.a) * alpha + 0.5f);
        }
    }
    size_t begin = 0;
    for (const Run& run : m_runs) {
        Renderer::DrawQuads(run.texture, std::span(m_placed).subspan(begin, run.end - begin));
        begin = run.end;
    }
}

}  // namespace engine
