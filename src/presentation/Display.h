/*
 * Gives an entity one component through which its sprites are addressed. It remembers the name of
 * the current state and a colour, and callers can read both back; the other calls leave these two
 * values alone. Unit actions arrive as tags, through a separate method for each sort of unit.
 */
#pragma once

#include <string>
#include <string_view>

#include "config/TagEnum.h"
#include "engine/Component.h"
#include "engine/Math.h"
#include "engine/Pending.h"

namespace game {

// A declaration is enough, since the class is only named as a reference parameter here.
class EntityController;

// The sprites of an entity.
class Display final : public engine::Component {
  public:
    PENDING("the display of an entity: states, effects, attachments and the actions of units");
    void InitOnceOnCreateNew(EntityController&) {}
    void Reset() {}
    void OnAddedToSimulation() {}
    void OnRemovedFromSimulation() {}
    void DoUpdate2() {}
    void OnDeath() {}
    bool IsHidden() const { return false; }

    bool HasState(std::string_view) const { return false; }
    // The reference follows the member, so a later changeState shows through it. Copy the text to
    // keep it.
    const std::string& GetState() const { return m_currentState; }
    // The assignment copies the characters, so the caller's text may go away afterwards.
    void changeState(std::string_view state, bool = false, bool = false) { m_currentState = state; }
    void RemoveCurrentState(std::string_view = "default") {}
    void SetSelectMode(bool) {}
    void SetMoveMode(bool) {}
    void SetCombatBlinking(bool) {}
    void SetOverlayColor(engine::Color) {}
    void ClearOverlayColor() {}
    static constexpr engine::Color COLOR_WEAKEN_OVERLAY{1, 1, 1, 1};
    engine::Color EntityColor() const { return m_entityColor; }
    void EntityColor(engine::Color color) { m_entityColor = color; }
    void OnMoving(engine::Vector3) {}
    void OnMoveComplete() {}
    void ForceLastDirectionNameToCurrent() {}
    void interpolatedDirection(engine::Vector3) {}

    // What a unit does, each sort in its own way.
    void ChangeTroopDisplayState(TagEnum) {}
    void ChangeDefenderDisplayState(TagEnum) {}
    void ChangeTowerTroopDisplayState(TagEnum) {}
    void ChangeFaunaDisplayState(TagEnum) {}
    void ChangeCitizenDisplayState(TagEnum) {}
    void ChangeCaravanDisplayState(TagEnum) {}
    void ChangeEmissaryDisplayState(TagEnum) {}
    void ChangeEmissaryGuardDisplayState(TagEnum) {}
    void ChangeLeagueBoatDisplayState(TagEnum) {}
    void ChangeTurtleShipDisplayState(TagEnum) {}
    void ChangeExpeditionBoatDisplayState(TagEnum) {}
    void ChangeCrownPassBoatDisplayState(TagEnum) {}
    void DoInteruptingAnimation(TagEnum, float) {}
    void DoInteruptingAnimation_FreezeAtEnd(TagEnum, float) {}
    void CancelInterruptingAnimation_EndWithCurrentAction() {}
    // NULL_TAG stands for no action.
    TagEnum GetLastAction() const { return TagEnum::NULL_TAG; }

  private:
    // Empty until the first changeState.
    std::string m_currentState;
    // Starts white, the same value as COLOR_WEAKEN_OVERLAY.
    engine::Color m_entityColor{1, 1, 1, 1};
};

}  // namespace game
