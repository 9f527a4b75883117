#pragma once

#include "world/entity/BuiltHelpers.h"
#include "world/entity/EntityController.h"

// How an entity's operations lead to the very operations of its helpers, whatever these are called:
//     AskFirst<TrapHelper>(entity, 0, [](auto& trap) { return trap.GetRearmCost(); })
namespace game {

// False when the entity has no such helper.
template <class Helper, class Call>
bool CallHelper(const EntityController& entity, const Call& call) {
    Helper* helper = entity.Get<Helper>();
    if (helper) call(*helper);
    return helper != nullptr;
}

// The first that the entity has answers alone.
template <class... Helpers, class Answer, class Question>
Answer AskFirst(const EntityController& entity, Answer withoutHelper, const Question& question) {
    Answer answer = std::move(withoutHelper);
    (CallHelper<Helpers>(entity, [&](auto& helper) { answer = static_cast<Answer>(question(helper)); }) || ...);
    return answer;
}

// All that it has are told, in this order.
template <class... Helpers, class Order>
void TellEach(const EntityController& entity, const Order& order) {
    (CallHelper<Helpers>(entity, order), ...);
}

}  // namespace game
