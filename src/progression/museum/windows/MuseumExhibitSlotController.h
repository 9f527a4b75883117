#pragma once

#include <functional>

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactCardController.h"

namespace game {

// One place of an exhibition: the artifact that stands there, or an empty or locked case. Also in the window that swaps
// an artifact, where the place is chosen.
class MuseumExhibitSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<ArtifactCardController> card{this, "card"};
    engine::Bound<engine::Image> caseSprite{this, "caseSprite"}, typeSprite{this, "typeSprite"};
    Text typeLabel{this, "typeLabel"}, emptyLabel{this, "emptyLabel"}, lockedLabel{this, "lockedLabel"};
    Text availableArtifactsLabel{this, "availableArtifactsLabel"};
    engine::Bound<engine::Button> selectArtifactButton{this, "selectArtifactButton"};
    engine::Bound<engine::Button> replaceButton{this, "replaceButton"};
    Part lockSprite{this, "lockSprite"}, warLockSprite{this, "warLockSprite"},
        glowBackingSprite{this, "glowBackingSprite"};

    struct Place {
        ArtifactCategory category{};
        MuseumWing wing{};
        int32_t index = 0;        // within its exhibition
        int32_t museumLevel = 0;  // that decides whether it is open
        bool isReadOnly = false;  // somebody else's
    };
    void Show(const ArtifactPtr& artifact, const Place& place);
    // In the swap window: the artifact that would come here. The callback gets what stands here now, or none.
    void ShowForSwap(const ArtifactPtr& artifact, const Place& place, const ArtifactPtr& newcomer,
                     std::function<void(const ArtifactPtr&, ArtifactCategory)> onReplace,
                     std::function<void(const ArtifactPtr&)> onInfo);

    bool IsLocked() const { return m_isLocked; }
    bool IsOpen() const { return !m_isLocked && !m_artifact; }  // it waits for an artifact
    const ArtifactPtr& GetArtifact() const { return m_artifact; }
    const Place& GetPlace() const { return m_place; }
    void SetGlow(bool glows) { glowBackingSprite->SetActive(glows); }

    static void ClickSelectArtifact(const Place& place, const ArtifactPtr& current);

  private:
    void UpdateLock();
    void OnTap() const;

    ArtifactPtr m_artifact;
    Place m_place;
    bool m_isLocked = false;
};

}  // namespace game
