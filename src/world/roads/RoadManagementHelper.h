#pragma once

#include <span>

#include "core/io/JsonValue.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

// Markers in a definition.
class RoadManagementConfig {};
class RoadUpgradeHelperConfig {};

// Of the one entity that keeps all roads of a city: their places, and what they have in common.
class RoadManagementHelper : public EntityHelper {
  public:
    using Roads = std::span<const engine::Ref<EntityController>>;
    using EntityHelper::EntityHelper;

    void Reset() override { m_loadedSaveObj = nullptr; }
    JsonValue GetSaveObject() override;  // of the roads in the simulation; of those loaded last until these are in
    void LoadObject(const JsonValue& record) override;
    static JsonValue MakeRecord(Roads roads);

  private:
    JsonValue m_loadedSaveObj;
};

}  // namespace game
