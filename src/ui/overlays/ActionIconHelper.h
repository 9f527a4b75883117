#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <vector>

#include "config/bxml/LocID.h"
#include "ui/overlays/CommandManager.h"
#include "world/entity/EntityHelper.h"

namespace game {

struct ActionIconData;
struct BXmlNode;

// An icon of the action bar that the configuration gives to a kind.
class ActionIconConfig {
  public:
    explicit ActionIconConfig(const BXmlNode& node);
    std::string GetDescription() const;
    std::optional<ActionIconData> ToActionIconData() const;  // none while its command can't run

    LocID m_descriptionID;
    std::string m_id, m_sprite;
    CommandManager::CommandType m_action;
    uint8_t MinLevel;  // of the entity
};

class ActionIconHelperConfig {
  public:
    explicit ActionIconHelperConfig(const BXmlNode& node);
    std::vector<ActionIconConfig> Icons;
};

class ActionIconHelper final : public EntityHelper {
  public:
    using EntityHelper::EntityHelper;
    const ActionIconHelperConfig& Config() const;
    void FillActionIconDataList(std::vector<ActionIconData>& list) override;
};

}  // namespace game
