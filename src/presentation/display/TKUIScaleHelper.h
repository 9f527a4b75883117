/*
 * Declares the scales at which the user interface draws a kind, one for each place it appears in,
 * and the helper that gives an entity access to its own. Code that knows only a kind uses the
 * static getters; code that has the entity's helper uses the members of TKUIScaleHelper.
 */
#pragma once

#include "engine/Math.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// How large windows and rows draw the picture of a kind, and where.
class TKUIScaleHelperConfig {
  public:
    // They serve twice, for attributes that a node lacks and for kinds without scales, so a change
    // here reaches both.
    static constexpr float ADVISOR_SCALE = 0.75f, INFO_SCALE = 1.5f, INVENTORY_SCALE = 1, RECOMMENDATION_SCALE = 0.75f,
                           MAP_EDITOR_SCALE = 1, SHOW_ME_SCALE = 0.7f;

    explicit TKUIScaleHelperConfig(const BXmlNode& node);

    // Returns a default for kinds without a scale of their own.
    static float GetAdvisorScale(TagEnum kind);
    static float GetInfoScale(TagEnum kind);
    static float GetInventoryScale(TagEnum kind);
    static float GetRecommendationScale(TagEnum kind);
    static float GetShowMeScale(TagEnum kind);
    static float GetMapEditorScale(TagEnum kind);

    float advisorScale, infoScale, inventoryScale, recommendScale, showMeScale, mapEditScale;
    // The offsets are read from the node only if this is true, so ask it before using them.
    bool useOffsets;
    engine::Vector2 offsets;
};

// Keeps no values of its own: each getter reads the entity's configuration anew.
class TKUIScaleHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    float GetAdvisorScale() const { return Config().advisorScale; }
    float GetInfoScale() const { return Config().infoScale; }
    float GetInventoryScale() const { return Config().inventoryScale; }
    float GetRecommendationScale() const { return Config().recommendScale; }
    float GetMapEditorScale() const { return Config().mapEditScale; }
    bool UsesUIOffsets() const { return Config().useOffsets; }
    engine::Vector2 GetUIOffsets() const { return Config().offsets; }

  private:
    const TKUIScaleHelperConfig& Config() const;
};

}  // namespace game
