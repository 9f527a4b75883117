/*
 * Registers the "rightTable" template kind and sets up a table that grows leftward, sorts by name
 * and can write its order back to the scene.
 */
#include "ui/toolkit/UITableRightAlign.h"

#include "engine/ui/TemplateText.h"
#include "engine/ui/Templates.h"

namespace game {
namespace {

void BuildRightTable(engine::SceneObject& object, const engine::TemplateAttributes& attributes) {
    auto* table = object.AddComponent<UITableRightAlign>();
    table->ReadLayout(attributes);
    table->sortsForGood = attributes.Flag("for-good");
}
const bool s_rightTable = (engine::Templates::AddKind("rightTable", BuildRightTable), true);

}  // namespace

UITableRightAlign::UITableRightAlign() {
    growsLeft = true;
    fitsContent = false;  // its right edge stays
    onCustomSort = [](const engine::SceneObject& a, const engine::SceneObject& b) {
        return a.Name().compare(b.Name());
    };
}

engine::Rect UITableRightAlign::Arrange(const std::vector<engine::SceneObject*>& children) {
    // Moving each child to the end in turn leaves them in the given order. Children not in the
    // list end up before them.
    if (sortsForGood && sorting == Sorting::Custom)
        for (engine::SceneObject* child : children) child->SetSiblingIndex(Object().ChildCount() - 1);
    return Table::Arrange(children);
}

}  // namespace game
