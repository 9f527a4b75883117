#pragma once

#include "world/entity/BuiltHelpers.h"
#include "world/entity/EntityController.h"

// Lets an entity's operation call one of its helpers' operations, whatever its name:
//     AskFirst<TrapHelper>(entity, 0, [](auto& trap) { return trap.GetRearmCost(); })
namespace game {

// False when the entity has no such helper.
template <class Helper, class Call>
bool CallHelper(const EntityController& entity, const Call& call) {
    Helper* helper = entity.Get<Helper>();
    if (helper) call(*helper);
    return helper != nullptr;
}

// Asks only the first of these helpers that the entity has.
template <class... Helpers, class Answer, class Question>
Answer AskFirst(const EntityController& entity, Answer withoutHelper, const Question& question) {
    Answer answer = std::move(withoutHelper);
    (CallHelper<Helpers>(entity, [&](auto& helper) { answer = static_cast<Answer>(question(helper)); }) || ...);
    return answer;
}

// Calls each of these helpers that the entity has, in this order.
template <class... Helpers, class Order>
void TellEach(const EntityController& entity, const Order& order) {
    (CallHelper<Helpers>(entity, order), ...);
}

}  // namespace game
