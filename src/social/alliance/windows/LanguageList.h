#pragma once

#include <functional>
#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

// Lets the player choose one of the game's languages, by its own name.
class LanguageList : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> closeList{this, "closeList"}, languageGrid{this, "languageGrid"};
    engine::Bound<engine::Button> languageEntry{this, "languageEntry"};

    // With anyText there is one more choice, which gives an empty name.
    void Choose(const std::string& anyText, std::function<void(const std::string& name)> onChosen);

  private:
    void AddEntry(const std::string& text, const std::string& name);
    std::function<void(const std::string&)> m_onChosen;
};

}  // namespace game
