/*
 * Walks and rearranges trees of scene objects. The two Apply functions call each other to go down
 * a subtree, while CheckForMissingScript recurses by itself and names what it finds by the full
 * path from the root.
 */
#include "core/UtilScene.h"

#include "core/log/DBG.h"

namespace game::Util {
namespace {

std::string PathOfNode(const engine::SceneObject& node) {
    std::string path = node.Name();
    for (const auto* parent = node.Parent(); parent; parent = parent->Parent()) path = parent->Name() + "/" + path;
    return path;
}

}  // namespace

void ApplyToChildrenRecursive(engine::SceneObject& node, const NodeAction& action) {
    const std::vector<engine::SceneObject*> children = node.Children();  // the action may add and remove some
    for (engine::SceneObject* child : children) ApplyToHierarchy(*child, action);
}

void ApplyToHierarchy(engine::SceneObject& node, const NodeAction& action) {
    // Runs before the children are listed, so children that the action adds to this node are
    // visited too.
    action(node);
    ApplyToChildrenRecursive(node, action);
}

void CheckForMissingScript(const engine::SceneObject& node) {
    for (const auto& component : node.Components()) {
        if (!component) DBG::Log("{0} is missing a script.", PathOfNode(node));
    }
    for (const engine::SceneObject* child : node.Children()) CheckForMissingScript(*child);
}

void Orphan(engine::SceneObject& child, const engine::SceneObject& parent) {
    // Read before detaching: as a root object the child takes these values as its local ones.
    const engine::Vector3 position = child.Position();
    const engine::Quaternion rotation = child.Rotation();
    child.SetParent(nullptr);
    child.SetLocalScale(1);
    child.SetLocalRotation(rotation);
    // With three children left under the parent, z shifts by -0.003.
    child.SetLocalPosition(position + engine::Vector3(0, 0, -0.001f * static_cast<float>(parent.ChildCount())));
}

}  // namespace game::Util
