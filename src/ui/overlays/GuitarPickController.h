#pragma once

#include <string>

#include "engine/ui/Bound.h"
#include "engine/ui/Widgets.h"
#include "ui/overlays/CommandManager.h"
#include "ui/overlays/GuitarPick.h"

namespace game {

class EntityController;

// An icon over an entity that says that something can be done or collected there. A tap does it. Picks are pooled, so
// an entity's helper keeps its pick as a Ref and asks IsOf() before it uses it again.
class GuitarPickController : public engine::Controller {
  public:
    engine::Bound<engine::SceneObject> EnabledBackground{this, "enabledBackground"};
    engine::Bound<engine::SceneObject> DisabledBackground{this, "disabledBackground"};
    engine::Bound<engine::Label> ShieldLabel{this, "shieldLabel", engine::Need::Optional};
    engine::Bound<engine::Image> IconSprite{this, "IconSprite", engine::Need::Optional};
    engine::Bound<engine::Image> ShieldBackground{this, "ShieldBackground", engine::Need::Optional};

    GuitarPick::Icon icon{};  // whose pool it returns to

    // Null, logged, for an icon that doesn't exist.
    static GuitarPickController* InstantiateGuitarPick(EntityController& entityController, GuitarPick::Icon icon);
    void Init(EntityController& ecPickIsAttachedTo);
    void Init(EntityController& ecPickIsAttachedTo, CommandManager::CommandType action, const std::string& sprite);
    void AttachToEntity(EntityController* attachedTo) { m_ecPickIsAttachedTo = attachedTo; }
    bool IsOf(const EntityController& entity) const { return m_ecPickIsAttachedTo == &entity; }

    virtual void SetIcon(const std::string& icon);
    void SetGeneralIcon(const std::string& icon);
    void SetLeagueIcon(const std::string& icon);
    void SetShieldLabel(const std::string& message);
    void ShowEnabledBackground() { SetBackground(true); }
    void ShowDisabledBackground() { SetBackground(false); }
    void OnClick();

  private:
    void SetBackground(bool enabled);

    CommandManager::CommandType m_command = CommandManager::CommandType::NONE;
    engine::Ref<EntityController> m_ecPickIsAttachedTo;
};

// The same for every icon that the configuration names.
class GuitarPickControllerV2 final : public GuitarPickController {
  public:
    engine::Bound<engine::Image> Sprite{this, "Sprite"};

    static GuitarPickControllerV2* InstantiateGuitarPickV2();
    void SetIcon(const std::string& icon) override;
};

namespace Util {

// A pick out of its pool, in place of the one that the entity shows. Null when there is no such pick.
GuitarPickController* AttachGuitarpickToGameObject(EntityController& entity, GuitarPick::Icon icon);
GuitarPickControllerV2* AttachGuitarpickV2ToGameObject(EntityController& entity, CommandManager::CommandType action,
                                                       const std::string& sprite);

}  // namespace Util
}  // namespace game
