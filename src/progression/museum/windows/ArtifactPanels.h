#pragma once

#include <string>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "progression/museum/Artifact.h"

namespace game {

struct ArtifactBuffsInfo;
class CollectionSlotController;

// The panel that lists bonuses: those of all exhibits of a wing together, or those of one artifact.
class MuseumExhibitionBuffsWinController : public engine::Controller {
  public:
    engine::Bound<engine::Label> buffsTitleLabel{this, "buffsTitleLabel"}, helpLabel{this, "helpLabel"};
    engine::Bound<engine::SceneObject> closePanelButton{this, "closePanelButton"};
    engine::Bound<engine::SceneObject> buffList{this, "buffList"}, buffRow{this, "buffRow"};

    void Init();
    void Show(const std::vector<ArtifactPtr>& artifacts, const std::string& subtitle, bool readOnly);
    void Show(const Artifact& artifact);
    void Hide() { Object().SetActive(false); }
    void OnEnable() override;
    void OnDisable() override;

  private:
    engine::SceneObject& AddRow(const std::string& sprite, const std::string& name, const std::string& amount,
                                bool isActive);
    void Open(const std::string& subtitle);
};

// A panel in front of a window's contents. The back key closes it before the window.
class MuseumSidePanel : public engine::Controller {
  public:
    void OnEnable() override;
    void OnDisable() override;
};

// The panel that shows what the player has for restoring artifacts, and sells more.
class MuseumUpgradeMaterialsWinController : public MuseumSidePanel {
  public:
    engine::Bound<engine::SceneObject> itemBucket{this, "itemBucket"}, itemCell{this, "itemCell"};
    engine::Bound<engine::SceneObject> getMaterialsButton{this, "getMaterialsButton"};

    void Init();
    void UpdateUI();
};

namespace ArtifactPanels {

// Runs the action for taps on a window that reach none of its widgets, and for taps beside it.
void OnBackdropTap(const engine::SceneObject& window, const std::function<void()>& action);

// Fills a row with the costs and the amounts that the player has. For a cost of 0 it shows only the player's amount.
using Costs = std::vector<std::pair<TagEnum, int32_t>>;
void ShowCosts(engine::SceneObject& list, const engine::SceneObject& cell, const Costs& costs);

// The chest with materials, for crowns.
void ShowMuseumChest(std::function<void()> onComplete);
void OfferMuseumChest(TagEnum missing, std::function<void()> onComplete);
// Offers more room in the collection for crowns.
void OfferMoreRoom(std::function<void()> onComplete);

// The icon of what a modifier changes, by the words in its stat's name.
std::string GetSpriteName(TagEnum stat);

}  // namespace ArtifactPanels
}  // namespace game
