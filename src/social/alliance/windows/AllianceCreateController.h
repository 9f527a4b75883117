/*
 * Declares the crest picker and the form that uses it for founding and editing alike. The form
 * opens the picker with its present crest, receives the new one through a callback and keeps it in
 * m_crest until ReadForm builds the record for the request.
 */
#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "social/alliance/AllianceRecord.h"
#include "social/alliance/RequestGuard.h"
#include "social/alliance/windows/LanguageList.h"
#include "social/alliance/windows/Stepper.h"

namespace game {

// Lets the player choose a crest.
class SelectCrestController : public engine::Controller {
  public:
    // crestSlot is the pattern that is copied into crestGrid, once for each crest.
    engine::Bound<engine::SceneObject> crestGrid{this, "crestGrid"}, crestSlot{this, "crestSlot"};
    engine::Bound<engine::Image> previewSprite{this, "previewSprite"};
    engine::Bound<engine::SceneObject> confirmButton{this, "confirmButton"};

    // onChosen runs when the choice is confirmed, after the picker has hidden itself; until then
    // the caller's crest is unchanged.
    void Choose(int32_t current, std::function<void(int32_t crest)> onChosen);

  private:
    void SetPreview(int32_t crest);
    int32_t m_selected = 0;
};

// Founds an alliance for gold, or changes that of its leader for nothing.
class AllianceCreateController : public engine::Controller {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    engine::Bound<engine::InputField> nameInput{this, "nameInput"}, mottoInput{this, "mottoInput"};
    engine::Bound<engine::InputField> descriptionInput{this, "descriptionInput"};
    engine::Bound<engine::Image> crestSprite{this, "crestSprite"};
    engine::Bound<Stepper> typeStepper{this, "typeStepper"}, medalStepper{this, "medalStepper"};
    engine::Bound<engine::Label> languageLabel{this, "languageLabel"}, requirementLabel{this, "requirementLabel"};
    engine::Bound<engine::Label> createLabel{this, "createLabel"};
    Part crestButton{this, "crestButton"}, languageButton{this, "languageButton"};
    engine::Bound<engine::Button> createButton{this, "createButton"};
    engine::Bound<SelectCrestController> crestPicker{this, "crestPicker"};
    engine::Bound<LanguageList> languageList{this, "languageList"};

    void OnEnable() override;

  private:
    static bool IsLeader();
    void WireOnce();
    void UpdateUI();
    void ShowOwnAlliance(const Clan2& alliance);
    void SetCrest(int32_t crest);
    void OnCreateButton();
    void CreateAlliance();
    // The texts are filtered and the id is not set; an update has to add it.
    Clan2 ReadForm() const;
    // A null alliance means that the server refused. wasFounded tells a new alliance from an
    // edited one.
    void OnAnswer(const Clan2* alliance, bool wasFounded);

    int32_t m_crest = 0;
    RequestGuard m_guard;
    bool m_isWired = false;
};

}  // namespace game
