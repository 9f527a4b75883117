#pragma once

#include <cstdint>
#include <memory>
#include <string>

#include "config/TagEnum.h"
#include "engine/Math.h"
#include "presentation/SpriteConfig.h"

namespace game {

class EntityController;

// Which sprite shows what a unit is and does. Answers are built once and shared; null where a kind has no picture.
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

    // --- by what the entity is, its level, art set and facing
    static Config GetBarracksTroopSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetAirBarracksTroopSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetMercenarySpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetGeneralSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetDefenderSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetFaunaSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetCitizenSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetCaravanSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetEmissarySpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetEmissaryGuardSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetLeagueBoatSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetTurtleShipSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetExpeditionBoatSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetCrownPassBoatSpriteConfig(const EntityController& entity, TagEnum action);
    static Config GetRotatingShooterSpriteConfig(const EntityController& entity, int level, TagEnum action,
                                                 TagEnum rotation);
};

}  // namespace game
