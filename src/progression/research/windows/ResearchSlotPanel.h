#pragma once

#include <string>

#include "engine/Ref.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/speedups/JobIcon.h"

namespace game {

class EntityController;
class ResearchHelper;

// One of a building's two research slots, at the foot of its window: what runs there, or the way to use it.
class ResearchSlotPanel : public engine::Controller {
  public:
    // What the history of the player's taps calls its buttons.
    struct Events {
        const char *finish, *cancel, *buySecondSlot;
    };
    void Init(bool firstSlot, const Events& events);
    void SetBuilding(EntityController& building, ResearchHelper& researcher);
    void SetPrompt(const std::string& prompt);  // while the slot is free
    void UpdateUI();
    void FixedUpdate() override;

  private:
    ResearchHelper* Researcher() const;  // null once the building is gone
    void UpdateTimes();
    void ShowInfo() const;
    void Wire(engine::Button* button, const char* eventName, void (*action)(ResearchHelper&, bool firstSlot));

    engine::Bound<engine::SceneObject> m_running{this, "runningWin"}, m_locked{this, "lockedWin"};
    engine::Bound<engine::SceneObject> m_waiting{this, "loadingWin"};
    engine::Bound<JobIcon> m_icon{this, "jobIcon"};
    engine::Bound<engine::Label> m_name{this, "nameLabel"}, m_time{this, "timeLabel"}, m_prompt{this, "promptLabel"};
    engine::Bound<engine::ProgressBar> m_bar{this, "progressBar"};
    engine::Bound<engine::Button> m_finish{this, "finishButton"}, m_cancel{this, "cancelButton"};
    engine::Bound<engine::Button> m_unlock{this, "unlockButton"};
    engine::Bound<engine::Label> m_finishCaption{this, "finishTitleLabel"}, m_finishPrice{this, "finishLabel"};
    engine::Bound<engine::Label> m_lockedLabel{this, "lockedLabel"}, m_unlockPrice{this, "unlockLabel"};

    engine::Ref<EntityController> m_building;
    ResearchHelper* m_researcher = nullptr;  // of that building
    uint32_t m_shown = 0;                    // the number of the research that shows
    bool m_firstSlot = true;
};

}  // namespace game
