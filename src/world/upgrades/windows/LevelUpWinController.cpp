/*
 * Shows a level-up message for three seconds and then hides it again. ShowLevelUpWin stores the
 * texts first and activates the object after that, because OnEnable plays at once and reads them.
 * The end of the animation deactivates the object, so that the next activation plays again.
 */
#include "world/upgrades/windows/LevelUpWinController.h"

#include "engine/ui/Label.h"
#include "presentation/audio/AudioMgr.h"
#include "ui/manager/WinMgr.h"
#include "ui/manager/WindowTypes.h"
#include "world/upgrades/windows/WinMgrUpgrade.h"

namespace game {
namespace {

constexpr char LEVEL_UP_CLIP[] = "LevelUp";

engine::AnimationClipPtr MakeLevelUpClip() {
    using enum engine::AnimationClip::Property;
    constexpr float SECONDS = 3;
    auto clip = std::make_shared<engine::AnimationClip>();
    clip->name = LEVEL_UP_CLIP;
    clip->length = SECONDS;
    // Keys are {second, value}: it fades in until 0.2 s and out from 2.6 s to 3 s, while the size
    // overshoots to 1.08 and settles at 0.35 s.
    clip->tracks = {{"", Alpha, {{0, 0}, {0.2f, 1}, {SECONDS - 0.4f, 1}, {SECONDS, 0}}},
                    {"", Scale, {{0, 0.6f}, {0.2f, 1.08f}, {0.35f, 1}}},
                    {"star", Rotation, {{0, 72}, {0.35f, 0}}}};
    return clip;
}

}  // namespace

engine::Animation& LevelUpWinController::levelAnim() {
    auto* animation = Object().GetOrAddComponent<engine::Animation>();
    if (!animation->HasClip(LEVEL_UP_CLIP)) animation->AddClip(MakeLevelUpClip());
    return *animation;
}

// The next level may come while the last one still shows.
void LevelUpWinController::Init(std::string message, std::string rewardMessage) {
    m_message = std::move(message);
    m_rewardMessage = std::move(rewardMessage);
    // An object that is already active gets no new OnEnable, so the new texts have to start the
    // animation from here.
    if (IsActiveAndEnabled()) Play();
}

void LevelUpWinController::OnEnable() {
    Play();
}

void LevelUpWinController::Play() {
    levelAnim().Play(LEVEL_UP_CLIP, [this] { OnFinished(); });
    AudioMgr::Play(TagEnum::level_up);
    messageLabel->SetText(m_message);
    rewardLabel->SetText(m_rewardMessage);
    rewardPanel->SetActive(!m_rewardMessage.empty());
}

void LevelUpWinController::OnFinished() {
    Object().SetActive(false);
}

void WinMgr::ShowLevelUpWin(const std::string& message, const std::string& rewardMessage) {
    if (LevelUpWinController* window = levelUpWin()) {
        window->Init(message, rewardMessage);
        window->Object().SetActive(true);
    }
}

REGISTER_WINDOW(LevelUpWinController);

}  // namespace game
