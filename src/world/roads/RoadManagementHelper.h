#pragma once

#include <span>

#include "core/io/JsonValue.h"
#include "engine/Ref.h"
#include "world/entity/EntityHelper.h"

namespace game {

// Markers in a definition.
class RoadManagementConfig {};
class RoadUpgradeHelperConfig {};

// Saves the positions and the common state of all roads in a city. Only one entity has this helper.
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
