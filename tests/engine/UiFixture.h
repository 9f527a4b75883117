/*
 * Provides the base for tests of the user interface. Setup replaces the global clock, input,
 * screen size, report sink and template folder, then creates a canvas, and teardown puts those
 * settings back so that no test affects the next. Tests build widgets from template text, and the
 * finger helpers inject touches in canvas points. Time passes only through Frame, which the
 * helpers call after each change.
 */
#pragma once

#include <gtest/gtest.h>

#include "engine/Clock.h"
#include "engine/InputState.h"
#include "engine/Report.h"
#include "engine/Scene.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Touches.h"

namespace engine {

// A canvas of 1280 x 720 without a renderer, time by hand, and fingers that a test moves.
class UiTest : public testing::Test {
  protected:
    void SetUp() override {
        Clock::Reset();
        Clock::UseManualTime(0);
        Input::Reset();
        Canvas::SetScreenSize({1280, 720});
        // The sink captures this fixture, so teardown has to remove it before the fixture is gone.
        // Reports below Warning are dropped.
        SetReportSink([this](Severity severity, const std::string& message) {
            if (severity >= Severity::Warning) reports.push_back(message);
        });
        Templates::SetFolder(SOURCE_DIR "/data/ui");
        canvas = Canvas::Create();
    }
    void TearDown() override {
        Touches::CancelAll();
        Touches::SetHitFilter(nullptr);
        Touches::SetClickGate(nullptr);
        Templates::SetTextLookup(nullptr);
        Templates::SetFolder("");
        Scene::Clear();
        SetReportSink(nullptr);
        Canvas::SetScreenSize({});
        Clock::Reset();
    }
    // The clock moves first because the input takes its time from it, and the scene runs last so
    // that it sees the new input.
    static void Frame(double seconds = 0.05) {
        Clock::Advance(seconds);
        Input::Update(Clock::RealTime());
        Scene::RunFrame();
    }
    // Each phase gets a frame of its own, so a press and its release never fall into the same
    // frame.
    static void Finger(TouchPhase phase, Vector2 point) {
        Input::InjectTouch(1, phase, Canvas::PointToPixel(point));
        Frame();
    }
    static void Tap(Vector2 point) {
        Finger(TouchPhase::Began, point);
        Finger(TouchPhase::Ended, point);
    }
    static void Tap(const char* widget) {
        const SceneObject* object = FindWidget(widget);
        // A failed assertion leaves this helper but not the calling test, which goes on without
        // the tap.
        ASSERT_TRUE(object) << widget;
        Tap(WidgetCenter(*object));
    }
    static void Drag(Vector2 from, Vector2 to, int steps = 5) {
        Finger(TouchPhase::Began, from);
        for (int i = 1; i <= steps; ++i) {
            // With 5 steps from x = 0 to x = 50 the finger moves to 10, 20, 30, 40 and 50. The
            // last move already reaches the target, so the release adds no movement.
            Finger(TouchPhase::Moved, from + (to - from) * (static_cast<float>(i) / static_cast<float>(steps)));
        }
        Finger(TouchPhase::Ended, to);
    }
    SceneObject* Build(std::string_view text) {
        SceneObject* object = Templates::BuildFromText(text, "test", &canvas->Object());
        // The frame lays out the new widgets, so callers can read their rectangles right away.
        Frame();
        return object;
    }
    template <class T>
    static T* Get(const char* path) {
        // Gives null both for a missing object and for an object without that component.
        SceneObject* object = FindWidget(path);
        return object ? object->GetComponent<T>() : nullptr;
    }
    static Rect Seen(const char* path) { return Get<Widget>(path)->WorldRect(); }

    Canvas* canvas = nullptr;
    std::vector<std::string> reports;
};

}  // namespace engine
