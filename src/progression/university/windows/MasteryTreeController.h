#pragma once

#include <vector>

#include "engine/Math.h"
#include "engine/ui/Bound.h"

namespace game {

class MasteryNodeController;
class MasteryWinController;
struct MasterConfig;
struct MasterySkillConfig;

// The tree of one master: its skills in rows, from top to bottom, and lines from each to what needs it. Beside it
// stands who the master is.
class MasteryTreeController : public engine::Controller {
  public:
    void Show(const MasterConfig& master, MasteryWinController& window);
    void UpdateUI();
    void ScrollToNextSkill();  // what is researched, or what can come next
    void Clear();

  private:
    struct Node {
        const MasterySkillConfig* skill = nullptr;
        engine::Ref<MasteryNodeController> button;
        engine::Vector3 place;  // of its centre, in the content
    };
    using Row = std::vector<Node>;

    void AddRow(const std::vector<const MasterySkillConfig*>& skills, float top);
    void AddLines(const Row& upper, const Row& lower);
    void AddLine(engine::Vector3 from, engine::Vector3 to);
    void AddLevelLabel(int universityLevel, float y);

    engine::Bound<engine::SceneObject> content{this, "treeContent"}, skill{this, "skillTemplate"};
    engine::Bound<engine::SceneObject> line{this, "lineTemplate"}, levelLabel{this, "levelTemplate"};
    engine::Bound<engine::ScrollView> scrollView{this, "treeScroll"};
    engine::Bound<engine::Image> characterSprite{this, "profileSprite"};
    engine::Bound<engine::Label> characterNameLabel{this, "profileNameLabel"};
    engine::Bound<engine::Label> characterTechLabel{this, "profileTechLabel"};
    engine::Bound<engine::Label> researchLevelLabel{this, "researchLevelLabel"};
    engine::Bound<engine::SceneObject> infoButton{this, "profileInfoButton"};

    const MasterConfig* m_master = nullptr;
    MasteryWinController* m_window = nullptr;
    std::vector<Row> m_rows;
    std::vector<std::pair<int, engine::Ref<engine::Label>>> m_levelLabels;  // with the level that each names
    float m_height = 0;
};

}  // namespace game
