#pragma once

#include "config/tags/EntityIndex.h"

namespace game {

// The index of the application's simulation: for (engine::Ref<EntityController> house : tagQuery.Get(TagEnum::house))
class TagQuery : public EntityIndex<EntityController> {
  public:
    // The index that entities register with. The application sets it when it creates its game systems.
    inline static TagQuery* simulation = nullptr;
    ~TagQuery() {
        if (simulation == this) simulation = nullptr;
    }

    // These return nothing while there is no simulation.
    static EntityView<EntityController> All(TagEnum tag);
    static std::vector<Ref> AllAlive(TagEnum tag);
    static Ref First(TagEnum tag);
    static Ref FirstOfKind(TagEnum kind);
};

}  // namespace game
