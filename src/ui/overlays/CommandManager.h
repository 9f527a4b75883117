#pragma once

#include <cstdint>
#include <functional>
#include <string_view>

#include "config/tags/TagEnum.h"
#include "core/collections/SmallerDictionary.h"

namespace game {

class EntityController;

// Actions of configured icons. The configuration names a type, and code registers a handler for that type.
class CommandManager {
  public:
    // The configuration knows them by these names.
    enum class CommandType : int32_t { NONE, SHOW_TROOP_SPELL_WIN, SELECT_ENTITY, SHOW_ALLIANCE_LAW_WIN };
    using Action = std::function<void()>;
    using EntityAction = std::function<void(EntityController&)>;

    class Command {
      public:
        enum class ParameterType : uint8_t { PARAMETERLESS, ENTITY_CONTROLLER_BY_ID, ENTITY_CONTROLLER_PARAMETER };

        Command() = default;
        explicit Command(Action action) : m_action(std::move(action)) {}
        explicit Command(EntityAction action)
            : m_parameterMode(ParameterType::ENTITY_CONTROLLER_PARAMETER), m_ecAction(std::move(action)) {}
        Command(EntityAction action, TagEnum entityId)
            : m_parameterMode(ParameterType::ENTITY_CONTROLLER_BY_ID),
              m_ecAction(std::move(action)),
              m_entityId(entityId) {}

        // Does nothing when it needs an entity and there is none.
        void Invoke(EntityController* entity = nullptr) const;
        // False while the entity that it is for is missing or being upgraded.
        bool CanInvoke() const;

      private:
        ParameterType m_parameterMode = ParameterType::PARAMETERLESS;
        Action m_action;
        EntityAction m_ecAction;
        TagEnum m_entityId{};
    };

    static CommandManager& Instance();
    // A later registration of a type replaces the earlier one.
    void RegisterCommand(CommandType type, Action action);
    void RegisterCommand(CommandType type, EntityAction action);                    // for the entity that Invoke gets
    void RegisterCommand(CommandType type, EntityAction action, TagEnum entityId);  // for the first of a kind
    const Command* GetCommand(CommandType type) const;                              // may be missing
    void SendCommandImmediate(CommandType type, EntityController* entity) const;

  private:
    SmallerDictionary<CommandType, Command> m_commands;
};

bool FromText(std::string_view text, CommandManager::CommandType& type);

}  // namespace game
