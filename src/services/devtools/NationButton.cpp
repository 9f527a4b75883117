/*
 * Steps the player through the nation list for testing, and turns on a global flag, with a notice,
 * for tools that alter the real player.
 */
#include "services/devtools/NationButton.h"

#include <algorithm>

#include "app/Main.h"
#include "config/settings/GlobalVars.h"
#include "core/Util.h"
#include "player/PlayerModel.h"
#include "services/devtools/DebugMessage.h"

namespace game {

void TakeNextNation() {
    const std::vector<TagEnum> nations = Util::GetNationKeys();
    if (nations.empty()) return;
    const auto found = std::ranges::find(nations, Main::pm()->GetNation());
    // After the last nation, or when the current one isn't listed, the first is taken.
    const bool hasNext = found != nations.end() && std::next(found) != nations.end();
    Main::pm()->SetNation(hasNext ? *std::next(found) : nations.front(), true);
}

void StopSavingForTests() {
    if (GlobalVars::isDoingCombatTest) return;
    GlobalVars::isDoingCombatTest = true;
    DebugMessage::Add("Nothing is saved from now on, until the game is started again.");
}

}  // namespace game
