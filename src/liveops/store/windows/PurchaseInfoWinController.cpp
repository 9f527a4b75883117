/*
 * Fills six labels with the player's totals each time the window is enabled. The numbers are not
 * followed while it stays open; a change shows only after another UpdateUI.
 */
#include "liveops/store/windows/PurchaseInfoWinController.h"

#include "app/Main.h"
#include "config/tags/TagEnum.h"
#include "core/text/NumericFormatter.h"
#include "player/PlayerModel.h"
#include "ui/manager/WindowTypes.h"

namespace game {

void PurchaseInfoWinController::OnEnable() {
    WindowController::OnEnable();
    UpdateUI();
}

void PurchaseInfoWinController::UpdateUI() {
    const PlayerModel* player = Main::pm();
    // Without a player the labels simply keep the text they had.
    if (!player) return;
    const auto show = [player](engine::Label& label, TagEnum stat) {
        label.SetText(NumericFormatter::ToDelimitedString(player->GetTotalStat(stat)));
    };
    show(*totalCrowns, TagEnum::GEMS);
    show(*paidCrowns, TagEnum::PAID_GEMS);
    show(*giftedCrowns, TagEnum::GIFTED_GEMS);
    show(*food, TagEnum::FOOD);
    show(*gold, TagEnum::GOLD);
    show(*oil, TagEnum::OIL);
}

REGISTER_WINDOW(PurchaseInfoWinController);

}  // namespace game
