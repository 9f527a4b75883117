#pragma once

#include <string_view>

#include "engine/graphics/Drawable.h"
#include "engine/graphics/SpriteCollection.h"
#include "engine/graphics/Tintable.h"

namespace engine {

// A picture in the scene: one frame of a collection, tinted, scaled and, with a negative scale, mirrored.
class Sprite : public Drawable, public Tintable {
  public:
    void SetFrame(SpriteCollectionPtr collection, int frame);
    void SetFrame(int frame);              // clamped to the first and the last frame
    bool SetFrame(std::string_view name);  // of the current collection; false, and no change, when it has none
    const SpriteCollectionPtr& Collection() const { return m_collection; }
    int FrameId() const { return m_frame; }
    const SpriteFrame* CurrentFrame() const;

    Color GetColor() const override { return m_color; }
    void SetColor(Color color) override { m_color = color; }
    Color Glow() const { return m_glow; }  // added on top: flashes, marks, team colours
    void SetGlow(Color color) { m_glow = color; }
    Vector2 Scale() const { return m_scale; }
    void SetScale(Vector2 scale) { m_scale = scale; }

    Rect WorldArea() const override;
    void Draw() override;

  private:
    SpriteCollectionPtr m_collection;
    int m_frame = -1;
    Color m_color;
    Color m_glow{0, 0, 0, 0};
    Vector2 m_scale{1, 1};
};

// A sprite that plays clips. SpriteAnimMgr advances it while it is enabled.
class AnimatedSprite : public Sprite {
  public:
    void SetCollection(SpriteCollectionPtr collection);
    bool Play(std::string_view clip);  // from its start; false, reported once, when the collection has no such clip
    bool PlayFrom(std::string_view clip, int frame);  // wraps around in a looping clip
    void Play() { m_state = State::Playing; }
    void Stop() { m_state = State::Stopped; }
    void Pause() { m_state = State::Paused; }
    bool IsPlaying() const { return m_state == State::Playing; }
    const SpriteClip* CurrentClip() const;
    int PreviousFrame() const { return m_previous; }
    void SetClipTime(float frames) { m_time = frames > 0 ? frames : 0; }
    void SetFramesPerSecond(float rate) { m_rate = rate; }  // below 0: the clip's own

    void SetDefaultClip(std::string clip, bool playsByItself);
    void SetMeshFlipped(bool flipped);  // shows at once

    void Advance(float seconds);
    void OnEnable() override;
    void OnDisable() override;

  private:
    enum class State : uint8_t { Stopped, Playing, Paused };
    void ShowClipTime();

    int m_clip = -1;
    float m_time = 0;
    float m_rate = -1;
    int m_previous = -1;
    State m_state = State::Stopped;
    int m_mgrId = -1;
    bool m_flippedSprite = false;
    bool m_playsByItself = false;
    std::string m_defaultClip;
};

}  // namespace engine
