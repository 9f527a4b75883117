/*
 * Holds the state of the collection window: the sorted list behind the grid, the chosen order and
 * the picks of break mode. A grid cell carries two cards, so the list is always twice as dense as
 * the cells. Show fills everything, while UpdateUI, UpdateArtifacts and UpdateBreakMode each renew
 * one part of it and are combined as needed.
 */
#pragma once

#include <vector>

#include "progression/museum/Artifact.h"
#include "progression/museum/windows/ArtifactCardController.h"
#include "ui/manager/WindowController.h"
#include "ui/toolkit/RecyclingGrid.h"

namespace game {

// Two artifacts, one above the other: a cell of the collection.
class ArtifactInventoryDuoController : public engine::Controller {
  public:
    // With an odd number of artifacts the lower card of the last cell stays hidden.
    engine::Bound<ArtifactCardController> topController{this, "topCard"}, bottomController{this, "bottomCard"};
};

// The collection: every artifact that the player has. Some can be picked to be broken down together.
class ArtifactInventoryWinController : public WindowController {
  public:
    // In this order the texts "artifact_sort_1" and so on name them.
    enum Sort : int {
        // Starts at 1 to match the texts. The values go into the text keys, so moving one gives it
        // another's name.
        SORT_NEWEST_TO_OLDEST = 1,
        SORT_OLDEST_TO_NEWEST,
        SORT_QUALITY_HIGH_TO_LOW,
        SORT_QUALITY_LOW_TO_HIGH,
        SORT_LEVEL_HIGH_TO_LOW,
        SORT_LEVEL_LOW_TO_HIGH,
        SORT_CATEGORY,
        SORT_WAR
    };

    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Part artifactScroll{this, "artifactScroll"}, artifactSlot{this, "artifactSlot"};
    Text inventoryCapLabel{this, "inventoryCapLabel"}, sortLabel{this, "sortLabel"};
    Part addInventoryCapButton{this, "addInventoryCapButton"}, addInventoryCapGlow{this, "addInventoryCapGlow"};
    Part sortButton{this, "sortButton"}, sortMenu{this, "sortMenu"};
    // The position of a button picks its entry in SORT_CHOICES.
    engine::BoundList<engine::Button> sortButtons{this, "sortBy"};
    Part fragmentsButton{this, "fragmentsButton"}, blueprintsButton{this, "blueprintsButton"},
        crownsButton{this, "crownsButton"};
    Text fragmentsLabel{this, "fragmentsLabel"}, blueprintsLabel{this, "blueprintsLabel"},
        crownsLabel{this, "crownsLabel"};
    Part normalButtons{this, "normalButtons"}, craftButton{this, "craftButton"}, breakButton{this, "breakButton"};
    // Takes the place of normalButtons in break mode; one of the two is shown at a time.
    Part breakButtons{this, "breakButtons"}, cancelBreakButton{this, "cancelBreakButton"};
    engine::Bound<engine::Button> breakDoneButton{this, "breakDoneButton"};
    Text breakDoneLabel{this, "breakDoneLabel"}, breakHelperLabel{this, "breakHelperLabel"};

    void Init() override;
    void Close() override;
    void OnDisable() override;
    void Show();
    void UpdateUI();
    // Pass false to keep the scroll position, as after a breakdown.
    void UpdateArtifacts(bool resetToOrigin = true);
    void SetSort(int sort);
    std::vector<ArtifactPtr> GetArtifacts() const;  // as they are sorted
    bool IsBreakMode() const { return m_breakMode; }
    void EnterBreakMode();
    // Does nothing while a change or leveling request is held.
    void CancelBreakMode();

  private:
    void FillCard(ArtifactCardController& card, const ArtifactPtr& artifact);
    void OnArtifactTap(const ArtifactPtr& artifact);
    void OnBreak();
    void UpdateBreakMode();

    InfiniteHorizontalScrollingGridHelper m_infScroller;
    // The first is in display order, and cell n shows its entries 2n and 2n + 1. The second keeps
    // the order of picking.
    std::vector<ArtifactPtr> m_artifacts, m_artifactsToBreak;
    int m_sort = SORT_NEWEST_TO_OLDEST;
    bool m_breakMode = false;
};

}  // namespace game
