#pragma once

#include <memory>
#include <string>
#include <vector>

#include "battle/replay/windows/AttackHistorySlotController.h"
#include "engine/Task.h"
#include "engine/ui/Widgets.h"
#include "ui/manager/WindowController.h"

namespace game {

class AttackHistoryData;

// Where the player chooses a layout that the alliance may attack for fun. The window opens itself.
class AllianceBattleWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;
    Part layoutGrid{this, "layoutGrid"}, layoutSlot{this, "layoutSlot"}, sendButton{this, "sendButton"};
    engine::Bound<engine::InputField> challengeInput{this, "challengeInput"};
    engine::Bound<engine::Label> noteLabel{this, "noteLabel"};

    void Init() override;
    void FixedUpdate() override;
    void Show();

  private:
    struct Layout {
        int index = 0;
        bool isWar = false;
        int Number() const;  // index among all layouts, as the layout editor counts them
        bool IsEmpty() const;
        bool IsComplete() const;
        const char* FindProblem() const;
    };

    void AddLayout(const Layout& layout);
    void ShowPictures();
    engine::Task TakePictures();
    void Select(int place);
    void Send();

    std::vector<Layout> m_layouts;
    int m_selected = 0;
};

// The attacks on a challenge, the best first.
class AllianceBattleResultsWinController : public WindowController {
  public:
    engine::Bound<engine::SceneObject> challengeGrid{this, "challengeGrid"};
    engine::Bound<AttackHistorySlotController> challengeSlot{this, "challengeSlot"};
    engine::Bound<engine::Label> noBattlesLabel{this, "noBattlesLabel"};

    void SetHistoryData(std::vector<std::shared_ptr<AttackHistoryData>> attacks, bool isWorldWar);
};

}  // namespace game
