#pragma once

#include <string>

#include "ui/manager/WindowController.h"

namespace game {

class CustomerSupportSlotController : public engine::Controller {
  public:
    engine::Bound<engine::Label> questionLabel{this, "questionLabel"}, answerLabel{this, "answerLabel"};

    // Also switches the slot on, after both texts are set, so a copy of a hidden pattern appears
    // already filled.
    void Show(const std::string& question, const std::string& answer);
};

// Help: what players often ask, and the way to the support.
class CustomerSupportWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    engine::Bound<engine::Label> descriptionLabel{this, "descriptionLabel"};
    Part latestUpdatesButton{this, "latestUpdatesButton"}, forumsButton{this, "forumsButton"},
        reportProblemButton{this, "reportProblemButton"}, FAQGrid{this, "FAQGrid"};
    engine::Bound<CustomerSupportSlotController> FAQSlot{this, "FAQSlot"}, CopyrightSlot{this, "CopyrightSlot"};
    engine::Bound<engine::ScrollView> scrollView{this, "scrollView"};

    void Init() override;
    void OnEnable() override;
};

}  // namespace game
