/*
 * Drives the scene through hand-made frames and checks what components, tasks, copies, transforms
 * and events did, mostly by comparing a log of callback names or counting error reports. Time
 * stands still unless Frame moves the manual clock, so a test states exactly how many seconds
 * pass. The component structs are probes that write to s_log or to their own fields, which the
 * test reads afterwards. Scene, clock and report sink are global, so the fixture sets them up
 * before a test and resets them after it.
 */
#include "engine/Scene.h"

#include <gtest/gtest.h>

#include "engine/Callback.h"
#include "engine/Clock.h"
#include "engine/Report.h"
#include "engine/SceneObject.h"

namespace engine {
namespace {

class SceneTest : public testing::Test {
  protected:
    void SetUp() override {
        Clock::Reset();
        Clock::UseManualTime(0);
        // The lambda holds the fixture's address, so TearDown has to take the sink off before the
        // fixture is gone. Reports below Error are dropped, which lets tests count errors alone.
        SetReportSink([this](Severity severity, const std::string& message) {
            if (severity >= Severity::Error) reports.push_back(message);
        });
    }
    void TearDown() override {
        Scene::Clear();
        SetReportSink(nullptr);
        Clock::Reset();
    }
    static void Frame(double seconds) {
        // The clock moves first, so the frame already sees the new time.
        Clock::Advance(seconds);
        Scene::RunFrame();
    }
    std::vector<std::string> reports;
};

// Recorder and the stage hooks append to the same string, which puts their calls in one sequence.
// SetUp doesn't empty it, so a test clears it before the part it records.
std::string s_log;

struct Recorder : Component {
    void Awake() override { s_log += "awake "; }
    void OnEnable() override { s_log += "enable "; }
    void Start() override { s_log += "start "; }
    void FixedUpdate() override { s_log += "fixed "; }
    void Update(float) override { s_log += "update "; }
    void LateUpdate(float) override { s_log += "late "; }
    void OnDisable() override { s_log += "disable "; }
    void OnDestroy() override { s_log += "destroy "; }
    // StartTask runs the part before the first co_await at once. Each later word marks the point
    // in a frame where that kind of wait resumes.
    Task Waits() {
        s_log += "first ";
        co_await NextFixedStep();
        s_log += "step ";
        co_await NextFrame();
        s_log += "frame ";
        co_await EndOfFrame();
        s_log += "end ";
    }
};

TEST_F(SceneTest, AFrameRunsItsStagesInOrder) {
    s_log.clear();
    const char* names[] = {"[events] ", "", "[input] ", "", "", "[animate] ", "", "[layout] ", "[draw] ", "", ""};
    // The index is cast to Stage, so the array has to follow the order of that enum. The hook
    // outlives the loop and therefore captures its name by value.
    for (size_t i = 0; i < std::size(names); ++i) {
        const std::string name = names[i];
        if (!name.empty()) Scene::AddHook(static_cast<Stage>(i), "test", [name] { s_log += name; });
    }
    SceneObject* object = SceneObject::Create("thing");
    auto* recorder = object->AddComponent<Recorder>();
    recorder->StartTask(recorder->Waits());
    // Destroy only marks the object: it still takes part in the whole next frame, and "disable
    // destroy" comes last in the log.
    object->Destroy();
    EXPECT_EQ(s_log, "awake enable first ");
    s_log.clear();
    // 0.27 seconds make two fixed steps here. The task wakes between them, which gives "fixed step
    // fixed". Start belongs to the object's first frame, while Awake and OnEnable already ran
    // inside AddComponent.
    Frame(0.27);
    Scene::RemoveHook("test");
    EXPECT_EQ(
        s_log,
        "[events] start fixed step fixed [input] update frame [animate] late [layout] [draw] end disable destroy ");
}

TEST_F(SceneTest, ActivationRunsInsideTheCallAndOnlyOnChange) {
    SceneObject* parent = SceneObject::CreateInactive("parent");
    SceneObject* child = SceneObject::Create("child", parent);
    s_log.clear();
    auto* recorder = child->AddComponent<Recorder>();
    // The child's own switch is on, but its parent's is off, so it isn't active and Awake is held
    // back until the parent is switched on.
    EXPECT_TRUE(child->IsActiveSelf());
    EXPECT_FALSE(child->IsActive());
    EXPECT_EQ(s_log, "");
    parent->SetActive(true);
    parent->SetActive(true);
    EXPECT_EQ(s_log, "awake enable ");
    const TaskHandle task = recorder->StartTask(recorder->Waits());
    // Switching the parent off disables the child's component and stops its task. The frame below
    // then adds nothing, not even "start ", as the component was off before its first frame came.
    parent->SetActive(false);
    EXPECT_FALSE(task.IsRunning());
    Frame(1);
    EXPECT_EQ(s_log, "awake enable first disable ");
    // A task can't be started on an inactive object: the handle isn't running and one error is
    // reported.
    EXPECT_FALSE(recorder->StartTask(recorder->Waits()).IsRunning());
    EXPECT_EQ(reports.size(), 1u);
}

TEST_F(SceneTest, DestroyedObjectsAreMissingAtOnceOrAtTheEndOfTheFrame) {
    SceneObject* parent = SceneObject::Create("parent");
    const Ref<SceneObject> later = SceneObject::Create("later", parent);
    const Ref<SceneObject> now = SceneObject::Create("now", parent);
    const Ref<Recorder> component = now->AddComponent<Recorder>();
    later->Destroy();
    now->DestroyNow();
    // An object given to Destroy stays reachable and counts as a child until the frame ends, but
    // IsDying tells. DestroyNow empties the references to the object and to its component at once.
    EXPECT_TRUE(later && later->IsDying());
    EXPECT_FALSE(now || component);
    EXPECT_EQ(parent->ChildCount(), 1);
    // The end of the frame removes the object, not the passing of time, so zero seconds are
    // enough.
    Frame(0);
    EXPECT_FALSE(later);
    EXPECT_EQ(parent->ChildCount(), 0);
}

// stretches counts how far a task got, and it also serves as a command: -1 makes Update throw and
// -2 makes it destroy its own object.
struct Unruly : Component {
    TaskHandle task;
    int stretches = 0;
    Task StopsItself() {
        ++stretches;
        co_await NextFrame();
        ++stretches;
        // Stop doesn't cut off the running stretch. The code goes on to the next co_await and is
        // not resumed there, so stretches ends at 3 and not 4.
        task.Stop();
        ++stretches;
        co_await NextFrame();
        ++stretches;
    }
    Task Fails() {
        co_await NextFrame();
        throw std::runtime_error("out of wood");
    }
    Task Outer() {
        try {
            // The exception of an awaited task arrives here, at the co_await, and can be caught
            // like one from a plain call.
            co_await Fails();
        } catch (const std::exception&) {
            stretches = 100;
        }
        co_await Seconds(1);
        co_await Inner(stretches);
        stretches = 300;
    }
    Task Inner(int from) {
        co_await RealSeconds(1);
        stretches = from + 100;
    }
    void Update(float) override {
        if (stretches == -1) throw std::runtime_error("out of stone");
        if (stretches == -2) Object().DestroyNow();
    }
};

TEST_F(SceneTest, TasksStopThemselvesNestAndFailAlone) {
    auto* unruly = SceneObject::Create("unruly")->AddComponent<Unruly>();
    unruly->task = unruly->StartTask(unruly->StopsItself());
    Frame(0.1);
    EXPECT_FALSE(unruly->task.IsRunning());
    Frame(0.1);
    EXPECT_EQ(unruly->stretches, 3);

    unruly->StartTask(unruly->Fails());
    Frame(0.1);
    ASSERT_EQ(reports.size(), 1u);
    EXPECT_NE(reports[0].find("out of wood"), std::string::npos);
    EXPECT_NE(reports[0].find("unruly"), std::string::npos);

    Clock::SetTimeScale(0.25f);
    unruly->StartTask(unruly->Outer());
    Frame(0.1);
    EXPECT_EQ(unruly->stretches, 100);
    // At a scale of 0.25, 13 frames of 0.3 seconds are 3.9 real seconds but 0.975 of game time,
    // just short of Seconds(1).
    for (int i = 0; i < 13; ++i) Frame(0.3);
    EXPECT_EQ(unruly->stretches, 100);  // a second of game time takes four
    // The first of these frames brings game time to 1.05 and starts Inner. The other four give 1.2
    // real seconds, which passes RealSeconds(1) whatever the time scale, so Inner sets 200 and
    // Outer then 300.
    for (int i = 0; i < 5; ++i) Frame(0.3);
    EXPECT_EQ(unruly->stretches, 300);
    EXPECT_EQ(Tasks::Count(), 0u);
}

TEST_F(SceneTest, CallbacksMayFailOrDestroyTheirObject) {
    auto* unruly = SceneObject::Create("unruly")->AddComponent<Unruly>();
    const Ref<Unruly> reference = unruly;
    unruly->stretches = -1;
    Frame(0.1);
    Frame(0.1);
    // Two frames give two reports, so a component that threw is still updated in the next frame.
    EXPECT_EQ(reports.size(), 2u);
    unruly->stretches = -2;
    Frame(0.1);
    // The object is gone, so the test asks the Ref and no longer touches the raw pointer.
    EXPECT_FALSE(reference);
}

struct Holder : Component {
    Ref<SceneObject> label;
    int awakeChildren = -1;
    void Awake() override { awakeChildren = Object().ChildCount(); }
    // The copied field still refers to the original's label. The map turns that into the matching
    // object of the copy.
    void OnCloned(const CloneMap& map) override { label = map(label); }
};

TEST_F(SceneTest, ACopyIsCompleteBeforeItWakesAndRefersToItself) {
    SceneObject* original = SceneObject::CreateInactive("template");
    auto* panel = original->AddComponent<Holder>();
    panel->label = SceneObject::Create("label", original);
    original->SetLocalPosition({1, 2, 3});
    SceneObject* parent = SceneObject::Create("parent");
    SceneObject* copy = original->Clone(parent);
    auto* copied = copy->GetComponent<Holder>();
    // A copy of an inactive object is inactive too, even below an active parent. -1 shows that
    // Awake hasn't run, and 1 after SetActive that the child was there when it did.
    EXPECT_EQ(copied->awakeChildren, -1);
    copy->SetActive(true);
    EXPECT_EQ(copied->awakeChildren, 1);
    EXPECT_TRUE(copied->label == copy->Child(0));
    EXPECT_EQ(copy->LocalPosition(), Vector3(1, 2, 3));
}

TEST_F(SceneTest, ReparentingKeepsTheWorldPlace) {
    SceneObject* parent = SceneObject::Create("parent");
    parent->SetLocalPosition({10, 0, 0});
    parent->SetLocalEulerAngles({0, 0, 90});
    parent->SetLocalScale(2);
    SceneObject* child = SceneObject::Create("child");
    child->SetPosition({10, 4, 1});
    child->SetParent(parent);
    // The child lies (0, 4, 1) from the parent. Undoing the turn of 90 degrees makes y into x, and
    // undoing the scale of 2 halves it: x is 2 and y is 0.
    EXPECT_NEAR(child->LocalPosition().x, 2, 1e-5);
    EXPECT_NEAR(child->LocalPosition().y, 0, 1e-5);
    EXPECT_NEAR(child->LossyScale().x, 1, 1e-5);
    parent->SetPosition({0, 0, 0});
    EXPECT_NEAR(child->Position().y, 4, 1e-5);
    // The child can't become its own ancestor's parent: the call reports an error and changes
    // nothing.
    parent->SetParent(child);
    EXPECT_EQ(reports.size(), 1u);
    EXPECT_EQ(parent->Parent(), nullptr);
}

struct Listener : Referable {
    int calls = 0;
    Event<int>* event = nullptr;
    Listener* other = nullptr;
    void OnValue(int value) {
        calls += value;
        // Bind makes a new callback here, and Remove still finds the stored one, because owner and
        // operation are compared. This happens while the event is calling its listeners.
        event->Remove(Bind<&Listener::OnValue>(this));
        if (other) event->Remove(Bind<&Listener::OnValue>(other));
    }
};

TEST(Callbacks, AreFoundByOwnerAndOperationAlsoWhileTheyRun) {
    Event<int> event;
    Listener first, second;
    auto third = std::make_unique<Listener>();
    first.event = second.event = third->event = &event;
    first.other = &second;
    for (Listener* listener : {&first, &second, third.get()}) {
        event.AddOnce(Bind<&Listener::OnValue>(listener));
        event.AddOnce(Bind<&Listener::OnValue>(listener));
    }
    // Six additions leave three entries, as adding the same owner and operation again has no
    // effect.
    EXPECT_EQ(event.Count(), 3u);
    third.reset();
    event(1);
    event(1);
    EXPECT_EQ(first.calls, 1);
    EXPECT_EQ(second.calls, 0);
    // The first call reaches first, which removes itself and second before second's turn. The
    // entry left over is that of third, whose owner is gone, so it is counted but not called.
    EXPECT_EQ(event.Count(), 1u);
}

}  // namespace
}  // namespace engine
