/*
 * Turns atlas pictures and single textures into quads inside a widget's rectangle. Setters store
 * their values and call Invalidate; Build works only from what is stored then. For an image it
 * looks up the frame by name and lays it out as nine parts, tiles, a share of the picture or one
 * quad. DrawableHost makes no quads of its own but draws the world drawables below it, sorted by
 * depth.
 */
#include "engine/ui/Image.h"

#include <algorithm>
#include <cmath>
#include <set>

#include "engine/Report.h"

namespace engine {

void Image::SetSpriteName(std::string_view name) {
    if (m_spriteName == name) return;
    m_spriteName = name;
    Invalidate();
}

void Image::SetAtlas(AtlasPtr atlas) {
    if (m_atlas == atlas) return;
    m_atlas = std::move(atlas);
    Invalidate();
}

// An atlas set on the image wins even if it lacks the picture; the search by name is only for
// images without one.
const Atlas* Image::FindAtlas() const {
    return m_atlas ? m_atlas.get() : Atlases::WithSprite(m_spriteName).get();
}

const SpriteFrame* Image::Frame() const {
    const Atlas* atlas = FindAtlas();
    return atlas ? atlas->Find(m_spriteName) : nullptr;
}

void Image::SetType(Type type) {
    m_type = type;
    Invalidate();
}
void Image::SetFill(Fill fill, bool inverted) {
    m_fill = fill;
    m_fillInverted = inverted;
    Invalidate();
}
// Clamps before comparing, so 1.5 on a full image counts as no change.
void Image::SetFillAmount(float share) {
    share = Clamp01(share);
    if (m_fillAmount == share) return;
    m_fillAmount = share;
    Invalidate();
}
void Image::SetFlipped(bool horizontally, bool vertically) {
    m_flipX = horizontally;
    m_flipY = vertically;
    Invalidate();
}

void Image::MakePixelPerfect(float factor) {
    if (const SpriteFrame* frame = Frame()) SetSize(frame->size * factor);
}

// --- drawing

namespace {
// Warns once per name, with the place of the first image that lacked it, because Build can come
// here repeatedly.
void ReportMissingPicture(const std::string& name, const std::string& place) {
    static auto* told = new std::set<std::string>;
    if (told->insert(name).second) Report(Severity::Warning, "No atlas has the picture \"" + name + "\": " + place);
}

// The smaller of the two ratios keeps both sides inside: 50 x 50 in a room of 200 x 100 is scaled
// by 2 and stands 50 from the left. A size without area fills the room, which avoids dividing by
// zero.
Rect FitInto(const Rect& room, Vector2 size) {
    if (size.x <= 0 || size.y <= 0) return room;
    const Vector2 fitted = size * std::min(room.width / size.x, room.height / size.y);
    return {room.x + (room.width - fitted.x) / 2, room.y + (room.height - fitted.y) / 2, fitted.x, fitted.y};
}
}  // namespace

void Image::Build(Quads& quads) {
    if (m_spriteName.empty()) return;
    const Atlas* atlas = FindAtlas();
    const SpriteFrame* frame = atlas ? atlas->Find(m_spriteName) : nullptr;
    if (!frame) {
        ReportMissingPicture(m_spriteName, Place());
        return;
    }
    const TexturePtr& texture = atlas->sprites->TextureOf(*frame);
    Rect uv = frame->uv;
    // A flipped part starts at its far edge and runs backwards: x 0.2 with width 0.3 becomes x 0.5
    // with width -0.3.
    if (m_flipX) uv = {uv.XMax(), uv.y, -uv.width, uv.height};
    if (m_flipY) uv = {uv.x, uv.YMax(), uv.width, -uv.height};
    const auto& border = frame->border;
    const bool hasBorder = border[0] + border[1] + border[2] + border[3] > 0;
    // Sliced pictures without a border and filled ones at a full share end in the last branch, as
    // one quad.
    if (m_type == Type::Sliced && hasBorder) {
        BuildSliced(quads, texture, *frame);
    } else if (m_type == Type::Tiled) {
        BuildTiled(quads, texture, *frame);
    } else if (m_type == Type::Filled && m_fillAmount < 1) {
        BuildFilled(quads, texture, uv);
    } else {
        quads.Add(texture, m_type == Type::Fitted ? FitInto(LocalRect(), frame->size) : LocalRect(), uv, GetColor());
    }
}

// Cuts rectangle and picture along four lines each way and pairs up the nine cells. With borders
// of 30 and 30 in a width of 40, the squeeze is 2/3, so the edges get 20 each and the middle
// vanishes. The 0.001 keeps an axis without borders from dividing by zero.
void Image::BuildSliced(Quads& quads, const TexturePtr& texture, const SpriteFrame& frame) const {
    const Rect rect = LocalRect();
    const auto& border = frame.border;
    // In a rectangle smaller than both edges together, they share what there is.
    const float squeezeX = std::min(1.0f, rect.width / std::max(border[0] + border[2], 0.001f));
    const float squeezeY = std::min(1.0f, rect.height / std::max(border[1] + border[3], 0.001f));
    const float x[4] = {rect.x, rect.x + border[0] * squeezeX, rect.XMax() - border[2] * squeezeX, rect.XMax()};
    const float y[4] = {rect.y, rect.y + border[1] * squeezeY, rect.YMax() - border[3] * squeezeY, rect.YMax()};
    const float perX = frame.uv.width / frame.size.x, perY = frame.uv.height / frame.size.y;
    const float u[4] = {frame.uv.x, frame.uv.x + border[0] * perX, frame.uv.XMax() - border[2] * perX, frame.uv.XMax()};
    const float v[4] = {frame.uv.y, frame.uv.y + border[1] * perY, frame.uv.YMax() - border[3] * perY, frame.uv.YMax()};
    for (int row = 0; row < 3; ++row) {
        for (int column = 0; column < 3; ++column) {
            const Rect where{x[column], y[row], x[column + 1] - x[column], y[row + 1] - y[row]};
            if (where.width <= 0 || where.height <= 0) continue;
            // Crops the middle to what fits. Squeezed, it would use a coarser mipmap than the edges beside it.
            const float width = u[column + 1] - u[column], height = v[row + 1] - v[row];
            // For a middle 60 wide in the picture and 40 on screen, only the central 40 are used,
            // 10 left out on either side. At 160 on screen all 60 are stretched.
            const float usedX = column == 1 ? std::min(width, where.width * perX) : width;
            const float usedY = row == 1 ? std::min(height, where.height * perY) : height;
            const Rect part{u[column] + (width - usedX) / 2, v[row] + (height - usedY) / 2, usedX, usedY};
            quads.Add(texture, where, part, GetColor());
        }
    }
}

// Lays tiles from the upper left and crops the last column and row. A height of 250 with tiles of
// 100 ends in a row of 50 that shows the picture's upper half. The 0.01 stops rounding errors from
// adding a sliver, and a rectangle needing more than MOST_TILES draws nothing.
void Image::BuildTiled(Quads& quads, const TexturePtr& texture, const SpriteFrame& frame) const {
    constexpr float MOST_TILES = 4096;
    const Rect rect = LocalRect();
    const Vector2 tile = frame.size;
    if (tile.x <= 0 || tile.y <= 0 || (rect.width / tile.x) * (rect.height / tile.y) > MOST_TILES) return;
    for (float y = rect.YMax(); y > rect.y + 0.01f; y -= tile.y) {
        for (float x = rect.x; x < rect.XMax() - 0.01f; x += tile.x) {
            const float width = std::min(tile.x, rect.XMax() - x), height = std::min(tile.y, y - rect.y);
            const Rect& uv = frame.uv;
            const float share = height / tile.y;
            quads.Add(texture, {x, y - height, width, height},
                      {uv.x, uv.y + uv.height * (1 - share), uv.width * width / tile.x, uv.height * share}, GetColor());
        }
    }
}

void Image::BuildFilled(Quads& quads, const TexturePtr& texture, const Rect& uv) const {
    const Rect rect = LocalRect();
    if (m_fillAmount <= 0) return;
    if (m_fill != Fill::Radial) {
        const bool across = m_fill == Fill::Horizontal;
        const float from = m_fillInverted ? 1 - m_fillAmount : 0;
        const auto part = [&](const Rect& whole) {
            return across ? Rect{whole.x + whole.width * from, whole.y, whole.width * m_fillAmount, whole.height}
                          : Rect{whole.x, whole.y + whole.height * from, whole.width, whole.height * m_fillAmount};
        };
        // The same cut on both uncovers the picture instead of squeezing it. Inverted at 0.3, both
        // begin at 0.7 of their width or height.
        quads.Add(texture, part(rect), part(uv), GetColor());
        return;
    }
    // A clock's hand from the top: slices of an eighth, each a triangle from the middle to the edge.
    const auto edge = [](float turn) {
        // Stretches the direction until its longer part is 0.5, which puts the point on the unit
        // square's edge: turn 0 gives (0.5, 1), turn 0.125 the corner (1, 1).
        const float angle = turn * 2 * PI, x = std::sin(angle), y = std::cos(angle);
        const float reach = 0.5f / std::max(std::abs(x), std::abs(y));
        return Vector2{0.5f + x * reach, 0.5f + y * reach};
    };
    // Mirroring the share moves position and uv together, so the hand turns the other way while
    // the picture stays as it is.
    const auto corner = [&](Vector2 share) {
        if (m_fillInverted) share.x = 1 - share.x;
        return Vertex{{rect.x + rect.width * share.x, rect.y + rect.height * share.y},
                      {uv.x + uv.width * share.x, uv.y + uv.height * share.y},
                      GetColor()};
    };
    // The square's corners lie at odd eighths, so no slice reaches across one and its straight
    // side follows the edge. At 0.3 the slices end at 0.125, 0.25 and 0.3. The repeated middle
    // makes a quad of the triangle.
    for (float turn = 0; turn < m_fillAmount - 0.0001f; turn += 0.125f) {
        const Vertex middle = corner({0.5f, 0.5f});
        quads.Add(texture, {middle, corner(edge(turn)), corner(edge(std::min(turn + 0.125f, m_fillAmount))), middle});
    }
}

// --- texture

void TextureView::SetTexture(TexturePtr texture) {
    if (m_texture == texture) return;
    m_texture = std::move(texture);
    Invalidate();
}
void TextureView::SetUv(const Rect& uv) {
    m_uv = uv;
    Invalidate();
}

void TextureView::MakePixelPerfect(float factor) {
    constexpr float UNITS_PER_PIXEL = 0.5f;  // pictures are made for twice the canvas's height
    if (!m_texture) return;
    SetSize(Vector2{static_cast<float>(m_texture->Width()), static_cast<float>(m_texture->Height())} * UNITS_PER_PIXEL *
            factor);
}

void TextureView::Build(Quads& quads) {
    if (m_texture) quads.Add(m_texture, LocalRect(), m_uv, GetColor());
}

// --- sprites and particles

void DrawableHost::Draw(float) {
    // Collected anew for each draw, so the pointers left over from the last one are dropped before
    // they are used.
    m_found.clear();
    Object().GetComponentsInChildren(m_found);
    // Greater depth is drawn first and ends up behind; equal depths keep the order in which they
    // were found.
    std::stable_sort(m_found.begin(), m_found.end(),
                     [](const Drawable* a, const Drawable* b) { return a->Depth() > b->Depth(); });
    for (Drawable* drawable : m_found) {
        if (drawable->IsVisible() && drawable->IsActiveAndEnabled()) drawable->Draw();
    }
}

}  // namespace engine
