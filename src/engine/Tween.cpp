/*
 * Moves values over time, such as an object's position or colour. Tween::Run adds a TweenRun to
 * one list, Update advances each entry once a frame, and a Tween is just a reference to its run
 * that does nothing once the run has ended. Runs taken out leave a hole in the list and stay in a
 * second one until Update is through, because one of their functions may still be on the stack. A
 * new tween pauses older ones of the same target and property, then ends them at its first update.
 */
#include "engine/Tween.h"

#include <algorithm>
#include <cstring>
#include <memory>
#include <optional>

#include "engine/Report.h"
#include "engine/SceneObject.h"
#include "engine/graphics/Tintable.h"

namespace engine {

float ApplyEase(Ease ease, float t) {
    const float rest = 1 - t;
    switch (ease) {
        case Ease::Linear:
            return t;
        case Ease::QuadIn:
            return t * t;
        case Ease::QuadOut:
            return 1 - rest * rest;
        case Ease::QuadInOut:
            // Both halves meet at 0.5 for t = 0.5.
            return t < 0.5f ? 2 * t * t : 1 - 2 * rest * rest;
        case Ease::CubicOut:
            return 1 - rest * rest * rest;
        case Ease::SineInOut:
            return 0.5f - 0.5f * std::cos(PI * t);
        case Ease::BackOut:
            // Goes above 1 on the way and comes back to 1 at the end.
            return 1 - rest * rest * (2.70158f * rest - 1.70158f);
        case Ease::BounceOut: {
            constexpr float N = 7.5625f, D = 2.75f;
            // Four parabolas that meet at 1: at t = 1 / D this one ends at 1, and the next begins
            // with 0.25 + 0.75.
            if (t < 1 / D) return N * t * t;
            const float shift = t < 2 / D ? 1.5f : t < 2.5f / D ? 2.25f : 2.625f;
            const float floor = t < 2 / D ? 0.75f : t < 2.5f / D ? 0.9375f : 0.984375f;
            const float u = t - shift / D;
            return N * u * u + floor;
        }
        case Ease::ElasticOut:
            // The ends are cut out because the formula misses 1 slightly at t = 1.
            return t <= 0 || t >= 1 ? t : std::pow(2.0f, -10 * t) * std::sin((t * 10 - 0.75f) * 2 * PI / 3) + 1;
    }
    return t;
}

class TweenRun : public Referable {
  public:
    Ref<Referable> target;
    const char* property = nullptr;
    float seconds = 0, delay = 0, elapsed = 0;
    Tween::Apply apply;
    std::function<void()> complete;
    // Followers belong to the run before them and aren't in the running list until it finishes.
    std::vector<std::unique_ptr<TweenRun>> next;
    Ease ease = Ease::QuadOut;
    // With loops at 0 or below, lap never meets it and the tween goes on without end.
    int loops = 1, lap = 0;
    bool backAndForth = false, realTime = false, paused = false;
    // Older tweens of the same property pause when this one is created, and end when it starts to play. Until then, it
    // can still be chained behind one of them with Then.
    std::vector<Ref<TweenRun>> displaced;
    bool isDisplaced = false;

    // True when it has ended.
    bool Advance(float by) {
        if (paused || isDisplaced) return false;
        // Includes the delay, which is taken off again below.
        elapsed += by;
        if (elapsed < delay) return false;
        // One long frame can finish several laps: with a length of 1 and 2.5 elapsed it shows the
        // end twice, then 0.5 of the third lap.
        while (true) {
            const float into = elapsed - delay;
            const bool ended = into >= seconds;
            // A length of 0 has always ended here, so it never divides by zero.
            Show(ended ? 1 : into / seconds);
            if (!ended) return false;
            if (++lap == loops) return true;
            if (seconds <= 0) return false;  // an endless tween without length stays at its end value
            elapsed -= seconds;
        }
    }
    void Show(float t) {
        // Odd laps run from the end to the start, along the same curve.
        const bool backward = backAndForth && lap % 2 != 0;
        if (apply) apply(ApplyEase(ease, backward ? 1 - t : t));
    }
};

namespace {

struct TweenList {
    std::vector<std::unique_ptr<TweenRun>> running;
    std::vector<std::unique_ptr<TweenRun>> ended;  // freed after the walk: one of their functions may be running
};
TweenList& Tweens() {
    static auto* list = new TweenList;
    return *list;
}

std::unique_ptr<TweenRun> TakeTween(TweenRun* run) {
    auto& running = Tweens().running;
    const auto found =
        std::find_if(running.begin(), running.end(), [run](const auto& entry) { return entry.get() == run; });
    if (found == running.end()) return nullptr;
    // Erasing here would shift the entries under a loop that walks the list by index.
    auto taken = std::move(*found);  // leaves a hole, closed by the next update
    return taken;
}

void EndDisplaced(TweenRun* run);

// Ends it without calling OnComplete, and its followers go with it unplayed.
void EndTween(TweenRun* run) {
    if (auto taken = TakeTween(run)) {
        EndDisplaced(taken.get());
        taken->InvalidateRefs();
        Tweens().ended.push_back(std::move(taken));
    }
}

void EndDisplaced(TweenRun* run) {
    // The list is taken out first, so the run no longer refers to what is being ended.
    for (const auto& older : std::exchange(run->displaced, {})) {
        if (older) EndTween(older.Get());
    }
}

void Displace(TweenRun* run) {
    // Without a property there is nothing to compete for, as with Wait.
    if (!run->property) return;
    for (const auto& other : Tweens().running) {
        if (!other || other.get() == run || !other->property || !(other->target == run->target)) continue;
        // Compares the text, since equal names may lie at different addresses.
        if (std::strcmp(other->property, run->property) != 0) continue;
        other->isDisplaced = true;
        run->displaced.push_back(other.get());
    }
}

void FinishTween(TweenRun* run) {
    auto taken = TakeTween(run);
    if (!taken) return;
    // Comes before the completion function, which thus sees the tween as ended.
    taken->InvalidateRefs();
    auto next = std::move(taken->next);
    const auto complete = std::move(taken->complete);
    Tweens().ended.push_back(std::move(taken));
    if (complete) complete();
    for (auto& follower : next) {
        // A follower pauses its rivals only now, when its turn comes.
        Displace(follower.get());
        Tweens().running.push_back(std::move(follower));
    }
}

template <class T, class Get, class Set>
Tween FromCurrent(SceneObject* object, const char* property, T to, float seconds, Get get, Set set) {
    // Shared, because copies of the function must agree on one start value.
    auto from = std::make_shared<std::optional<T>>();
    return Tween::Run(object, property, seconds, [=](float share) {
        // Read at the first step rather than at creation, so a delayed or chained tween starts
        // from where the object is by then.
        if (!*from) *from = get(object);
        set(object, share >= 1 ? to : **from + (to - **from) * share);
    });
}

Tintable* TintableOf(SceneObject* object) {
    // Searched anew at each step; without a Tintable, Tint and Fade change nothing.
    return object->GetComponentInChildren<Tintable>(true);
}

}  // namespace

Tween::Tween(TweenRun* run) : m_run(run) {}

Tween Tween::Run(Referable* target, const char* property, float seconds, Apply apply) {
    auto run = std::make_unique<TweenRun>();
    run->target = target;
    run->property = property;
    run->seconds = std::max(0.0f, seconds);
    run->apply = std::move(apply);
    Displace(run.get());
    Tweens().running.push_back(std::move(run));
    return Tween(Tweens().running.back().get());
}

// Only lets time pass, for a chain or an OnComplete.
Tween Tween::Wait(Referable* target, float seconds) {
    return Run(target, nullptr, seconds, nullptr);
}

Tween Tween::Scale(SceneObject* object, Vector3 to, float seconds) {
    return FromCurrent(
        object, "scale", to, seconds, [](SceneObject* o) { return o->LocalScale(); },
        [](SceneObject* o, Vector3 value) { o->SetLocalScale(value); });
}
Tween Tween::Move(SceneObject* object, Vector3 to, float seconds) {
    return FromCurrent(
        object, "position", to, seconds, [](SceneObject* o) { return o->LocalPosition(); },
        [](SceneObject* o, Vector3 value) { o->SetLocalPosition(value); });
}
Tween Tween::Rotate(SceneObject* object, Vector3 to, float seconds) {
    return FromCurrent(
        object, "rotation", to, seconds, [](SceneObject* o) { return o->LocalEulerAngles(); },
        [](SceneObject* o, Vector3 value) { o->SetLocalEulerAngles(value); });
}
Tween Tween::Tint(SceneObject* object, Color to, float seconds) {
    return FromCurrent(
        object, "color", to, seconds,
        [](SceneObject* o) { return TintableOf(o) ? TintableOf(o)->GetColor() : Color{}; },
        [](SceneObject* o, Color value) {
            if (auto* t = TintableOf(o)) t->SetColor(value);
        });
}
Tween Tween::Fade(SceneObject* object, float to, float seconds) {
    return FromCurrent(
        object, "alpha", to, seconds, [](SceneObject* o) { return TintableOf(o) ? TintableOf(o)->GetAlpha() : 1.0f; },
        [](SceneObject* o, float value) {
            if (auto* t = TintableOf(o)) t->SetAlpha(value);
        });
}

Tween& Tween::With(Ease ease) {
    if (m_run) m_run->ease = ease;
    return *this;
}
Tween& Tween::Delay(float seconds) {
    if (m_run) m_run->delay = std::max(0.0f, seconds);
    return *this;
}
// A times of 0 or below repeats without end. Back and forth with an even number ends at the start
// value.
Tween& Tween::Loop(int times, bool backAndForth) {
    if (m_run) {
        m_run->loops = times;
        m_run->backAndForth = backAndForth;
    }
    return *this;
}
Tween& Tween::InRealTime() {
    if (m_run) m_run->realTime = true;
    return *this;
}
Tween& Tween::OnComplete(std::function<void()> action) {
    if (m_run) m_run->complete = std::move(action);
    return *this;
}

Tween& Tween::Then(Tween next) {
    if (!m_run || !next.m_run) return *this;
    // Goes to the end of the chain, so a.Then(b).Then(c) plays b before c.
    TweenRun* last = m_run.Get();
    while (!last->next.empty()) last = last->next.back().get();
    // Leaves the running list, so it can't play before its turn.
    if (auto taken = TakeTween(next.m_run.Get())) {
        for (const auto& older : std::exchange(taken->displaced, {})) {
            // The tweens it paused when it was created go on, since it now waits behind one.
            if (older) older->isDisplaced = false;
        }
        last->next.push_back(std::move(taken));
    }
    return *this;
}

void Tween::Stop() {
    if (m_run) EndTween(m_run.Get());
}
void Tween::Complete() {
    if (!m_run) return;
    m_run->Show(1);
    // Asked again, because the function called by Show may have stopped the tween.
    if (m_run) FinishTween(m_run.Get());
}
void Tween::Restart() {
    if (!m_run) return;
    // The delay passes again as well, but a start value that has been read stays.
    m_run->elapsed = 0;
    m_run->lap = 0;
}
void Tween::Pause(bool paused) {
    if (m_run) m_run->paused = paused;
}
bool Tween::IsPlaying() const {
    // Also true during the delay and after Pause.
    return m_run && !m_run->isDisplaced;
}

// Followers end with the tween they wait behind, whatever their target; those behind a tween of
// another target stay.
void Tween::StopAll(const Referable* target) {
    auto& running = Tweens().running;
    for (size_t i = 0; i < running.size(); ++i) {
        if (running[i] && running[i]->target == target) EndTween(running[i].get());
    }
}

void Tween::StopEveryOne() {
    auto& running = Tweens().running;
    for (size_t i = 0; i < running.size(); ++i) {
        if (running[i]) EndTween(running[i].get());
    }
}

void Tween::Update(float seconds, float realSeconds) {
    auto& running = Tweens().running;
    const size_t count = running.size();  // what starts meanwhile begins in the next frame
    for (size_t i = 0; i < count; ++i) {
        // Fetched by index each time, as the functions called below may add tweens and move the
        // list's memory.
        TweenRun* run = running[i].get();
        if (!run) continue;
        if (!run->target) {
            // A target that is gone ends the tween without its completion function.
            EndTween(run);
            continue;
        }
        // Becomes empty when the tween is stopped by its own function, which must then not finish
        // it as well.
        const Ref<TweenRun> alive = run;
        // From here on the tween plays, so the older ones can't come back.
        EndDisplaced(run);
        try {
            if (run->Advance(run->realTime ? realSeconds : seconds) && alive) FinishTween(run);
        } catch (const std::exception& error) {
            ReportException("a tween", error.what());
            // A tween that throws would do so again in each frame, so it is ended.
            if (alive) EndTween(run);
        }
    }
    // The one place where holes are closed, after the walk is over.
    std::erase(running, nullptr);
    Tweens().ended.clear();
}

size_t Tween::Count() {
    // Counts paused tweens and holes not closed yet, but no followers.
    return Tweens().running.size();
}

}  // namespace engine
