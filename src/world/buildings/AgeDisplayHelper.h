#pragma once

#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

class AgeDisplayHelperConfig {
  public:
    explicit AgeDisplayHelperConfig(const BXmlNode& node);
    int nationLevel;  // the age from which nationSpecific counts
    bool nationSpecific;
    int randomAssetNumber;
};

// A building that looks as its owner's age does.
class AgeDisplayHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    void OnAddedToSimulation() override { UpdateAgeDisplay(); }
    void UpdateDisplay(bool) override { UpdateAgeDisplay(); }
    void UpdateAgeDisplay();
    const AgeDisplayHelperConfig& Config() const;
};

}  // namespace game
