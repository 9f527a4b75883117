#pragma once

#include <memory>
#include <string>
#include <string_view>
#include <vector>

#include "engine/graphics/Drawable.h"
#include "engine/graphics/SpriteCollection.h"

namespace engine {

// From - to: each particle draws its own value between them.
struct Range {
    float from = 0, to = 0;
};

struct ParticleSettings {
    SpriteCollectionPtr collection;
    std::vector<int> frames;  // one is drawn for each particle
    bool additive = false;
    bool loops = false;
    float duration = 1;  // of emission, seconds
    float delay = 0;
    float rate = 0;  // particles a second
    int burst = 0;   // at the start
    int most = 500;  // alive at once
    Range life{1, 1};
    Range speed{0, 0};
    Range direction{0, 360};  // degrees, 0 to the right, 90 up
    Range size{1, 1};         // factor of the picture's natural size
    float endSize = 1;        // factor of the size at the end of life
    Range rotation{0, 0};
    Range spin{0, 0};  // degrees a second
    Vector2 gravity;
    float drag = 0;  // share of the speed lost a second
    Vector2 area;    // half size of the box in which they start
    Color startColor, endColor{1, 1, 1, 0};
    bool follows = false;  // moves with its object once emitted
};

// Emits and draws particles. Its length follows from its settings alone: it ends at the same time with a renderer and
// without one.
class ParticleEmitter : public Drawable {
  public:
    explicit ParticleEmitter(ParticleSettings settings = {});

    // An effect file gives an inactive template: an object with an emitter for each <emitter>. A broken file is
    // reported and gives an object without any.
    static SceneObject* LoadEffect(const std::string& path, const std::string& name);
    static SceneObject* ReadEffect(std::string_view text, const std::string& path, const std::string& name);
    // Where the pictures of effects are looked up.
    static void SetPictures(SpriteCollectionPtr collection);

    // An effect may have several emitters, on one object or on those below. These reach all of them.
    static void PlayAll(const SceneObject& effect);
    static void StopAll(const SceneObject& effect);
    static void ClearAll(const SceneObject& effect);

    void Play(bool withChildren = true);
    void Stop(bool withChildren = true);   // no new ones; what lives goes on
    void Clear(bool withChildren = true);  // and removes what lives
    void Emit(int count);
    void Simulate(float seconds, bool withChildren = true);
    bool IsPlaying() const { return m_playing; }
    bool IsAlive(bool withChildren = true) const;

    float PlaybackTime() const { return m_time; }
    void SetPlaybackTime(float seconds) { m_time = seconds; }
    // Until the last particle is gone; endless for a loop.
    float TotalSeconds(bool withChildren = true) const;
    ParticleSettings& Settings() { return m_settings; }
    const ParticleSettings& Settings() const { return m_settings; }
    int Count() const { return static_cast<int>(m_particles.size()); }

    void Update(float seconds) override;
    void OnEnable() override;  // one that loops and was playing when its object was hidden goes on
    void OnDisable() override;
    Rect WorldArea() const override { return m_area; }
    void Draw() override;

  private:
    struct Particle {
        Vector2 position, velocity;
        float age, life, size, rotation, spin;
        int frame;
    };
    template <class Call>
    void ForEachChild(Call call) const;
    void Advance(float seconds);
    void Move(float seconds);
    void Add(int count);

    ParticleSettings m_settings;
    std::vector<Particle> m_particles;
    float m_time = 0;
    float m_owed = 0;  // fraction of a particle still to emit
    bool m_resumes = false, m_playing = false;
    Rect m_area;
};

}  // namespace engine
