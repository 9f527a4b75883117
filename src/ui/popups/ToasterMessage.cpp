/*
 * Shows short notices one at a time in a single slot, and queues those that come in meanwhile. Add
 * starts a run or queues; the first notice slides in, and the end of that animation starts a timed
 * wait. When the wait ends, OnPlayComplete either puts the next text into the slot and waits
 * again, or slides the slot out and ends the run. All steps share one ToasterState, whose
 * isPlaying tells a new run from one under way.
 */
#include "ui/popups/ToasterMessage.h"

#include <deque>

#include "config/settings/PresentationSettings.h"
#include "engine/Animation.h"
#include "engine/Tween.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "presentation/audio/AudioMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/popups/MessageSounds.h"
#include "ui/toolkit/UIMarkup.h"

namespace game {
namespace {

const engine::TemplateComponent<GlobalNotificationSlotController> s_toastSlot("GlobalNotificationSlotController");

constexpr char INTRO[] = "GlobalNotification_IntroAnim", PING[] = "GlobalNotification_PingAnim",
               OUTRO[] = "GlobalNotification_OutroAnim";

struct ToasterState {
    std::deque<std::string> queue;
    std::string message;  // with which the notices began; empty while none shows
    bool isPlaying = false;
    engine::Ref<GlobalNotificationSlotController> slot;
};

ToasterState& Toaster() {
    static ToasterState state;
    return state;
}

// A failed lookup isn't stored, so the next call tries the window again.
GlobalNotificationSlotController* ToastSlot() {
    ToasterState& toaster = Toaster();
    if (!toaster.slot) {
        engine::SceneObject* window = WinMgr::globalToasterMessageWin();
        if (window) toaster.slot = window->GetComponent<GlobalNotificationSlotController>();
    }
    return toaster.slot.Get();
}

engine::AnimationClipPtr MakeToastClip(const char* name, float seconds, engine::AnimationClip::Property property,
                                       std::vector<engine::AnimationClip::Key> keys) {
    auto clip = std::make_shared<engine::AnimationClip>();
    clip->name = name;
    clip->length = seconds;
    clip->tracks.push_back({"slot", property, std::move(keys)});
    return clip;
}

}  // namespace

void PlayMessageSound(std::string_view message) {
    if (message.find(UIMarkup::errorColor) == std::string_view::npos) return;
    // Add calls this before its test for duplicates, so a repeated error is heard even when its
    // text is dropped.
    AudioMgr::Play(TagEnum::global_message_error);
    AudioMgr::Stop(TagEnum::ui_click);
}

void ToasterMessage::Add(const std::string& message, bool allowDuplicates) {
    PlayMessageSound(message);
    ToasterState& toaster = Toaster();
    // While nothing shows, toaster.message is empty, so an empty text counts as known and is
    // dropped unless duplicates are allowed.
    const bool isKnown = message == toaster.message ||
                         std::find(toaster.queue.begin(), toaster.queue.end(), message) != toaster.queue.end();
    if (isKnown && !allowDuplicates) return;
    if (toaster.isPlaying) return toaster.queue.push_back(message);
    toaster.message = message;
    Play(message);
}

void ToasterMessage::Play(const std::string& message) {
    ToasterState& toaster = Toaster();
    GlobalNotificationSlotController* slot = ToastSlot();
    if (!slot) return;
    slot->Label->SetText(message);
    // Later notices of a run skip the intro: the text changes in place and a new wait starts.
    if (toaster.isPlaying) return PlayCurNotifLoop();
    toaster.isPlaying = true;
    slot->Object().SetActive(true);
    // No wait starts here. The end of the intro starts it, so the slide doesn't use up the reading
    // time.
    slot->PlayAnimation(INTRO);
}

// A tween, which a pause of the application doesn't end.
void ToasterMessage::PlayCurNotifLoop() {
    engine::Tween::Wait(ToastSlot(), GlobalVars::ToasterNotifTTLInSec).OnComplete(OnPlayComplete);
}

void ToasterMessage::OnPlayComplete() {
    ToasterState& toaster = Toaster();
    GlobalNotificationSlotController* slot = ToastSlot();
    if (!slot) return;
    if (toaster.queue.empty()) {
        // Ends the run, so that the next Add begins with the intro again and may repeat the first
        // text.
        toaster.message.clear();
        toaster.isPlaying = false;
        return slot->PlayAnimation(OUTRO);
    }
    // Taken out before pop_front, which destroys the queue's own string.
    const std::string next = std::move(toaster.queue.front());
    toaster.queue.pop_front();
    Play(next);
    slot->PlayAnimation(PING);
}

void ToasterMessage::Reset() {
    Toaster() = {};
}

void GlobalNotificationSlotController::Awake() {
    Controller::Awake();
    using Property = engine::AnimationClip::Property;
    constexpr float OUTSIDE = 110, INSIDE = 0;  // units above its place
    auto* animation = Object().GetOrAddComponent<engine::Animation>();
    animation->AddClip(MakeToastClip(INTRO, 0.3f, Property::Y, {{0, OUTSIDE}, {0.3f, INSIDE}}));
    // Grows from 1 to 1.08 in 0.12 s and is back at 1 after 0.3 s, so it can be played again
    // without a jump.
    animation->AddClip(MakeToastClip(PING, 0.3f, Property::Scale, {{0, 1}, {0.12f, 1.08f}, {0.3f, 1}}));
    animation->AddClip(MakeToastClip(OUTRO, 0.3f, Property::Y, {{0, INSIDE}, {0.3f, OUTSIDE}}));
    m_animation = animation;
}

void GlobalNotificationSlotController::PlayAnimation(const char* clip) {
    std::function<void()> finished;
    // Compares addresses, not letters: the callback is set only when the caller passes this file's
    // INTRO array itself.
    if (clip == INTRO) finished = [this] { OnGlobalNotifIntroAnimEndTrigger(); };
    m_animation->Play(clip, std::move(finished));
}

void GlobalNotificationSlotController::OnGlobalNotifIntroAnimEndTrigger() {
    PlayAnimation(PING);
    ToasterMessage::PlayCurNotifLoop();
}

}  // namespace game
