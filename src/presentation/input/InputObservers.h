#pragma once

#include <memory>

#include "engine/Callback.h"
#include "engine/Component.h"
#include "presentation/input/InputRecords.h"

// Turn what the device reports in a frame into records and events. What a touch means is decided by whoever listens.
namespace game {

using FingerEventHandler = engine::Callback<Finger&>;
using GestureEventHandler = engine::Callback<Gesture&>;
using MouseEventHandler = engine::Callback<Mouse&>;
using MouseButtonEventHandler = engine::Callback<MouseClick&>;

class IInputObserver {
  public:
    virtual ~IInputObserver() = default;
    virtual int Count() const = 0;
    virtual bool ShouldObserve(float deltaTime) = 0;  // housekeeping first; true when Observe is to run in this frame
    virtual void Observe(float deltaTime) = 0;
    virtual Gesture::InputList Inputs() const = 0;
};

// Ignores a touch that begins on the HUD while no other finger is down, and then all others until every finger is
// lifted.
class FingerObserver : public IInputObserver {
  public:
    static FingerObserver& Instance();

    int Count() const override { return m_fingers.Count(); }
    bool ShouldObserve(float deltaTime) override;
    void Observe(float deltaTime) override;
    Gesture::InputList Inputs() const override;

    static inline engine::Event<Finger&> FingerPlaced, FingerActive, FingerLifted, FingerTapped;

  private:
    void LiftVanished();

    SmallerDictionary<int32_t, std::shared_ptr<Finger>> m_fingers;
    bool m_waitForRelease = false;
};

// The left button is handled as a finger, so this only observes the wheel, over the world.
class MouseObserver : public IInputObserver {
  public:
    static MouseObserver& Instance();

    int Count() const override { return m_mouse.Clicks.Count() + m_simulatedMouse.Clicks.Count(); }
    bool ShouldObserve(float deltaTime) override;
    void Observe(float deltaTime) override;
    Gesture::InputList Inputs() const override;
    game::Mouse& Mouse() { return m_mouse; }
    game::Mouse& SimulatedMouse() { return m_simulatedMouse; }
    bool IsSimulatingSecondMouse = false;

    static inline engine::Event<MouseClick&> MouseButtonPressed, MouseButtonActive, MouseButtonReleased;
    static inline engine::Event<game::Mouse&> MouseScrolled;

  private:
    MouseObserver();
    game::Mouse m_mouse, m_simulatedMouse;
};

class GestureObserver {
  public:
    static GestureObserver& Instance();

    static int Count();  // fingers and mouse buttons that are down
    void ObserveGestures(float deltaTime, bool shouldObserveFingerGestures, bool shouldObserveMouseGestures);

    // Pinched and Twisted only with two fingers or more, and in this order.
    static inline engine::Event<Gesture&> Swiped, Pinched, Twisted;

  private:
    void Gather(const IInputObserver& observer);

    Gesture m_gesture;
};

// Drives the three once per frame.
class InputObserver : public engine::Component {
  public:
    static void Create();  // once
    static void Reset();   // forgets fingers and listeners, for tests
    void Update(float seconds) override;
};

}  // namespace game
