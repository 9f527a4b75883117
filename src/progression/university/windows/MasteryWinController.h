#pragma once

#include <functional>
#include <string>
#include <vector>

#include "engine/ui/Bound.h"
#include "progression/university/MasterySkillInfo.h"
#include "progression/university/windows/MasteryTreeController.h"
#include "ui/manager/WindowController.h"

namespace game {

class EntityController;
class MasteryTreeSelectController;
class UniversityHelper;
struct MasterConfig;
struct MasterySkillConfig;

// The university's window: the masters, and the tree of each with the skills that it teaches. It shows the player's own
// university, where the player researches, or what a spy has found out about another's.
class MasteryWinController : public WindowController {
  public:
    using Part = engine::Bound<engine::SceneObject>;

    void Init() override;
    void Close() override { GoBack(); }
    void OnEnable() override;
    void OnDisable() override;
    void Update(float seconds) override;

    void SetUniversity(EntityController& university);
    void OnShow(std::function<void()> onClose);
    void ShowReadOnly(int universityLevel, const MasterySkills& skills, const std::string& playerName);
    void ShowMasteryTree(int masterId);  // a banner for one who doesn't teach yet
    void UpdateUI();

    // --- for what stands in the window
    bool IsReadOnly() const { return m_isReadOnly; }
    UniversityHelper* University() const;  // null for another player's
    const MasterySkills& Skills() const;   // of the player whose university it is
    int UniversityLevel() const;
    bool IsResearchingOneTech() const;
    void OpenInfoPanel(engine::SceneObject* panel);  // closes the one that is open; none: only that
    void ShowDescription(const MasterConfig& master);
    void SpeedUpOrFinish(const MasterySkillConfig* skill);
    void SkillTreeResearchCancelCallBack(int masterId);

  private:
    void WireButtons();
    void CreateMasteryTreeUI();
    void GoBack();
    void ShowSelection();
    void UpdateFinishWin();
    void UpdateResourceUI();
    void UpdateSpyProgressBar(const std::string& playerName);
    void AutoScroll();
    const MasterySkillConfig* ShownResearch() const;
    const MasterySkillConfig* OnlyResearch() const;  // null for none or several
    void FinishAll();

    Part masterSelectWin{this, "masterSelectWin"}, masterTreeWin{this, "masterTreeWin"};
    Part characterGrid{this, "characterGrid"}, masterSelectButtonTemplate{this, "masterSelectButtonTemplate"};
    engine::Bound<engine::ScrollView> m_scrollView{this, "masterScroll"};
    engine::Bound<MasteryTreeController> m_tree{this, "masterTree"};
    Part backButton{this, "backButton"}, buffsButton{this, "buffsButton"};
    // What the player has.
    Part resourceContainer{this, "resourceContainer"}, oilContainer{this, "oilContainer"};
    engine::Bound<engine::Label> goldLabel{this, "goldLabel"}, foodLabel{this, "foodLabel"}, oilLabel{this, "oilLabel"};
    engine::Bound<engine::Label> gemLabel{this, "gemLabel"}, citizenLabel{this, "citizenLabel"};
    // What is researched now: of all masters, or of the one whose tree shows.
    Part mainFinishWin{this, "mainFinishWin"}, mainFinishButton{this, "mainFinishButton"};
    Part mainCancelButton{this, "mainCancelButton"};
    engine::Bound<engine::Label> mainHelperLabel{this, "mainHelperLabel"};
    engine::Bound<engine::Label> mainFinishButtonLabel{this, "mainFinishButtonLabel"};
    // The description of a master lies over the rest.
    Part flavorTextWin{this, "flavorTextWin"}, flavorCloseButton{this, "flavorCloseButton"};
    engine::Bound<engine::Label> flavorWinTitle{this, "flavorWinTitle"}, flavorTextLabel{this, "flavorTextLabel"};
    // The head of a spy's report.
    Part spyIntelContainer{this, "spyIntelContainer"};
    engine::Bound<engine::Label> spyIntelNameLabel{this, "spyIntelNameLabel"};
    engine::Bound<engine::ProgressBar> spyIntelProgressBar{this, "spyIntelProgressBar"};
    engine::Bound<engine::Label> spyIntelProgressBarLabel{this, "spyIntelProgressBarLabel"};

    std::vector<engine::Ref<MasteryTreeSelectController>> masterSelectButtonControllers;
    engine::Ref<EntityController> m_university;
    engine::Ref<engine::SceneObject> curOpenInfoPanel;
    std::function<void()> m_onClose;
    MasterySkills m_spiedSkills;
    int m_spiedLevel = 0;
    int m_curMasterId = -1;  // whose tree shows
    bool m_isReadOnly = false;
};

}  // namespace game
