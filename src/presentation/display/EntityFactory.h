#pragma once

#include <string>

#include "config/tags/TagEnum.h"
#include "ui/overlays/CommandManager.h"
#include "ui/overlays/GuitarPick.h"

namespace engine {
class SceneObject;
}

namespace game {

class EntityController;
class GuitarPickController;
class GuitarPickControllerV2;
class JsonValue;
class PlayerModel;
struct SpriteConfig;

// The one place where entities, their sprites, progress bars and pick markers are made, handed out and taken back.
struct EntityFactory {
    // --- entities. A new one isn't in the simulation yet: Main::AddToSimulation. Null, logged, for a kind without a
    // definition or a saved entity that can't be read.
    static EntityController* CreateEntityByConfig(TagEnum kind, PlayerModel& player, const JsonValue* saved = nullptr,
                                                  bool loadAssets = true);
    static EntityController* CreateEntityByConfig(TagEnum kind, PlayerModel& player, bool loadAssets) {
        return CreateEntityByConfig(kind, player, nullptr, loadAssets);
    }
    static EntityController* CreateEmissaryAndAddToSim(TagEnum kind);
    // Back to the pool of its kind, or gone for good. References to it compare as missing from then on.
    static void DismissObject(EntityController& entity, bool pool = true);

    static EntityController* GetOrCreateFromEntityPool(TagEnum kind);
    static EntityController* GetFromEntityPool(TagEnum kind);
    static EntityController* CreateNewEntity(TagEnum kind);
    static void AddToEntityPool(TagEnum, EntityController& entity) { DismissObject(entity); }
    static void AllocateEntityPool(TagEnum kind, int wanted);  // tops the pool up
    static void AllocateNewEntitiesToPool(int count, TagEnum kind);
    static void Wakeup(TagEnum kind, PlayerModel& player);
    static int CreateNewEntityCount();  // built new since the start, not taken from a pool
    static int PooledEntities(TagEnum kind);
    static bool IsPooled(std::string_view) { return false; }

    // --- sprites by the image table: inactive, to be placed and activated. Null, logged, for an unknown image.
    static engine::SceneObject* createSpriteByConfig(const std::string& imageId);
    static engine::SceneObject* CreateNewSprite(const std::string& imageId);
    static engine::SceneObject* GetFromSpritePool(const std::string& poolKey);
    static void AllocateSpritePool(const std::string& imageId, int wanted);
    // Takes a sprite's configuration. The new object is active; null if the configuration has no path.
    static engine::SceneObject* CreateSpriteByImageConfig(const SpriteConfig& config);
    static engine::SceneObject* CreateNewSpriteByImageConfig(const SpriteConfig& config);
    static void AllocateSpritePool(const SpriteConfig& config, int wanted);
    static void DismissSprite(engine::SceneObject& sprite, bool pool = true);
    static void ClearSpriteCache();

    // --- progress bars by kind (progress_bar_research …), and the clickable icons over entities
    static engine::SceneObject* CreateProgressBar(TagEnum kind);
    static engine::SceneObject* GetFromProgressBarPool(TagEnum kind);
    static void DissmissProgressBar(TagEnum kind, engine::SceneObject& bar);
    static GuitarPickController* GetGuitarPick(EntityController& entity, GuitarPick::Icon icon);
    static GuitarPickControllerV2* GetGuitarPickV2(EntityController& entity, CommandManager::CommandType action,
                                                   const std::string& sprite);
    static void DismissGuitarPick(engine::SceneObject& pick, bool pool = true);

    // --- instances of any template object; put back as they are
    static engine::SceneObject* GetOneFromTemplate(engine::SceneObject& templateObject);
    static void PutOneBackFromTemplate(engine::SceneObject& templateObject, engine::SceneObject& instance);

    static engine::SceneObject* createEmpty();
    static engine::SceneObject* CreateNoTroopsZoneCell();

    static void FlushEntityPool();
    static void EmptyEntityPool() { FlushEntityPool(); }
    static void FlushSpritePool();
    static void FlushProgressBarPool();
    static void FlushGuitarPickPool();  // those by icon
    static void Reset();                // forgets everything, for tests
};

}  // namespace game
