#pragma once

#include <deque>
#include <functional>

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactPicture.h"
#include "ui/manager/WindowController.h"

namespace game {

// Presents artifacts one after the other: the picture grows out of a glow, then its stars and its modifiers appear. A
// tap skips to the end, and the next one goes on. Three windows are such: for new artifacts, for a new quality and for
// a new level.
class ArtifactRevealWin : public WindowController {
  public:
    using Action = std::function<void()>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<ArtifactPicture> picture{this, "picture"};
    Text artifactLabel{this, "artifactLabel"}, categoryLabel{this, "categoryLabel"};
    Text continueLabel{this, "continueLabel"};
    ArtifactStars stars{this, "star"};
    engine::BoundList<engine::Label> modifiers{this, "modifier"};
    engine::Bound<engine::SceneObject> glow{this, "revealGlow"}, inputCollider{this, "inputCollider"};
    engine::Bound<engine::SceneObject> buttons{this, "buttons"};
    engine::Bound<engine::Button> doneButton{this, "doneButton"};

    void Init() override;
    void Close() override { ShowNext(); }  // the back key goes on, too
    void OnDisable() override;

  protected:
    // While artifacts are still shown, others join them, and only the first caller learns of the end.
    void ShowAll(const std::vector<ArtifactPtr>& artifacts, Action onComplete);
    void ShowNext();
    const ArtifactPtr& Current() const { return m_artifact; }

    virtual void Fill(const Artifact& artifact);                // the texts of one artifact
    virtual int FirstStar(const Artifact&) const { return 0; }  // those before it are there from the start

  private:
    void Play();
    void EndPlaying();
    void OnTap();

    std::deque<ArtifactPtr> m_queue;
    ArtifactPtr m_artifact;
    Action m_onComplete;
    bool m_isPlaying = false;
};

// What the museum has made. Each piece can be broken down at once.
class CraftArtifactAnimWinController final : public ArtifactRevealWin {
  public:
    engine::Bound<engine::Button> sellButton{this, "sellButton"};
    Text sellLabel{this, "sellLabel"};

    void Init() override;
    void ShowMultiple(const std::vector<ArtifactPtr>& artifacts, Action onComplete);

  protected:
    void Fill(const Artifact& artifact) override;
};

// Artifacts that have reached a new quality.
class UpgradeArtifactAnimWinController final : public ArtifactRevealWin {
  public:
    void ShowMultiple(const std::vector<ArtifactPtr>& artifacts, Action onComplete);

  protected:
    int FirstStar(const Artifact& artifact) const override { return static_cast<int>(artifact.quality) - 1; }
};

// A modifier's new level.
class ArtifactLevelUpAnimWinController final : public ArtifactRevealWin {
  public:
    Text modifierOldAmountLabel{this, "modifierOldAmountLabel"}, modifierNewAmountLabel{this, "modifierNewAmountLabel"};

    void Show(const ArtifactPtr& artifact, int32_t index, Action onComplete);

  protected:
    void Fill(const Artifact& artifact) override;
    int FirstStar(const Artifact& artifact) const override { return static_cast<int>(artifact.quality); }

  private:
    int32_t m_index = 0;
};

}  // namespace game
