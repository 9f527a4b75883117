/*
 * Plays a queue of artifacts one by one. ShowAll() fills the queue, and ShowNext() takes the front
 * one, has the virtual Fill() set its texts and starts Play(). A timer or a tap leads to
 * EndPlaying(), which puts everything in its final state and brings up the buttons. When the queue
 * is empty, ShowNext() closes the window and reports to the caller. The subclasses vary the texts
 * and, through FirstStar(), which stars are animated.
 */
#include "progression/museum/windows/ArtifactRevealWin.h"

#include <algorithm>

#include "app/Main.h"
#include "content/gameconfig/GameConfig.h"
#include "content/texts/MiscMessageMgr.h"
#include "engine/Tween.h"
#include "liveops/rails/RailsMgr.h"
#include "player/PlayerModel.h"
#include "presentation/audio/AudioMgr.h"
#include "progression/museum/ArtifactConfigs.h"
#include "progression/museum/MuseumData.h"
#include "progression/museum/windows/ArtifactBreakdown.h"
#include "progression/museum/windows/WinMgrArtifacts.h"
#include "ui/manager/WindowTypes.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilTaps.h"

namespace game {
namespace {

constexpr float PICTURE_SECONDS = 0.5f, STAR_SECONDS = 0.22f, TINY = 0.01f;

// Out of nothing, a little too large, and back.
void PopIn(engine::SceneObject& object, float delay, float seconds) {
    // The small scale is set at once and not by the tween, so the object stays tiny while its
    // delay runs.
    object.SetLocalScale(TINY);
    engine::Tween::Scale(&object, {1, 1, 1}, seconds).With(engine::Ease::BackOut).Delay(delay);
}

void ShowAtOnce(engine::SceneObject& object) {
    // A tween still running would overwrite the scale set below, so it has to stop first.
    engine::Tween::StopAll(&object);
    object.SetLocalScale(1);
}

}  // namespace

void ArtifactRevealWin::Init() {
    WindowController::Init();
    Util::OnTap(&doneButton->Object(), "artifact_anim_win_close_click", [this] { ShowNext(); });
    Util::OnTap(inputCollider, "artifact_anim_win_tap", [this] { OnTap(); });
}

void ArtifactRevealWin::OnDisable() {
    WindowController::OnDisable();
    // Forgets everything, so the next ShowAll() finds no current artifact and starts afresh.
    // Clearing m_isPlaying also makes a pending timer do nothing.
    m_queue.clear();
    m_artifact = nullptr;
    m_onComplete = nullptr;
    m_isPlaying = false;
}

void ArtifactRevealWin::ShowAll(const std::vector<ArtifactPtr>& artifacts, Action onComplete) {
    m_queue.insert(m_queue.end(), artifacts.begin(), artifacts.end());
    // Something is on show already, and ShowNext() will reach the added ones in turn. An empty
    // list with nothing on show goes on to ShowNext(), which closes the window and calls
    // onComplete at once.
    if (m_artifact) return;
    m_onComplete = std::move(onComplete);
    ShowNext();
}

void ArtifactRevealWin::ShowNext() {
    if (m_queue.empty()) {
        // Taken out before closing, since OnDisable() clears m_onComplete. It is called last, when
        // m_artifact is null, so that it may itself start a new round with ShowAll().
        const Action onComplete = std::exchange(m_onComplete, nullptr);
        // The qualified call is needed: this class's own Close() calls ShowNext() and would
        // recurse without end.
        WindowController::Close();
        m_artifact = nullptr;
        if (onComplete) onComplete();
        return;
    }
    m_artifact = m_queue.front();
    m_queue.pop_front();
    Fill(*m_artifact);
    Play();
}

void ArtifactRevealWin::Fill(const Artifact& artifact) {
    artifactLabel->SetText(artifact.GetTitle());
    categoryLabel->SetText(artifact.GetCategoryName());
    for (size_t i = 0; i < modifiers.size(); ++i) {
        const auto index = static_cast<int32_t>(i);
        // There may be more labels than modifiers. Spare labels are emptied, or they would keep
        // the text of the artifact before.
        const bool exists = i < artifact.modifiers.size();
        const std::string color = exists && artifact.IsModifierUnlocked(index) ? artifact.GetModifierColor(index)
                                                                               : std::string(UIMarkup::commonColorDead);
        modifiers[i]->SetText(exists ? color + artifact.PrintModifier(index) : "");
    }
}

void ArtifactRevealWin::Play() {
    // The clamp keeps the first animated star within 0 and count, for instance when FirstStar()
    // returns -1 for a quality of 0.
    const int count = static_cast<int>(m_artifact->quality), first = std::clamp(FirstStar(*m_artifact), 0, count);
    m_isPlaying = true;
    buttons->SetActive(false);
    continueLabel->SetText("");
    picture->Show(*m_artifact);
    PopIn(*glow, 0, PICTURE_SECONDS);
    PopIn(picture->Object(), 0, PICTURE_SECONDS);
    ShowArtifactStars(stars, count);
    for (int i = 0; i < static_cast<int>(stars.size()); ++i) {
        engine::SceneObject& star = stars[static_cast<size_t>(i)]->Object();
        // Stars from first up to count pop in one after the other. With quality 3 and first 0 they
        // start at 0.5, 0.72 and 0.94 seconds, and the timer below fires at 1.16. The others,
        // filled or empty, stand there from the start.
        if (i >= first && i < count)
            PopIn(star, PICTURE_SECONDS + STAR_SECONDS * static_cast<float>(i - first), STAR_SECONDS);
        else
            ShowAtOnce(star);
    }
    AudioMgr::Play(TagEnum::ui_claim_quest);
    After(PICTURE_SECONDS + STAR_SECONDS * static_cast<float>(count - first), [this, shown = m_artifact.get()] {
        // After a tap, this artifact may be finished or the next one may be playing by now.
        // Without the test, an old timer would cut the next animation short.
        if (m_isPlaying && m_artifact.get() == shown) EndPlaying();
    });
}

void ArtifactRevealWin::EndPlaying() {
    m_isPlaying = false;
    ShowAtOnce(*glow);
    ShowAtOnce(picture->Object());
    for (const auto& star : stars) ShowAtOnce(star->Object());
    buttons->SetActive(true);
    // The hint appears only if a tap would lead to another artifact.
    if (!m_queue.empty()) continueLabel->SetText(MiscMessageMgr::GetWithLoc("tap_to_continue"));
}

// The last one stays until its button is touched.
void ArtifactRevealWin::OnTap() {
    if (m_isPlaying)
        EndPlaying();
    else if (!m_queue.empty())
        ShowNext();
}

// --- new artifacts

void CraftArtifactAnimWinController::Init() {
    ArtifactRevealWin::Init();
    Util::OnTap(&sellButton->Object(), "artifact_info_win_break_click", [this] {
        ArtifactBreakdown::TryBreakArtifact(Current(), [self = engine::Ref(this), broken = Current()] {
            // The player may have moved on or closed the window before the breakdown is done.
            // ShowNext() must then not skip an artifact that was not broken.
            if (self && self->IsShown() && self->Current() == broken) self->ShowNext();
        });
    });
}

void CraftArtifactAnimWinController::ShowMultiple(const std::vector<ArtifactPtr>& artifacts, Action onComplete) {
    ShowAll(artifacts, std::move(onComplete));
}

void CraftArtifactAnimWinController::Fill(const Artifact& artifact) {
    ArtifactRevealWin::Fill(artifact);
    sellLabel->SetText(ArtifactBreakdown::GetButtonText(MuseumData::GetBreakdownPayout(artifact)));
}

// --- a new quality

void UpgradeArtifactAnimWinController::ShowMultiple(const std::vector<ArtifactPtr>& artifacts, Action onComplete) {
    // The caller's callback runs first and may be empty; the rail is tried after it.
    ShowAll(artifacts, [onComplete = std::move(onComplete)] {
        if (onComplete) onComplete();
        RailsMgr::GoOnceIfIdle(TagEnum::STAT_FTUE_MUSEUM_ARTIFACT_UPGRADE, "Museum_ArtifactUpgrade");
    });
}

// --- a new level

void ArtifactLevelUpAnimWinController::Show(const ArtifactPtr& artifact, int32_t index, Action onComplete) {
    // Has to be set before ShowAll(), which can call Fill() right away, and Fill() reads it.
    m_index = index;
    ShowAll({artifact}, std::move(onComplete));
}

void ArtifactLevelUpAnimWinController::Fill(const Artifact& artifact) {
    // at() throws if the index is not one of the artifact's modifiers.
    const ArtifactModifier& modifier = artifact.modifiers.at(static_cast<size_t>(m_index));
    artifactLabel->SetText(artifact.GetTitle());
    categoryLabel->SetText(MiscMessageMgr::GetWithLoc("artifact_modifier_next_level_reached", artifact.Level()));
    modifiers[0]->SetText(modifier.Config() ? modifier.Config()->GetDisplayName() : "");
    // The old amount is worked out from the level below: for a modifier now at level 5, it is the
    // amount at level 4.
    modifierOldAmountLabel->SetText(artifact.PrintAmount(m_index, modifier.level - 1));
    modifierNewAmountLabel->SetText(artifact.PrintAmount(m_index));
}

REGISTER_WINDOW(CraftArtifactAnimWinController);
REGISTER_WINDOW(UpgradeArtifactAnimWinController);
REGISTER_WINDOW(ArtifactLevelUpAnimWinController);

}  // namespace game
