#pragma once

#include "world/entity/EntityController.h"

namespace game {

// An entity that an AI is after. One that has gone back to its pool counts as a dead target, not as no target.
class TargetRef {
  public:
    TargetRef(EntityController* entity = nullptr) : m_entity(entity) {}

    bool IsSet() const { return m_entity.Id() != 0; }
    bool IsDead() const { return IsSet() && !Alive(); }
    bool IsWall() const { return Get() && Get()->IsWall(); }
    EntityController* Get() const { return m_entity.Get(); }  // dead or alive
    EntityController* Alive() const {
        EntityController* entity = Get();
        return entity && !entity->IsDead() ? entity : nullptr;
    }
    friend bool operator==(const TargetRef& a, const TargetRef& b) { return a.m_entity.Id() == b.m_entity.Id(); }

  private:
    EntityController::Ref m_entity;
};

}  // namespace game
