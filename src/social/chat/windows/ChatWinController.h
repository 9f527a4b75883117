/*
 * Keeps the state and widgets of the alliance chat window and declares the steps that fill it. The
 * widgets are members tied to this object under the names in their initialisers, while the
 * messages sit in a vector of shared pointers and rows are filled by index into a given cell.
 * Apart from construction and the overrides that the engine calls, UpdateUI is the one way in from
 * outside.
 */
#pragma once

#include <memory>
#include <string>
#include <vector>

#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

// Declarations are enough here, since the header uses these types through pointers and references.
struct ChatMessage;
class ChatSlotController;
class InfiniteScrollingGridHelper;

// The alliance's chat: its messages, the newest at the top, and what the player can ask for there.
class ChatWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;
    Part allianceTrue{this, "allianceTrue"}, allianceFalse{this, "allianceFalse"};
    engine::Bound<engine::Image> crestSprite{this, "crestSprite"};
    Text clanNameLabel{this, "clanNameLabel"}, statusLabel{this, "statusLabel"}, emptyLabel{this, "emptyLabel"};
    Text gateLabel{this, "gateLabel"}, alliancesLabel{this, "alliancesLabel"}, levelLabel{this, "levelLabel"};
    Part allianceButton{this, "allianceButton"}, perksButton{this, "perksButton"},
        alliancesButton{this, "alliancesButton"}, sendButton{this, "sendButton"};
    engine::Bound<engine::Button> troopRequestButton{this, "troopRequestButton"};
    engine::Bound<engine::Button> challengeButton{this, "challengeButton"};
    engine::Bound<engine::InputField> chatInput{this, "chatInput"};
    Part chatScroll{this, "chatScroll"}, chatSlot{this, "chatSlot"};

    ChatWinController();
    // Needs its body where InfiniteScrollingGridHelper is a complete type, because destroying
    // m_list deletes one.
    ~ChatWinController() override;
    void Awake() override;
    void OnEnable() override;
    void OnDisable() override;
    void FixedUpdate() override;
    void UpdateUI();

  private:
    void WireOnce();
    void ShowMessages(bool resetToOrigin);
    void KeepPlace();
    void FillRow(int index, engine::SceneObject& cell);
    void Fill(ChatSlotController& row, const std::shared_ptr<ChatMessage>& message);
    void Refresh(const ChatMessage& message);
    void HandleChatStatusChange();
    void ShowStatus();
    void UpdateRequestButton();
    void Submit();
    void AskForChallenge();

    std::unique_ptr<InfiniteScrollingGridHelper> m_list;   // kept out of this header
    // Shared ownership keeps a listed message alive even when its other holders have let go of it.
    std::vector<std::shared_ptr<ChatMessage>> m_messages;  // as they are listed, the oldest first
    std::string m_inspected;                               // the message whose sender can be visited
    double m_nextRefresh = 0;
    bool m_isWired = false;
};

}  // namespace game
