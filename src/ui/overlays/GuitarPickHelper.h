#pragma once

#include <string>

#include "ui/overlays/GuitarPickController.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class GuitarPickHelperConfig {
  public:
    explicit GuitarPickHelperConfig(const BXmlNode& node);

    CommandManager::CommandType Action;
    std::string Sprite;
    bool DismissOnEntitySelect;
};

// The icon that the configuration gives to a kind. Whoever has news for the player shows it.
class GuitarPickHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    const GuitarPickHelperConfig& Config() const;
    void EnsureGuitarPick();
    void ShowGuitarPick(bool enabled);
    void HideGuitarPick();
    void SetHideGuitarPick(bool hide) override;
    void Select() override;
    void ClickGuitarPick();

  private:
    GuitarPickControllerV2* OwnPick() const;  // none once it is back in its pool

    bool m_hideGuitarPick = false;
    engine::Ref<GuitarPickControllerV2> m_guitarPick;
};

}  // namespace game
