#pragma once

#include "engine/Ref.h"
#include "ui/overlays/GuitarPick.h"

namespace game {

class EntityController;
class GuitarPickController;

// The icon over a building that has a gift for the player. An entity has one icon at a time, and another helper may
// have put its own there since.
class GiftPick {
  public:
    explicit GiftPick(EntityController& building) : m_building(building) {}

    // Dimmed while the player has no room for the gift. Returns the icon if it was newly created, so that the caller
    // can set its picture; else null.
    GuitarPickController* Show(GuitarPick::Icon icon, bool isEnabled = true);
    void Hide();
    void Forget() { m_pick = nullptr; }  // the overlay returns it to its pool
    bool IsShown() const;
    GuitarPickController* Get() const;  // null while there is none, or another's

  private:
    EntityController& m_building;
    engine::Ref<GuitarPickController> m_pick;
};

// The bar over the selected building until the next gift is ready.
void ShowGiftBar(EntityController& building, bool isShown);

}  // namespace game
