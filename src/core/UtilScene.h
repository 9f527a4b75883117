#pragma once

#include <functional>

#include "engine/SceneObject.h"

namespace game::Util {

template <class T>
bool HasType(const engine::SceneObject& node) {
    return node.GetComponent<T>() != nullptr;
}

using NodeAction = std::function<void(engine::SceneObject&)>;
// Depth first, each node before its children. The first function leaves out the node itself.
void ApplyToChildrenRecursive(engine::SceneObject& node, const NodeAction& action);
void ApplyToHierarchy(engine::SceneObject& node, const NodeAction& action);

// Logs every node of the subtree that has a component without code.
void CheckForMissingScript(const engine::SceneObject& node);

// Makes the child a root object at the same place, a little nearer for each child that the parent still has.
void Orphan(engine::SceneObject& child, const engine::SceneObject& parent);

}  // namespace game::Util
