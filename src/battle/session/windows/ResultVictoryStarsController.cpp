/*
 * Shows the stars earned in a battle and pops them in with a sound. Call ResetStars before Show,
 * which activates stars but hides none, and Animate last, since it skips inactive stars.
 */
#include "battle/session/windows/ResultVictoryStarsController.h"

#include "battle/session/BattleMgr.h"
#include "battle/session/windows/BattleUI.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/ui/Templates.h"
#include "presentation/audio/AudioMgr.h"

namespace game {
namespace {

const engine::TemplateComponent<ResultVictoryStarsController> s_resultStars("ResultVictoryStarsController");

}  // namespace

void ResultVictoryStarsController::ResetStars() {
    StopAllTasks();
    for (const auto& star : m_victoryObjects) {
        // A tween still running could change the scale again after it is set to 0.
        engine::Tween::StopAll(star.Get());
        star->SetActive(false);
        star->SetLocalScale(0);
    }
}

void ResultVictoryStarsController::Show() {
    const std::vector<TagEnum>& earned = BattleMgr::GetVictoryMessages();
    int32_t shown = 0;
    for (const BattleUI::StarKind& kind : BattleUI::StarKinds()) {
        // The index is the number of stars shown so far, so skipped kinds leave no gap. If the
        // second and third kinds are earned, they take objects 0 and 1.
        engine::SceneObject* star = m_victoryObjects[static_cast<size_t>(shown)];
        if (!star || shown >= BattleMgr::GetVictoryCount() || std::ranges::count(earned, kind.tag) == 0) continue;
        ++shown;
        star->SetActive(true);
        star->FindChild("VictorySprite")->GetComponent<engine::Image>()->SetSpriteName(kind.sprite);
        star->FindChild("VictoryLabel")
            ->GetComponent<engine::Label>()
            ->SetText(MiscMessageMgr::GetWithLoc(kind.captionId));
    }
}

void ResultVictoryStarsController::Animate(std::function<void()> onStar) {
    constexpr float FIRST_POP = 0.5f, BETWEEN_POPS = 0.3f, UNTIL_SOUND = 0.2f;
    // Three stars pop at 0.5, 0.8 and 1.1 seconds, with their sounds at 0.7, 1.0 and 1.3.
    float delay = FIRST_POP;
    for (const auto& star : m_victoryObjects) {
        if (!star->IsActive()) continue;
        BattleUI::Pop(*star, delay);
        if (onStar) After(delay, onStar);
        After(delay + UNTIL_SOUND, [] { AudioMgr::Play(TagEnum::battle_star_earned_window); });
        delay += BETWEEN_POPS;
    }
}

}  // namespace game
