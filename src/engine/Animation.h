#pragma once

#include <functional>
#include <memory>
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "engine/Component.h"
#include "engine/Math.h"

namespace engine {

// Keyframes for objects below the one that plays them.
struct AnimationClip {
    enum class Property : uint8_t { X, Y, Z, Rotation, Scale, ScaleX, ScaleY, Alpha, Active };
    struct Key {
        float time, value;
    };
    struct Track {
        std::string path;  // of the child; empty: the object itself
        Property property;
        std::vector<Key> keys;
    };
    struct Marker {
        float time;
        std::string name;
    };
    std::string name;
    float length = 0;
    bool loops = false;
    std::vector<Track> tracks;
    std::vector<Marker> markers;

    // <clips><clip name length loops><track path property keys="0:1 0.3:0"/><event time name/></clip></clips>
    // Unreadable lines are reported with their position and skipped.
    static std::vector<std::shared_ptr<const AnimationClip>> Load(const std::string& path);
};
using AnimationClipPtr = std::shared_ptr<const AnimationClip>;

// Plays clips by name. A clip that is missing still reports its end, in the same frame's animation stage, so that
// whoever waits for it goes on.
class Animation : public Component {
  public:
    void AddClip(AnimationClipPtr clip);
    const std::vector<AnimationClipPtr>& Clips() const { return m_clips; }
    bool HasClip(std::string_view name) const { return Find(name) != nullptr; }

    // Speed below 0 plays backwards from the end.
    void Play(std::string_view name, std::function<void()> finished = nullptr, float speed = 1);
    void Queue(std::string_view name);  // after the one that plays
    void Stop();                        // the finished callback doesn't run
    void Rewind();
    void Sample(std::string_view name, float time);
    bool IsPlaying() const { return m_playing; }
    bool IsPlaying(std::string_view name) const { return m_playing && m_current == name; }
    float Time() const { return m_time; }
    float NormalizedTime() const;
    void SetOnMarker(std::function<void(const std::string&)> action) { m_onMarker = std::move(action); }

    void OnEnable() override;
    void OnDisable() override;
    static void AdvanceAll(float seconds);  // called by the frame loop

  private:
    const AnimationClip* Find(std::string_view name) const;
    void Advance(float seconds);
    void Apply(const AnimationClip& clip, float time);
    void PassMarkers(const AnimationClip& clip, float from, float to);

    std::vector<AnimationClipPtr> m_clips;
    std::string m_current;
    std::vector<std::string> m_queue;
    std::function<void()> m_finished;
    std::function<void(const std::string&)> m_onMarker;
    float m_time = 0, m_speed = 1;
    bool m_playing = false;
};

}  // namespace engine
