/*
 * Turns what the finger, gesture and mouse observers report into taps, repeated taps, moves of the
 * selected entity and camera movement. The handlers share one GameInputState: placing a finger
 * records what it touches, moving it decides between swipe and hold, and lifting it completes a
 * move or taps. A finger in the set of swiping fingers suppresses taps and repeats for the others
 * too. Swipes are first offered to the selected entity and then to the camera in use, while
 * pinches and scrolling go straight to that camera. Init must run before the camera getters are
 * used.
 */
#include "presentation/input/GameInputArbitrator.h"

#include <algorithm>

#include "app/Main.h"
#include "app/MainContext.h"
#include "app/simulation/MainLoops.h"
#include "config/settings/GlobalVars.h"
#include "config/settings/GlobalVarsBuiltIns.h"
#include "core/UtilPlatform.h"
#include "engine/Camera.h"
#include "engine/Clock.h"
#include "engine/InputState.h"
#include "engine/SceneObject.h"
#include "liveops/rails/RailStep.h"
#include "liveops/rails/RailsMgr.h"
#include "presentation/camera/UtilScreen.h"
#include "presentation/input/GameInputState.h"
#include "presentation/input/GameInputWindows.h"
#include "presentation/input/InputFilter.h"
#include "presentation/input/InputHandler.h"
#include "presentation/input/InputHandlerHelper.h"
#include "presentation/input/InputObservers.h"
#include "world/entity/EntityController.h"

// Fingers become taps, holds, drags and moves of a camera.
namespace game {
namespace {

constexpr double REPEAT_HOLD_TIME = 0.5;                   // seconds until a held finger repeats its tap
constexpr float REPEAT_HOLD_TAP_COOLDOWN = 0.12f;          // seconds between two
constexpr float DAMPENING_PAUSE = 0.25f;                   // after a pinch
constexpr int32_t MOUSE_ID = 0, MOUSE_DRAG_TRESHOLD = 25;  // a mouse is steadier than a finger on a coarse screen

// The slot is never freed, so a handler that runs late at exit still finds it. It starts with a
// default state, which makes State() usable before Init.
std::unique_ptr<GameInputState>& InputStateSlot() {
    static auto* slot = new std::unique_ptr<GameInputState>(std::make_unique<GameInputState>());
    return *slot;
}

// One handler for the whole run, so that removing and adding concern the same one.
const engine::Callback<Gesture&>& SwipeHandler() {
    static const engine::Callback<Gesture&> handler([](Gesture& gesture) { GameInputArbitrator::OnSwipe(gesture); });
    return handler;
}

// Switches all handlers except those for swipes, which also depend on the camera's lock.
void ListenToInput(bool listen) {
    const auto set = [listen](auto& event, const auto& handler) {
        if (listen)
            event.AddOnce(handler);
        else
            event.Remove(handler);
    };
    using In = GameInputArbitrator;
    set(FingerObserver::FingerPlaced, FingerEventHandler([](Finger& finger) { In::OnFingerPlaced(finger); }));
    set(FingerObserver::FingerActive, FingerEventHandler([](Finger& finger) { In::OnFingerActive(finger); }));
    set(FingerObserver::FingerLifted, FingerEventHandler([](Finger& finger) { In::OnFingerLifted(finger); }));
    set(GestureObserver::Pinched, GestureEventHandler([](Gesture& gesture) { In::OnPinch(gesture); }));
    set(MouseObserver::MouseScrolled, MouseEventHandler([](Mouse& mouse) { In::OnMouseScrolled(mouse); }));
}

// Swipes are heard exactly while input is enabled and the camera isn't locked.
void ListenToSwipes() {
    // Removing first keeps a single registration, however often the flag or the lock is set to the
    // value it already has.
    GestureObserver::Swiped.Remove(SwipeHandler());
    if (GlobalVars::inputEnabled && !GameInputArbitrator::State().m_isLocked)
        GestureObserver::Swiped.Add(SwipeHandler());
}

// A camera for a scene of its own. The window that has one chooses its layers, and switches it on.
engine::Camera* MakeMapCamera(engine::Ref<engine::Camera>& slot, const char* name) {
    // The slot belongs to the main context, not to the input state, so a repeated Init uses the
    // same camera again while it exists.
    if (!slot) {
        slot = engine::SceneObject::Create(name)->AddComponent<engine::Camera>();
        slot->SetCullingMask(0);
    }
    return slot.Get();
}

// Calls the camera controller that is in use.
template <class Call>
void WithCamera(const Call& call) {
    // The world war comes before the laws window, and the city's camera is the remaining case. If
    // the chosen controller is missing, nothing is called, rather than moving a camera that isn't
    // in view. The call must accept both controller types, hence the generic lambdas.
    GameInputState& state = GameInputArbitrator::State();
    if (GlobalVars::worldWarMode) {
        if (state.m_wwCameraHelper) call(*state.m_wwCameraHelper);
    } else if (GameInputWindows::IsLawsCameraInUse()) {
        if (state.m_lawsCameraHelper) call(*state.m_lawsCameraHelper);
    } else if (state.m_cameraHelper) {
        call(*state.m_cameraHelper);
    }
}

// A step that waits for a click in the interface, and allows nothing else.
bool IsWaitingForInterface() {
    const RailStep* step = RailsMgr::IsEnabled() ? RailsMgr::CurrentStep() : nullptr;
    return step && step->HasTags(TagEnum::ui) && !step->HasTags(TagEnum::allow_freedom);
}

// After a pinch, the finger that is lifted last may hardly have moved, but mustn't tap. In a battle, several fingers
// that don't move each count as a tap.
void KeepOthersFromTapping(const Finger& lifted, bool wasSwiping) {
    // Marking a finger as swiping is enough to stop its tap, since OnFingerLifted looks at the
    // set. With two fingers resting at home, lifting the first marks the second, whose own lift
    // then does nothing.
    if (!wasSwiping && !Main::IsAtPeacefulHome()) return;
    for (const auto& finger : FingerObserver::Instance().Inputs())
        if (finger->Id != lifted.Id) GameInputArbitrator::State().m_swipingFingers.insert(finger->Id);
}

void StopHolding() {
    // A cooldown of zero lets the next hold tap as soon as it is recognised, instead of waiting
    // for one more interval.
    GameInputState& state = GameInputArbitrator::State();
    state.m_enableRepeatHoldTap = false;
    state.m_repeatHoldTapCooldown = 0;
}

}  // namespace

GameInputState& GameInputArbitrator::State() {
    return *InputStateSlot();
}

void GameInputArbitrator::Init() {
    // Replaces the whole state, so references taken from State() before this are no longer valid.
    // The local one is taken afterwards for that reason.
    InputStateSlot() = std::make_unique<GameInputState>();
    GameInputState& state = State();
    MainContext& main = Main::Context();
    InputObserver::Create();
    InputFilter::Init();
    InputHandler::InstallClickRules();
    state.m_cameraHelper = std::make_unique<CameraHelper>();
    state.m_wwCameraHelper = std::make_unique<PerspectiveCameraHelper>(MakeMapCamera(main.wwCamera, "WorldWarCamera"),
                                                                       GlobalVars::WW_CAMERA_LIMITS_MIN,
                                                                       GlobalVars::WW_CAMERA_LIMITS_MAX, true);
    state.m_lawsCameraHelper = std::make_unique<PerspectiveCameraHelper>(
        MakeMapCamera(main.lawsCamera, "LawsCamera"), GlobalVars::LAWS_CAMERA_BRANCH_LIMITS_MIN,
        GlobalVars::LAWS_CAMERA_BRANCH_LIMITS_MAX, false, GlobalVars::LAWS_CAMERA_POS);
    EnableInput();
    GlobalVars::lastInputTime = Main::GetLocalTime();
}

void GameInputArbitrator::EnableInput() {
    GlobalVars::inputEnabled = true;
    ListenToInput(true);
    ListenToSwipes();
}

void GameInputArbitrator::DisableInput() {
    // The flag must change before ListenToSwipes, which reads it.
    GlobalVars::inputEnabled = false;
    ListenToInput(false);
    ListenToSwipes();
}

void GameInputArbitrator::EndOfFrameUpdate(float deltaTime) {
    WithCamera([deltaTime](auto& camera) { camera.EndOfFrameUpdate(deltaTime); });
    ExecuteKeyboardCommand();
    // Presses on widgets and typing never reach the finger observers, but they are input too.
    const engine::InputState& input = engine::Input::Current();
    if (!input.touches.empty() || !input.keys.empty()) GlobalVars::lastInputTime = Main::GetLocalTime();
}

bool GameInputArbitrator::HasBeenIdle() {
    return Main::GetLocalTime() - GlobalVars::lastInputTime > GlobalVars::IDLE_TIMEOUT;
}

// --- fingers

void GameInputArbitrator::OnFingerPlaced(Finger& input) {
    GameInputState& state = State();
    // A leftover id would keep the set filled, and every later lift would pass for the end of a
    // swipe.
    if (GestureObserver::Count() == 0) state.m_swipingFingers.clear();  // some were lifted while input was off
    if (CanInteractWithObjectsInSim()) {
        // The selected entity wins over others at the same spot; picking runs only if the finger
        // misses it.
        EntityController* selected = SelectedObject();
        state.m_touchDownObject = selected && IsFingerTouchingSelected(input.Position)
                                      ? selected
                                      : InputHandlerHelper::pickObject(input, nullptr);
    }
    if (input.IsOnLayer(InputLayers::UITemplates)) state.m_fingersOnTemplates.insert(input.Id);
    GlobalVars::lastInputTime = Main::GetLocalTime();
}

void GameInputArbitrator::OnFingerActive(Finger& input) {
    GameInputState& state = State();
    const float moved = (input.Position - input.OriginalPosition).Length();
    // At a DPI factor of 2, a finger may move 50 pixels before it swipes, but a mouse only 25. At
    // a factor below 1, both get the smaller value.
    const int32_t threshold = input.Id == MOUSE_ID ? std::min(DragTreshold(), MOUSE_DRAG_TRESHOLD) : DragTreshold();
    // Once a hold repeats, its finger may wander without becoming a swipe. The other way round, a
    // swiping finger stays one until it is lifted, even if it returns to its origin.
    if (!state.m_enableRepeatHoldTap && moved > static_cast<float>(threshold)) state.m_swipingFingers.insert(input.Id);
    if (!state.m_swipingFingers.empty()) {
        state.m_repeatHoldTapCooldown = REPEAT_HOLD_TAP_COOLDOWN;
        state.m_enableRepeatHoldTap = false;
        return;
    }
    // At home a hold never starts to repeat, so a long press there gives a single tap when it
    // ends.
    if (Main::getUnwarpedTime() - input.TimeOfOrigin > REPEAT_HOLD_TIME && !Main::IsAtPeacefulHome())
        state.m_enableRepeatHoldTap = true;
    if (!state.m_enableRepeatHoldTap) return;
    // With frames of 0.05 seconds, a cooldown of 0.12 falls to 0.07, 0.02 and -0.03, so the third
    // frame taps. All held fingers draw on this one cooldown, and the tap goes to the finger whose
    // call uses it up.
    state.m_repeatHoldTapCooldown -= engine::Clock::DeltaTime();
    if (state.m_repeatHoldTapCooldown > 0) return;
    state.m_repeatHoldTapCooldown = REPEAT_HOLD_TAP_COOLDOWN;
    OnTap(input);
}

void GameInputArbitrator::OnFingerLifted(Finger& input) {
    GameInputState& state = State();
    // Must be read before the id is erased, or a finger that swiped alone would tap when lifted.
    const bool wasSwiping = !state.m_swipingFingers.empty();
    state.m_swipingFingers.erase(input.Id);
    KeepOthersFromTapping(input, wasSwiping);
    StopHolding();
    // Uses the widget under the finger at the start, because its click handler may have hidden it since.
    const bool beganOnTemplate = state.m_fingersOnTemplates.erase(input.Id) > 0;
    // A finger that only pressed a template ends here, without completing a move or tapping the
    // world behind it. One that swiped off the template goes on, because it may have been moving
    // an entity.
    if ((beganOnTemplate && !wasSwiping) || input.IsOnLayer(InputLayers::UITemplates)) return;
    // Two or more fingers mean that a pinch is ending. The pause keeps the last movements of the
    // fingers from carrying the camera on.
    if (GestureObserver::Count() >= 2) Main::PauseCameraDampening(DAMPENING_PAUSE);
    state.m_touchDownObject = nullptr;
    if (state.m_moveHappened && state.m_validMoveLocation && !state.m_nudge) {
        // Deselecting is what completes the move, so the entity is remembered first. A step that
        // waits for the interface gets it selected again. After a nudge or at an invalid place,
        // the selection stays and the move remains open.
        const engine::Ref<EntityController> moved = state.SelectedObject;
        const bool keepsSelection = IsWaitingForInterface();
        DoUnselect(false);
        if (keepsSelection) {
            state.m_lastSelectedObject = nullptr;
            if (moved) DoSelect(*moved, false);
        }
    }
    if (!wasSwiping && GestureObserver::Count() == 1) OnTap(input);
}

void GameInputArbitrator::OnTap(const IInput& input) {
    // Held fingers arrive here too, so this also stops repeated taps during such a step.
    if (IsWaitingForInterface()) return;
    MainContext& main = Main::Context();
    const size_t touches = engine::Input::Current().touches.size();
    if (main.isInDebugInterrupt && Util::HasDeveloperTools()) {
        main.isWaitingTerminalCommand = main.hasBeenDebugInterrupted = true;
        if (touches > 0) ShowKeyboard();
        return;
    }
    if (touches > 1) DoUnselect(false);
    GameInputState& state = State();
    // Finger and place are recorded before the checks below, because the functions that handle the
    // tap take no arguments.
    state.m_onTapFinger = input;
    state.m_onTapIsoPos = getFirstIsoTouchPoint(input.Position);
    if (state.m_createSelectedMode) CreateObjectAtTap();
    if (!GlobalVars::isWorldFinishedPopulating || !CanInteractWithObjectsInSim()) return;
    // Watching a defence of the home is neither case, so taps do nothing there.
    if (Main::IsAtPeacefulHome())
        OnHomeTap();
    else if (Main::GetCurrentPlayState() != GamePlayState::Home_Defense)
        OnAwayTap();
}

// --- gestures

void GameInputArbitrator::OnSwipe(Gesture& gesture) {
    // The order counts: DragSelected acts on the gesture, so it mustn't be asked during a
    // repeating hold, and the camera gets only what it refuses.
    if (State().m_enableRepeatHoldTap || DragSelected(gesture)) return;
    WithCamera([&gesture](auto& camera) { camera.OnSwipe(gesture); });
}

void GameInputArbitrator::OnPinch(Gesture& gesture) {
    if (State().m_enableRepeatHoldTap) return;
    WithCamera([&gesture](auto& camera) { camera.OnPinch(gesture); });
}

void GameInputArbitrator::OnMouseScrolled(Mouse& mouse) {
    // A turn of the wheel is neither a touch nor a key, so the check at the end of the frame
    // wouldn't notice it.
    GlobalVars::lastInputTime = Main::GetLocalTime();
    WithCamera([&mouse](auto& camera) { camera.OnMouseScrolled(mouse.DeltaScroll); });
}

// --- the camera

void GameInputArbitrator::LockCamera() {
    GameInputState& state = State();
    // Locks aren't counted: a second call changes nothing, and a single unlock ends them all.
    if (state.m_isLocked) return;
    state.m_swipingFingers.clear();
    state.m_isLocked = true;
    ListenToSwipes();
}

void GameInputArbitrator::UnlockCamera() {
    State().m_isLocked = false;
    ListenToSwipes();
}

void GameInputArbitrator::EnableCameraDampening() {
    GlobalVars::MUTABLE_CAMERA_DAMPENING_FACTOR = GlobalVars::IMMUTABLE_CAMERA_DAMPENING_FACTOR;
}

void GameInputArbitrator::DisableCameraDampening() {
    GlobalVars::MUTABLE_CAMERA_DAMPENING_FACTOR = 0;
}

CameraHelper& GameInputArbitrator::GetCameraHelper() {
    // Init creates the helpers, and the next Init replaces them, so callers shouldn't keep the
    // reference.
    return *State().m_cameraHelper;
}
PerspectiveCameraHelper& GameInputArbitrator::GetWWCameraHelper() {
    return *State().m_wwCameraHelper;
}
PerspectiveCameraHelper& GameInputArbitrator::GetLawsCameraHelper() {
    return *State().m_lawsCameraHelper;
}

// --- questions

bool GameInputArbitrator::CanInteractWithObjectsInSim() {
    // On the war map and in the laws window another camera is in use, the same two cases as in
    // WithCamera, so a finger there doesn't point at the city.
    return !GlobalVars::inFindingNextMatch && !GlobalVars::isResetting() && !GlobalVars::isLoadingPlayer &&
           !GlobalVars::worldWarMode && !GameInputWindows::IsLawsCameraInUse();
}

// A fingertip covers as much on every screen.
int32_t GameInputArbitrator::DragTreshold() {
    constexpr float THRESHOLD = 25;
    // Halves go to the even number: a factor of 1.5 gives 37.5 and so 38, while 2.5 gives 62.5 and
    // so 62.
    return engine::RoundHalfEven(THRESHOLD * Util::DpiFactor());
}

void GameInputArbitrator::ShowKeyboard() {
    engine::Input::StartTextInput();
    State().m_isKeyboardOpen = true;
}

void GameInputArbitrator::ExecuteKeyboardCommand() {
    // Enter counts only after ShowKeyboard, so text input that was started elsewhere isn't ended
    // here.
    if (!State().m_isKeyboardOpen || !engine::Input::Current().WasPressed(engine::Key::Enter)) return;
    engine::Input::StopTextInput();
    State().m_isKeyboardOpen = false;
}

}  // namespace game
