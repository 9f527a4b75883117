/*
 * Draws loot items as tiles for the windows that show boxes and rewards. A caller fills a list
 * with ShowLootTiles and may then let PopInLootTiles animate the tiles just made.
 */
#include "liveops/inbox/windows/LootTiles.h"

#include <fmt/format.h>

#include "core/text/CultureInfo.h"
#include "core/text/NumericFormatter.h"
#include "engine/Tween.h"
#include "ui/info/InfoWinTroopController.h"
#include "ui/toolkit/UIMarkup.h"
#include "ui/toolkit/UtilWidgets.h"
#include "world/entity/EntityController.h"

namespace game {

// Keeps three significant digits, so small chances stay readable: 0.12345 gives 12.3 and
// 0.00012345 gives 0.0123, before the decimal mark is localized.
std::string LootChanceText(float chance) {
    return CultureInfo::Current().Localize(fmt::format("{:.3g}", chance * 100)) + NumericFormatter::PercentSign();
}

void ShowLootTiles(engine::SceneObject& list, const engine::SceneObject& tileTemplate, std::span<const LootItem> items,
                   bool showChances) {
    Util::DestroyChildren(list, true);
    for (const LootItem& item : items) {
        InfoWinTroopController& tile = InfoWinTroopController::Add(list, tileTemplate, item.GetSpriteName());
        tile.InitLikeMysteryBox(item);
        tile.amountLabel->SetText(NumericFormatter::ToDelimitedString(item.amount));
        const auto label = [&](std::string_view name) {
            return tile.Object().FindDescendant(name)->GetComponent<engine::Label>();
        };
        label("nameLabel")->SetText(item.GetDisplayName());
        // The text is set even when chances are not shown; the switch below acts on the part named
        // chanceBack.
        label("chanceLabel")
            ->SetText(std::string(item.IsRare() ? UIMarkup::legendaryColor : "") + LootChanceText(item.chance));
        tile.Object().FindDescendant("chanceBack")->SetActive(showChances);
    }
}

void PopInLootTiles(engine::SceneObject& list, float delay) {
    constexpr float POP_SECONDS = 0.3f, INTERVAL = 0.18f, TINY = 0.01f;
    for (const engine::SceneObject* place : list.Children()) {
        engine::SceneObject* tile = place->Child(0);  // scaling only the tile keeps the row's layout
        // Shrunk at once, so that a tile waiting for its turn is not seen at full size.
        tile->SetLocalScale(TINY);
        engine::Tween::Scale(tile, {1, 1, 1}, POP_SECONDS).With(engine::Ease::BackOut).Delay(delay);
        // With a first delay of 0.35 the tiles start at 0.35, 0.53 and 0.71 seconds, so each
        // begins before the one ahead has finished.
        delay += INTERVAL;
    }
}

}  // namespace game
