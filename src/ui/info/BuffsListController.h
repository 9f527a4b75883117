#pragma once

#include <string>
#include <string_view>

#include "ui/manager/WindowController.h"

namespace game {

// The kinds of bonuses that library and university give, by category. Its entries stand in its template.
class BuffsListController : public WindowController {
  public:
    static constexpr std::string_view OFFENSE = "offense", DEFENSE = "defense", ECONOMY = "economy", MISC = "misc";

    engine::Bound<engine::SceneObject> universityButton{this, "universityButton"};
    engine::Bound<engine::SceneObject> libraryButton{this, "libraryButton"};
    engine::Bound<engine::SceneObject> offenseButton{this, "offenseButton"};
    engine::Bound<engine::SceneObject> defenseButton{this, "defenseButton"};
    engine::Bound<engine::SceneObject> economyButton{this, "economyButton"};
    engine::Bound<engine::SceneObject> miscButton{this, "miscButton"};
    // Each holds the mark on its tab and the entries of its category.
    engine::Bound<engine::SceneObject> offenseSelectedSprite{this, "offenseSelectedSprite"};
    engine::Bound<engine::SceneObject> defenseSelectedSprite{this, "defenseSelectedSprite"};
    engine::Bound<engine::SceneObject> economySelectedSprite{this, "economySelectedSprite"};
    engine::Bound<engine::SceneObject> miscSelectedSprite{this, "miscSelectedSprite"};

    void Init() override;
    void SetCategory(std::string_view category);
    void SetSelectedSprite();

  private:
    std::string m_category;  // empty until a tab is tapped
};

// One entry: a tap folds its explanation out, and in again.
class BuffSlotController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> infoPanel{this, "infoPanel"};

    void Init();
    void ToggleInfoWindow();
    void Start() override { Init(); }
};

}  // namespace game
