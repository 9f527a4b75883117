#pragma once

#include <functional>
#include <vector>

#include "engine/Math.h"
#include "engine/Ref.h"

namespace engine {

class SceneObject;
class Component;
class TweenRun;

enum class Ease : uint8_t { Linear, QuadIn, QuadOut, QuadInOut, CubicOut, SineInOut, BackOut, BounceOut, ElasticOut };
float ApplyEase(Ease ease, float t);

// A running value animation. It ends with its target; ended or stopped early, it never runs its completion. The last
// value set is exactly the end value. Harmless to keep.
//
//     Tween::Scale(object, {1.2f, 1.2f, 1}, 0.25f).Then(Tween::Scale(object, {1, 1, 1}, 0.1f)).OnComplete(done);
class Tween {
  public:
    using Apply = std::function<void(float)>;  // gets the eased share, 0 to 1

    Tween() = default;

    // `property` names what is animated: a new tween of the same property of the same target stops the older one.
    static Tween Run(Referable* target, const char* property, float seconds, Apply apply);
    template <class T>
    static Tween Value(Referable* target, const char* property, T from, T to, float seconds,
                       std::function<void(const T&)> set) {
        return Run(target, property, seconds, [from, to, set = std::move(set)](float share) {
            set(share >= 1 ? to : share <= 0 ? from : from + (to - from) * share);
        });
    }
    static Tween Wait(Referable* target, float seconds);

    // From the value that the object has when the tween begins to play.
    static Tween Scale(SceneObject* object, Vector3 to, float seconds);
    static Tween Move(SceneObject* object, Vector3 toLocal, float seconds);
    static Tween Rotate(SceneObject* object, Vector3 toLocalEuler, float seconds);
    static Tween Tint(SceneObject* object, Color to, float seconds);  // its first tintable component
    static Tween Fade(SceneObject* object, float toAlpha, float seconds);

    Tween& With(Ease ease);
    Tween& Delay(float seconds);
    Tween& Loop(int times = -1, bool backAndForth = false);  // -1: endless
    Tween& InRealTime();                                     // goes on while the game is paused
    Tween& OnComplete(std::function<void()> action);
    Tween& Then(Tween next);  // starts when this one has ended; completions run in order

    void Stop();      // where it is
    void Complete();  // jumps to the end and runs the completion
    void Restart();
    void Pause(bool paused = true);
    bool IsPlaying() const;

    static void StopAll(const Referable* target);
    static void StopEveryOne();
    static void Update(float seconds, float realSeconds);  // called by the frame loop
    static size_t Count();

  private:
    explicit Tween(TweenRun* run);
    Ref<TweenRun> m_run;
};

}  // namespace engine
