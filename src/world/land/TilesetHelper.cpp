/*
 * Saves the tileset name with its entity, null standing for none, and on loading passes a name
 * that is not empty to Main, which changes the ground.
 */
#include "world/land/TilesetHelper.h"

#include "app/Main.h"
#include "app/loading/MainSplash.h"
#include "core/io/JsonValue.h"
#include "world/entity/HelperTypes.h"

namespace game {

JsonValue TilesetHelper::GetSaveObject() {
    return JsonValue::MakeMap({{"m_tileset", m_tileset.empty() ? JsonValue() : JsonValue(m_tileset)}});
}

void TilesetHelper::LoadObject(const JsonValue& save) {
    m_tileset = save["m_tileset"].ToText();
    if (!m_tileset.empty()) Main::ChangeTileset(m_tileset);
}

REGISTER_HELPER(TilesetHelper, TilesetHelperConfig);

}  // namespace game
