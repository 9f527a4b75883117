/*
 * Moves the war's chest along a bar according to the score of both alliances. SetNewTarget turns
 * the scores into a place with PlaceOf and starts a move, UpdateUI carries it on frame by frame,
 * and Finish cuts it short. Both ways end with the bar exactly on the target and with a closing
 * clip chosen from the bar's value. Init must run before SetNewTarget, since it adds the clips and
 * sets chestAnim.
 */
#include "social/war/windows/WorldWarChestHudController.h"

#include <algorithm>

#include "engine/ui/Templates.h"
#include "liveops/rails/RailsMgr.h"
#include "social/war/WorldWarConfig.h"
#include "social/war/windows/WinMgrWar.h"
#include "ui/info/EncyclopediaConfig.h"
#include "ui/info/WinMgrInfo.h"
#include "ui/manager/WinMgrHiding.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

const engine::TemplateComponent<WorldWarChestHudController> s_warChestHud("WorldWarChestHudController");

constexpr float MIDDLE = 0.5f;

// While it moves, the chest leans that way; at its end it stands still again.
engine::AnimationClipPtr MakeChestClip(const char* name, float lean, float scale) {
    using enum engine::AnimationClip::Property;
    constexpr float SECONDS = 0.9f;
    auto clip = std::make_shared<engine::AnimationClip>();
    clip->name = name;
    clip->length = SECONDS;
    // The swings die down: a lean of 12 goes to 12, -7.2, 4.8 and back to 0. With a lean of 0 the
    // chest just grows and shrinks. Both tracks end at their starting values, so no tilt or size
    // is left over.
    clip->tracks = {{"", Rotation, {{0, 0}, {0.15f, lean}, {0.35f, -lean * 0.6f}, {0.55f, lean * 0.4f}, {SECONDS, 0}}},
                    {"", Scale, {{0, 1}, {0.2f, scale}, {SECONDS, 1}}}};
    return clip;
}

}  // namespace

void WorldWarChestHudController::Init() {
    auto* animation = warChestButton->GetOrAddComponent<engine::Animation>();
    animation->AddClip(MakeChestClip("WarChestMoveLeft", 12, 1.1f));
    animation->AddClip(MakeChestClip("WarChestMoveRight", -12, 1.1f));
    animation->AddClip(MakeChestClip("WarChestShake", 6, 1));
    animation->AddClip(MakeChestClip("WarChestAlly", 0, 1.2f));
    animation->AddClip(MakeChestClip("WarChestEnemy", 0, 1.1f));
    animation->AddClip(MakeChestClip("WarChestTied", 0, 1.05f));
    chestAnim = animation;
    // The button is the bar's thumb, so setting the bar's value moves the chest with it.
    warChestProgress->thumb = warChestButton->GetComponent<engine::Widget>();
    warChestProgress->SetValue(MIDDLE);
    Util::OnTap(warChestButton, "world_war_chest_click", &OnChestTapped);
}

// A lead of the player's side gives a positive difference, which is subtracted and so pulls the
// chest below the middle. If a tick were 3 stars and moved it by 0.05, 30 stars against 24 would
// give 0.5 - 6 / 3 * 0.05 = 0.4.
float WorldWarChestHudController::PlaceOf(const Score& own, const Score& enemy, const WorldWarConfig& config) {
    float difference = 0, tick = 0;
    if (own.stars != enemy.stars) {
        difference = static_cast<float>(own.stars - enemy.stars);
        tick = config.warChestStarsPerMoveTick;
    } else if (own.destruction != enemy.destruction) {
        difference = own.destruction - enemy.destruction;
        tick = config.warChestDestructPerMoveTick;
    } else {  // with equal stars and destruction, the faster side leads
        // The operands are swapped here, because less time is better.
        difference = static_cast<float>(enemy.battleTime - own.battleTime);
        tick = config.warChestBattleTimePerMoveTick;
    }
    // A tick of zero would divide by zero; the chest then stays in the middle.
    if (tick == 0) return MIDDLE;
    return std::clamp(MIDDLE - difference / tick * config.warChestMoveTickAmount, 0.0f, 1.0f);
}

void WorldWarChestHudController::SetNewTarget(const Score& own, const Score& enemy, const WorldWarConfig& config) {
    const float target = PlaceOf(own, enemy, config);
    // Scores that lead to the same place don't restart a move that is running or replay its clip.
    if (target == m_targetPosition) return;
    m_targetPosition = target;
    // The direction is taken from where the chest is now, not from its last target, so a change
    // during a move leans the right way. If it already stands on the new target, it shakes.
    const float now = warChestProgress->Value();
    chestAnim->Play(target < now ? "WarChestMoveLeft" : target > now ? "WarChestMoveRight" : "WarChestShake");
    m_isPlaying = true;
    m_curDurationSeconds = 0;
}

// Each frame closes a part of the gap, so the chest slows down at its end.
void WorldWarChestHudController::UpdateUI(float seconds) {
    if (!m_isPlaying) return;
    // A duration of zero or less jumps straight to the target, which also keeps it out of the
    // division below.
    if (animDurationSeconds <= 0 || m_curDurationSeconds >= animDurationSeconds) {
        // Set before the closing clip is chosen, since its name depends on the bar's value.
        warChestProgress->SetValue(m_targetPosition);
        m_isPlaying = false;
        chestAnim->Play(GetEndAnimationClipName());
        return;
    }
    const float now = warChestProgress->Value();
    // The part grows with time: 0.5 of 2 seconds closes a quarter of what is left, so from 0.5
    // towards 0.3 the chest goes to 0.45.
    warChestProgress->SetValue(engine::Lerp(now, m_targetPosition, m_curDurationSeconds / animDurationSeconds));
    m_curDurationSeconds += seconds;
}

void WorldWarChestHudController::Finish() {
    // Lets the HUD call this before Init.
    if (!chestAnim) return;
    m_curDurationSeconds = animDurationSeconds;
    m_isPlaying = false;
    warChestProgress->SetValue(m_targetPosition);
    chestAnim->Stop();
    // Puts the chest into a pose of the closing clip without playing it.
    chestAnim->Sample(GetEndAnimationClipName(), 1);
}

const char* WorldWarChestHudController::GetEndAnimationClipName() const {
    const float value = warChestProgress->Value();
    return value < MIDDLE ? "WarChestAlly" : value > MIDDLE ? "WarChestEnemy" : "WarChestTied";
}

void WorldWarChestHudController::OnChestTapped() {
    // The guided introduction is tried only if war actions are allowed, and the encyclopedia stays
    // closed when it takes over the tap.
    if (!RailsMgr::ShouldAllowWorldWarAction() ||
        RailsMgr::CheckAndGo(TagEnum::STAT_FTUE_WORLD_WAR_CHEST_INTRO, "world_war_chest_intro"))
        return;
    WinMgr::HideChatWin();
    WinMgr::HideWorldWarChooseParticipants();
    WinMgr::ShowEncyclopediaWin(EncyclopediaConfig::WORLD_WAR, "encyclopedia_entry_worldwar_war_chests");
}

}  // namespace game
