#pragma once

#include <functional>
#include <string>

#include "config/TagEnum.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// One thing that the player can do with the selected entity, as the action bar shows it.
struct ActionIconData {
    std::string title;  // under the icon
    std::string id;     // by which the bar finds the icon again
    float cost = 0;
    TagEnum costType{};  // none: no cost is shown
    int citizensConsumed = 0;
    double time = 0;  // seconds
    std::function<bool()> canDo;
    bool showOnMove = false;  // stays while the entity is moved
    std::string icon;
    std::function<void()> action;
    engine::Ref<EntityController> ent;
    bool showDiscount = false;

    static ActionIconData Make(std::string id, std::string icon);  // its title is the text of the same id
};

}  // namespace game
