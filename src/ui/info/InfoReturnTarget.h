#pragma once

#include <functional>
#include <vector>

#include "config/tags/TagEnum.h"
#include "engine/Ref.h"
#include "world/entity/EntityController.h"

namespace game {

class EntityController;

// The page to which the info window returns when it is closed.
struct InfoReturnTarget {
    TagEnum overrideTag{};  // NULL_TAG: none
    engine::Ref<EntityController> overrideEC;
    bool simple = false;  // a kind's page; else that of an army marker
    int overrideLevel = 1;
    bool wasDonateWin = false;
    std::vector<TagEnum> donateTactics;
    std::function<void(TagEnum)> donateAction;

    bool IsSet() const { return overrideTag != TagEnum::NULL_TAG || overrideEC; }
};

}  // namespace game
