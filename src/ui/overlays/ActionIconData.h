#pragma once

#include <functional>

#include "config/tags/TagEnum.h"
#include "core/text/InternedText.h"
#include "engine/Ref.h"

namespace game {

class EntityController;

// One thing that the player can do with the selected entity, as the action bar shows it. The bar asks for these at
// every fixed step, so making one takes nothing from the heap, as long as its functions hold no more than a reference
// and a pointer.
struct ActionIconData {
    InternedText title;  // under the icon
    InternedText id;     // by which the bar finds the icon again
    float cost = 0;
    TagEnum costType{};  // none: no cost is shown
    int citizensConsumed = 0;
    double time = 0;  // seconds
    std::function<bool()> canDo;
    bool showOnMove = false;  // stays while the entity is moved
    InternedText icon;
    std::function<void()> action;
    engine::Ref<EntityController> ent;
    bool showDiscount = false;

    static ActionIconData Make(InternedText id, InternedText icon);  // its title is the text of the same id
};

}  // namespace game
