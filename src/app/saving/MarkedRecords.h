#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Ref.h"

namespace game {

class EntityController;

// Collects which records have changed since they were last written. The operations of MainSaving.h only mark a record;
// Write adds its current state to its owner's batch once: at the end of the frame, or earlier when a batch is sent or
// an action is added that may build on the records. So an operation may save as often as it likes, and the price and
// the goods of one frame are sent together, whatever their order.
class MarkedRecords {
  public:
    using Action = std::function<void()>;
    enum class PlayerPart : uint8_t { Model, Quests, All };
    struct Entity {
        engine::Ref<EntityController> entity;
        bool isNew = false;
        std::string source = {};
        std::vector<Action> onSaved = {};
    };

    static void Mark(PlayerPart part);
    static void Mark(EntityController& entity, bool isNew, Action OnSaved = {}, std::string_view source = {});
    static const std::vector<Entity>& Entities();  // each once, in the order of their first change
    static void Write();
    static void Forget();
};

}  // namespace game
