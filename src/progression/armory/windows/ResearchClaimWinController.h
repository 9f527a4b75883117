#pragma once

#include <deque>
#include <functional>
#include <vector>

#include "engine/ui/Widgets.h"
#include "ui/info/InfoBarData.h"
#include "ui/manager/WindowController.h"
#include "ui/speedups/JobIcon.h"

namespace game {

struct TechConfig;
enum class TagEnum : uint16_t;

// Presents what research has brought; the player has it already. When several researches end together, a tap leads from
// one result to the next.
class ResearchClaimWinController : public WindowController {
  public:
    using Action = std::function<void()>;  // runs when the player goes on

    void Init() override;
    void OnDisable() override;

    void SetupTroop(TagEnum troop, int level, const Action& next);
    void SetupSpell(TagEnum tactic, int level, const Action& next);
    void SetupCoalition(TagEnum coalition, int level, const Action& next);
    void SetupLibraryTech(const TechConfig& tech, const Action& next);
    void AddOnContinue(Action next);  // after what waits already

  private:
    void SetupUnit(TagEnum unit, int level, const std::string& levelText, const Action& next);
    void ShowFigures(const std::vector<InfoBarData>& figures);
    void Begin(const Action& next);
    void EndAnimation();
    void OnTap();
    void UpdateHints();

    engine::Bound<engine::SceneObject> m_card{this, "resultCard"}, m_tapArea{this, "inputCollider"};
    engine::Bound<JobIcon> m_icon{this, "jobIcon"};
    engine::Bound<engine::Label> m_level{this, "levelLabel"}, m_description{this, "descriptionLabel"};
    engine::Bound<engine::Label> m_hint{this, "subtitleLabel"};
    engine::Bound<engine::SceneObject> m_figures{this, "statPanel"}, m_grid{this, "statGrid"}, m_row{this, "statSlot"};
    engine::Bound<engine::Button> m_claim{this, "claimButton"};

    std::deque<Action> m_next;
    bool m_isAnimating = false, m_isTech = false;
};

}  // namespace game
