/*
 * Three controllers whose widgets are bound by name to objects of the UI templates. The window
 * that holds a panel calls Show each time the panel is to appear or its data has changed, because
 * a panel doesn't refresh itself. Buttons that Show gives no action are public, so that the window
 * can decide what they do.
 */
#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

// What the leaderboard window shows of the leagues.
namespace game {

// The player's own league: its medals, its season and what its members get.
class LeaguePanel : public engine::Controller {
  public:
    // Show gives it no action.
    engine::Bound<engine::Button> leagueInfoButton{this, "leagueInfoButton"};
    void Show();

  private:
    engine::Bound<engine::Label> myLeagueName{this, "myLeagueName"}, myLeagueMedals{this, "myLeagueMedals"};
    engine::Bound<engine::Label> myLeagueSeasonTime{this, "myLeagueSeasonTime"};
    engine::Bound<engine::Label> myLeagueBonusTitle{this, "myLeagueBonusTitle"};
    engine::Bound<engine::Label> myLeagueBattleTitle{this, "myLeagueBattleTitle"};
    engine::Bound<engine::Image> myLeagueSprite{this, "myLeagueSprite"};
    // Show empties the grid and fills it with copies of leagueBonusSlot, so nothing else placed in
    // it lasts.
    engine::Bound<engine::SceneObject> leagueBonusGrid{this, "leagueBonusGrid"};
    engine::Bound<engine::SceneObject> leagueBonusSlot{this, "leagueBonusSlot"};
};

// Greets the player in a new league.
class LeagueProgressPanel : public engine::Controller {
  public:
    // Show gives it no action either.
    engine::Bound<engine::Button> leagueProgressOkayButton{this, "leagueProgressOkayButton"};
    void Show();

  private:
    engine::Bound<engine::Label> progressLeague{this, "progressLeague"};
    engine::Bound<engine::Label> enterLeagueBonusLabel{this, "enterLeagueBonusLabel"};
    engine::Bound<engine::Label> enterLeagueBattleLabel{this, "enterLeagueBattleLabel"};
    engine::Bound<engine::Image> medalSprite{this, "medalSprite"};
    // The names in the template differ from those of the members here and in the next line; the
    // binding goes by the text.
    engine::Bound<engine::SceneObject> rewardGrid{this, "leagueProgressRewardSlotContainer"};
    engine::Bound<engine::SceneObject> rewardSlot{this, "leagueProgressRewardSlot"};
};

// All leagues, and the medals that they begin with.
class LeagueLevelPanel : public engine::Controller {
  public:
    engine::Bound<engine::Button> levelsBackButton{this, "levelsBackButton"};
    // Public, because Show and the popup's own button only hide it.
    engine::Bound<engine::SceneObject> demotionPopupPanel{this, "demotionPopupPanel"};
    void Show(bool hasBackButton);

  private:
    // leagueSlot is the pattern: Show adds one copy of it to leagueGrid for each league.
    engine::Bound<engine::SceneObject> leagueGrid{this, "leagueGrid"}, leagueSlot{this, "leagueSlot"};
    engine::Bound<engine::Button> demotionPopupButton{this, "demotionPopupButton"};
};

}  // namespace game
