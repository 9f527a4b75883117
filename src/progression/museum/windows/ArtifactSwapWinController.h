/*
 * Declares the window that trades a newcomer for an exhibited artifact. Show must come first,
 * since ChooseArtifact sends the artifact and runs the callback stored there.
 */
#pragma once

#include <functional>

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactCardController.h"
#include "progression/museum/windows/ArtifactPanels.h"
#include "ui/manager/WindowController.h"

namespace game {

// The exhibits that could take an artifact, with what they hold: the player picks the one to be replaced.
class ArtifactSwapWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    engine::Bound<ArtifactCardController> newcomerCard{this, "newcomerCard"};
    engine::Bound<engine::Image> curtain{this, "curtain"};
    engine::Bound<engine::ScrollView> exhibitScroll{this, "exhibitScroll"};
    // exhibitSlot is the pattern from which the children of exhibitGrid are copied.
    Part exhibitGrid{this, "exhibitGrid"}, exhibitSlot{this, "exhibitSlot"};
    engine::Bound<MuseumExhibitionBuffsWinController> buffsWin{this, "buffsWin"};

    void Init() override;
    void Close() override;
    void Show(const ArtifactPtr& artifact, ArtifactCategory category, MuseumWing wing,
              std::function<void(const ArtifactPtr&)> onComplete);
    void ChooseArtifact(const ArtifactPtr& replaced, ArtifactCategory exhibitCategory);
    // Dereferences the pointer, so an empty exhibit has nothing to pass here.
    void ShowBuff(const ArtifactPtr& artifact) { buffsWin->Show(*artifact); }

  private:
    ArtifactPtr m_selectedArtifact;
    // May be empty; it runs after a successful swap, once the window has been hidden.
    std::function<void(const ArtifactPtr&)> m_onComplete;
};

}  // namespace game
