/*
 * Holds the widgets of a chat row and the message it shows at the moment. The widgets at the top
 * serve every message; below them come those of the four parts, of which a row shows one or none.
 * SetupMessage changes the message, and UpdateTimes keeps its times current in between.
 */
#pragma once

#include <functional>
#include <memory>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/chat/ChatMessages.h"

namespace game {

// One message in the chat. The list has a few rows, and fills them anew as it scrolls.
class ChatSlotController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    using Picture = engine::Bound<engine::Image>;

    // The card behind the row: it takes the tap that inspects the message, and FitHeight sets its
    // height.
    Picture back{this, "back"};
    Text titleLabel{this, "titleLabel"}, timeLabel{this, "timeLabel"}, descriptionLabel{this, "descriptionLabel"};
    Part visitButton{this, "visitButton"}, warBaseButton{this, "warBaseButton"};
    Text visitLabel{this, "visitLabel"};

    engine::Bound<engine::Widget> requestPart{this, "requestPart"}, joinPart{this, "joinPart"};
    engine::Bound<engine::Widget> replayPart{this, "replayPart"}, challengePart{this, "challengePart"};

    // Troop and speed-up requests share these, so both have to set the button's label, state and
    // tap.
    engine::Bound<engine::ProgressBar> donateBar{this, "donateBar"};
    Text donateLabel{this, "donateLabel"}, donateButtonLabel{this, "donateButtonLabel"};
    engine::Bound<engine::Button> donateButton{this, "donateButton"};
    Part acceptButton{this, "acceptButton"}, declineButton{this, "declineButton"};

    Picture attackSprite{this, "attackSprite"}, blueCrest{this, "blueCrest"}, redCrest{this, "redCrest"};
    Text blueNameLabel{this, "blueNameLabel"}, redNameLabel{this, "redNameLabel"};
    Text blueAllianceLabel{this, "blueAllianceLabel"}, redAllianceLabel{this, "redAllianceLabel"};
    // Filled from the front, for however many pictures the row has.
    engine::BoundList<engine::Image> stars{this, "star"};
    Text percentLabel{this, "percentLabel"}, oldReplayLabel{this, "oldReplayLabel"};
    Part watchButton{this, "watchButton"};

    Text challengeDuration{this, "challengeDuration"}, challengeResultLabel{this, "challengeResultLabel"};
    // ShowChallenge decides whether it is visible, UpdateTimes whether it can be pressed.
    engine::Bound<engine::Button> challengeAttackButton{this, "challengeAttackButton"};
    engine::Bound<engine::Button> challengeResultsButton{this, "challengeResultsButton"};

    // isInspected: shows the button that leads to the sender's city.
    void SetupMessage(ChatMessagePtr shown, bool isInspected, const std::function<void()>& onInspect);
    // Null until the row is first filled.
    const ChatMessagePtr& Message() const { return m_message; }
    void UpdateTimes();

  private:
    void ShowWayToSender(bool isInspected);
    void ShowTroopRequest(const std::shared_ptr<TroopRequestMessage>& request);
    void ShowSpeedUpRequest(const SpeedUpRequestMessage& request);
    void ShowProgress(int done, int of);
    void ShowJoinRequest();
    void ShowReplay(const ReplayMessage& replay);
    void ShowChallenge(const std::shared_ptr<ChallengeMessage>& challenge);
    // Comes last in each Show method, as it measures the text and turns the part on. Null stands
    // for a message without a part.
    void FitHeight(engine::Widget* part);

    // Shared, so the message outlives its removal from the chat for as long as the row shows it.
    ChatMessagePtr m_message;
    bool m_isInspected = false;
};

}  // namespace game
