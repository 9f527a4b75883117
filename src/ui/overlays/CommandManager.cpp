/*
 * Links the command types that the configuration names to handlers registered by code. FromText
 * turns a name into a type, RegisterCommand stores the handler for it, and callers then fetch the
 * command or send it directly. The overload used for registration decides whether Invoke passes no
 * entity, the caller's or the first of a kind.
 */
#include "ui/overlays/CommandManager.h"

#include "core/io/RVGUtil.h"
#include "world/entity/EntityController.h"
#include "world/entity/TagQuery.h"

namespace game {
namespace {

// The index of a name is cast to its CommandType, so the names must stand in the order of the
// enum: SELECT_ENTITY is at index 2 in both.
constexpr std::string_view COMMAND_NAMES[] = {"NONE", "SHOW_TROOP_SPELL_WIN", "SELECT_ENTITY", "SHOW_ALLIANCE_LAW_WIN"};

}  // namespace

bool FromText(std::string_view text, CommandManager::CommandType& type) {
    for (size_t i = 0; i < std::size(COMMAND_NAMES); ++i) {
        if (!RVGUtil::EqualsIgnoringCase(text, COMMAND_NAMES[i])) continue;
        type = static_cast<CommandManager::CommandType>(i);
        return true;
    }
    // An unknown name leaves the type as the caller set it.
    return false;
}

CommandManager& CommandManager::Instance() {
    static CommandManager instance;
    return instance;
}

void CommandManager::RegisterCommand(CommandType type, Action action) {
    m_commands.GetOrAdd(type) = Command(std::move(action));
}
void CommandManager::RegisterCommand(CommandType type, EntityAction action) {
    m_commands.GetOrAdd(type) = Command(std::move(action));
}
void CommandManager::RegisterCommand(CommandType type, EntityAction action, TagEnum entityId) {
    m_commands.GetOrAdd(type) = Command(std::move(action), entityId);
}

const CommandManager::Command* CommandManager::GetCommand(CommandType type) const {
    return m_commands.Find(type);
}

void CommandManager::SendCommandImmediate(CommandType type, EntityController* entity) const {
    if (const Command* command = GetCommand(type)) command->Invoke(entity);
}

void CommandManager::Command::Invoke(EntityController* entity) const {
    if (m_parameterMode == ParameterType::PARAMETERLESS) {
        // Calling an empty std::function throws, so this test lets a default Command do nothing.
        if (m_action) m_action();
        return;
    }
    // The entity is looked up at each call and replaces the one passed in, so the command follows
    // whichever is first at the time.
    if (m_parameterMode == ParameterType::ENTITY_CONTROLLER_BY_ID) entity = TagQuery::FirstOfKind(m_entityId).Get();
    if (entity && m_ecAction) m_ecAction(*entity);
}

bool CommandManager::Command::CanInvoke() const {
    // Only a command bound to a kind can be judged here. The others depend on no entity or on one
    // that the caller brings later.
    if (m_parameterMode != ParameterType::ENTITY_CONTROLLER_BY_ID) return true;
    const EntityController* entity = TagQuery::FirstOfKind(m_entityId).Get();
    return entity && !entity->IsUpgrading();
}

}  // namespace game
