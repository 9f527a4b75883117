#pragma once

#include <span>
#include <type_traits>

#include "world/entity/EntityController.h"
#include "world/entity/EntityHelper.h"
#include "world/entity/HelperAnswers.h"

// Calls that an entity forwards to its helpers: Ask(entity, HelperAnswers::HEALTH, &EntityHelper::GetHealth)
namespace game {

// Asks only the first helper of the list that the entity has.
template <class Answer, class... Args>
Answer AskOr(std::type_identity_t<Answer> withoutHelper, const EntityController& entity,
             std::span<const HelperKind> kinds, Answer (EntityHelper::*question)(Args...) const,
             std::type_identity_t<Args>... args) {
    const EntityHelper* helper = entity.FirstOf(kinds);
    return helper ? (helper->*question)(args...) : withoutHelper;
}
template <class Answer, class... Args>
Answer Ask(const EntityController& entity, std::span<const HelperKind> kinds,
           Answer (EntityHelper::*question)(Args...) const, std::type_identity_t<Args>... args) {
    return AskOr<Answer, Args...>({}, entity, kinds, question, args...);
}

// Calls each helper of the list that the entity has, in the order of the list.
template <class... Args>
void Tell(const EntityController& entity, std::span<const HelperKind> kinds, void (EntityHelper::*order)(Args...),
          std::type_identity_t<Args>... args) {
    for (HelperKind kind : kinds)
        if (EntityHelper* helper = entity.Find(kind)) (helper->*order)(args...);
}

}  // namespace game
