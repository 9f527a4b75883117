/*
 * Declares the museum window, which two entry points fill from different sources. Show keeps a
 * museum entity and can read its owner's artifacts again, while ShowReadOnly stores the data it is
 * given. UpdateUI draws both from the same members, so these have to be set before it runs.
 */
#pragma once

#include <functional>
#include <string>
#include <vector>

#include "progression/museum/Artifact.h"
#include "progression/museum/MuseumUtils.h"
#include "progression/museum/windows/ArtifactPanels.h"
#include "progression/museum/windows/MuseumExhibitSlotController.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;

// One wing of a museum at a time: its exhibits in a row, and the ways to the collection and to the workshop. For a
// spied player it only shows the war wing.
class MuseumWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Text subtitleLabel{this, "subtitleLabel"}, fragmentsLabel{this, "fragmentsLabel"};
    Part wingButton{this, "wingButton"}, infoButton{this, "infoButton"};
    Text wingButtonLabel{this, "wingButtonLabel"};
    engine::Bound<engine::Image> curtain{this, "curtain"};
    engine::Bound<engine::ScrollView> exhibitScroll{this, "exhibitScroll"};
    // The slot is a template; PlaceArtifacts adds copies of it to the grid.
    Part exhibitGrid{this, "exhibitGrid"}, exhibitSlot{this, "exhibitSlot"};
    Part notifLeft{this, "notifLeft"}, notifRight{this, "notifRight"};
    Part normalButtons{this, "normalButtons"}, inventoryButton{this, "inventoryButton"},
        craftButton{this, "craftButton"};
    Part inventoryNotif{this, "inventoryNotif"}, viewBuffsButton{this, "viewBuffsButton"};
    Text inventoryNotifLabel{this, "inventoryNotifLabel"};
    Part upgradeMaterialsButton{this, "upgradeMaterialsButton"}, fragmentsButton{this, "fragmentsButton"};
    Part joinAllianceContainer{this, "joinAllianceContainer"}, allianceButton{this, "allianceButton"};
    Part spyContainer{this, "spyContainer"}, spyBuffsButton{this, "spyBuffsButton"};
    Text spyNameLabel{this, "spyNameLabel"}, spyProgressLabel{this, "spyProgressLabel"};
    engine::Bound<engine::ProgressBar> spyProgressBar{this, "spyProgressBar"};
    // This panel and the next are closed together by HideMiscWins.
    engine::Bound<MuseumExhibitionBuffsWinController> totalBuffsWin{this, "totalBuffsWin"};
    engine::Bound<MuseumUpgradeMaterialsWinController> upgradeMaterialsWin{this, "upgradeMaterialsWin"};

    void Init() override;
    void Close() override;
    void OnDisable() override;
    void FixedUpdate() override;

    // Close runs onComplete once, after the window has closed.
    void Show(EntityController& museum, MuseumWing wing, std::function<void()> onComplete);
    void ShowReadOnly(int32_t museumLevel, const std::vector<ArtifactPtr>& activeArtifacts,
                      const MuseumUtils::BonusArtifacts& bonusArtifacts, const std::string& playerName);
    // True reads the artifacts from the museum first, which changes nothing in read-only mode.
    void UpdateUI(bool refreshActiveArtifacts);
    void AutoScroll(const ArtifactPtr& artifact);  // to it, or to the first open exhibit
    void HideMiscWins();

  private:
    using Slots = std::vector<MuseumExhibitSlotController*>;

    void SetReadOnlyUI(bool readOnly);
    void SwitchWing(MuseumWing wing);
    bool CanEnterWing() const;
    void ReadArtifacts();
    void PlaceArtifacts();
    // Takes a position in m_slotControllers and moves the row on the next frame.
    void ScrollTo(int index);
    void CheckNotifs();
    void ShowBuffs();
    void UpdateSubtitle();

    // Null in the read-only view.
    engine::Ref<EntityController> m_museum;
    std::vector<ArtifactPtr> m_activeArtifacts;
    // Outlasts a redraw, so the rebuilt slot glows again.
    ArtifactPtr m_marked;  // glows
    MuseumUtils::BonusArtifacts m_bonusArtifacts;
    // Pointers to components in the grid, not owned. PlaceArtifacts fills the list anew and leaves
    // out inactive copies.
    Slots m_slotControllers;  // as they are shown
    MuseumWing m_wing = MuseumWing::PEACE;
    // Compared with a place's required level to decide whether it is locked.
    int32_t m_museumLevel = 0;
    bool m_isReadOnly = false;
    // Positions in m_slotControllers; -1 means there is none, and the arrow is hidden.
    int m_openLeftIndex = -1, m_openRightIndex = -1;  // of open exhibits out of sight
    std::function<void()> m_onComplete;
};

}  // namespace game
