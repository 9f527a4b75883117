/*
 * Polls the input state once per frame and turns it into finger, wheel and gesture events.
 * InputObserver::Update runs the finger observer, then the mouse observer, then the gesture
 * observer, which computes averages from the fingers that are still down. The finger observer
 * keeps one shared record per touch id from placing to lifting, so listeners see the same object
 * throughout. The observers are singletons and the events are static, so state and listeners last
 * until Reset clears them.
 */
#include "presentation/input/InputObservers.h"

#include <algorithm>

#include "app/Main.h"
#include "engine/Clock.h"
#include "engine/InputState.h"
#include "engine/SceneObject.h"

namespace game {
namespace {

constexpr float SCROLL_PER_NOTCH = 0.1f;
constexpr float SHORTEST_DRAG = 25;  // pixels

std::shared_ptr<Finger> MakeFinger(const engine::Touch& touch) {
    auto finger = std::make_shared<Finger>();
    finger->Id = touch.id;
    finger->OriginalPosition = finger->Position = touch.position;
    finger->TimeOfOrigin = Main::getUnwarpedTime();
    return finger;
}

void UpdateFinger(Finger& finger, const engine::Touch& touch, float deltaTime) {
    finger.DeltaTime = deltaTime;
    // The delta needs the old position, so it is taken before the position is overwritten: from
    // (100, 100) to (110, 95) it is (10, -5).
    finger.DeltaPosition = touch.position - finger.Position;
    finger.Position = touch.position;
}

void UpdateFingerState(Finger& finger, engine::TouchPhase phase) {
    // A drag from beginning to end within one long frame is no tap. The next frame finds the finger gone, and lifts it.
    if (phase == engine::TouchPhase::Ended && finger.State == FingerState::Placed &&
        finger.DeltaPosition.Length() > SHORTEST_DRAG)
        phase = engine::TouchPhase::Moved;
    switch (phase) {
        case engine::TouchPhase::Ended:
        case engine::TouchPhase::Canceled:
            finger.State = FingerState::Lifted;
            break;
        case engine::TouchPhase::Moved:
            finger.State = FingerState::Moved;
            break;
        case engine::TouchPhase::Stationary:
            finger.State = FingerState::Stationary;
            break;
        // A touch that has just begun keeps the state its record was created with.
        case engine::TouchPhase::Began:
            break;
    }
}

}  // namespace

// --- fingers

FingerObserver& FingerObserver::Instance() {
    static auto* observer = new FingerObserver;
    return *observer;
}

bool FingerObserver::ShouldObserve(float) {
    const auto& touches = engine::Input::Current().touches;
    // Between quick clicks there may be no frame without a touch, so a frame with only new touches also counts as a
    // fresh start.
    const bool isFreshStart =
        std::ranges::all_of(touches, [](const auto& touch) { return touch.phase == engine::TouchPhase::Began; });
    // The test is also true for an empty list, so a frame without touches ends the waiting as
    // well.
    if (isFreshStart) m_waitForRelease = false;
    if (m_waitForRelease) return false;
    // This comes before the check for an empty list, because the last finger may have vanished and
    // its listeners still have to hear of it.
    if (Count() > 0) LiftVanished();
    return !touches.empty();
}

// Fingers whose touch is gone without having ended. Another one may have its number by now.
void FingerObserver::LiftVanished() {
    const auto& touches = engine::Input::Current().touches;
    // Inputs returns a new list of shared pointers, so removing from m_fingers does not disturb
    // the loop, and the record stays alive while its listeners run.
    for (const auto& input : Inputs()) {
        const int32_t id = input->Id;
        const auto isSame = [id](const auto& touch) {
            return touch.id == id && touch.phase != engine::TouchPhase::Began;
        };
        if (std::ranges::any_of(touches, isSame)) continue;
        FingerLifted(static_cast<Finger&>(*input));
        m_fingers.Remove(id);
    }
}

void FingerObserver::Observe(float deltaTime) {
    // Copied, so that the loop does not depend on the current input state staying unchanged while
    // listeners run.
    const auto touches = engine::Input::Current().touches;
    for (const engine::Touch& touch : touches) {
        const auto* known = m_fingers.Find(touch.id);
        const std::shared_ptr<Finger> finger = known ? *known : MakeFinger(touch);
        if (known) {
            UpdateFinger(*finger, touch, deltaTime);
        } else if (Count() == 0 && finger->IsKeptFromCity()) {
            // Returning here also drops the remaining touches of this frame. Once a finger is
            // tracked, Count is not zero, and further fingers are accepted even on the HUD.
            m_waitForRelease = true;
            return;
        }
        UpdateFingerState(*finger, touch.phase);
        if (!known) {
            // Listeners run before the finger is stored, so Count does not include it yet. In
            // FingerLifted below, the finger is still counted.
            FingerPlaced(*finger);
            m_fingers.Set(finger->Id, finger);
        }
        if (finger->State == FingerState::Moved || finger->State == FingerState::Stationary) FingerActive(*finger);
        if (finger->State == FingerState::Lifted) {
            FingerLifted(*finger);
            m_fingers.Remove(finger->Id);
        }
        // The tap comes last, after a possible lift. The record may be out of the dictionary by
        // then, and the local shared pointer keeps it valid.
        if (touch.tapCount >= 1) FingerTapped(*finger);
    }
}

Gesture::InputList FingerObserver::Inputs() const {
    Gesture::InputList inputs;
    for (const auto& [id, finger] : m_fingers) inputs.push_back(finger);
    return inputs;
}

// --- the mouse

MouseObserver& MouseObserver::Instance() {
    static auto* observer = new MouseObserver;
    return *observer;
}

MouseObserver::MouseObserver() {
    m_mouse.Position = engine::Input::Current().pointer;
}

bool MouseObserver::ShouldObserve(float) {
    const engine::InputState& input = engine::Input::Current();
    if (input.wheel == 0) return false;
    IInput pointer;
    pointer.Position = input.pointer;
    return !pointer.IsKeptFromCity();
}

void MouseObserver::Observe(float deltaTime) {
    const engine::InputState& input = engine::Input::Current();
    // Observe runs only in frames with wheel movement, so this delta covers the whole way since
    // the previous such frame.
    m_mouse.DeltaPosition = input.pointer - m_mouse.Position;
    m_mouse.Position = input.pointer;
    m_mouse.DeltaTime = deltaTime;
    m_mouse.DeltaScroll = input.wheel * SCROLL_PER_NOTCH;
    MouseScrolled(m_mouse);
}

Gesture::InputList MouseObserver::Inputs() const {
    Gesture::InputList inputs;
    for (const game::Mouse* mouse : {&m_mouse, &m_simulatedMouse})
        for (const auto& [button, click] : mouse->Clicks) inputs.push_back(click);
    return inputs;
}

// --- gestures

GestureObserver& GestureObserver::Instance() {
    static auto* observer = new GestureObserver;
    return *observer;
}

int GestureObserver::Count() {
    return FingerObserver::Instance().Count() + MouseObserver::Instance().Count();
}

void GestureObserver::ObserveGestures(float deltaTime, bool shouldObserveFingerGestures,
                                      bool shouldObserveMouseGestures) {
    // Gather adds to the position and the swipe, so old sums have to be cleared first. In a frame
    // without observation the last gesture stays as it was.
    if (shouldObserveFingerGestures || shouldObserveMouseGestures) m_gesture.Reset(deltaTime);
    if (shouldObserveFingerGestures) Gather(FingerObserver::Instance());
}

void GestureObserver::Gather(const IInputObserver& observer) {
    const int count = observer.Count();
    if (count == 0) return;
    const auto n = static_cast<float>(count);
    const Gesture::InputList inputs = observer.Inputs();
    float pinch = 0;
    for (const auto& a : inputs) {
        m_gesture.Position += a->Position;
        m_gesture.DeltaSwipe += a->DeltaPosition;
        for (const auto& b : inputs) {
            if (a->Id == b->Id) continue;
            // The distance in the previous frame, reconstructed from the deltas. Each pair is
            // visited twice, once from either side.
            const engine::Vector2 before = (a->Position - a->DeltaPosition) - (b->Position - b->DeltaPosition);
            // Not a finite number if both fingers were on the same point: see IsSanePinch.
            pinch += (a->Position - b->Position).Length() / before.Length();
        }
    }
    m_gesture.Inputs = inputs;
    m_gesture.Position = m_gesture.Position / n;
    m_gesture.DeltaSwipe = m_gesture.DeltaSwipe / n;
    // Fingers at constant distances give 1 for any count: two give 2 - 2/2, three give 3 - 6/3.
    // When two fingers spread from 100 to 110 pixels, both ratios are 1.1 and the result is 2 -
    // 1.1 = 0.9, so spreading lies below 1 and closing above it.
    m_gesture.DeltaPinch = n - pinch / n;
    Swiped(m_gesture);
    if (count < 2) return;
    Pinched(m_gesture);
    Twisted(m_gesture);
}

// --- the driver

void InputObserver::Create() {
    // A second driver would observe the same touches twice per frame, so an existing object of
    // this name is kept.
    if (!engine::SceneObject::Find("InputObserver"))
        engine::SceneObject::Create("InputObserver")->AddComponent<InputObserver>();
}

void InputObserver::Reset() {
    // Also ends the waiting for release. The fingers are forgotten without a FingerLifted event.
    FingerObserver::Instance() = {};
    for (auto* event : {&FingerObserver::FingerPlaced, &FingerObserver::FingerActive, &FingerObserver::FingerLifted,
                        &FingerObserver::FingerTapped})
        event->Clear();
    for (auto* event : {&GestureObserver::Swiped, &GestureObserver::Pinched, &GestureObserver::Twisted}) event->Clear();
    MouseObserver::MouseScrolled.Clear();
}

void InputObserver::Update(float) {
    const float seconds = engine::Clock::UnscaledDeltaTime();
    FingerObserver& fingers = FingerObserver::Instance();
    // ShouldObserve has to be called in every frame, even without touches, because it lifts
    // vanished fingers and ends the waiting for release.
    const bool shouldObserveFingers = fingers.ShouldObserve(seconds);
    if (shouldObserveFingers) fingers.Observe(seconds);
    MouseObserver& mice = MouseObserver::Instance();
    const bool shouldObserveMice = mice.ShouldObserve(seconds);
    if (shouldObserveMice) mice.Observe(seconds);
    GestureObserver::Instance().ObserveGestures(seconds, shouldObserveFingers, shouldObserveMice);
}

}  // namespace game
