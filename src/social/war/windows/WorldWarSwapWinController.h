/*
 * Binds the widgets of the panel for a selected war base and offers two calls to its owner. Init
 * attaches the tap handlers and has to come first; UpdateSwapWin then follows each change of
 * selection. Donate and SubmitRequest take no base, because they act on the one selected at that
 * moment.
 */
#pragma once

#include "social/war/windows/WarBasePanel.h"
#include "social/war/windows/WorldWarMyDonatedTroopsController.h"

namespace game {

// The selected base on planning day: how many troops it still takes, and for the player's own the request for them.
class WorldWarSwapWinController : public WarBasePanel {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    // One of the two is active at most; an enemy base shows neither.
    Part allyContainer{this, "allyContainer"}, ownContainer{this, "ownContainer"};
    engine::Bound<engine::Button> donateButton{this, "donateButton"};
    Text donateLimitLabel{this, "donateLimitLabel"}, strongholdDonateLimitLabel{this, "strongholdDonateLimitLabel"};
    Text requestMessageLabel{this, "requestMessageLabel"}, requestLimitLabel{this, "requestLimitLabel"};
    Part requestButton{this, "requestButton"}, editBaseButton{this, "editBaseButton"};
    Part sendRequestButton{this, "sendRequestButton"};
    engine::Bound<engine::InputField> requestInput{this, "requestInput"};
    engine::Bound<WorldWarMyDonatedTroopsController> myDonatedTroops{this, "myDonatedTroops"};

    void Init();
    // Hides the panel when the selection yields no base data.
    void UpdateSwapWin(WorldWarDotController* dot);

  private:
    void ShowOwn(const WorldWarDotData& dot);
    void ShowAlly(const WorldWarDotData& dot);
    void Donate() const;
    void SubmitRequest() const;
};

}  // namespace game
