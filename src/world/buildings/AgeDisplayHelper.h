#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class AgeDisplayHelperConfig {
  public:
    explicit AgeDisplayHelperConfig(const BXmlNode& node);
    int nationLevel;  // first age with pictures of their own for each nation
    bool nationSpecific;
    int randomAssetNumber;
};

// Changes a building's display with its owner's age.
class AgeDisplayHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void OnAddedToSimulation() override { UpdateAgeDisplay(); }
    void UpdateDisplay(bool) override { UpdateAgeDisplay(); }
    void UpdateAgeDisplay();
    const AgeDisplayHelperConfig& Config() const;
};

}  // namespace game
