/*
 * Turns the action icons configured for a kind of entity into entries for the action bar. The
 * constructors read the configuration nodes once, and FillActionIconDataList then goes through the
 * result at each request. An entry is added when the entity has the level and the command can run
 * at that moment, so icons come and go without any state kept here.
 */
#include "ui/overlays/ActionIconHelper.h"

#include "config/bxml/UtilBXml.h"
#include "config/settings/GlobalVars.h"
#include "content/texts/LocMgr.h"
#include "ui/overlays/ActionIconData.h"
#include "world/entity/EntityConfig.h"
#include "world/entity/EntityController.h"
#include "world/entity/HelperTypes.h"

namespace game {

ActionIconConfig::ActionIconConfig(const BXmlNode& node)
    : m_descriptionID(Util::BXmlLocID(node, "description", "descriptionID", true)),
      m_id(Util::BXmlString(node, "id", "")),
      m_sprite(Util::BXmlString(node, "sprite", "")),
      m_action(Util::BXmlEnum(node, "action", CommandManager::CommandType::NONE)),
      MinLevel(Util::BXmlByte(node, "minLevel", 0)) {}

std::string ActionIconConfig::GetDescription() const {
    return LocMgr::Get(m_descriptionID);
}

std::optional<ActionIconData> ActionIconConfig::ToActionIconData() const {
    const CommandManager::Command* command = CommandManager::Instance().GetCommand(m_action);
    // A type without a registered handler gives no icon. Neither does a command bound to a kind
    // whose first entity is missing or being upgraded.
    if (!command || !command->CanInvoke()) return std::nullopt;
    ActionIconData icon;
    icon.id = m_id;
    icon.title = GetDescription();
    icon.icon = m_sprite;
    // The command is copied into the function, because a later registration of the same type
    // overwrites the object behind the pointer.
    icon.action = [command = *command] { command.Invoke(); };
    return icon;
}

ActionIconHelperConfig::ActionIconHelperConfig(const BXmlNode& node) {
    for (const BXmlNode icon : node.FindChildren("actionIcon")) Icons.emplace_back(icon);
}

const ActionIconHelperConfig& ActionIconHelper::Config() const {
    return *ec.c->actionIconHelperConfig;
}

void ActionIconHelper::FillActionIconDataList(std::vector<ActionIconData>& list) {
    if (GlobalVars::IsTagFunctionalityDisabled(ec.entityId)) return;
    for (const ActionIconConfig& config : Config().Icons) {
        // With a MinLevel of 3, an entity of level 2 is passed over and one of level 3 gets the
        // icon.
        if (config.MinLevel > ec.GetLevel()) continue;
        if (auto icon = config.ToActionIconData()) list.push_back(std::move(*icon));
    }
}

REGISTER_HELPER(ActionIconHelper, ActionIconHelperConfig);

}  // namespace game
