/*
 * Covers the cells closed to deployment with a red tint drawn by one overlay, and can also show a
 * single such cell with sprites. RebuildMesh turns the grid's cells into two vertex lists, fills
 * and borders, which the overlay recolours with its current alpha at each draw. Show, Hide and
 * Pulse change just flags, alpha and visibility, so the mesh must be rebuilt when the grid's cells
 * change. The overlay's Update fades a pulse and counts down a delayed one.
 */
#include "battle/session/NoTroopsZoneManager.h"

#include <optional>

#include "app/Main.h"
#include "app/MainContext.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Drawable.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Sprite.h"
#include "presentation/display/EntityFactory.h"
#include "world/grid/WorldGrid.h"

namespace game {
namespace {

constexpr engine::Color ZONE_TINT{1, 0.08f, 0.12f};
// The border's alpha is 0.25 * 3.4 = 0.85 when steady and 0.2 * 3.4 = 0.68 as a pulse starts, so
// both stay below 1.
constexpr float ZONE_BORDER_WIDTH = 0.13f, ZONE_BORDER_STRENGTH = 3.4f;  // in cells; times the alpha
// A pulse takes 0.2 / 0.02 = 10 seconds to fade out.
constexpr float ZONE_STEADY_ALPHA = 0.25f, ZONE_PULSE_ALPHA = 0.2f, ZONE_FADE_PER_SECOND = 0.02f;

class NoTroopsZoneOverlay : public engine::Drawable {
  public:
    bool m_keepOn = false, m_pulse = false;
    float alpha = ZONE_PULSE_ALPHA;
    std::optional<float> m_delay;  // until a pulse
    std::vector<engine::Vertex> m_rebuildVerts, m_borderVerts;

    void Update(float seconds) override {
        if (m_delay && (*m_delay -= seconds) <= 0) {
            // Cleared before the pulse, or the expired delay would start a new one at each update.
            m_delay.reset();
            NoTroopsZoneManager::Pulse();
        }
        // A steady overlay leaves here, as Show clears m_pulse; otherwise the fade would end by
        // hiding it.
        if (!m_pulse || (alpha -= ZONE_FADE_PER_SECOND * seconds) > 0) return;
        m_pulse = false;
        SetVisible(false);
    }

    void Draw() override {
        DrawInTint(m_rebuildVerts, alpha);
        DrawInTint(m_borderVerts, alpha * ZONE_BORDER_STRENGTH);
    }

    static void DrawInTint(std::vector<engine::Vertex>& vertices, float opacity) {
        const engine::Color32 color = ZONE_TINT.WithAlpha(opacity);
        for (engine::Vertex& vertex : vertices) vertex.color = color;
        engine::Renderer::DrawQuads(engine::Texture::White(), vertices);
    }

    engine::Rect WorldArea() const override {
        constexpr float REACH = 100'000;
        return {-REACH, -REACH, 2 * REACH, 2 * REACH};
    }
};

// Makes the object hidden on first use and keeps it in the main context, so even a query such as
// IsShown may create it.
NoTroopsZoneOverlay& ZoneOverlay() {
    engine::Ref<engine::SceneObject>& object = Main::Context().noTroopsZoneManager;
    if (!object) {
        object = engine::SceneObject::Create(NoTroopsZoneManager::OBJECT_NAME);
        object->SetLocalPosition({0, 0, Z_NO_TROOPS_ZONE_LAYER});
        object->AddComponent<NoTroopsZoneOverlay>()->SetVisible(false);
    }
    return *object->GetComponent<NoTroopsZoneOverlay>();
}

void AddZoneQuad(std::vector<engine::Vertex>& vertices, std::initializer_list<engine::Vector3> corners) {
    for (const engine::Vector3 corner : corners)
        vertices.push_back({.position = corner.XY(), .uv = {0.5f, 0.5f}, .color = {}});
}

// A side of the cell is a border where the cell beyond it is free.
void AddZoneCell(NoTroopsZoneOverlay& overlay, int32_t x, int32_t y) {
    const World::Quad cell = World::ConvertWorldXYToRenderQuad(x, y, Z_NO_TROOPS_ZONE_LAYER);
    const auto& at = cell.corners;
    AddZoneQuad(overlay.m_rebuildVerts, {at[0], at[1], at[2], at[3]});
    for (const auto& [right, up] : {std::pair{1, 0}, {-1, 0}, {0, 1}, {0, -1}}) {
        if (World::IsNoTroopZone(x + right, y + up)) continue;
        // The step of one cell towards the neighbour, taken between matching corners.
        const engine::Vector3 outward =
            World::ConvertWorldXYToRenderQuad(x + right, y + up, Z_NO_TROOPS_ZONE_LAYER).corners[0] - at[0];
        for (int side = 0; side < 4; ++side) {
            const engine::Vector3 from = at[side], to = at[(side + 1) % 4], inward = outward * -ZONE_BORDER_WIDTH;
            // The side before this one runs along the outward step exactly when this side is the
            // outer one. With corners (0,0), (1,0), (1,1), (0,1) and outward (1,0), that is the
            // side from (1,0) to (1,1). The tolerance absorbs rounding.
            if ((from - at[(side + 3) % 4] - outward).LengthSquared() < 1)
                AddZoneQuad(overlay.m_borderVerts, {from, to, to + inward, from + inward});
        }
    }
}

}  // namespace

void NoTroopsZoneManager::RebuildMesh() {
    // Without this, a second rebuild would add each quad again on top of the old ones.
    Reset();
    for (const uint16_t cell : World::GetNoTroopCells()) {
        int32_t x = 0, y = 0;
        World::ConvertIndexToXY(cell, x, y);
        AddZoneCell(ZoneOverlay(), x, y);
    }
}

void NoTroopsZoneManager::Reset() {
    ZoneOverlay().m_rebuildVerts.clear();
    ZoneOverlay().m_borderVerts.clear();
}

void NoTroopsZoneManager::Show() {
    NoTroopsZoneOverlay& overlay = ZoneOverlay();
    overlay.alpha = ZONE_STEADY_ALPHA;
    overlay.m_keepOn = true;
    overlay.m_pulse = false;
    overlay.SetVisible(true);
}

// Leaves a pending delay alone, so a delayed pulse can still show the overlay afterwards.
void NoTroopsZoneManager::Hide() {
    NoTroopsZoneOverlay& overlay = ZoneOverlay();
    overlay.m_keepOn = false;
    overlay.SetVisible(false);
}

// Calling it during a fade restarts the fade from full pulse alpha.
void NoTroopsZoneManager::Pulse() {
    NoTroopsZoneOverlay& overlay = ZoneOverlay();
    if (!ENABLED || overlay.m_keepOn || Main::IsInReplay()) return;  // it answers a refused tap
    overlay.alpha = ZONE_PULSE_ALPHA;
    overlay.m_pulse = true;
    overlay.SetVisible(true);
}

// A new delay replaces the pending one. Pulse checks its conditions when the time is up, not here.
void NoTroopsZoneManager::DelayedPulse(float seconds) {
    ZoneOverlay().m_delay = seconds;
}

bool NoTroopsZoneManager::IsMarked(float x, float y) {
    return World::IsNoTroopZoneFloat(x, y);
}

bool NoTroopsZoneManager::IsShown() {
    return ZoneOverlay().IsVisible();
}

// A shape whose sprite can't be made leaves its reference empty, which Activate accepts. The final
// Reset hides the pieces until UpdateImage picks one.
void NoTroopsZoneCell::Awake() {
    display = engine::SceneObject::Create("display", &Object());
    const auto makePiece = [this](const char* shape) {
        engine::SceneObject* piece = EntityFactory::createSpriteByConfig(std::string("no_troops_border_") + shape);
        if (piece) piece->SetParent(display.Get(), false);
        return piece;
    };
    m_interior = makePiece("interior");
    m_edge = makePiece("edge");
    m_cornerV = makePiece("cornerV");
    m_cornerH = makePiece("cornerH");
    Reset();
}

void NoTroopsZoneCell::Reset() {
    for (engine::SceneObject* piece : display->Children()) piece->SetActive(false);
}

void NoTroopsZoneCell::Activate(engine::SceneObject* piece) {
    current = piece;
    if (piece) piece->SetActive(true);
}

// Packs the flags into four bits and looks them up, mirroring one sprite for several directions:
// all but se gives 0b1110, the unflipped edge. Patterns without an entry, such as a lone neighbour
// or the opposite pair 0b1010, show the interior.
void NoTroopsZoneCell::UpdateImage(bool ne, bool nw, bool sw, bool se) {
    struct Look {
        int neighbours;  // ne, nw, sw and se, from the highest bit down
        engine::Ref<engine::SceneObject> NoTroopsZoneCell::*piece;
        engine::Vector2 scale;
    };
    using Cell = NoTroopsZoneCell;
    static constexpr Look LOOKS[] = {
        {0b1111, &Cell::m_interior, {1, 1}}, {0b1110, &Cell::m_edge, {1, 1}},    {0b0111, &Cell::m_edge, {1, -1}},
        {0b1011, &Cell::m_edge, {-1, -1}},   {0b1101, &Cell::m_edge, {-1, 1}},   {0b0011, &Cell::m_cornerV, {1, 1}},
        {0b1100, &Cell::m_cornerV, {1, -1}}, {0b0110, &Cell::m_cornerH, {1, 1}}, {0b1001, &Cell::m_cornerH, {-1, 1}},
    };
    Reset();
    const Look* look = std::ranges::find(LOOKS, ne << 3 | nw << 2 | sw << 1 | int{se}, &Look::neighbours);
    if (look == std::end(LOOKS)) return Activate(m_interior.Get());
    Activate((this->*look->piece).Get());
    if (auto* sprite = current ? current->GetComponent<engine::Sprite>() : nullptr) sprite->SetScale(look->scale);
}

}  // namespace game
