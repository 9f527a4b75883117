#pragma once

#include <string>

#include "world/entity/EntityHelper.h"

namespace game {

class TilesetHelperConfig {};

// The ground that a city stands on: one entity of each city remembers it.
class TilesetHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void SetTileset(std::string tileset) { m_tileset = std::move(tileset); }

    JsonValue GetSaveObject() override;
    void LoadObject(const JsonValue& save) override;  // changes the ground at once

  private:
    std::string m_tileset;
};

}  // namespace game
