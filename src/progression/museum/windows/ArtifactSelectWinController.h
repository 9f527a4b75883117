#pragma once

#include <functional>
#include <vector>

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactCardController.h"
#include "progression/museum/windows/ArtifactPanels.h"
#include "ui/manager/WindowController.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

// The artifacts that fit an exhibit, the best ones first. Where one stands already, the first entry takes it away.
class ArtifactSelectWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    Part artifactGrid{this, "artifactGrid"}, artifactSlot{this, "artifactSlot"};
    engine::Bound<engine::Button> selectButton{this, "selectButton"};
    engine::Bound<MuseumExhibitionBuffsWinController> buffsWin{this, "buffsWin"};

    void Init() override;
    void Close() override;
    // onComplete also runs when the server has refused.
    void Show(const ArtifactPtr& artifact, ArtifactCategory exhibitCategory, MuseumWing wing,
              std::function<void(const ArtifactPtr&)> onComplete);
    std::vector<ArtifactPtr> GetArtifacts() const;
    void SetSelected(const ArtifactPtr& artifact);
    const ArtifactPtr& GetSelected() const { return m_selectedArtifact; }
    void ChooseArtifact();

  private:
    void FillCard(ArtifactCardController& card, const ArtifactPtr& artifact);
    void OnSelect();

    InfiniteHorizontalScrollingGridHelper infScroller;
    std::vector<ArtifactPtr> m_artifacts;
    ArtifactPtr m_originalArtifact, m_selectedArtifact;  // null: the entry that empties the exhibit
    ArtifactCategory m_exhibitCategory{};
    MuseumWing m_museumWing{};
    std::function<void(const ArtifactPtr&)> m_onComplete;
};

}  // namespace game
