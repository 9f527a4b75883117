#pragma once

#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Math.h"

namespace game {

class EntityController;
class PlayerModel;

// What grows, roams or turns up in a city by itself: it is placed, shown and saved.
class Spawning {
  public:
    static EntityController* CreateAt(TagEnum kind, PlayerModel& owner, engine::Vector3 place);
    // At a free random place for its footprint, at the rim of the forest. Nothing is made when there is none.
    static EntityController* CreateAtRandomPlace(TagEnum kind, PlayerModel& owner);
    // To the nearest free place. False, and nothing is changed, when there is none.
    static bool MoveAside(EntityController& entity);
    // Trees and chests have one place for all layouts. They move aside for what stands there in the one now in use.
    static bool GivesWay(const EntityController& entity);
    static void MakeRoomForBuildings();

    // A kind that can be drawn, as often as its weight says, while fewer than `max` of it are there.
    struct Choice {
        TagEnum kind{};
        int weight = 0, max = 0;
    };
    static TagEnum Draw(const std::vector<Choice>& choices);  // NULL_TAG when none may come

  private:
    static void LeaveForest(engine::Vector3& place, int size);
};

}  // namespace game
