#pragma once

#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct BXmlNode;

// A kind's name and description; both can change with its level.
class DescriptionHelperConfig {
  public:
    explicit DescriptionHelperConfig(const BXmlNode& node);

    std::string GetDisplayName(const EntityController* entity) const;
    std::string GetDisplayName(int forceLevel) const;
    std::string GetAltDisplayName() const;
    std::string GetDescription(const EntityController* entity) const;
    std::string GetStrengthDescription() const;
    std::string GetWeaknessDescription() const;

    LocID displayNameID, altDisplayNameID, descriptionID, strengthDescID, weaknessDescID;
    std::vector<LocID> displayNamesIDs, descriptionIDs;  // by level
};

// Gives an entity its "info" icon. A double tap opens the same window.
class DescriptionHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    const DescriptionHelperConfig& Config() const;
    std::string GetDisplayName() const { return Config().GetDisplayName(&ec); }
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
    void DoDoubleTapAction() override;

  private:
    bool HasInfoIcon() const;
    void ShowInfo();
};

}  // namespace game
