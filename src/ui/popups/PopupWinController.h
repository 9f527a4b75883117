#pragma once

#include <functional>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/ui/Button.h"
#include "engine/ui/Grid.h"
#include "engine/ui/InputField.h"
#include "engine/ui/Label.h"
#include "ui/manager/WindowController.h"

namespace game {

enum class TagEnum : uint16_t;

// Every question that the game asks: yes or no, ok or cancel, a purchase, a text to type. Several windows have this
// controller, each with what its template offers. WinMgrPopups.h has an operation for each kind of question.
class PopupWinController : public WindowController {
  public:
    using Action = std::function<void()>;
    using OnUpdate = std::function<void(PopupWinController&)>;  // each frame while it is open
    using FlagAction = std::function<void(bool isChecked)>;
    using TextAction = std::function<void(const std::string& typed)>;

    engine::Bound<engine::Button> doButton{this, "doButton"};
    engine::Bound<engine::Button> dontButton{this, "dontButton", engine::Need::Optional};
    engine::Bound<engine::Button> actionButton{this, "actionButton", engine::Need::Optional};
    engine::Bound<engine::Label> doButtonLabel{this, "doButtonLabel", engine::Need::Optional};
    engine::Bound<engine::Label> dontButtonLabel{this, "dontButtonLabel", engine::Need::Optional};
    engine::Bound<engine::Label> actionButtonLabel{this, "actionButtonLabel", engine::Need::Optional};
    engine::Bound<engine::Label> bodyLabel{this, "bodyLabel", engine::Need::Optional};
    engine::Bound<engine::Label> purchaseTimeLabel{this, "purchaseTimeLabel", engine::Need::Optional};
    engine::Bound<engine::Label> instantTimeLabel{this, "instantTimeLabel", engine::Need::Optional};
    engine::Bound<engine::InputField> inputArea{this, "inputArea", engine::Need::Optional};
    engine::Bound<engine::SceneObject> resourceWin{this, "resourceWin", engine::Need::Optional};
    engine::Bound<engine::Grid> resourceGrid{this, "resourceGrid", engine::Need::Optional};
    engine::Bound<engine::SceneObject> resourceSlot{this, "resourceSlot", engine::Need::Optional};
    engine::Bound<engine::SceneObject> checkboxButton{this, "checkboxButton", engine::Need::Optional};
    engine::Bound<engine::SceneObject> checkmarkSprite{this, "checkmarkSprite", engine::Need::Optional};
    engine::Bound<engine::Label> alwaysDownloadLabel{this, "alwaysDownloadLabel", engine::Need::Optional};

    // Sets the question's texts and its answers' actions. Captions that the window has no room for are left out.
    struct Question {
        std::string title, body;
        Action doCallback;
        std::string doLabel;
        Action dontCallback;
        std::string dontLabel;
        OnUpdate onUpdate;
        std::optional<float> secondsToAutoClose;  // stays open without one, and closes at once if no time is left
        std::vector<TagEnum> resources;
        bool isMessage = false;  // has no choice, only a button to confirm
    };
    void Popup(Question question);
    // Offers a choice between waiting and paying to finish at once.
    void PopupPurchase(Question question, const std::string& researchTime, const std::string& instantTime);
    // Sets only the title. onUpdate writes the text, and the body isn't cleared.
    void PopupTitleOnly(Question question);
    // Its callbacks get the state of the check box. The caller has to close the popup.
    void PopupToggle(const std::string& title, const std::string& body, const std::string& checkMarkLabel,
                     const std::string& doLabel, const std::string& dontLabel, bool allowCancelChecked,
                     FlagAction onConfirm, FlagAction onDeny);
    void PopupInput(const std::string& title, const std::string& body, TextAction doCallback,
                    const std::string& doLabel, Action dontCallback, const std::string& dontLabel, bool manualClose);
    // Replaces the refusing button by one with another action.
    void PopupOther(Question question, Action doOtherCallback, const std::string& otherLabel, bool grayOutOther);
    void CreateResourceGrid(const std::vector<TagEnum>& resources);

    void SetTexts(std::string_view title, std::string_view body, std::string_view doLabel);  // for onUpdate
    void SetDoLabel(std::string_view text);
    void CloseAll();  // without an answer
    void Reset();     // forgets the question, and doesn't hide
    void DoAndHide();
    void SetCloseButtonActive(bool active) { m_setCloseActive = active; }  // at the next opening
    void GrayOutDoButton(bool grayOut);                                    // only its look
    void DoButtonEnable(bool enable) { m_doEnabled = enable; }             // only what it does
    bool IsChecked() const;

    void OnDo();
    void OnDont();
    void OnOther();
    void OnClose();
    void OnCheckBox();

    // The back key refuses the question that OkCancelWin has just asked. Otherwise it leaves it without an answer.
    static void LetBackKeyRefuse();

    void Close() override;  // by the back key
    void Confirm();         // by the Enter key

    void Awake() override;
    void OnEnable() override;
    void Update(float seconds) override;

  private:
    struct Answers {
        Action doIt, dont, other;
        TextAction doWithReturn;
        FlagAction doCheck, dontCheck;
    };

    void Begin(const std::string& title, const std::string& doLabel, const std::string& dontLabel);
    void SetMessage(bool isMessage);
    void ShowModal();
    void Hide();
    void Remember(std::string_view suffix) const;

    Answers m_answers;
    OnUpdate m_onUpdate;
    bool m_setCloseActive = false, m_setOtherActive = false;  // for the next opening
    bool m_allowCancelChecked = false;
    bool m_manualClose = false;  // the buttons don't hide it
    bool m_doEnabled = true;
    bool m_canRefuse = false, m_backKeyRefuses = false;
    double m_timeOpen = 0;
    double m_shownAt = 0;  // in real time
    std::optional<float> m_secondsToAutoClose;
};

}  // namespace game
