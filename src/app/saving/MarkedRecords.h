#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/Ref.h"

namespace game {

class EntityController;

// What has changed since it was last written. The operations of MainSaving.h only mark it; Write adds each marked
// record to its owner's batch once, as it is by then: at the end of the frame, or earlier when a batch leaves or
// another action is added that may build on the records. So an operation may save as often as it likes, and price and
// goods of one frame go together whatever their order.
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
