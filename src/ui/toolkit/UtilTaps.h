#pragma once

#include <functional>
#include <string>

#include "engine/SceneObject.h"

// Small helpers for setting up windows and their rows.
namespace game::Util {

// Makes the action the object's only click handler. Each tap is first noted in the event history under that name.
void OnTap(engine::SceneObject* object, std::string historyEvent, std::function<void()> action);

// Copies a hidden row or cell of a template into a list. The copy is still hidden.
template <class Row>
Row& AddCopy(const Row& pattern, engine::SceneObject& list) {
    return *pattern.Object().Clone(&list)->template GetComponent<Row>();
}

}  // namespace game::Util
