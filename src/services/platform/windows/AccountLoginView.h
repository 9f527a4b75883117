#pragma once

#include <functional>
#include <string>

#include "engine/ui/InputField.h"
#include "ui/manager/WindowController.h"

namespace game {

// Asks for a name and a password. It stays until the platform has taken them, or the player gives up.
class AccountLoginView : public WindowController {
  public:
    using Entered = std::function<void(const std::string& name, const std::string& password)>;

    engine::Bound<engine::InputField> nameInput{this, "nameInput"}, passwordInput{this, "passwordInput"};
    engine::Bound<engine::Label> errorLabel{this, "errorLabel"};
    engine::Bound<engine::SceneObject> okButton{this, "okButton"};
    engine::Bound<engine::SceneObject> entryPage{this, "entryPage"}, questionPage{this, "questionPage"};
    engine::Bound<engine::InputField> repeatInput{this, "repeatInput"};  // dots hide a slip in a new password
    engine::Bound<engine::SceneObject> createButton{this, "createButton"}, backButton{this, "backButton"};

    static void Show(Entered OnEntered, std::function<void()> OnCanceled);
    static void Refuse(const std::string& reason);  // the player may try again
    static void AskToCreate(std::function<void()> OnCreate);
    static void Hide();
    static bool Cancel();  // as Close; false if it isn't shown
    static void GiveUp();  // from either page

    void Close() override;  // gives up, or leaves the question
    void OnEnable() override;

  private:
    void Enter();
    void Create();
    void Wait();
    void ShowQuestion(bool isAsking);

    Entered m_onEntered;
    std::function<void()> m_onCanceled, m_onCreate;
    bool m_isWaiting = false;
};

}  // namespace game
