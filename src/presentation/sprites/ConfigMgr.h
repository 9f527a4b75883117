#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"
#include "presentation/sprites/SpriteConfig.h"

namespace game {

class EntityController;
class RotatingShooterHelperConfig;

// Which sprite shows what a unit is and does. Answers are built once and shared; null where a kind has no picture. The
// forms that take an entity read its kind, level and art set, and the way that its display faces.
struct ConfigMgr {
    using Config = std::shared_ptr<const SpriteConfig>;

    static void StaticInit();  // forgets every answer: the art configuration has changed
    static int32_t GetKey(TagEnum a, TagEnum b, TagEnum c, TagEnum d, TagEnum e, TagEnum f);

    // The suffix of a direction's clips. The west shows the mirrored pictures of the east.
    static std::string GetDirection(TagEnum direction, SpriteConfig& config);
    static std::string GetAirUnitAnimationFormat(TagEnum action, TagEnum bankDirection);
    static Config GetAircraftSpriteConfig(const std::string& path, TagEnum action, TagEnum direction,
                                          TagEnum bankDirection);
    // Degrees; for an effect that points along a direction.
    static engine::Vector3 GetParticleRotation(TagEnum direction, bool isSixteen);

    // --- the army (ConfigMgrTroops.cpp, ConfigMgrMercenaries.cpp)
    static Config GetBarracksTroopSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetBarracksTroopSpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action,
                                               TagEnum direction, TagEnum displayMode);
    static Config GetAirBarracksTroopSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetMercenarySpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetMercenarySpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action, TagEnum direction);
    static Config GetGeneralSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetGeneralSpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action, TagEnum direction);
    static Config GetGeneralSpriteConfig(TagEnum kind, bool isTank, int level, TagEnum artSet, TagEnum action,
                                         TagEnum direction);

    // --- troops whose pictures the code names; built anew with each call (ConfigMgrEventTroops.cpp)
    static Config GetStaticAnimationPathSpriteConfig(TagEnum kind, TagEnum action, TagEnum direction);
    static Config GetEventBazookaSpriteConfig(int level, TagEnum action, TagEnum direction);
    static Config GetSuperStallionSpriteConfig(TagEnum action, TagEnum direction, TagEnum displayMode);
    static Config GetDecoyTroopSpriteConfig(TagEnum kind, TagEnum action);
    static Config GetEventRabbitWarriorSpriteConfig(TagEnum action, TagEnum direction);

    // --- what defends a city (ConfigMgrDefenders.cpp, ConfigMgrTurrets.cpp)
    static Config GetDefenderSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetDefenderSpriteConfig(TagEnum kind, int level, TagEnum artSet, TagEnum action, TagEnum direction);
    static Config GetUniqueDefenderSpriteConfig(TagEnum kind, int level, TagEnum nation, TagEnum action,
                                                TagEnum direction);
    static Config GetSpawnedAFV(int level, TagEnum action, TagEnum direction);
    static Config GetRotatingShooterSpriteConfig(const EntityController& entity, int level, TagEnum action,
                                                 TagEnum rotation);
    static Config GetRotatingShooterSpriteConfig(TagEnum kind, int level, TagEnum action, TagEnum rotation,
                                                 const RotatingShooterHelperConfig* shooter);

    // --- who lives in a city or comes to it (ConfigMgrCity.cpp, ConfigMgrBoats.cpp)
    static Config GetCitizenSpriteConfig(TagEnum gender, int level, TagEnum artSet, TagEnum action, TagEnum direction);
    static Config GetFaunaSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetFaunaSpriteConfig(TagEnum kind, TagEnum action, TagEnum direction);
    static Config GetCaravanSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetCaravanSpriteConfig(int level, TagEnum action, TagEnum direction);
    static Config GetEmissarySpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetEmissarySpriteConfig(int level, TagEnum action, TagEnum direction);
    static Config GetEmissaryGuardSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetEmissaryGuardSpriteConfig(int level, TagEnum action, TagEnum direction);
    static Config GetLeagueBoatSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetLeagueBoatSpriteConfig(int level, TagEnum action, TagEnum direction);
    static Config GetTurtleShipSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetTurtleShipSpriteConfig(int level, TagEnum action, TagEnum direction);
    static Config GetExpeditionBoatSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetExpeditionBoatSpriteConfig(int level, TagEnum action, TagEnum direction);
    static Config GetCrownPassBoatSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetCrownPassBoatSpriteConfig(int level, TagEnum action, TagEnum direction);

  private:
    static Config GetEventTroopSpriteConfig(TagEnum kind, int level, TagEnum action, TagEnum direction,
                                            TagEnum displayMode);
};

}  // namespace game
