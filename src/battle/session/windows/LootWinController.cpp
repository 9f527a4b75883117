/*
 * Hides the label and picture of the single collectible whenever the panel is enabled or OnOpen is
 * called directly.
 */
#include "battle/session/windows/LootWinController.h"

#include "engine/ui/Templates.h"

namespace game {
namespace {

const engine::TemplateComponent<LootWinController> s_lootWin("LootWinController");

}  // namespace

void LootWinController::OnOpen() {
    collectibleLabel->Object().SetActive(false);
    collectibleSprite->Object().SetActive(false);
}

}  // namespace game
