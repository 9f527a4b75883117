/*
 * Draws a frame of a collection as one textured quad and, for animated sprites, chooses that frame
 * over time. WorldArea and Draw both start from CurrentFrame and the object's world place, so
 * without a valid frame the area is empty and nothing is drawn. An animated sprite keeps its
 * position in the clip as a time counted in frames. PlayFrom and Advance set that time, and
 * ShowClipTime then turns it into a frame of the collection.
 */
#include "engine/graphics/Sprite.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <utility>

#include "engine/Report.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/SpriteAnimMgr.h"
#include "engine/graphics/TextureLoading.h"

namespace engine {

void Sprite::SetFrame(SpriteCollectionPtr collection, int frame) {
    m_collection = std::move(collection);
    m_frame = frame;
}

void Sprite::SetFrame(int frame) {
    // Without a collection the number is kept unchecked, and CurrentFrame gives null until it fits
    // one.
    m_frame = m_collection ? std::clamp(frame, 0, std::max(m_collection->FrameCount() - 1, 0)) : frame;
}

bool Sprite::SetFrame(std::string_view name) {
    const int frame = m_collection ? m_collection->FindFrame(name) : -1;
    if (frame < 0) return false;
    m_frame = frame;
    return true;
}

const SpriteFrame* Sprite::CurrentFrame() const {
    return m_collection && m_frame >= 0 && m_frame < m_collection->FrameCount() ? &m_collection->Frame(m_frame)
                                                                                : nullptr;
}

Rect Sprite::WorldArea() const {
    const SpriteFrame* frame = CurrentFrame();
    if (!frame) return {};
    const SceneObject::Place& place = Object().World();
    const float sx = place.scale.x * m_scale.x, sy = place.scale.y * m_scale.y;
    if (place.rotation == Quaternion{}) {
        const float x0 = frame->area.x * sx, x1 = frame->area.XMax() * sx;
        const float y0 = frame->area.y * sy, y1 = frame->area.YMax() * sy;
        // A negative scale swaps the ends: x from -1 to 3 at scale -1 becomes 1 and -3, so the
        // left edge is -3 and the width 4.
        return {place.position.x + std::min(x0, x1), place.position.y + std::min(y0, y1), std::fabs(x1 - x0),
                std::fabs(y1 - y0)};
    }
    // A turned picture gets a square around its origin that holds it at any angle. No corner is
    // further off than the largest coordinate times the root of two, which 1.4143 slightly
    // exceeds.
    const float reach = std::max({std::fabs(frame->area.x), std::fabs(frame->area.XMax()), std::fabs(frame->area.y),
                                  std::fabs(frame->area.YMax())}) *
                        1.4143f * std::max(std::fabs(sx), std::fabs(sy));
    return {place.position.x - reach, place.position.y - reach, reach * 2, reach * 2};
}

void Sprite::Draw() {
    const SpriteFrame* frame = CurrentFrame();
    if (!frame || m_color.a <= 0) return;
    const SceneObject::Place& place = Object().World();
    const float sx = place.scale.x * m_scale.x, sy = place.scale.y * m_scale.y;
    const Rect& area = frame->area;
    const Rect& uv = frame->uv;
    const Color32 color = m_color, glow = m_glow;
    std::array<Vertex, 4> corners{
        Vertex{{area.x * sx, area.y * sy}, {uv.x, uv.y}, color, glow},
        Vertex{{area.XMax() * sx, area.y * sy}, {uv.XMax(), uv.y}, color, glow},
        Vertex{{area.XMax() * sx, area.YMax() * sy}, {uv.XMax(), uv.YMax()}, color, glow},
        Vertex{{area.x * sx, area.YMax() * sy}, {uv.x, uv.YMax()}, color, glow},
    };
    const bool turned = !(place.rotation == Quaternion{});
    for (Vertex& corner : corners) {
        // The turn must come after the scale and before the move, or it would swing the sprite
        // around the scene's origin.
        if (turned) corner.position = (place.rotation * Vector3(corner.position)).XY();
        corner.position += place.position.XY();
    }
    Renderer::DrawQuads(m_collection->TextureOf(*frame), corners, frame->isAdditive ? Blend::Additive : Blend::Normal);
}

// --- animated

namespace {
// The frames that a clip repeats for ever, counted as they are played. None in a clip that ends or stands still.
struct ClipLap {
    int start = 0, length = 0;
};

ClipLap LapOfClip(const SpriteClip& clip) {
    const int count = static_cast<int>(clip.frames.size());
    switch (clip.wrap) {
        case WrapMode::Loop:
        case WrapMode::RandomLoop:
            return {0, count};
        case WrapMode::LoopSection: {
            // The clip must have frames, or the clamp's bounds would cross. With 5 frames and a
            // loopStart of 2, frames 0 and 1 play once and 2 to 4 repeat.
            const int start = std::clamp(clip.loopStart, 0, count - 1);
            return {start, count - start};
        }
        case WrapMode::PingPong:
            // The end frames aren't doubled: 4 frames give 6 steps, 0 1 2 3 2 1. A single frame
            // would give 0, hence the minimum of 1.
            return {0, std::max(1, 2 * count - 2)};
        case WrapMode::Once:
        case WrapMode::RandomFrame:
        case WrapMode::Single:
            break;
    }
    return {};
}
}  // namespace

void AnimatedSprite::SetCollection(SpriteCollectionPtr collection) {
    if (collection == Collection()) return;
    SetFrame(std::move(collection), 0);
    // Clip ids belong to the old collection. With -1, CurrentClip is null and Advance does nothing
    // until a clip is chosen.
    m_clip = m_previous = -1;
}

bool AnimatedSprite::Play(std::string_view clip) {
    return PlayFrom(clip, 0);
}

bool AnimatedSprite::PlayFrom(std::string_view clip, int frame) {
    const int id = Collection() ? Collection()->FindClip(clip) : -1;
    if (id < 0 || Collection()->Clip(id).frames.empty()) {
        Report(Severity::Warning, "Collection \"" + (Collection() ? Collection()->Name() : "none") +
                                      "\" has no clip \"" + std::string(clip) + "\"");
        return false;
    }
    m_clip = id;
    m_state = State::Playing;
    // The extra 0.001 puts the time just inside the frame, so a later sum that is rounded slightly
    // down still truncates to the intended one.
    SetClipTime(static_cast<float>(frame) + 0.001f);
    ShowClipTime();
    WantTextureSoon(*Collection()->TextureOf(*CurrentFrame()));  // also while it is hidden: soon it will be seen
    return true;
}

const SpriteClip* AnimatedSprite::CurrentClip() const {
    return m_clip >= 0 && Collection() ? &Collection()->Clip(m_clip) : nullptr;
}

void AnimatedSprite::SetDefaultClip(std::string clip, bool playsByItself) {
    m_defaultClip = std::move(clip);
    m_playsByItself = playsByItself;
}

void AnimatedSprite::SetMeshFlipped(bool flipped) {
    // Only a change may negate the scale; a repeated request would undo the flip.
    if (flipped == m_flippedSprite) return;
    m_flippedSprite = flipped;
    SetScale({-Scale().x, Scale().y});
}

// Needs a current clip with at least one frame, which PlayFrom checks before it calls this.
void AnimatedSprite::ShowClipTime() {
    const SpriteClip& clip = *CurrentClip();
    const auto [start, lap] = LapOfClip(clip);
    // The time wraps at each lap: after some days a growing float would be too coarse to add a frame's time.
    if (lap > 0 && m_time >= static_cast<float>(start + lap))
        m_time = static_cast<float>(start) + std::fmod(m_time - static_cast<float>(start), static_cast<float>(lap));
    const int played = RoundTowardZero(m_time), last = static_cast<int>(clip.frames.size()) - 1;
    // This is a place in the clip, not a frame id of the collection. In a ping-pong lap of 6, step
    // 4 shows 6 - 4 = 2. Past the end of a clip that plays once, the last frame stays.
    m_previous = clip.wrap == WrapMode::PingPong && played > last ? lap - played : std::min(played, last);
    SetFrame(clip.frames[static_cast<size_t>(m_previous)]);
}

void AnimatedSprite::Advance(float seconds) {
    const SpriteClip* clip = CurrentClip();
    if (!clip || m_state != State::Playing) return;
    if (clip->wrap == WrapMode::RandomFrame || clip->wrap == WrapMode::Single) return;
    // At 30 frames per second, 1/60 second adds half a frame. An m_rate of 0 holds the picture, as
    // only a negative one selects the clip's own.
    SetClipTime(m_time + (m_rate >= 0 ? m_rate : clip->framesPerSecond) * seconds);
    ShowClipTime();
    // The check follows ShowClipTime, so even a step far past the end leaves the last frame on
    // show.
    if (clip->wrap != WrapMode::Once || m_time < static_cast<float>(clip->frames.size())) return;
    m_state = State::Stopped;
    m_previous = -1;
}

void AnimatedSprite::OnEnable() {
    Drawable::OnEnable();
    m_mgrId = SpriteAnimMgr::GetNewId(*this);
    if (m_playsByItself && !m_defaultClip.empty()) Play(m_defaultClip);
}

void AnimatedSprite::OnDisable() {
    Drawable::OnDisable();
    // With the id back at -1, a second release is ignored.
    SpriteAnimMgr::ReleaseId(std::exchange(m_mgrId, -1));
}

}  // namespace engine
