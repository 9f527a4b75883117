/*
 * Shows a list of text pairs as rows copied from one template row. Init must run before the first
 * SetData, which replaces all rows each time.
 */
#include "ui/info/KeyValuePairListController.h"

#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "ui/toolkit/ExtensionsWidgets.h"
#include "ui/toolkit/UtilWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<KeyValuePairListController> s_pairList("KeyValuePairListController");

// A label that the row lacks is passed on as null and not dereferenced here.
void SetRowLabel(const engine::SceneObject& row, std::string_view name, const std::string& text) {
    const engine::SceneObject* label = row.FindDescendant(name);
    Extensions::TrySetText(label ? label->GetComponent<engine::Label>() : nullptr, text);
}

}  // namespace

// Moves the template row out of the grid, because the grid's children are destroyed on each update.
void KeyValuePairListController::Init() {
    kvpSlot->SetParent(&Object(), false);
    kvpSlot->SetActive(false);
}

// An empty list leaves the grid empty. Rows keep the order of the list, and equal keys each get a
// row.
void KeyValuePairListController::SetData(const Pairs& kvpList) {
    Util::DestroyChildren(kvpGrid->Object(), true);
    for (const auto& [key, value] : kvpList) {
        engine::SceneObject* row = engine::AddChild(kvpGrid->Object(), *kvpSlot);
        SetRowLabel(*row, "TitleLabel", key);
        SetRowLabel(*row, "ValueLabel", value);
        // Init switched the template off, so each copy is switched on explicitly.
        row->SetActive(true);
    }
    // Set once after the loop, so that the layout takes in all the new rows.
    kvpGrid->repositionNow = true;
}

}  // namespace game
