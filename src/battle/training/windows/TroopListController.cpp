/*
 * Fills a row of unit icons by copying a hidden prototype slot into a grid. Init has to run before
 * the first SetData, because it takes the prototype out of the grid that SetData empties. Each
 * SetData builds the whole row anew, first the troops and then the empty slots.
 */
#include "battle/training/windows/TroopListController.h"

#include "config/tags/Tag.h"
#include "engine/ui/Templates.h"
#include "engine/ui/Widgets.h"
#include "ui/toolkit/ExtensionsWidgets.h"

namespace game {
namespace {

const engine::TemplateComponent<TroopListController> s_troopList("TroopListController");

}  // namespace

// Moves the prototype out of the grid, because SetData destroys the grid's children.
void TroopListController::Init() {
    troopSlot->SetParent(&Object());
    troopSlot->SetActive(false);
}

void TroopListController::SetData(std::vector<TroopData> troops) {
    m_troopDataList = std::move(troops);
    troopGrid->DestroyChildren(true);
    for (const TroopData& troop : m_troopDataList) AddSlot(&troop);
    // Three troops get five empty slots. With eight or more this adds none, and troops beyond the
    // eighth are still shown.
    for (size_t i = m_troopDataList.size(); i < NUM_TROOP_SLOTS; ++i) AddSlot(nullptr);
}

void TroopListController::AddSlot(const TroopData* troop) {
    constexpr engine::Color EMPTY{0.5f, 0.5f, 0.5f, 1};
    engine::SceneObject& slot = *engine::AddChild(*troopGrid, *troopSlot);
    engine::SceneObject& picture = *slot.FindChild("ItemSprite");
    picture.SetActive(troop != nullptr);
    if (troop)
        Extensions::SetUISpriteNameUsingXmlId(picture.GetComponent<engine::Image>(), ToText(troop->Type));
    else
        slot.FindChild("BackSprite")->GetComponent<engine::Image>()->SetColor(EMPTY);
    const std::string amount = troop ? "x" + std::to_string(troop->Count) : "";
    slot.FindChild("AmountLabel")->GetComponent<engine::Label>()->SetText(amount);
    // The prototype was switched off in Init, so its copy has to be switched on once it is filled.
    slot.SetActive(true);
}

}  // namespace game
