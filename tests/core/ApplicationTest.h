/*
 * Gives a test an application object, empty hooks except for the two that return this object, and
 * a clock that stands still between frames. Log lines and engine reports are collected in console
 * and reports instead of being printed. Frame and Steps drive everything: time moves first, then
 * the scene runs with the new time.
 */
#pragma once

#include <gtest/gtest.h>

#include "core/ApplicationHooks.h"
#include "core/log/DBG.h"
#include "engine/Clock.h"
#include "engine/Report.h"
#include "engine/Scene.h"
#include "engine/SceneObject.h"

namespace game {

// An application object in a scene of its own, with time that only the test moves, in steps of 1/8 s.
class ApplicationTest : public testing::Test {
  protected:
    struct Runner : engine::Component {};

    ApplicationTest() {
        engine::Clock::Reset();
        engine::Clock::UseManualTime(0);
        engine::Clock::SetFixedStep(STEP);
        DBG::Reset();
        DBG::SetConsole([this](DBG::LogSeverity, const std::string& text) { console.push_back(text); });
        engine::SetReportSink([this](engine::Severity, const std::string& message) { reports.push_back(message); });
        application = engine::SceneObject::Create("Main")->AddComponent<Runner>();
        Application() = ApplicationHooks();
        Application().GetInstance = [this] { return application.Get(); };
        Application().GetStartupTaskRunner = [this] { return application.Get(); };
    }
    // The scene is cleared while hooks and sinks are still in place, as components may use them
    // when they are destroyed.
    ~ApplicationTest() override {
        engine::Scene::Clear();
        Application() = ApplicationHooks();
        engine::SetReportSink(nullptr);
        DBG::Reset();
        engine::Clock::Reset();
    }
    static void Frame(double seconds) {
        engine::Clock::Advance(seconds);
        engine::Scene::RunFrame();
    }
    static void Steps(int count) {
        for (int i = 0; i < count; ++i) Frame(STEP);
    }

    // An eighth is exact in binary, so repeated steps add up without rounding: eight of them are
    // exactly one second.
    static constexpr float STEP = 0.125f;
    engine::Ref<Runner> application;
    std::vector<std::string> console, reports;
};

}  // namespace game
