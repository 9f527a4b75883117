#pragma once

#include <string>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"

namespace game {

class EntityController;

// A progress bar over an entity: its icon, and the heads of the citizens at work. Bars are pooled by kind and serve
// many entities, so all of it is set anew each time. The entity's overlay fills the bar and writes its text.
class ProgressBarController : public engine::Controller {
  public:
    engine::Bound<engine::Image> itemSprite{this, "itemSprite", engine::Need::Optional};
    engine::Bound<engine::Image> item2Sprite{this, "item2Sprite", engine::Need::Optional};
    engine::Bound<engine::Image> backSprite{this, "backSprite", engine::Need::Optional};
    engine::Bound<engine::SceneObject> workerGrid{this, "workerGrid", engine::Need::Optional};
    engine::Bound<engine::SceneObject> workerSlot{this, "workerSlot", engine::Need::Optional};  // its first child

    bool isSpriteSmall = false, isSpriteMedium = false, isSpriteLarge = false, isSpriteSpell = false;
    bool isSpriteBook = false;
    TagEnum type{};  // whose pool it returns to

    static std::string_view GetTemplate(TagEnum type);  // in Overlays.ui

    void SetSizeClass(std::string_view flag);  // the flag of this name, and none of the others
    void SetSprite(const std::string& name);
    void SetSpriteActive(bool active);
    void SetWorkers(const EntityController& job);
    void ClearWorkers();
    void ToggleWorkers(bool onoff);
    bool HasWorkers() const;

  private:
    void RepositionWorkers();
};

}  // namespace game
