/*
 * Presents the world map as a scrolling grid of campaign nodes beside one node for the search for
 * an opponent. The list's Init must come first: it makes the nodes and gives each its campaign,
 * and UpdateUI and CloseDetailWins then go over the nodes that exist. Opening a campaign is left
 * to the caller through a callback.
 */
#pragma once

#include <functional>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/info/DetailsWinController.h"

namespace game {

// One campaign in the list: its stars, what opens it, and its crowns.
class WorldMapNodeController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    engine::Bound<engine::Widget> frontWindow{this, "frontWindow"};
    engine::Bound<engine::Image> mapSprite{this, "mapSprite"};
    Part selectButton{this, "SelectButton"}, infoButton{this, "infoButton"};
    // ageLabel holds whatever opens the campaign, which can be another campaign and not an age.
    Text titleLabel{this, "titleLabel"}, ageLabel{this, "ageLabel"}, buttonLabel{this, "buttonLabel"};
    Part starCountWin{this, "starCountWin"}, crownCountWin{this, "crownCountWin"}, levelLabel{this, "levelLabel"};
    Text starCountLabel{this, "starCountLabel"}, crownLabel{this, "crownLabel"};
    Part claimWindow{this, "claimWindow"}, claimButton{this, "claimButton"};
    Text claimButtonLabel{this, "claimButtonLabel"};
    engine::Bound<DetailsWinController> dwc{this, "DetailsWin"};

    void Init(TagEnum campaign);
    void UpdateUI();
    void OnDisable() override;

    TagEnum CampaignID() const { return m_campaignName; }
    bool CanAccess() const;
    bool CanClaim() const;
    bool HasClaimed() const;
    static std::string GetRequirementText(TagEnum campaign);  // what opens it

  private:
    void Claim();
    void ToggleDetails();

    // The campaign's tag, not its displayed name, which CampaignMgr looks up from it. Init sets
    // it, and the other methods rely on it.
    TagEnum m_campaignName{};
};

// The player's rating, and what the search for an opponent costs.
class FindNewMatchNodeController : public engine::Controller {
  public:
    engine::Bound<engine::Button> selectButton{this, "findOpponentButton"};
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"}, medalLabel{this, "medalLabel"};
    engine::Bound<engine::Label> coinCountLabel{this, "coinCountLabel"};

    void UpdateUI();
};

// The list of all campaigns, beside the way to other players' cities.
class WorldMapWinController : public engine::Controller {
  public:
    engine::Bound<engine::Arrangement> campaignGrid{this, "campaignGrid"};
    // The template that Init copies for each campaign.
    engine::Bound<engine::SceneObject> campaignSlot{this, "campaignSlot"};
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};
    engine::Bound<FindNewMatchNodeController> findNewMatchNode{this, "findNewMatchNode"};

    // To be called once, since another call would add a second node for each campaign. The nodes
    // keep copies of onSelected.
    void Init(const std::function<void(TagEnum campaign)>& onSelected);
    void UpdateUI();
    void CloseDetailWins();
};

}  // namespace game
