#pragma once

#include <functional>
#include <string>

#include "app/MainTypes.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Button.h"
#include "engine/ui/Label.h"

namespace game {

// Asks in a corner of the screen whether more may be downloaded, while the game goes on. The callbacks have to hide it.
class DownloadBundleWinController : public engine::Controller {
  public:
    using Action = std::function<void()>;
    using CheckAction = std::function<void(bool isChecked)>;

    engine::Bound<engine::Widget> anchor{this, "anchor"};
    engine::Bound<engine::Label> titleLabel{this, "titleLabel"};
    engine::Bound<engine::SceneObject> checkboxButton{this, "checkboxButton"};
    engine::Bound<engine::SceneObject> checkmarkSprite{this, "checkmarkSprite"};  // shows while it is ticked
    engine::Bound<engine::Label> alwaysDownloadLabel{this, "alwaysDownloadLabel"};
    engine::Bound<engine::Button> cancelButton{this, "cancelButton"}, confirmButton{this, "confirmButton"};
    engine::Bound<engine::Label> cancelButtonLabel{this, "cancelButtonLabel"};
    engine::Bound<engine::Label> confirmButtonLabel{this, "confirmButtonLabel"};

    game::DownloadGate DownloadGate{};  // that it asks for

    void Init();
    void Setup(const std::string& title, Action onConfirm, Action onCancel, game::DownloadGate downloadGate);
    // The checkbox starts ticked. "No" is ignored while it is ticked.
    void SetupWithCheckbox(const std::string& title, const std::string& checkmarkText, CheckAction onConfirm,
                           CheckAction onCancel, game::DownloadGate downloadGate);
    void Anchor();  // above the market's button, or in its place
    void LateUpdate(float) override { Anchor(); }

    void OnCheckbox();
    void OnCancel();
    void OnConfirm();

  private:
    struct Answers {
        Action onConfirm, onCancel;
        CheckAction onConfirmCheck, onCancelCheck;
    };
    void Ask(const std::string& title, bool withCheckbox, Answers answers, game::DownloadGate downloadGate);
    void SetChecked(bool isChecked);
    bool IsChecked() const { return checkmarkSprite->IsActiveSelf(); }

    Answers m_answers;
};

}  // namespace game
