/*
 * Declares the settings panel, whose widgets are bound by name and whose state is four flags.
 * UpdateUI is the way in: it runs Init the first time, slides the panel in if needed and refreshes
 * the rows. The buttons lead to the private handlers, and kiteInFlight blocks the account button
 * from the start of a login until its answer.
 */
#pragma once

#include <functional>
#include <string>

#include "engine/Tween.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Label.h"

namespace game {

// The panel for sound, language, account, downloads and reminders. It slides in over the city, and stays loaded.
class SettingsWinController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    using Text = engine::Bound<engine::Label>;

    Part slidePanel{this, "slidePanel"}, displayPanel{this, "displayPanel"}, scrollPanel{this, "scrollPanel"},
        languageLoadingWin{this, "languageLoadingWin"}, closeButton{this, "closeButton"};
    Part musicButton{this, "musicButton"}, soundEffectsButton{this, "soundEffectsButton"},
        languageButton{this, "languageButton"}, languageCloseButton{this, "languageCloseButton"},
        downloadButton{this, "downloadButton"}, notificationsButton{this, "notificationsButton"},
        kiteLogin{this, "kiteLogin"}, kiteLink{this, "kiteLink"}, linkDeviceButton{this, "linkDeviceButton"},
        kitePurchases{this, "kitePurchases"}, accountRow{this, "accountRow"}, deviceRow{this, "deviceRow"};
    Part button{this, "button"}, languageEntryButton{this, "languageEntryButton"};  // patterns of the lists' rows
    Part buttonGrid{this, "buttonGrid"}, scrollGrid{this, "scrollGrid"};
    Part musicCheck{this, "musicCheck"}, soundCheck{this, "soundCheck"},
        downloadCheckSprite{this, "downloadCheckSprite"};
    Text locLabel{this, "locLabel"}, kiteLoginLabel{this, "kiteLoginLabel"}, playerId{this, "playerId"};

    void Init();
    void UpdateUI();  // slides it in
    // False as soon as the panel begins to slide out, although the window is still active until
    // the slide ends.
    bool IsPanelShown() const { return panelShown; }
    void ShowLanguageLoadingWin(bool isLoading);
    // Gives up waiting for a login whose answer may no longer come; otherwise the button would
    // stay grey and OnAccount ignore each tap.
    void OnSoftReset() { kiteInFlight = false; }

    void OnDisable() override;
    void FixedUpdate() override;

  private:
    // ACTIVE offers the login, DISCONNECT the logout, and DEAD asks the player to wait.
    enum class ButtonState { ACTIVE, DISCONNECT, DEAD };

    engine::Tween Slide(float from, float to);
    void SlideIn();
    void SlideOut();
    void AddButton(const char* textId, std::function<void()> action);
    void InitLanguageScrollEntries();
    void SetAudioButtonState();
    void HandleKiteButtonDisplay(ButtonState state);
    void OnLanguage();
    void OnDownloads();
    bool IsAccountBusy() const;
    void ShowAccountState();
    void OnAccount();
    static void OpenCustomerService();

    // The set-up flags are never cleared, while panelShown follows each opening and closing.
    bool m_isSetUp = false, panelShown = false, kiteInFlight = false, m_hasLanguages = false;
};

}  // namespace game
