#pragma once

#include "world/rules/UtilItemKinds.h"

namespace game::Util {

// A resource, rubies, or points of the VIP programme or a live event. They have no page of their own, unlike the
// museum's currencies.
inline bool IsPlainCurrency(TagEnum key) {
    return IsResource(key) || key == TagEnum::RUBIES || key == TagEnum::vip_points ||
           key == TagEnum::quest_event_reward_points;
}

}  // namespace game::Util
